#pragma once

#include "engine/ui/Text.h"

/// A clock that shows the local date and time while it is on the stage. Main thread only.
class CurrentTimeText : public engine::ui::Text {
public:
    static CurrentTimeText* create(const std::string& fontFile, float fontSize);

    using Text::init;
    virtual bool init(const std::string& fontFile, float fontSize);

    /// A stopped clock keeps its last text.
    void setStopped(bool stopped) { m_stopped = stopped; }
    bool isStopped() const { return m_stopped; }

    enum class Format { TIME, DATE_AND_TIME };
    /// Such as "07/04/25 09:05:03", month first.
    static std::string formatNow(Format format);

    void onEnter() override;
    void update(float seconds) override;

private:
    bool m_stopped = false;
};
