#include "app/media/upload/LocalStorageB2Cache.h"

#include "app/foundation/SGTime.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <malloc.h>
#include <mutex>
#include <string>
#include <utility>

namespace {

// Milliseconds
constexpr std::uint32_t CLIP_TIME = 60'000;
constexpr std::uint32_t EVENT_TIME = 16'000;
constexpr std::int64_t HOUR = 3'600'000;

constexpr int DAY = 24; // hours, as are the next
constexpr int LONGEST_RETENTION = 30 * DAY;
constexpr int SHORT_RETENTION = 4;

constexpr int LOWEST_RATIO = 20; // percent, as is what follows
constexpr int RATIO_LOSS = 10;
constexpr int RATIO_GAIN = 5;
constexpr int CLIPS_FOR_GAIN = 6;

bool isConnected() {
    return LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED;
}

bool isWanted(const Subscription& storage) {
    return storage.id != -1 && AccountData::getInstance()->isInSchedule(storage.cameraId);
}

} // namespace

void LocalStorageB2Cache::setCameraId(int cameraId) {
    m_cameraId = cameraId;
    m_haveSchedule = isWanted(AccountData::getInstance()->getSubscriptionByCameraId(cameraId));
}

void LocalStorageB2Cache::start(const StreamHeader& header) {
    m_header = header;
    reset();
    m_motion = Motion::NONE;
    m_eventStart = 0;
    m_lostClips = m_savedClips = 0;
    resetBitrateRatio();
    m_uploader.start(m_cameraId);
}

void LocalStorageB2Cache::endStream() {
    constexpr std::size_t LEAST_BYTES = 2'097'152; // or a camera that comes and goes would make hundreds an hour
    const RecordingIndex& clip = m_clip.getIndex();
    if (!m_isContinuous && m_motion == Motion::BEGAN) {
        m_clip.clear(); // of an event that was called off
        m_preRoll.moveTo(m_clip);
    }
    if (clip.getSize() < LEAST_BYTES)
        return;
    if (m_isContinuous)
        saveCacheToLocalStorageB2(clip.getLatest());
    else if (m_motion != Motion::NONE)
        saveCacheToB2ByMotion(clip.getLatest());
}

void LocalStorageB2Cache::stop() {
    m_uploader.stop();
    reset();
    static std::mutex trimming; // where a sanitizer allocates, the first call sets up the usual allocator, unguarded
    const std::lock_guard lock(trimming);
    malloc_trim(0); // or what its recordings took would stay with the program
}

void LocalStorageB2Cache::reset() {
    m_clip.clear();
    m_preRoll.clear();
}

void LocalStorageB2Cache::pushFrame(bool isKeyFrame, std::uint32_t time, std::string_view unit, bool& isMoving) {
    // Nothing else could begin a clip; and to ask for each unit would cost more than to store it.
    if (isKeyFrame) {
        const AccountData* account = AccountData::getInstance();
        const bool isContinuous = account->isCloudRecordingEnabled(m_cameraId);
        const int session = account->getSessionNumber();
        if (m_isContinuous != isContinuous || m_session != session)
            reset();
        m_isContinuous = isContinuous;
        m_session = session;
        // Not only with each recording: a camera without movements may have none for days.
        m_haveSchedule = isWanted(account->getSubscriptionByCameraId(m_cameraId)) && isConnected();
    }
    followMotion(isMoving);
    if (m_isContinuous)
        pushScheduleFrame(isKeyFrame, time, unit);
    else
        pushMotionFrame(isKeyFrame, time, unit);
    if (m_motion == Motion::ENDED) { // lowered at once: the next movement may come before the next key frame
        m_motion = Motion::NONE;
        isMoving = false;
    }
}

void LocalStorageB2Cache::followMotion(bool isMoving) {
    if (!isMoving) {
        m_motion = Motion::NONE;
    } else if (m_motion == Motion::NONE) {
        m_motion = Motion::BEGAN;
        m_eventStart = nowMillis();
    }
}

bool LocalStorageB2Cache::isClipOver(bool isKeyFrame, std::uint32_t time, std::string_view unit,
                                     bool isLongEnough) const {
    const RecordingIndex& clip = m_clip.getIndex();
    if (clip.isEmpty())
        return false;
    if (!m_clip.hasRoomFor(unit.size()))
        return true;
    return isKeyFrame && (isLongEnough || clip.isEarlier(time));
}

void LocalStorageB2Cache::pushScheduleFrame(bool isKeyFrame, std::uint32_t time, std::string_view unit) {
    const std::int64_t now = nowMillis();
    const RecordingIndex& clip = m_clip.getIndex();
    const bool isLongEnough = clip.getDurationUntil(time) >= CLIP_TIME || clip.getSize() > ClipBuffer::ENOUGH_BYTES;
    if (isClipOver(isKeyFrame, time, unit, isLongEnough))
        saveCacheToLocalStorageB2(isKeyFrame ? clip.getEnd(time, now) : clip.getEnd(now));
    m_clip.add(isKeyFrame, time, unit, now);
}

