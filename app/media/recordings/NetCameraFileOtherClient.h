#pragma once

#include "app/media/format/FrameUnits.h"
#include "app/media/recordings/NetCameraFileV3.h"
#include "app/media/recordings/RecordingAddress.h"
#include "app/net/EventCustonListenerManager.h"

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Json {
class Value;
}

/// Reads a recording that another device of the account keeps: asks it, by way of the service, to send the file.
class NetCameraFileOtherClient final : public NetCameraFileV3, public ovq::EventCustomDelegate {
public:
    NetCameraFileOtherClient(const RecordingAddress& address, std::string key, Reading reading);
    ~NetCameraFileOtherClient() override;

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    enum class Command {
        START = 1,
        STOP = 2,
        END = 3,
        FRAMES = 4,
        HEADER = 5,
        PICTURE = 6,
        SEND_HEADER = 7,
        SEND_PICTURE = 8,
        KEEP_ALIVE = 9,
    };

    void ask(int second);
    void send(Command command, int second = -1);
    void waitForReply(float seconds);
    void onSilence();
    void keepAlive(Command reply);

    void takeRefusal(EventCustonServerFrame& frame);
    void takeReply(Command command, const Json::Value& about, std::string_view data);
    void takeHeader(std::string_view block);
    std::vector<StreamFrame> decryptKeyFrame(std::string_view data);
    std::vector<StreamFrame> decryptPiece(std::string_view data);
    void takeFrames(std::vector<StreamFrame> frames);
    void beginChain();

    const RecordingAddress m_address;
    const std::string m_key;
    const bool m_isForPicture;
    const std::string m_timeoutName;

    std::vector<int> m_requests; // their sequence numbers
    bool m_isWaiting = false;    // for the device's first answer
    bool m_isRefused = false;    // by the service: the device is away
    std::chrono::steady_clock::time_point m_lastKeepAlive;
    bool m_wasSilent = false;

    std::string m_encrypted; // less than a block
    FrameUnits m_units;

    bool m_hasFrames = false;
    std::uint32_t m_firstTime = 0;
    std::uint32_t m_lastTime = 0;
};
