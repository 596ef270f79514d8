#include "app/events/EventRow.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/SGTime.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float HEIGHT = 100;
constexpr float ARROW_SPACE = 75; // at the right end
constexpr float NAME_WIDTH = 0.4f;
constexpr Vec2 LEFT_MIDDLE{0, 0.5f};
constexpr Vec2 RIGHT_MIDDLE{1, 0.5f};

std::string getTitle(const EventListReply::Event& event) {
    return event.name == "sound" ? getLangText(TextId::SOUND_DETECTED) : getLangText(TextId::MOTION_DETECTED);
}

} // namespace

EventRow* EventRow::create(float width, const EventListReply::Event& event, const std::string& cameraName) {
    auto row = makeRef<EventRow>();
    return row->init(width, event, cameraName) ? row.autorelease() : nullptr;
}

bool EventRow::init(float width, const EventListReply::Event& event, const std::string& cameraName) {
    if (!Layout::init())
        return false;
    setContentSize({width, HEIGHT});
    setTouchEnabled(true);

    const auto add = [this](const std::string& text, float fontSize, const Vec2& anchor, const Vec2& position) {
        return addLabel(*this, text, fontSize, position, anchor);
    };
    const auto time = SGTime::create();
    time->setFromEpoch(event.time);
    add(getTitle(event), LargeFontSize - 4, LEFT_MIDDLE, {PAGE_MARGIN, 64});
    add(time->formatDateTime(), SmallFontSize, LEFT_MIDDLE, {PAGE_MARGIN, 28})->setTextColor(Color4B::GRAY);
    add(ellipsizeText(cameraName, SmallFontSize, NAME_WIDTH * width), SmallFontSize, RIGHT_MIDDLE,
        {width - ARROW_SPACE, HEIGHT / 2})
        ->setTextColor(Color4B::GRAY);

    ui::ImageView* arrow = ui::ImageView::create("video-setting-arrow-icon.png");
    arrow->setAnchorPoint(RIGHT_MIDDLE);
    arrow->setPosition(Vec2(width - PAGE_MARGIN - 4, HEIGHT / 2));
    addChild(arrow);
    addChild(UITemplateLayout::createSeparator(width));
    return true;
}
