#pragma once

#include "app/media/format/StreamFrame.h"
#include "app/media/format/StreamHeader.h"

#include <chrono>
#include <memory>
#include <optional>

class CameraServer;
class StreamSlot;

/// Somebody's hold on a slot of the `CameraServer`; gives it back when destroyed. For one thread at a time.
class StreamReader {
public:
    enum class Result {
        FRAME,
        NOTHING, // yet
        LOST     // the slot, for good
    };

    StreamReader(CameraServer& server, std::shared_ptr<StreamSlot> slot, int id);
    ~StreamReader();
    StreamReader(StreamReader&& other) noexcept;
    StreamReader& operator=(StreamReader&& other) noexcept;

    /// Nothing until the encoder's first key frame. `toBytes` gives it as it travels.
    std::optional<StreamHeader> getHeader() const;

    /// The next unit. The first is a key frame, with its parameter sets before it; units of H.264 have start codes, and
    /// AAC frames no ADTS header. Times are those of reading, in milliseconds since the reader attached; sound, which
    /// comes later than the pictures of its moment, has their time. Reuse the frame: its payload keeps its memory.
    Result getData(StreamFrame& frame);

    /// Returns when there may be something, at the latest after `limit`.
    void waitForData(std::chrono::milliseconds limit = std::chrono::milliseconds(50)) const;

private:
    void detach();

    CameraServer* m_server;
    std::shared_ptr<StreamSlot> m_slot; // null after a move
    int m_id;
};
