#include "app/events/EventRow.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/SGTime.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float ARROW_SPACE = 75; // at the right end
constexpr float NAME_WIDTH = 0.4f;
constexpr Vec2 LEFT_MIDDLE{0, 0.5f};

std::string getTitle(const EventListReply::Event& event) {
    return event.name == "sound" ? getLangText(TextId::SOUND_DETECTED) : getLangText(TextId::MOTION_DETECTED);
}

} // namespace

EventRow* EventRow::create(const EventListReply::Event& event, const std::string& cameraName) {
    auto row = makeRef<EventRow>();
    return row->init(event, cameraName) ? row.autorelease() : nullptr;
}

bool EventRow::init(const EventListReply::Event& event, const std::string& cameraName) {
    if (!SettingsRow::init())
        return false;
    setTouchEnabled(true);

    const auto time = SGTime::create();
    time->setFromEpoch(event.time);
    addLabel(*this, getTitle(event), LargeFontSize - 4, {PAGE_MARGIN, 64}, LEFT_MIDDLE);
    addLabel(*this, time->formatDateTime(), SmallFontSize, {PAGE_MARGIN, 28}, LEFT_MIDDLE)->setTextColor(Color4B::GRAY);
    const float width = getContentSize().width;
    addLabel(*this, ellipsizeText(cameraName, SmallFontSize, NAME_WIDTH * width), SmallFontSize,
             {width - ARROW_SPACE, HEIGHT / 2}, {1, 0.5f})
        ->setTextColor(Color4B::GRAY);
    addArrow();
    addSeparator();
    return true;
}
