#pragma once

#include "app/media/recordings/RecordingFileData.h"
#include "engine/core/Node.h"

#include <array>
#include <cstdint>
#include <optional>

namespace engine {
class Sprite;
class Texture2D;
struct Color3B;
} // namespace engine

namespace engine::ui {
class Text;
}

/// Ten minutes of a time line, the latest on top: a mark for each minute, the time of the middle, and perhaps the
/// picture of an event. Main thread only.
class ScrollCell : public engine::Node {
public:
    static constexpr float HEIGHT = 90;
    static constexpr int MINUTES = 10;
    static constexpr int SECONDS = 60 * MINUTES;

    enum class Minute { EMPTY, RECORDED, EVENT, OFFLINE, EXPIRED };

    static ScrollCell* create(float width);

    /// Of its middle, in seconds since 1970. Begins without an event.
    void setTime(std::int64_t second);
    std::int64_t getTime() const { return m_time; }
    /// Of the middle of a minute's mark. They count from the top.
    std::int64_t getTimeOf(int minute) const { return m_time + SECONDS / 2 - 60 * minute; }

    void setMinute(int index, Minute minute);

    // The first event from the top

    void setEvent(const RecordingFileData& recording, int minute);
    void clearEvent();
    bool hasEvent() const { return m_event.has_value(); }
    int getEventMinute() const { return m_eventMinute; }
    const RecordingFileData& getEvent() const { return *m_event; }

    void showPicture();
    bool isPictureShown() const { return m_isPictureShown; }
    /// Null for one that hasn't come yet.
    void setPicture(engine::Texture2D* picture, bool isOverturned = false);
    bool isOnPicture(const engine::Vec2& worldPoint) const;

private:
    bool init(float width);
    using Node::init;
    engine::Sprite* addBar(const engine::Vec2& position);
    void fitGap(int index);

    std::int64_t m_time = 0;
    std::optional<RecordingFileData> m_event;
    int m_eventMinute = 0;
    bool m_isPictureShown = false;

    std::array<Minute, MINUTES> m_minutes{};

    // Children
    std::array<engine::Sprite*, MINUTES> m_marks{};
    /// Before each mark, and behind the last. Mere room between them would be less than a pixel in a small window, and
    /// come and go; lines don't. The row below covers the last one, and draws it again.
    std::array<engine::Sprite*, MINUTES + 1> m_gaps{};
    engine::ui::Text* m_label = nullptr;
    engine::Sprite* m_picture = nullptr;
    engine::RefPtr<engine::Texture2D> m_placeholder;
};
