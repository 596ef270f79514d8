#pragma once

#include "app/media/player/PlayerPage.h"

#include <cstdint>
#include <memory>
#include <string>

struct AVFormatContext;
struct AVStream;

/// Saves what plays as an MP4 file. Pictures and sound go there as the camera sent them. For one thread at a time.
class Mp4Writer {
public:
    /// What tells the time of a packet: itself, or the moment when it is written.
    enum class Clock { OF_PACKETS, OF_WRITING };

    /// The pictures of a camera that hangs upside down go there as they are, and players turn them.
    Mp4Writer(const std::string& path, const PlayedStream& video, const PlayedStream* audio,
              Clock clock = Clock::OF_PACKETS, bool isOverturned = false);
    ~Mp4Writer();
    Mp4Writer(const Mp4Writer&) = delete;
    Mp4Writer& operator=(const Mp4Writer&) = delete;

    /// False when the file can't be written; packets are ignored then.
    bool isOpen() const { return m_context != nullptr; }
    /// The file begins with the first key frame.
    void write(const AVPacket& packet);
    /// Gives the number of packets in the file; 0 when it can't be played, as after a disk has run full.
    std::int64_t close();
    /// Why the file couldn't be opened, or can't be played.
    bool hasFilledDisk() const { return m_hasFilledDisk; }

private:
    struct Track {
        int index = -1; // of its packets
        AVRational timeBase = {1, 1000};
        AVStream* stream = nullptr;
        std::int64_t start = 0; // in the stream's time base, like the next
        std::int64_t lastTime = INT64_MIN;
    };

    void open(const std::string& path);
    void addTrack(Track& track, const PlayedStream& source);
    void turnPictures();
    void begin(const AVPacket& keyFrame);
    void setTime(AVPacket& packet, Track& track) const;

    AVFormatContext* m_context = nullptr;
    Track m_video;
    Track m_audio;
    const Clock m_clock;
    std::int64_t m_begin = 0; // by the machine's clock, in microseconds; 0 before the first key frame
    std::int64_t m_packets = 0;
    bool m_hasFilledDisk = false;
};
