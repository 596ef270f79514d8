#pragma once

#include "app/media/format/StreamHeader.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/EventCustonServerFrame.h"
#include "app/net/LinuxNetMgr.h"
#include "app/player/StreamIntake.h"

#include <atomic>
#include <optional>
#include <string>
#include <thread>
#include <vector>

/// The program's own viewer without its screen: takes a live stream from wherever it comes, and collects what a player
/// would get.
class PlayingPage final : public RelayPage, public ovq::EventCustomDelegate {
public:
    explicit PlayingPage(int cameraId) : m_cameraId(cameraId) {
        LinuxNetMgr::getInstance()->getRelayPage().set(this);
        ovq::EventCustonListenerManager::getInstance()->addListener(this);
        m_player = std::jthread([this](const std::stop_token& stop) {
            while (const std::optional<StreamFrame> frame = m_intake.pop(stop)) {
                const std::lock_guard lock(m_mutex);
                m_frames.push_back(*frame);
            }
        });
    }
    ~PlayingPage() {
        ovq::EventCustonListenerManager::getInstance()->removeListener(this);
        LinuxNetMgr::getInstance()->getRelayPage().set(nullptr);
    }

    int getCameraId() const override { return m_cameraId; }
    void expectStream() override {
        if (!header)
            m_intake.open();
    }
    void decryptStreamData(std::string_view data, StreamData kind) override { m_intake.receive(data, kind); }
    void onStreamHeader(const std::string& bytes) override { header = StreamHeader::parse(bytes); }
    void resumePlayByService() override {}
    void onServerFrameEvent(EventCustonServerFrame* frame) override {
        constexpr std::size_t HEAD_SIZE = 5; // kind and camera id
        if (frame->getCommand() == FrameCommand::RELAY_MEDIA)
            onStreamHeader(frame->getBody().substr(HEAD_SIZE));
    }

    std::vector<StreamFrame> getFrames() const {
        const std::lock_guard lock(m_mutex);
        return m_frames;
    }

    std::optional<StreamHeader> header;

private:
    const int m_cameraId;
    StreamIntake m_intake;
    mutable std::mutex m_mutex;
    std::vector<StreamFrame> m_frames;
    std::jthread m_player;
};
