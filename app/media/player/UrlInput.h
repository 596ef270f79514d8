#pragma once

#include "app/media/player/PlayerClock.h"
#include "app/media/player/PlayerInput.h"

#include <future>
#include <stop_token>
#include <string>

struct AVDictionary;
struct AVFormatContext;

/// Plays an address in the network.
class UrlInput : public PlayerInput {
public:
    /// Opens the address once `predecessor` is done: some cameras take one viewer at a time.
    UrlInput(const std::string& url, PlayerSeconds longestSilence, std::shared_future<void> predecessor,
             const std::stop_token& stop);
    ~UrlInput() override;
    UrlInput(const UrlInput&) = delete;
    UrlInput& operator=(const UrlInput&) = delete;

    bool open() override;
    Result read(AVPacket& packet) override;

private:
    bool findHost() const;
    int connect(const char* transport);
    void findStreams();
    std::optional<Stream> describe(int index) const;
    bool isGivenUp() const;

    const std::string m_url;
    const PlayerSeconds m_longestSilence;
    const std::shared_future<void> m_predecessor;
    const std::stop_token m_stop;
    AVFormatContext* m_context = nullptr;
    PlayerTime m_lastNews; // the last packet, or the beginning of an attempt to connect
    bool m_atEnd = false;
};
