#pragma once

#include "app/net/FrameFormat.h"

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>

/// Cuts server frames out of a byte stream. Used by one receive thread.
///
/// Bytes that can't be a frame cost everything received with them: the splitter starts anew with the next chunk that
/// begins like a frame.
class FrameSplitter {
public:
    /// Gets the encryption and the decrypted payload, header included.
    using PayloadHandler = std::function<void(FrameEncryption encryption, std::string_view payload)>;
    using KeySource = std::function<std::string()>;

    /// `frameKey` is asked for each AES frame, since any frame may bring a new key into force.
    FrameSplitter(KeySource frameKey, PayloadHandler deliver);

    /// Takes what was read, and delivers each whole, verified frame that has a body.
    void feed(std::string_view chunk);

    /// Forgets an unfinished frame, for a new connection.
    void reset() { m_pending.clear(); }

private:
    /// Gives what is left: the start of an unfinished frame, or nothing.
    std::string_view takeFrames(std::string_view bytes);
    void open(FrameEncryption encryption, std::string_view payload);

    KeySource m_frameKey;
    PayloadHandler m_deliver;
    std::string m_pending; // an unfinished frame
};
