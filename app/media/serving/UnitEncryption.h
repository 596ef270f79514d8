#pragma once

#include "app/media/format/StreamFrame.h"
#include "app/net/RelayPage.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// A part of a stream as it travels and as recordings keep it.
struct EncryptedPiece {
    RelayPage::StreamData kind = RelayPage::StreamData::PIECE;
    std::uint32_t time = 0; // of a whole unit
    std::string bytes;      // empty when there is no valid key

    bool isWholeUnit() const { return kind == RelayPage::StreamData::WHOLE_UNIT; }
};

/// Encrypts a stream with the account's stream key, so that viewers can begin at its key frames: these alone, and all
/// that lies between two of them in one chain. Used by one thread.
class UnitEncryption {
public:
    /// What can go now, in this order; the last bytes wait for the next unit. A frame that stands alone ends the chain.
    std::vector<EncryptedPiece> encrypt(const StreamFrame& frame, bool isAlone);
    /// What still waits when the stream has ended.
    std::vector<EncryptedPiece> finish();
    /// Forgets what waits: a piece was lost, and nobody can read the rest of the chain.
    void dropChain();

private:
    void endChain(std::vector<EncryptedPiece>& pieces);

    std::string m_waiting; // less than a block between calls
    std::array<unsigned char, 16> m_chain{};
};

/// Which key frames of this device's own stream stand alone: the first, then one a second at the most.
class LoneKeyFrames {
public:
    bool take(const StreamFrame& frame);
    std::uint32_t getLastTime() const { return m_lastTime.value_or(0); }

private:
    std::optional<std::uint32_t> m_lastTime;
};
