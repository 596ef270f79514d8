#include "app/media/recordings/NetCameraFileOtherClient.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::size_t BLOCK_SIZE = 16;

constexpr float LONGEST_SILENCE = 30; // seconds
constexpr float LONGEST_WAIT_FOR_PICTURE = 20;
constexpr std::chrono::seconds KEEP_ALIVE_INTERVAL(2);

/// Tells the device that a thumbnail is wanted.
constexpr int PICTURE_STEP = 90;

/// Devices send a picture without the header of its file.
std::shared_ptr<const StreamHeader> makePictureHeader() {
    constexpr std::uint32_t H264 = 0x31637661;
    StreamHeader header;
    header.videoCodec = H264;
    return std::make_shared<const StreamHeader>(header);
}

} // namespace

NetCameraFileOtherClient::NetCameraFileOtherClient(const RecordingAddress& address, std::string key, Reading reading)
    : NetCameraFileV3(std::move(reading)),
      m_address(address),
      m_key(std::move(key)),
      m_isForPicture(m_reading.onPicture != nullptr),
      m_timeoutName("recording " + std::to_string(reinterpret_cast<std::uintptr_t>(this))) {
    LinuxNetMgr::getInstance()->startNetConnect();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
    ask(m_reading.second);
}

NetCameraFileOtherClient::~NetCameraFileOtherClient() {
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
    AccountData::getInstance()->cancelTimeout(m_timeoutName);
    if (!m_isForPicture && !m_isRefused)
        send(Command::STOP);
}

// ---- Requests

void NetCameraFileOtherClient::ask(int second) {
    beginChain();
    m_isWaiting = true;
    send(m_isForPicture ? Command::SEND_PICTURE : Command::START, second);
    waitForReply(m_isForPicture ? LONGEST_WAIT_FOR_PICTURE : LONGEST_SILENCE);
}

void NetCameraFileOtherClient::send(Command command, int second) {
    MYJson::Value body;
    body["command"] = static_cast<int>(command);
    body["fileName"] = m_address.fileName;
    body["isp2p"] = false;
    if (second >= 0) {
        body["offset"] = second;
        body["fastSec"] = m_isForPicture ? PICTURE_STEP : m_reading.fastStep;
    }
    int sequence = 0;
    if (LinuxNetMgr::getInstance()->sendFrame(FrameCommand::PLAYER_CAMERA_CHANNEL, FRAME_REQUEST, jsonToString(body),
                                              FRAME_AES, static_cast<int>(m_address.deviceId), &sequence))
        m_requests.push_back(sequence);
}

void NetCameraFileOtherClient::waitForReply(float seconds) {
    AccountData* timeouts = AccountData::getInstance();
    timeouts->cancelTimeout(m_timeoutName);
    timeouts->setTimeout(
        m_timeoutName, [this] { onSilence(); }, seconds);
}

void NetCameraFileOtherClient::onSilence() {
    if (!isReading() || m_isForPicture || std::exchange(m_wasSilent, true)) {
        finish();
        return;
    }
    const std::uint32_t rate = m_header ? m_header->rate : 1;
    ask(m_hasFrames ? getPosition() + static_cast<int>((m_lastTime - m_firstTime) / rate) : m_reading.second);
}

void NetCameraFileOtherClient::keepAlive(Command reply) {
    const auto now = std::chrono::steady_clock::now();
    if (now - m_lastKeepAlive < KEEP_ALIVE_INTERVAL)
        return;
    m_lastKeepAlive = now;
    send(Command::KEEP_ALIVE);
    if (reply == Command::FRAMES && !m_header)
        send(Command::SEND_HEADER);
}

// ---- Replies

void NetCameraFileOtherClient::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    if ((command != FrameCommand::PLAYER_CAMERA_CHANNEL && command != FrameCommand::PLAYER_CAMERA_MEDIA) ||
        frame->getType() != FRAME_REPLY || !isReading())
        return;
    if (frame->getSrcAddrId() == SERVER_ADDR_ID) { // which can't reach the device
        takeRefusal(*frame);
        return;
    }
    const std::string_view body = frame->getBody();
    if (static_cast<std::uint32_t>(frame->getSrcAddrId()) != m_address.deviceId || body.empty())
        return;
    const std::size_t aboutSize = static_cast<unsigned char>(body[0]);
    if (body.size() <= aboutSize) {
        finish();
        return;
    }
    const MYJson::Value about = stringToJson(std::string(body.substr(1, aboutSize)));
    if (jsonText(about, "fileName") != m_address.fileName)
        return;
    m_isWaiting = false;
    const auto reply = static_cast<Command>(jsonInt(about, "command"));
    if (!m_isForPicture)
        waitForReply(LONGEST_SILENCE);
    keepAlive(reply);
    takeReply(reply, about, body.substr(1 + aboutSize));
}

void NetCameraFileOtherClient::takeRefusal(EventCustonServerFrame& frame) {
    const int number = frame.getSequence();
    const bool isOwn = number == UNKNOWN_REQUEST ? m_isWaiting && !m_requests.empty()
                                                 : std::ranges::find(m_requests, number) != m_requests.end();
    if (!isOwn)
        return;
    frame.setSequence(m_requests.back()); // so that it isn't taken by those which began to wait later
    m_isRefused = true;
    finish();
}

void NetCameraFileOtherClient::takeReply(Command command, const MYJson::Value& about, std::string_view data) {
    const bool isKeyFrame = jsonInt(about, "iskey") != 0;
    if (command == Command::HEADER) {
        takeHeader(data);
    } else if (command == Command::END) {
        finish();
    } else if (command == Command::FRAMES && !m_isForPicture) {
        takeFrames(isKeyFrame ? decryptKeyFrame(data) : decryptPiece(data));
        if (jsonInt(about, "playend") == 1)
            finish();
    } else if (m_isForPicture && (command == Command::PICTURE || command == Command::STOP)) {
        if (!m_header)
            m_header = makePictureHeader();
        finishPicture(command == Command::PICTURE ? decryptKeyFrame(data) : std::vector<StreamFrame>());
    }
}

void NetCameraFileOtherClient::takeHeader(std::string_view block) {
    const auto header = StreamHeader::decryptFileBlock(block, AccountData::getInstance()->getServerKey());
    if (header)
        m_header = std::make_shared<const StreamHeader>(*header);
    else
        finish();
}

void NetCameraFileOtherClient::takeFrames(std::vector<StreamFrame> frames) {
    if (frames.empty())
        return;
    if (!std::exchange(m_hasFrames, true))
        m_firstTime = frames.front().timestamp;
    m_lastTime = frames.back().timestamp;
    addFrames(std::move(frames), m_reading.second);
}

// ---- Decryption

void NetCameraFileOtherClient::beginChain() {
    m_encrypted.clear();
    m_units.clear();
}

std::vector<StreamFrame> NetCameraFileOtherClient::decryptKeyFrame(std::string_view data) {
    beginChain();
    std::vector<StreamFrame> frames = decryptPiece(data);
    beginChain();
    return frames;
}

std::vector<StreamFrame> NetCameraFileOtherClient::decryptPiece(std::string_view data) {
    m_encrypted += data;
    const std::size_t whole = m_encrypted.size() / BLOCK_SIZE * BLOCK_SIZE;
    m_units.appendEncrypted(std::string_view(m_encrypted).substr(0, whole), m_key);
    m_encrypted.erase(0, whole);
    std::vector<StreamFrame> frames;
    while (std::optional<StreamFrame> frame = m_units.next())
        frames.push_back(std::move(*frame));
    return frames;
}
