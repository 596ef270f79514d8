#pragma once

#include <memory>
#include <mutex>
#include <stop_token>
#include <thread>

class StreamIntake;
class VideoPlayer;
struct PlayerPicture;
struct StreamHeader;

/// Shows recorded pictures as they come, without sound and without a pace of their own: while a recording is played
/// fast, and while the user looks for a moment. They are key frames, which the page's intake holds. Main thread only.
class VideoSpeedPlay {
public:
    VideoSpeedPlay(StreamIntake& intake, VideoPlayer& screen) : m_intake(intake), m_screen(screen) {}
    ~VideoSpeedPlay();

    /// Begins, or goes on with the pictures of another file.
    void show(std::shared_ptr<const StreamHeader> header);
    /// The last picture stays.
    void stop();
    void update();

private:
    void decode(int width, int height, const std::stop_token& stop);

    StreamIntake& m_intake;
    VideoPlayer& m_screen;

    std::mutex m_mutex;
    std::shared_ptr<const StreamHeader> m_header;   // guarded by m_mutex, as the next
    std::shared_ptr<const PlayerPicture> m_picture; // the newest, until it's shown
    std::jthread m_decoder;
};
