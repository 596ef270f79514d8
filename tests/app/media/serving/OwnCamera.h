#pragma once

#include "app/media/capture/stream/CameraServer.h"
#include "app/media/format/StreamFrame.h"

#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <latch>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

/// This device's camera while it captures: a picture each 40 ms, each with a number of its own, and sound with every
/// one. A key frame comes each 600 ms, so that some are too early to stand alone.
class OwnCamera {
public:
    /// Who attaches afterwards gets whole key frames only.
    explicit OwnCamera(std::size_t keyFrameSize = 3000) {
        CameraServer* server = CameraServer::getInstance();
        server->createLocalStream();
        server->createRelayStream();
        server->setPictureSize(640, 480);
        m_thread = std::jthread([this, server, keyFrameSize](const std::stop_token& stop) {
            std::mutex mutex;
            std::condition_variable_any end;
            for (int picture = 0; !stop.stop_requested(); ++picture) {
                if (picture % 15 == 0) {
                    server->putVideo(SPS);
                    server->putVideo(PPS);
                    server->putVideo('\x65' + content(picture, keyFrameSize));
                } else {
                    server->putVideo('\x41' + content(picture, 100 + static_cast<std::size_t>(picture) % 37));
                }
                server->putAudio(content(picture, 13));
                if (picture == 0)
                    m_started.count_down();
                std::unique_lock lock(mutex);
                end.wait_for(lock, stop, std::chrono::milliseconds(40), [] { return false; });
            }
        });
        m_started.wait();
    }

    static std::string startCode() { return {0, 0, 0, 1}; }
    static std::string getExtradata() { return startCode() + SPS + startCode() + PPS; }

    /// Whether a viewer got pictures and sound in their order, without a gap or a wrong byte.
    static bool isWhole(const std::vector<StreamFrame>& frames) {
        int expected = -1;
        for (const StreamFrame& frame : frames) {
            std::string payload = frame.payload;
            if (!frame.isAudio()) {
                const std::string start =
                    frame.isKeyFrame() ? getExtradata() + startCode() + '\x65' : startCode() + '\x41';
                if (!payload.starts_with(start))
                    return false;
                payload.erase(0, start.size());
                if (expected >= 0 && std::stoi(payload) != expected)
                    return false;
                expected = std::stoi(payload) + 1;
            }
            if (payload != content(std::stoi(payload), payload.size()))
                return false;
        }
        return expected >= 0;
    }

private:
    static inline const std::string SPS = "\x67 picture size";
    static inline const std::string PPS = "\x68 coding";

    static std::string content(int picture, std::size_t size) {
        std::string text = std::to_string(picture) + ' ';
        text.resize(size, static_cast<char>('a' + picture % 26));
        return text;
    }

    std::latch m_started{1};
    std::jthread m_thread;
};
