#pragma once

#include "app/media/player/PageLink.h"
#include "app/media/player/PictureQueue.h"
#include "app/media/player/PlayerInput.h"
#include "app/media/player/PlayerOptions.h"

#include <atomic>
#include <future>
#include <memory>
#include <string>

class PacketQueues;
class StreamDecoder;

/// Plays one stream from its opening to its end.
class StreamPlayer {
public:
    StreamPlayer(PlayerPage& page, const PlayerOptions& options);

    /// Reads the stream on the calling thread, and has others decode it. Returns soon after `detach`, not before; a
    /// network may take a tenth of a second. `predecessor`: see UrlInput.
    void play(const std::string& url, const std::shared_future<void>& predecessor);

    /// Any thread. Stops everything and forgets the page.
    void detach() { m_page.cut(); }
    /// Any thread. See `getVideoFrame`.
    void setShownRows(int rows) { m_shownRows = rows; }
    /// As PictureQueue tells; none after `detach`.
    std::shared_ptr<const PlayerPicture> takePicture(PlayerTime end, const std::stop_token& stop);

private:
    void reportStreams(const PlayerInput& input);
    void readPackets(PlayerInput& input, PacketQueues& packets);
    /// Of a picture's packet; `packets` are those before it. What is recorded goes on after a wait where it had
    /// stopped, sound and all.
    void noteArrival(double time, const PacketQueues& packets);

    // On threads of their own
    void showPictures(StreamDecoder& decoder, double frameDuration, const PacketQueues& packets);
    void playSound(StreamDecoder& decoder);

    PageLink m_page;
    const std::stop_token m_stop;
    const PlayerOptions m_options;
    std::atomic<int> m_shownRows = 0;
    std::atomic<bool> m_soundOn = false;
    PlayerClock m_clock;
    PlayerClock m_arrivals; // only of a live stream
    PictureQueue m_pictures;
};
