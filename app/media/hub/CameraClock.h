#pragma once

#include <cstdint>
#include <optional>

/// When an IP camera's pictures and sound were made, in milliseconds. The camera itself says so, until its clock proves
/// wrong: some have none and begin anew with each of their reports, others set theirs in mid-stream. From then on the
/// stream counts by arrival, or its recordings would be cut to seconds or last for hours.
class CameraClock {
public:
    /// For each picture and block of sound, in their order. `arrival` is by a clock that nobody sets.
    std::uint32_t follow(bool isSound, std::uint32_t time, std::int64_t arrival);

private:
    struct Stream {
        std::int64_t latest = -1; // of its times; below 0 before the first
        std::int64_t former = -1; // the latest before that one: pictures between the two may come after both
        bool isInStep = false;    // with the other, by a jump
        bool isTrusted = true;
    };

    bool isJump(const Stream& stream, std::int64_t time, std::int64_t arrival) const;

    Stream m_streams[2];                // the pictures, and the sound
    std::optional<std::int64_t> m_lead; // of trusted times over their arrival, when the network delivers at once
};
