#pragma once

#include <atomic>
#include <chrono>
#include <cstddef>
#include <string>
#include <string_view>

class CameraServer;

/// What comes after the encoder (`H264Encoder`): brings its units to the `CameraServer`, slices of one picture
/// together, and keeps the stream's figures. For the encoder's thread, but for the figures.
class FFmpegEncoder {
public:
    explicit FFmpegEncoder(CameraServer& server) : m_server(server) {}

    /// One unit without its start code.
    void pushNal(std::string_view unit);
    /// No slice of that picture follows.
    void endPicture();

    // Of the last five seconds. Any thread.

    int getBitrate() const { return m_bitrate; } // in kbit/s
    int getFrameRate() const { return m_frameRate; }

private:
    using Clock = std::chrono::steady_clock;

    void pushSlice(std::string_view slice);
    void count(std::size_t size);

    CameraServer& m_server;
    std::string m_slice; // the picture's first, while another one may follow

    Clock::time_point m_start = Clock::now(); // of the next figures
    std::size_t m_bytes = 0;
    int m_pictures = 0;
    std::atomic<int> m_bitrate = 0;
    std::atomic<int> m_frameRate = 0;
};
