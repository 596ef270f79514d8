#include "app/home/CameraRows.h"

#include "app/events/SchedulesList.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/recordings/CloudStorage.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/GlobalMethod.h"
#include "app/shell/widgets/BGTextLayout.h"
#include "app/shell/widgets/LayoutHelpers.h"
#include "app/shell/widgets/UIEditCellButton.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

template <class Page>
void openFrom(BaseLayout& page, Page* next, const std::string& name, const std::string& title) {
    if (AccountData::getInstance()->getMode() == VIEWER_MODE) {
        GlobalMethod::loadMainPart(next, name, title, true);
        return;
    }
    next->setBackLayout(&page);
    Director::getInstance()->replaceScene(createSceneWith(next));
}

} // namespace

ui::Widget* createSectionHeader(int title) {
    auto* header = BGTextLayout::createLeft({VisibleSize.width, 80}, LightGrey, 200, getLangText(title),
                                            static_cast<int>(SmallFontSize), 0);
    header->getText()->setTextColor(Color4B::BLACK);
    return header;
}

ui::Widget* createScheduleRow(BaseLayout& page, int cameraId) {
    const bool isScheduled = AccountData::getInstance()->hasSchedule(cameraId);
    auto* row = UIEditCellButton::createTitleValueCell({page.getContentSize().width, 100}, getLangText(261),
                                                       isScheduled ? getLangText(262) : "24/7",
                                                       UIEditCellButton::Callback(), true);
    row->setSelectCallback([&page, cameraId](Ref*) {
        openFrom(page, SchedulesList::create(VisibleSize, static_cast<unsigned>(cameraId)), "SchedulesList",
                 "SchedulesList");
    });
    return row;
}

void openCloudStorage(BaseLayout& page) {
    openFrom(page, CloudStorage::create(VisibleSize), "CloudStorage", "Cloud Storage");
}
