#pragma once

#include "app/media/capture/stream/BacklogMeter.h"
#include "app/media/capture/stream/ByteRing.h"
#include "app/media/capture/stream/StreamReader.h"

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

/// The queue of one reader of the `CameraServer`. It holds whole units only, and begins with a key frame. Times in
/// milliseconds. Any thread.
class StreamSlot {
public:
    /// Before each unit of H.264 that a reader gets.
    static constexpr std::string_view START_CODE{"\0\0\0\1", 4};

    /// What its reader's slowness means for the encoder, and what stays for the next reader.
    struct Kind {
        std::size_t capacity;
        bool adaptsBitrate;
        bool keepsParameterSets;
    };

    struct ParameterSets {
        std::string sequence;
        std::string picture;
    };

    explicit StreamSlot(const Kind& kind) : m_kind(kind), m_ring(kind.capacity) {}

    void putVideo(std::string_view unit, std::int64_t now);
    void putAudio(std::string_view frame, std::int64_t now, std::uint32_t age);

    /// The one before loses the slot; what is queued stays.
    void attach(int readerId, std::int64_t now);
    bool isFree() const { return isHeldBy(NOBODY); }
    bool isHeldBy(int readerId) const;
    void clear();

    /// Nothing until the encoder has sent both.
    std::optional<ParameterSets> getParameterSets() const;
    /// `bitrate` becomes what the reader's `BacklogMeter` says.
    StreamReader::Result read(int readerId, StreamFrame& frame, std::int64_t now, std::optional<int>& bitrate);
    void wait(int readerId, std::chrono::milliseconds limit) const;

private:
    static constexpr int NOBODY = 0;

    struct Record {
        std::uint8_t type;
        std::uint32_t time; // when it came
        std::uint32_t age;  // by then
        std::uint32_t size;
    };

    // All with m_mutex held

    void putKeyFrame(std::string_view unit);
    void putPicture(std::string_view unit);
    void write(std::uint8_t type, std::initializer_list<std::string_view> parts, std::uint32_t age = 0);
    void dropAll();
    std::uint32_t getTime(std::int64_t now) const { return static_cast<std::uint32_t>(now - m_attachTime); }

    const Kind m_kind;

    mutable std::mutex m_mutex; // guards all that follows
    mutable std::condition_variable m_changed;
    ByteRing m_ring;
    int m_pictures = 0; // in the ring
    bool m_awaitsKeyFrame = true;
    std::uint32_t m_lastOffer = 0;
    ParameterSets m_parameterSets;
    int m_readerId = NOBODY;
    std::int64_t m_attachTime = 0;
    BacklogMeter m_backlog;
};
