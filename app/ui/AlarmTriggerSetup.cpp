#include "app/ui/AlarmTriggerSetup.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/CameraHubEntry.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/platform/Application.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float ROW_HEIGHT = 100;
constexpr float LINK_GAP = 10;
constexpr int LINE_OPACITY = 100;

void addLine(ui::Layout& page) {
    page.addChild(UITemplateLayout::createLine({page.getContentSize().width, 1}, Color3B::WHITE, LINE_OPACITY, 0));
}

void addValue(ui::Layout& page, TextId title, const std::string& value) {
    auto* row = UIEditInfoCellLayout::createWithTitle({page.getContentSize().width, ROW_HEIGHT},
                                                      getLangText(title) + ": ", value);
    row->setEnabled(false);
    page.addChild(row);
    addLine(page);
}

ui::Text* addText(ui::Layout& row, const std::string& string, float x) {
    return addLabel(row, string, LargeFontSize, {x, ROW_HEIGHT / 2}, {0, 0.5f});
}

ui::Layout* createWebLink(float width, const std::string& url) {
    ui::Layout* row = createLayoutWithSize({width, ROW_HEIGHT});
    const ui::Text* title = addText(*row, getLangText(TextId::CAMERA_ADMIN) + ":", PAGE_MARGIN);
    const ui::Text* link = addText(*row, url, title->getRightEdge() + LINK_GAP);
    auto* underline = UITemplateLayout::createLine({link->getContentSize().width, 1}, Color3B::WHITE, LINE_OPACITY, 0);
    underline->setPosition(Vec2(link->getLeftEdge(), link->getBottomEdge() - 2));
    row->addChild(underline);
    row->setTouchEnabled(true);
    row->setClickCallback([url](Ref*) { Application::getInstance()->openURL(url); });
    return row;
}

} // namespace

ui::Layout* createAlarmTriggerSetup(float width, int cameraId, const CameraHubEntry& hub,
                                    const std::string& cameraAddress) {
    std::string host = FtpServerHost;
    std::string port = std::to_string(FtpServerPort);
    if (hub.id != CameraHubEntry().id) {
        const std::vector<std::string> parts = splitString(hub.ftpUrl, ":");
        host = parts.size() > 1 ? parts[0] : "";
        port = parts.size() > 1 ? parts[1] : "";
    }

    ui::Layout* page = createLayoutWithSize({width, 0});
    auto* explanation = UITemplateLayout::create();
    explanation->loadLeftTextAtMargin({width, LargeFontSize - 5}, getLangText(TextId::ALARM_TRIGGER_HINT));
    page->addChild(explanation);
    const AccountData* account = AccountData::getInstance();
    addValue(*page, TextId::FTP_SERVER, host);
    addValue(*page, TextId::FTP_PORT, port);
    addValue(*page, TextId::FTP_USER, std::to_string(account->getAccountId()) + "-" + std::to_string(cameraId));
    addValue(*page, TextId::FTP_PASSWORD, account->getFtpPassword());
    page->addChild(createWebLink(width, "http://" + cameraAddress));
    addLine(*page);
    layoutChildrenVertically(page);
    return page;
}
