#pragma once

#include <cstddef>
#include <functional>
#include <string>

/// Cuts server frames out of a byte stream. Used by one receive thread.
///
/// Bytes that can't be a frame cost everything received with them: the splitter starts anew with the next chunk that
/// begins like a frame.
class FrameSplitter {
public:
    /// Gets the encryption and the decrypted payload, header included.
    using PayloadHandler = std::function<void(int encryption, std::string payload)>;
    using KeySource = std::function<std::string()>;

    /// `frameKey` is asked for the key of each AES frame, as a frame may bring a new one into force.
    FrameSplitter(KeySource frameKey, PayloadHandler deliver);

    /// Takes what was read, and delivers each whole, verified frame that has a body.
    void feed(const char* chunk, std::size_t size);

    /// Forgets an unfinished frame, for a new connection.
    void reset() { m_pending.clear(); }

private:
    /// Size of the frames and keep-alive bytes at the start of `bytes`; all of it when the rest is rubbish.
    std::size_t takeFrames(const char* bytes, std::size_t size);
    void open(int encryption, const char* payload, std::size_t size);

    KeySource m_frameKey;
    PayloadHandler m_deliver;
    std::string m_pending; // an unfinished frame
};
