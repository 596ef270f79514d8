#include "app/ui/widgets/CurrentTimeText.h"

#include "engine/platform/Clock.h"

#include <ctime>

CurrentTimeText* CurrentTimeText::create(const std::string& fontFile, float fontSize) {
    auto text = engine::makeRef<CurrentTimeText>();
    return text->init(fontFile, fontSize) ? text.autorelease() : nullptr;
}

bool CurrentTimeText::init(const std::string& fontFile, float fontSize) {
    m_stopped = false;
    return Text::init(formatNow(Format::DATE_AND_TIME), fontFile, fontSize);
}

void CurrentTimeText::onEnter() {
    Text::onEnter();
    schedule(static_cast<engine::ScheduleSelector>(&CurrentTimeText::update));
}

void CurrentTimeText::update(float /*seconds*/) {
    if (!m_stopped)
        setString(formatNow(Format::DATE_AND_TIME));
}

std::string CurrentTimeText::formatNow(Format format) {
    const std::time_t seconds = std::chrono::system_clock::to_time_t(engine::Clock::getInstance().now());
    std::tm local{};
    ::localtime_r(&seconds, &local);
    char text[32];
    std::strftime(text, sizeof text, format == Format::DATE_AND_TIME ? "%m/%d/%y %H:%M:%S" : "%H:%M:%S", &local);
    return text;
}
