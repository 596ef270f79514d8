#pragma once

#include "app/media/capture/stream/StreamReader.h"

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string_view>

class StreamSlot;

/// Hands the stream of this device's own camera round within the program; the network is served by others. The encoders
/// leave their units here, and everybody who sends or stores them fetches them. Each reader has a slot with a queue of
/// its own, so a slow one holds up nobody: it loses what doesn't fit and goes on with the next key frame.
///
/// A reader's life:
///
///     auto reader = CameraServer::getInstance()->attachReader(); // until it's destroyed
///     std::optional<StreamHeader> header = reader.getHeader();   // ask again for up to 5 s while there is none
///     while (!isStopped)
///         switch (reader.getData(frame)) {
///         case StreamReader::Result::FRAME: send(frame); break;
///         case StreamReader::Result::NOTHING: reader.waitForData(); break;
///         case StreamReader::Result::LOST: return; // another one took the slot, or the format changes
///         }
///
/// Any thread may call anything.
class CameraServer {
public:
    /// Milliseconds by a clock that nobody sets.
    using Clock = std::function<std::int64_t()>;
    /// Gets the bits a second that the slowest reader manages of those who fall behind; 0 when the usual bit rate may
    /// return. Runs on a reader's thread, and mustn't call back.
    using BitrateCallback = std::function<void(int bitrate)>;

    /// The one for the device's camera. It tells its `CameraController` which bit rate viewers manage. Never destroyed.
    static CameraServer* getInstance();

    CameraServer(Clock clock, BitrateCallback onBitrate);
    ~CameraServer();

    // ---- Readers

    // The first two have a slot once the camera has created it. Whoever reads there loses it to the next one, who goes
    // on with what is queued.

    std::optional<StreamReader> attachLocalStream();
    std::optional<StreamReader> attachRelayStream();
    /// One of four slots; when all are taken, the last one changes hands.
    StreamReader attachReader();

    // ---- The camera

    void createLocalStream();
    void createRelayStream();
    /// For the stream's header.
    void setPictureSize(int width, int height);

    /// One H.264 unit without its start code.
    void putVideo(std::string_view unit);
    /// One AAC frame without an ADTS header. It comes later than the pictures of that moment: by its age.
    void putAudio(std::string_view frame, std::chrono::milliseconds age = {});

    /// All readers lose their slots: the format changes.
    void reset();

private:
    friend class StreamReader;

    enum SlotIndex : std::size_t { LOCAL, RELAY, FIRST_READER, LAST_READER = 5, SLOT_COUNT };

    // All with m_mutex held

    void create(std::size_t index);
    StreamReader attach(std::size_t index);
    void free(std::size_t index);
    /// What the slot's reader manages; 0 when it manages the usual bit rate, or has gone.
    void setBitrate(std::size_t index, int bitrate);

    void detach(const std::shared_ptr<StreamSlot>& slot, int readerId);
    void adapt(const std::shared_ptr<StreamSlot>& slot, int readerId, int bitrate);

    const Clock m_clock;
    const BitrateCallback m_onBitrate;
    std::atomic<std::uint32_t> m_pictureSize = 0; // width << 16 | height

    std::mutex m_mutex; // taken before a slot's own
    std::array<std::shared_ptr<StreamSlot>, SLOT_COUNT> m_slots;
    std::array<int, SLOT_COUNT> m_bitrates{};
    int m_lastReaderId = 0;
};
