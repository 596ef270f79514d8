#include "app/media/capture/stream/CameraServer.h"

#include "app/media/capture/CameraController.h"
#include "app/media/capture/stream/StreamSlot.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"

#include <chrono>

namespace {

constexpr StreamSlot::Kind LOCAL_STREAM{0x2FFFFF, true, false};
constexpr StreamSlot::Kind RELAY_STREAM{0x1FFFFF, true, true};
constexpr StreamSlot::Kind READER{0x1FFFFF, false, false};

std::int64_t getMilliseconds() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void adaptCamera(int bitrate) {
    engine::Director::getInstance()->getScheduler()->performOnMainThread([bitrate] {
        if (CameraController* const camera = CameraController::getInstance())
            camera->updateBitrate(bitrate);
    });
}

} // namespace

CameraServer* CameraServer::getInstance() {
    static auto* const instance = new CameraServer(getMilliseconds, adaptCamera);
    return instance;
}

CameraServer::CameraServer(Clock clock, BitrateCallback onBitrate)
    : m_clock(std::move(clock)),
      m_onBitrate(std::move(onBitrate)) {}

CameraServer::~CameraServer() = default;

// ---- The camera

void CameraServer::createLocalStream() {
    const std::lock_guard lock(m_mutex);
    create(LOCAL);
}

void CameraServer::createRelayStream() {
    const std::lock_guard lock(m_mutex);
    create(RELAY);
}

void CameraServer::create(std::size_t index) {
    if (!m_slots[index])
        m_slots[index] = std::make_shared<StreamSlot>(index == LOCAL   ? LOCAL_STREAM
                                                      : index == RELAY ? RELAY_STREAM
                                                                       : READER);
}

void CameraServer::setPictureSize(int width, int height) {
    m_pictureSize = static_cast<std::uint32_t>(width) << 16 | static_cast<std::uint16_t>(height);
}

void CameraServer::putVideo(std::string_view unit) {
    const std::lock_guard lock(m_mutex);
    for (const auto& slot : m_slots)
        if (slot)
            slot->putVideo(unit, m_clock());
}

void CameraServer::putAudio(std::string_view frame, std::chrono::milliseconds age) {
    const std::lock_guard lock(m_mutex);
    for (const auto& slot : m_slots)
        if (slot)
            slot->putAudio(frame, m_clock(), static_cast<std::uint32_t>(age.count()));
}

void CameraServer::reset() {
    const std::lock_guard lock(m_mutex);
    for (std::size_t index = 0; index < SLOT_COUNT; ++index)
        if (m_slots[index])
            free(index);
}

// ---- Readers

std::optional<StreamReader> CameraServer::attachLocalStream() {
    const std::lock_guard lock(m_mutex);
    return m_slots[LOCAL] ? std::optional(attach(LOCAL)) : std::nullopt;
}

std::optional<StreamReader> CameraServer::attachRelayStream() {
    const std::lock_guard lock(m_mutex);
    return m_slots[RELAY] ? std::optional(attach(RELAY)) : std::nullopt;
}

StreamReader CameraServer::attachReader() {
    const std::lock_guard lock(m_mutex);
    std::size_t index = FIRST_READER;
    while (index < LAST_READER && m_slots[index] && !m_slots[index]->isFree())
        ++index;
    create(index);
    return attach(index);
}

StreamReader CameraServer::attach(std::size_t index) {
    setBitrate(index, 0);
    m_slots[index]->attach(++m_lastReaderId, m_clock());
    return {*this, m_slots[index], m_lastReaderId};
}

void CameraServer::detach(const std::shared_ptr<StreamSlot>& slot, int readerId) {
    const std::lock_guard lock(m_mutex);
    if (!slot->isHeldBy(readerId))
        return;
    for (std::size_t index = 0; index < SLOT_COUNT; ++index)
        if (m_slots[index] == slot)
            free(index);
}

void CameraServer::free(std::size_t index) {
    setBitrate(index, 0);
    m_slots[index]->clear();
    // One reader is usual; the memory for more is given back.
    if (index > FIRST_READER)
        m_slots[index].reset();
}

void CameraServer::adapt(const std::shared_ptr<StreamSlot>& slot, int readerId, int bitrate) {
    const std::lock_guard lock(m_mutex);
    if (!slot->isHeldBy(readerId))
        return;
    for (std::size_t index = 0; index < SLOT_COUNT; ++index)
        if (m_slots[index] == slot)
            setBitrate(index, bitrate);
}

void CameraServer::setBitrate(std::size_t index, int bitrate) {
    if (bitrate == 0 && m_bitrates[index] == 0)
        return;
    m_bitrates[index] = bitrate;
    int lowest = 0;
    for (const int each : m_bitrates)
        if (each > 0 && (lowest == 0 || each < lowest))
            lowest = each;
    m_onBitrate(lowest);
}
