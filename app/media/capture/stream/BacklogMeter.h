#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

/// Finds out which bit rate a reader manages, when pictures pile up before it. Times in milliseconds.
class BacklogMeter {
public:
    /// After each read: gives the bits a second once a backlog has lasted for three seconds, and 0 an hour after the
    /// last one, when the usual rate may be tried again.
    std::optional<int> count(int waitingPictures, std::size_t size, std::int64_t now);

private:
    std::optional<std::int64_t> m_backlogStart;
    std::int64_t m_bytes = 0; // read since then
    std::optional<std::int64_t> m_lastReport;
};
