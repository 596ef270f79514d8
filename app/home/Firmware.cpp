#include "app/home/Firmware.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/widgets/LayoutHelpers.h"
#include "app/shell/widgets/UITemplateLayout.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/ui/ImageView.h"

using namespace engine;

FirmwareVersion findFirmware(const MYJson::Value& versionsReply, const std::string& serialNumber) {
    const std::string model = serialNumber.substr(0, serialNumber.find('-'));
    const MYJson::Value& versions = jsonMember(versionsReply, "versions");
    for (unsigned i = 0; versions.isArray() && i < versions.size(); ++i) {
        const MYJson::Value& entry = versions[i];
        if (jsonText(entry, "type") == model)
            return {jsonText(entry, "version_number"), jsonText(entry, "url"), jsonText(entry, "md5")};
    }
    return {};
}

std::string describeFirmware(const std::string& current, const std::string& newest) {
    return getLangText(329) + current + '\n' + getLangText(330) + newest + ' ';
}

ui::Layout* createFirmwareProgress(const Size& page) {
    ui::Layout* content = createLayoutWithSize({page.width, 0});
    content->addChild(createLayoutWithSize({page.width, 0.15f * page.height}));

    auto* disc = ui::ImageView::create("camera_loading.png");
    disc->setAnchorPoint({0.5f, 0});
    disc->setPosition(Vec2(page.width / 2, 0));
    content->addChild(disc);
    auto* ring = ui::ImageView::create("camera_loading_imperfect.png");
    ring->setPosition(Vec2(disc->getContentSize().width / 2, disc->getContentSize().height / 2));
    ring->runAction(RepeatForever::create(RotateBy::create(1, 360)));
    disc->addChild(ring);

    content->addChild(createLayoutWithSize({page.width, 0.15f * page.height}));
    UITemplateLayout* warning = UITemplateLayout::create();
    warning->loadSmallTitle({page.width, 100}, getLangText(333));
    warning->setTitleFontSize(static_cast<int>(SmallFontSize) + 2);
    content->addChild(warning);
    layoutChildrenVertically(content);
    return content;
}
