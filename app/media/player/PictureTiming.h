#pragma once

#include "app/media/player/PlayerClock.h"

#include <optional>

/// Decides when pictures are due, by their own times. Jumps in these don't stop the picture.
class PictureTiming {
public:
    /// `arrivals` tells which time of a live stream comes in just now: what is shown doesn't fall far behind. NaN for
    /// what is no live stream.
    explicit PictureTiming(const PlayerClock& arrivals) : m_arrivals(arrivals) {}

    struct Picture {
        double time = 0;     // in the stream, in seconds, or NaN
        double duration = 0; // seconds, for when the times don't tell; 0 when unknown
    };

    /// The first picture is due at once.
    PlayerTime getDueTime(const Picture& next) const;
    /// Goes on to the next picture, when it is due.
    void advance(const Picture& next, PlayerTime now);
    /// Whether the one that `advance` took should give way to the one behind it.
    bool isOver(const Picture& following, PlayerTime now) const;

private:
    const PlayerClock& m_arrivals;
    std::optional<Picture> m_current;
    PlayerTime m_since; // when the current picture was due
};
