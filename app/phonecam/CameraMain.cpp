#include "app/phonecam/CameraMain.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/Scene.h"

using namespace engine;

Scene* CameraMain::createScene() {
    auto page = makeRef<CameraMain>();
    page->init(VisibleSize, getLangText(TextId::CAMERA_MODE));
    return createSceneWith(page);
}
