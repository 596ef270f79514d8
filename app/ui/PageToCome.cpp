#include "app/ui/PageToCome.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using namespace engine;

namespace {
constexpr float ROW_HEIGHT = 100;
}

bool PageToCome::init(const Size& size, const std::string& title) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    addBackground();
    addTopBar(title);
    UITemplateLayout* none = UITemplateLayout::create();
    none->loadTitle({size.width, ROW_HEIGHT}, getLangText(TextId::NO_ITEM));
    none->setPosition(m_topBar->getPosition() - Vec2(0, ROW_HEIGHT));
    addChild(none);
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
