#pragma once

#include "app/media/format/StreamFrame.h"

#include <array>
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

/// Cuts the bytes of a stream or a recording into its units:
///
///   type (1) | timestamp (4, big-endian) | payload length (4, big-endian) | payload
///
/// Wherever encryption began anew, call `clear` first. Bytes without a unit's beginning end the cutting until then: the
/// zeros that fill up the last block, or a boundary that was lost.
class FrameUnits {
public:
    void append(std::string_view decrypted);
    /// Whole blocks, which follow those before.
    void appendEncrypted(std::string_view blocks, const std::string& key);
    /// The next whole unit that has a payload.
    std::optional<StreamFrame> next();
    void clear();

private:
    std::string m_bytes;
    std::size_t m_taken = 0; // of m_bytes; removed once for each `append`
    bool m_ended = false;
    std::array<unsigned char, 16> m_chain{}; // the last encrypted block
};
