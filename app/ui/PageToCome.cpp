#include "app/ui/PageToCome.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using namespace engine;

bool PageToCome::init(const Size& size, const std::string& title) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    addBackground();
    addTopBar(title);
    return true;
}

void PageToCome::onBack() {
    const AccountData* account = AccountData::getInstance();
    if (account->getToken().empty())
        goToModeChoice();
    else if (account->getMode() == VIEWER_MODE)
        goHome();
    else // this phone is a camera or a hub: there is no home page to go to
        goToModeChange();
}
