#include "app/recordings/CloudStorage.h"

#include "app/foundation/LangText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using namespace engine;

CloudStorage* CloudStorage::create(const Size& size) {
    auto page = makeRef<CloudStorage>();
    return page->init(size, getLangText(TextId::CLOUD_STORAGE)) ? page.autorelease() : nullptr;
}

void CloudStorage::setBackLayout(Ref* layout) {
    m_backLayout = dynamic_cast<Node*>(layout);
}

void CloudStorage::onBack() {
    if (m_backLayout)
        Director::getInstance()->replaceScene(createSceneWith(m_backLayout));
    else
        PageToCome::onBack();
}
