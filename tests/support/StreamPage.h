#pragma once

#include "app/media/format/StreamHeader.h"
#include "app/media/player/PlayerPage.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <vector>

/// A page that hands out what a test gives it, and notes what the player tells.
class StreamPage : public PlayerPage {
public:
    void push(const StreamFrame& frame) {
        {
            const std::lock_guard lock(m_mutex);
            m_frames.push_back(frame);
        }
        m_arrived.notify_one();
    }

    std::shared_ptr<const StreamHeader> getStreamHeader() override { return header; }
    std::optional<StreamFrame> popStreamFrame(const std::stop_token& stop) override {
        std::unique_lock lock(m_mutex);
        if (!m_arrived.wait(lock, stop, [this] { return !m_frames.empty(); }))
            return std::nullopt;
        StreamFrame frame = std::move(m_frames.front());
        m_frames.pop_front();
        return frame;
    }
    bool isSoundOn() override { return soundOn; }
    void onPlayerReadEnded() override { ++readEnds; }
    void onPlayerStreams(const PlayedStream& video, const PlayedStream* audio) override {
        videoIndex = video.index;
        audioIndex = audio ? audio->index : -1;
    }
    void onPlayerPacket(const AVPacket&) override { ++packets; }

    std::shared_ptr<const StreamHeader> header;
    std::atomic<bool> soundOn = false;
    std::atomic<int> readEnds = 0;
    std::atomic<int> videoIndex = -1;
    std::atomic<int> audioIndex = -1;
    std::atomic<int> packets = 0;

private:
    std::mutex m_mutex;
    std::condition_variable_any m_arrived;
    std::deque<StreamFrame> m_frames;
};
