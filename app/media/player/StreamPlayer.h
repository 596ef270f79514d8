#pragma once

#include "app/media/player/PageLink.h"
#include "app/media/player/PictureQueue.h"
#include "app/media/player/PlayerInput.h"
#include "app/media/player/PlayerOptions.h"

#include <future>
#include <memory>
#include <string>
#include <thread>

class PacketQueues;
class StreamDecoder;

/// Plays one stream from its opening to its end. Reads, decodes and sounds on threads of its own.
class StreamPlayer {
public:
    /// `predecessor`: see UrlInput.
    StreamPlayer(const std::string& url, PlayerPage& page, const PlayerOptions& options,
                 std::shared_future<void> predecessor);
    /// Waits for the threads; a network may keep them for a tenth of a second.
    ~StreamPlayer();
    StreamPlayer(const StreamPlayer&) = delete;
    StreamPlayer& operator=(const StreamPlayer&) = delete;

    /// Any thread. Stops everything and forgets the page.
    void detach() { m_page.cut(); }
    /// As PictureQueue tells; none after `detach`.
    std::shared_ptr<const PlayerPicture> takePicture(PlayerTime end, const std::stop_token& stop);

private:
    // On threads of their own
    void play();
    void showPictures(StreamDecoder& decoder, double frameDuration, const PacketQueues& packets);
    void playSound(StreamDecoder& decoder);

    void reportStreams();
    void readPackets(PacketQueues& packets);

    PageLink m_page;
    const std::stop_token m_stop;
    const PlayerOptions m_options;
    std::unique_ptr<PlayerInput> m_input;
    PlayerClock m_clock;
    PictureQueue m_pictures;
    std::jthread m_thread; // the last member: it uses the others
};
