#include "app/home/CameraRows.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/UIEditCellButton.h"

using namespace engine;

UIEditCellButton* createScheduleRow(BaseLayout& page, int cameraId) {
    auto* row = UIEditCellButton::createTitleValueCell({page.getContentSize().width, 100},
                                                       getLangText(TextId::SCHEDULE), describeSchedule(cameraId));
    row->setSelectCallback([&page, cameraId](Ref*) { openSchedules(page, cameraId); });
    return row;
}

std::string describeSchedule(int cameraId) {
    return AccountData::getInstance()->hasSchedule(cameraId) ? getLangText(TextId::SCHEDULED) : "24/7";
}