void LocalStorageB2Cache::pushMotionFrame(bool isKeyFrame, std::uint32_t time, std::string_view unit) {
    const std::int64_t now = nowMillis();
    const RecordingIndex& clip = m_clip.getIndex();
    if (m_motion == Motion::COLLECTING) {
        // An event has one recording: it goes on for as long as what follows the next key frame is sure to fit too.
        const bool isLongEnough = clip.getDuration() >= EVENT_TIME || clip.getSize() > ClipBuffer::MOST_BYTES / 2;
        if (!isClipOver(isKeyFrame, time, unit, isLongEnough)) {
            m_clip.add(isKeyFrame, time, unit, now);
            return;
        }
        saveCacheToB2ByMotion(isKeyFrame ? clip.getEnd(time, now) : clip.getEnd(now));
    }

    if (isKeyFrame)
        m_preRoll.endGroup(time);
    if (isKeyFrame && m_motion == Motion::BEGAN && m_preRoll.isFull()) {
        m_clip.clear(); // of an event that was called off
        m_preRoll.moveTo(m_clip);
        saveCacheToB2ByMotion(clip.getEnd(time, now));
        m_clip.add(isKeyFrame, time, unit, now);
    } else {
        m_preRoll.add(isKeyFrame, time, unit, now);
    }
}

// ---- Saving

void LocalStorageB2Cache::saveCacheToLocalStorageB2(std::int64_t end) {
    const Subscription storage = AccountData::getInstance()->getSubscriptionByCameraId(m_cameraId);
    if (isRecording(storage)) {
        const bool isUsual = storage.planPeriod >= DAY && storage.planPeriod <= LONGEST_RETENTION;
        const bool isSaved = save(storage, end, isUsual ? storage.planPeriod : SHORT_RETENTION, m_eventStart);
        if (isConnected()) // an outage says nothing of what the line can carry
            adaptBitrate(!isSaved);
    } else {
        const std::string report = "error saveCacheToLocalStorageB2 cameraId:" + int32ToString(m_cameraId) +
                                   "spaceData.iBillingId:" + int32ToString(storage.id);
        LinuxNetMgr::getInstance()->sendFrame(FrameCommand::NET_ERROR, FRAME_REQUEST, report, FRAME_PLAIN,
                                              SERVER_ADDR_ID);
    }
    m_clip.clear();
    m_motion = Motion::ENDED;
    m_eventStart = 0;
}

void LocalStorageB2Cache::saveCacheToB2ByMotion(std::int64_t end) {
    const Subscription storage = AccountData::getInstance()->getSubscriptionByCameraId(m_cameraId);
    const bool isEvent = m_motion == Motion::COLLECTING; // otherwise it is what came before
    if (isRecording(storage))
        save(storage, end, std::max(storage.planPeriod, DAY), isEvent ? m_clip.getIndex().getStart() : m_eventStart);
    m_clip.clear();
    m_motion = isEvent ? Motion::ENDED : Motion::COLLECTING;
}

bool LocalStorageB2Cache::isRecording(const Subscription& storage) const {
    if (isWanted(storage))
        return true;
    engine::log("Camera %d: a recording that nobody wants", m_cameraId);
    return false;
}

bool LocalStorageB2Cache::save(const Subscription& storage, std::int64_t end, int retention, std::int64_t eventTime) {
    RecordedClip clip;
    clip.fileName = storage.storageLabel + int32ToString(m_cameraId) + '_' + int64ToString(nowMillis()) + ".fm";
    clip.startTime = m_clip.getIndex().getStart();
    clip.endTime = end;
    clip.expiryTime = clip.startTime + retention * HOUR;
    clip.eventTime = eventTime;
    clip.session = m_session;
    clip.isPreRoll = !m_isContinuous && m_motion == Motion::BEGAN;
    clip.givesWay = !isConnected();
    clip.bytes = m_clip.takeFile(m_header, AccountData::getInstance()->getServerKey());
    return clip.bytes.empty() || m_uploader.put(std::move(clip));
}

void LocalStorageB2Cache::adaptBitrate(bool isClipLost) {
    if (AccountData::getInstance()->getOwnCamera().id != m_cameraId)
        return;
    const int ratio = m_bitrateRatio;
    if (isClipLost) {
        ++m_lostClips;
        m_bitrateRatio = std::max(ratio - RATIO_LOSS, LOWEST_RATIO);
        return;
    }
    if (m_lostClips > 0 || ratio >= 100) {
        m_savedClips = 0;
    } else if (++m_savedClips == CLIPS_FOR_GAIN) {
        m_savedClips = 0;
        m_bitrateRatio = std::min(ratio + RATIO_GAIN, 100);
    }
    m_lostClips = 0;
}
