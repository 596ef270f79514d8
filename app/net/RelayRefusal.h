#pragma once

// The reply to a viewer who can't have a camera's live stream

/// Its "code" when there is no stream for him. He asks no more by himself.
inline constexpr int NO_RELAY = 144;
/// A member besides, set when somebody else has the stream: he may ask again after a while.
inline constexpr char IS_WATCHED[] = "isWatched";
