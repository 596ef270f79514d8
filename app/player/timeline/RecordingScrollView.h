#pragma once

#include "app/player/timeline/EventPictures.h"
#include "engine/ui/DragHistory.h"
#include "engine/ui/Layout.h"

#include <cstdint>
#include <vector>

struct RecordingFileData;
class ScrollCell;

/// A camera's recordings on a time line that is scrolled: the latest on top, down to the earliest. The mark at its
/// upper edge stands at the moment that plays. Main thread only.
///
/// After a quick release it goes on for a while, and the page hears of the end when it stands. A fixed number of rows
/// goes round: a row that leaves at one end comes in at the other.
class RecordingScrollView : public engine::ui::Layout {
public:
    /// What it wants of the page. Times are in seconds since 1970.
    class Page {
    public:
        /// Null where nothing is recorded.
        virtual const RecordingFileData* findRecordingAt(std::int64_t second) = 0;
        virtual bool isOfflineAt(std::int64_t second) = 0;
        /// False when it must stay where it is, for the answer to a question.
        virtual bool onTimelineDragStarted() = 0;
        virtual void onTimelineDragEnded() = 0;
        /// The picture of an event has been tapped.
        virtual void seekRecordingTo(std::int64_t second) = 0;

    protected:
        ~Page() = default;
    };

    static RecordingScrollView* create(const engine::Size& size, Page& page, EventPictures::Load loadPicture);

    RecordingScrollView(Page& page, EventPictures::Load loadPicture);

    /// Under the mark.
    std::int64_t getMoment() const;
    /// Has no effect for a moment that can't be reached, or while the user moves it.
    void scrollToTime(std::int64_t second);
    /// Goes with the clock from now on.
    void scrollToNow() { m_isAtLiveEnd = true; }
    /// The user has moved it to its upper end, or nobody has moved it away from there.
    bool isAtLiveEnd() const { return m_isAtLiveEnd; }

    /// Of the camera's first recording.
    void setEarliestTime(std::int64_t second);
    /// The camera hangs upside down.
    void setOverturned(bool overturned) { m_isOverturned = overturned; }

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;
    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void onTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void onTouchCancelled(engine::Touch* touch, engine::Event* event) override;
    bool followScroll(const engine::EventScroll& event) override;

private:
    bool init(const engine::Size& size);
    using Layout::init;
    /// False when the page refuses.
    bool startMoving();
    void moveBy(float points);
    void glide(float seconds);
    void tapAt(const engine::Vec2& worldPoint);

    /// 0 is the one on top.
    ScrollCell* getRow(std::size_t index) const;
    void placeRows();
    void markMinutes(ScrollCell& row) const;
    void choosePictures() const;

    Page& m_page;
    EventPictures m_pictures;
    std::vector<ScrollCell*> m_rows; // children
    std::int64_t m_topSlot = 0;      // the time of the row on top, in rows since 1970

    double m_moment = 0; // in seconds since 1970
    std::int64_t m_earliest = 0;
    bool m_isAtLiveEnd = true;
    bool m_isOverturned = false;

    bool m_isMoved = false;   // by the user
    bool m_isHeld = false;    // by a finger
    bool m_isRefused = false; // the finger's drag: the page isn't asked again for each step of it
    engine::ui::DragHistory m_dragHistory;
    float m_glide = 0; // points that it still moves by itself
    float m_pause = 0; // seconds that it may stand until the user has done with it
};
