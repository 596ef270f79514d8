#pragma once

#include "app/media/recordings/NetCameraEventsV3.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>

class StreamIntake;
struct StreamHeader;

/// Plays recordings on a camera's page: reads them, and fills the page's intake in time, from which the player or the
/// view for fast playing takes them. Whoever moves through the recordings chooses the list, which may be exchanged with
/// each call; this knows no time line, no slider and no buttons. Main thread only.
///
/// All moments are in milliseconds since 1970.
class RecordingPlayback {
public:
    using FileList = NetCameraEventsV3::FileList;

    /// What it wants of the page.
    class Page {
    public:
        /// Start the player on PAGE_STREAM; it is stopped. `header` is what `PlayerPage::getStreamHeader` gives then.
        virtual void playRecordedStream(std::shared_ptr<const StreamHeader> header) = 0;
        /// Show the intake's pictures at once, as they come: for fast playing and previews. Comes with each file, also
        /// while they are shown already.
        virtual void showRecordedPictures(std::shared_ptr<const StreamHeader> header) = 0;
        /// End both. The last picture may stay.
        virtual void stopRecordedStream() = 0;
        /// Pictures are awaited, or have come.
        virtual void setBusy(bool busy) = 0;
        /// The last recording of the list has been shown to its end. It may start another list, or go back to live.
        virtual void onRecordingsEnded() = 0;

    protected:
        ~Page() = default;
    };

    RecordingPlayback(Page& page, StreamIntake& intake) : m_page(page), m_intake(intake) {}
    ~RecordingPlayback();

    // Each of these ends what this has played before. End the live stream first. The list must hold no expired
    // recordings. False, with everything stopped, when it has none for the moment (`Reach::PLAYING`).

    bool play(FileList files, std::int64_t moment);
    /// One picture for each `step` seconds, two of them a second.
    bool playFast(FileList files, std::int64_t moment, int step);
    /// The picture of a moment, while the user looks for one; call it as the moment changes, at most ten times a
    /// second.
    bool showPreview(FileList files, std::int64_t moment);
    /// Before the page plays live, and when it leaves.
    void stop();

    /// In each frame of the page.
    void update(float seconds);
    /// The player shows a picture; `time` is in seconds of its stream.
    void onPicture(double time);

    /// Whether `play` or `playFast` goes on; previews don't count.
    bool isPlaying() const;
    bool isFast() const;
    /// Of the picture that is shown, to the second; for clock, slider and time line. Before the first one, the moment
    /// that was asked for.
    std::int64_t getMoment() const { return m_moment; }

private:
    enum class Mode { IDLE, NORMAL, FAST, PREVIEW };

    /// From one time of the player's stream on, what was recorded from a moment on is shown.
    struct Passage {
        double time; // seconds
        std::int64_t moment;
    };

    bool start(Mode mode, const FileList& files, std::int64_t moment, int fastStep);
    void end();

    void playNormal();
    /// Whether the player should get more; it is never far behind.
    bool isReadingDue() const;
    /// Into m_held. False when there is nothing to read now.
    bool readUnit();
    /// False when the one that is held must wait.
    bool queueUnit();
    bool beginFile();
    bool isShownToEnd() const;

    void playFast();
    void showPicture(StreamFrame frame, std::int64_t moment);

    Page& m_page;
    StreamIntake& m_intake;
    NetCameraEventsV3& m_recordings = *NetCameraEventsV3::getInstance();

    Mode m_mode = Mode::IDLE;
    std::int64_t m_moment = 0;
    float m_sincePicture = 0; // seconds

    // At normal speed. Times without a unit are in those of the header, in the player's stream.
    std::shared_ptr<const StreamHeader> m_header; // of what the player plays; null before the first unit
    std::optional<StreamFrame> m_held;            // read, but not yet queued
    bool m_isHeldFirst = false;                   // of its file
    bool m_isReadToEnd = false;
    bool m_isPicture = false; // the player shows a single one, for a while
    std::deque<Passage> m_passages;
    std::uint32_t m_fileTime = 0;      // of the present file's first unit
    std::uint32_t m_fileTimestamp = 0; // what that unit says itself
    std::uint32_t m_lastTime = 0;
    std::uint32_t m_lastPictureTime = 0;
    double m_shownTime = 0; // seconds

    std::string m_preview; // file and second that were asked for last
};
