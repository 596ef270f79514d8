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
/// What is shown is decided in `proceed`:
/// - the recordings of the moment that the user has chosen, from there on;
/// - then whatever was recorded next, however much later that was, and after the last recording the live picture;
/// - of an alarm that has just happened, its single pictures or else "Recording", until there is a film of it;
/// - where nothing was recorded, a text that says why.
/// Nothing is shown twice unless the user goes back to it.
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
    /// The camera hangs upside down.
    void setOverturned(bool overturned) { m_timeline->setOverturned(overturned); }

    /// Plays from a moment on, as soon as it's known what was recorded then.
    void play(std::int64_t moment);
    /// The same for something that happened then: when that was just now, it waits for the end of the recording.
    void playEvent(std::int64_t moment);
    /// The page plays live again.
    void onLive();
    /// All that was known when they began to play has been shown.
    void onRecordingsEnded();
    bool isLive() const { return m_state == State::LIVE; }

    void update(float seconds);
    void take(const RecordingListReply& reply);
    void take(const EventListReply& reply);

private:
    enum class State {
        LIVE,
        PLAYING,
        AWAITS_LIST, // of what was recorded at the moment
        AWAITS_FILM, // of what has just happened
        AWAITS_NEXT, // what was recorded next
        NOTHING,     // but a text that says why
        TIME_LINE,   // which the user drags
        SLIDER       // likewise
    };
    enum class Search {
        MOMENT,  // what was recorded then
        NEAREST, // what was recorded next after the moment, or else in the two hours round it
        NEXT     // what hasn't been shown yet, or else the live picture
    };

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

    // What is shown

    /// `event` is when something happened that may still be being recorded.
    void lookFor(Search search, std::int64_t moment, std::int64_t event = 0);
    /// Shows what is looked for, waits for it, or says why there is nothing. Whenever there may be a new answer: when
    /// the user has chosen, when all that played has ended, and when the service has told what was awaited.
    void proceed();
    void enter(State state, std::optional<TextId> text = std::nullopt);
    /// Whether the service has told what was recorded at the moment.
    bool isKnown() const;
    /// False when there is nothing to play.
    bool startPlayback();
    /// Of the two hours round the moment.
    RecordingPlayback::FileList createPlayList() const;
    bool isNew(const RecordingFileData& recording) const;
    /// Whether something has just happened of which there is no film yet: recordings are listed once they are complete.
    bool isFilmAwaited() const;
    void askForNext();
    /// From when on there may be something new.
    std::int64_t getNextStart() const;
    std::int64_t getShownEnd() const;
    void takeNext(const RecordingListReply& reply);
    void onNothingNext();
    /// Ends all that is shown or awaited, the live picture too.
    void stop();
    void setSpeed(int speed);
    /// Whether what was recorded at the moment is gone.
    bool hasExpired() const;
    /// Why there is no picture of the moment.
    TextId findReason() const;
    /// The user has chosen a moment without a picture.
    bool isNothingThere() const { return m_state == State::NOTHING && m_search == Search::MOMENT; }
    void startDrag(State drag);
    void showPreview(std::int64_t moment);
    void showMoment(std::int64_t moment);
    void refreshSlider();

    Page& m_page;
    RecordingPlayback& m_playback;
    unsigned m_cameraId;
    SegmentWindow m_window;
    RecordingControls m_controls;
    engine::RefPtr<RecordingScrollView> m_timeline;

    State m_state = State::LIVE;
    Search m_search = Search::MOMENT;
    std::int64_t m_moment = 0;      // that is shown or looked for
    std::int64_t m_event = 0;       // whose film may still be awaited; 0 for none
    std::int64_t m_filmEnd = 0;     // up to which all films have been shown, or are in the play list
    std::int64_t m_pictureTime = 0; // likewise, of the last single picture; 0 for none
    bool m_endsWithPicture = false; // the play list; it stays on the screen
    float m_patience = 0;           // seconds that are left for an answer about the next recording
    int m_speed = 0;                // seconds from picture to picture; 0 for the recording's own
    float m_previewPause = 0;       // seconds until the next picture of a drag
    float m_sliderPause = 0;        // seconds until the slider's range is brought up to date
};
