#pragma once

#include "app/media/recordings/NetCameraEventsV3.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>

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
    /// The picture of a moment, while the user looks for one; call it as the moment changes, at most ten times a second.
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
    Page& m_page;
    StreamIntake& m_intake;
    std::int64_t m_moment = 0;
};
