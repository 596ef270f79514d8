#pragma once

#include "app/media/player/PlayerOptions.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

class PlayerPage;

// The player of live streams and recordings. It plays one at a time; reading, decoding and sound have threads of their
// own. To start: `startPlayer`, then call `getVideoFrame` over and over on a thread of your own. To stop:
// `playerDetachView`, `mediaQuit`, end your thread, `playerExit`.

/// Plays the units that the page hands out, in place of an address in the network.
inline constexpr char PAGE_STREAM[] = "/local/play.fm";

inline constexpr int ALL_ROWS = 0;

/// One decoded picture. Drop it soon: its memory is used again for later ones.
struct PlayerPicture {
    int width = 0;
    int height = 0;
    double time = 0;                      // in the stream, in seconds; NaN when the stream doesn't tell
    std::span<const std::uint8_t> pixels; // RGBA, rows from the top, without gaps
    float shape = 0;                      // height to width of what the camera took; 0 for that of the pixels
};

/// Main thread. Returns at once; what becomes of it, the page is told. Does nothing while another stream plays. `url`
/// may hold a user name and a password (percent-encoded); they are never logged.
void startPlayer(const std::string& url, PlayerPage& page, const PlayerOptions& options = UsualPlayerOptions);

/// The next picture, when its time has come. Waits for it, at most a tenth of a second; null then, and as soon as
/// `mediaQuit` is called. Pictures that are late are left out. For one thread at a time.
///
/// `shownRows` tells how many rows of the screen a picture fills, if known: the next pictures come without most of the
/// rows that nobody would see.
std::shared_ptr<const PlayerPicture> getVideoFrame(int shownRows = ALL_ROWS);

/// Any thread. From now on the page isn't called any more, and no picture comes.
void playerDetachView();

/// Any thread. Ends the present `getVideoFrame` and those after it at once, until the next start.
void mediaQuit();

/// Main thread. Ends playing, if something plays. Returns within milliseconds, whatever the network does.
void playerExit();
