#pragma once

#include "app/foundation/LangText.h"
#include "app/player/RecordingPlayback.h"
#include "app/player/timeline/RecordingControls.h"
#include "app/player/timeline/RecordingScrollView.h"
#include "app/player/timeline/SegmentWindow.h"

#include <cstdint>
#include <optional>

/// Leads the user of a camera's page through its recordings, and back to the live picture: with the time line, the
/// slider, the date picker and the buttons. Main thread only.
///
/// All moments are in milliseconds since 1970.
class RecordingNavigation final : private RecordingScrollView::Page {
public:
    /// What it wants of the camera's page.
    class Page {
    public:
        /// End the live stream; a recording is to be shown.
        virtual void leaveLive() = 0;
        virtual void goLive() = 0;
        virtual void setBusy(bool busy) = 0;
        /// A text in place of the picture; none for the picture.
        virtual void setStatusText(std::optional<TextId> text) = 0;
        virtual void showMoment(std::int64_t moment) = 0;
        /// In the middle, upright for the user.
        virtual void showPopup(engine::Node* popup) = 0;
        virtual void showMessage(TextId text) = 0;
        /// The user has touched a control. False when it must wait for the answer to a question.
        virtual bool useControls() = 0;

    protected:
        ~Page() = default;
    };

    /// The time line becomes a child of `parent`.
    RecordingNavigation(Page& page, RecordingPlayback& playback, int cameraId, engine::Node& parent);
    ~RecordingNavigation();

    void showUpright();
    void showFullScreen();
    RecordingControls& getControls() { return m_controls; }

    /// Plays from a moment on, as soon as it's known what was recorded then.
    void play(std::int64_t moment);
    /// The same for something that happened then: when that was just now, it waits for the end of the recording.
    void playEvent(std::int64_t moment);
    /// The page plays live again.
    void onLive();
    /// All that was known when they began to play has been shown.
    void onRecordingsEnded();
    bool isLive() const { return m_isLive; }

    void update(float seconds);
    void take(const RecordingListReply& reply);
    void take(const EventListReply& reply);

private:
    enum class Drag { NONE, TIME_LINE, SLIDER };

    // The time line

    const RecordingFileData* findRecordingAt(std::int64_t second) override;
    bool isOfflineAt(std::int64_t second) override;
    bool onTimelineDragStarted() override;
    void onTimelineDragEnded() override;
    void seekRecordingTo(std::int64_t second) override;

    // The slider

    void onSliderDragged();
    void onSliderReleased();

    // Buttons

    void pickDate();
    void onDatePicked(std::int64_t moment);
    void goToPrevious();
    void goToNext();
    void chooseSpeed();

    /// Plays from a moment on. Where there is a gap it begins with what was recorded next, or else with what was
    /// recorded in the two hours round the moment.
    void playFrom(std::int64_t moment);
    void leaveGap(std::int64_t moment);
    void leaveLive();
    /// Ends all that plays or is awaited.
    void stop();
    void setSpeed(int speed);
    /// Whether the service has told what was recorded then.
    bool isKnown(std::int64_t moment) const;
    /// Recordings are listed once they are complete.
    bool isBeingRecorded(std::int64_t event) const;
    /// The segment's recordings without those that are expiring, after the one that has begun before it if that is the
    /// moment's.
    RecordingPlayback::FileList createPlayList(const RecordingSegment& segment, std::int64_t moment) const;
    /// What was recorded next after a moment, however much later that was. After the last recording there is the live
    /// picture, unless another moment is given.
    void playNextAfter(std::int64_t moment, std::optional<std::int64_t> otherwise = std::nullopt);
    void takeNext(const RecordingListReply& reply);
    void onNothingNext();
    bool startPlayback(const RecordingSegment& segment, std::int64_t moment);
    void startDrag(Drag drag);
    void showPreview(std::int64_t moment);
    void showStatus(std::int64_t moment);
    void showMoment(std::int64_t moment);
    void refreshSlider();

    Page& m_page;
    RecordingPlayback& m_playback;
    unsigned m_cameraId;
    SegmentWindow m_window;
    RecordingControls m_controls;
    engine::RefPtr<RecordingScrollView> m_timeline;

    bool m_isLive = true;
    int m_speed = 0; // seconds from picture to picture; 0 for the recording's own
    std::int64_t m_moment = 0;
    std::optional<std::int64_t> m_wanted;   // until it's known what was recorded then
    std::optional<std::int64_t> m_after;    // until it's known what was recorded next
    std::optional<std::int64_t> m_instead;  // of the live picture, when nothing was
    float m_patience = 0;                   // seconds that are left for that
    std::int64_t m_event = 0;               // that was asked for last
    std::int64_t m_from = 0;                // likewise, to play from then on
    std::optional<std::int64_t> m_recorded; // while what happened then is still being recorded
    RecordingFileData m_lastPlayed;         // at the end of the play list
    std::int64_t m_filmEnd = 0;             // in the play list; where it begins, if there are only pictures
    bool m_isFilmAwaited = false;           // while an alarm's picture is shown
    bool m_isNothingShown = false;          // but a text that says why
    Drag m_drag = Drag::NONE;
    float m_previewPause = 0; // seconds until the next picture of a drag
    float m_sliderPause = 0;  // seconds until the slider's range is brought up to date
};
