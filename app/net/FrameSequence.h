#pragma once

#include <cstdint>
#include <mutex>

/// Numbers the frames of one connection: 0, 1, 2 ... 100,000,000 and then from 1 again. Any thread.
class FrameSequence {
public:
    explicit FrameSequence(std::uint32_t first = 0) : m_next(first) {}

    std::uint32_t take();
    /// What `take` gives next, unless another thread takes it first.
    std::uint32_t getNext() const;

private:
    mutable std::mutex m_mutex;
    std::uint32_t m_next; // guarded by m_mutex
};
