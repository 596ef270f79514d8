#pragma once

#include <GLES2/gl2.h>

#include <array>
#include <cstddef>

namespace engine {

/// Buffers of the GL for data that changes often.
///
/// Writes go one behind the other and then on to the next buffer, so that neither the program waits for the GL nor
/// storage is allocated anew for each: fresh memory costs several times as much as filling it. Needs the current
/// context; main thread only.
class StreamBuffer {
public:
    StreamBuffer() = default;
    ~StreamBuffer();
    StreamBuffer(const StreamBuffer&) = delete;
    StreamBuffer& operator=(const StreamBuffer&) = delete;

    /// Makes the GL's objects. `capacity` is the least size of a buffer, in bytes, which then holds several writes.
    void create(std::size_t capacity);

    /// Returns where the data lies in the buffer `getName()`. It stays there until the next write.
    std::size_t write(const void* data, std::size_t size);
    GLuint getName() const { return m_names[m_current]; }

private:
    static constexpr std::size_t BUFFER_COUNT = 4; // the GL is seldom further behind

    std::array<GLuint, BUFFER_COUNT> m_names{};
    std::array<std::size_t, BUFFER_COUNT> m_sizes{}; // bytes
    std::size_t m_capacity = 0;
    std::size_t m_current = 0;
    std::size_t m_end = 0; // of the data in the current buffer
};

} // namespace engine
