#include "app/home/CameraRows.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/UIEditCellButton.h"

using namespace engine;

ui::Widget* createScheduleRow(BaseLayout& page, int cameraId) {
    const bool isScheduled = AccountData::getInstance()->hasSchedule(cameraId);
    auto* row =
        UIEditCellButton::createTitleValueCell({page.getContentSize().width, 100}, getLangText(TextId::SCHEDULE),
                                               isScheduled ? getLangText(TextId::SCHEDULED) : "24/7");
    row->setSelectCallback([&page, cameraId](Ref*) { openSchedules(page, cameraId); });
    return row;
}
