#include "app/media/upload/ClipUploader.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/upload/S3Signature.h"
#include "app/media/upload/StorageUploads.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/account/ServerRequests.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::milliseconds STEP_TIME(100);
constexpr std::chrono::seconds IDLE_TIME(1); // between two steps while there is no clip
constexpr std::chrono::seconds REQUEST_TIME(15);
constexpr std::chrono::seconds FIRST_PAUSE(1); // between two tries with a clip
constexpr std::chrono::seconds LONGEST_PAUSE(60);
/// Of a storage's refusal; what it calls a file is longer.
constexpr std::size_t STATUS_SIZE = 3;

S3Access readS3Access(const AccountData& account) {
    return {account.getCloudSecretAccessKey(), account.getCloudAccessKeyId(), account.getCloudUserName(),
            account.getCloudRegion(), account.getCloudBucket()};
}

std::string describeFailure(const std::string& storage, const std::string& result) {
    const std::string failure = storage + " file Upload上传失败 ";
    if (result == "401")
        return failure + "Token 过期 cameraId:";
    if (result == "404")
        return failure + (storage == "B2" ? "上传Url 错误 cameraId:" : "上传Url 错误cameraId:");
    return failure + "error code :" + result + " cameraId:";
}

} // namespace

void ClipUploader::start(int cameraId) {
    if (isRunning())
        return;
    m_cameraId = cameraId;
    m_running = true;
    m_thread = std::thread([this] { run(); });
}

void ClipUploader::stop() {
    if (!isRunning())
        return;
    {
        const std::lock_guard lock(m_mutex);
        m_running = false;
    }
    m_changed.notify_all();
    m_thread.join();
    const std::lock_guard lock(m_mutex);
    m_next.reset();
    fillSlot();
}

// ---- The clip

bool ClipUploader::isFree() const {
    const std::lock_guard lock(m_mutex);
    return m_slot == Slot::FREE;
}

bool ClipUploader::put(RecordedClip clip) {
    const std::lock_guard lock(m_mutex);
    const bool hasRoom = !m_next || m_next->givesWay || m_clip.givesWay;
    if (m_next) {
        engine::log("Camera %d: a recording is lost, there is room for two", m_cameraId);
        if (!hasRoom && clip.isPreRoll && !m_next->isPreRoll)
            return false;
        if (m_clip.givesWay && (!m_next->givesWay || m_clip.startTime < m_next->startTime))
            fillSlot();
    }
    m_next = std::move(clip);
    if (m_slot == Slot::FREE)
        fillSlot();
    m_changed.notify_all();
    return hasRoom;
}

void ClipUploader::fillSlot() {
    m_slot = m_next ? Slot::WAITING : Slot::FREE;
    m_clip = std::exchange(m_next, std::nullopt).value_or(RecordedClip());
}

std::optional<RecordedClip> ClipUploader::takeClip() {
    const std::lock_guard lock(m_mutex);
    if (m_slot != Slot::WAITING)
        return std::nullopt;
    const auto now = engine::Clock::getInstance().steadyNow();
    if (now < m_clip.nextTry && m_next) // the store may refuse only that one
        std::swap(m_clip, *m_next);
    if (now < m_clip.nextTry)
        return std::nullopt;
    m_slot = Slot::UPLOADING;
    return std::move(m_clip);
}

void ClipUploader::endTry(RecordedClip clip, bool hasFailed) {
    // Without a plan no next clip comes to end the tries.
    const bool hasPlan = AccountData::getInstance()->hasSubscriptionForCamera(m_cameraId);
    const std::lock_guard lock(m_mutex);
    if (m_slot != Slot::UPLOADING)
        return;
    if (!hasFailed || !hasPlan) {
        fillSlot();
        return;
    }
    m_clip = std::move(clip);
    m_clip.givesWay = true;
    m_clip.pause = std::clamp(2 * m_clip.pause, FIRST_PAUSE, LONGEST_PAUSE);
    m_clip.nextTry = engine::Clock::getInstance().steadyNow() + m_clip.pause;
    m_slot = Slot::WAITING;
}

bool ClipUploader::isWanted(const RecordedClip& clip) const {
    const std::lock_guard lock(m_mutex);
    return m_running && m_slot == Slot::UPLOADING && clip.session == AccountData::getInstance()->getSessionNumber();
}

void ClipUploader::dropOfFormerAccount() {
    const std::lock_guard lock(m_mutex);
    const int session = AccountData::getInstance()->getSessionNumber();
    if (m_b2.session != session) {
        m_b2 = {"", "", session};
        m_nextRequest = {};
    }
    if (m_next && m_next->session != session)
        m_next.reset();
    if (m_slot == Slot::WAITING && m_clip.session != session)
        fillSlot();
}

// ---- Access

bool ClipUploader::requestAccess(FrameCommand command) {
    // The reply may come before the number is known here.
    const std::lock_guard lock(m_mutex);
    if (Clock::now() < m_nextRequest || !LinuxNetMgr::getInstance()->isLoggedIn())
        return false;
    m_nextRequest = Clock::now() + REQUEST_TIME;
    m_requestSession = AccountData::getInstance()->getSessionNumber();
    MYJson::Value request;
    request["cameraId"] = m_cameraId;
    LinuxNetMgr::getInstance()->sendFrame(command, FRAME_REQUEST, jsonToString(request), FRAME_AES, SERVER_ADDR_ID,
                                          &m_requestSequence);
    return true;
}

void ClipUploader::setUploadUrl(int sequence, const std::string& uploadUrl, const std::string& token) {
    const std::lock_guard lock(m_mutex);
    if (sequence != m_requestSequence)
        return;
    m_b2 = {uploadUrl, token, m_requestSession};
    m_nextRequest = {};
}

// ---- The thread

void ClipUploader::run() {
    while (m_running) {
        dropOfFormerAccount();
        const int storage = AccountData::getInstance()->getRecordingStorage();
        if (storage == AccountData::B2_STORAGE)
            uploadStepB2();
        else if (storage == AccountData::S3_STORAGE)
            uploadStepS3();
        waitForNextStep();
    }
}

void ClipUploader::waitForNextStep() {
    std::unique_lock lock(m_mutex);
    if (m_slot == Slot::FREE)
        m_changed.wait_for(lock, IDLE_TIME, [this] { return !m_running || m_slot != Slot::FREE; });
    else
        m_changed.wait_for(lock, STEP_TIME, [this] { return !m_running; });
}

void ClipUploader::uploadStepB2() {
    B2Access access;
    {
        const std::lock_guard lock(m_mutex);
        access = m_b2;
    }
    if (access.token.empty() || access.uploadUrl.empty()) {
        requestAccess(FrameCommand::GET_UPLOAD_ADDRESS);
        return;
    }
    std::optional<RecordedClip> clip = takeClip();
    if (!clip)
        return;
    const auto isStopped = [&] { return !isWanted(*clip); };
    const std::string result = access.session == clip->session ? B2fileUpload(access.token, clip->fileName, clip->bytes,
                                                                              access.uploadUrl, isStopped)
                                                               : "";
    if (result.size() <= STATUS_SIZE && m_running) {
        const std::lock_guard lock(m_mutex);
        m_b2.uploadUrl = m_b2.token = "";
    }
    MYJson::Value place;
    place["fileName"] = result;
    place["storageType"] = "B2";
    place["protocol"] = "https";
    place["bucket"] = B2DownloadHost;
    report(*clip, "B2", result, place);
    endTry(std::move(*clip), result.size() <= STATUS_SIZE);
}

void ClipUploader::uploadStepS3() {
    const S3Access access = readS3Access(*AccountData::getInstance());
    const bool hasKeys = !access.secretAccessKey.empty() && !access.accessKeyId.empty();
    if ((!hasKeys || m_keysAreRefused) && requestAccess(FrameCommand::IAM_GET_KEY))
        m_keysAreRefused = false; // they go on until the reply
    std::optional<RecordedClip> clip = hasKeys ? takeClip() : std::nullopt;
    if (!clip)
        return;
    const std::vector<std::string> name = splitString(clip->fileName, "/");
    bool hasFailed = false;
    // The keys were read before this: if the account is still the clip's, they are too.
    if (name.size() == 2 && isWanted(*clip)) {
        const std::string objectKey = name[0] + '/' + access.userName + '/' + name[1];
        const auto isStopped = [&] { return !isWanted(*clip); };
        const std::string result = S3FileUpload(access, objectKey, clip->bytes, isStopped);
        m_keysAreRefused = result == "401" || result == "403";
        MYJson::Value place;
        place["fileName"] = objectKey;
        place["storageType"] = "S3Local";
        place["protocol"] = "http";
        place["bucket"] = access.bucket;
        report(*clip, "S3", result, place);
        hasFailed = result.size() <= STATUS_SIZE;
    }
    endTry(std::move(*clip), hasFailed);
}

void ClipUploader::report(const RecordedClip& clip, const std::string& storage, const std::string& result,
                          const MYJson::Value& place) {
    if (result.size() > STATUS_SIZE + 1) {
        announce(clip, place); // also when the recorder ends: without the notice nobody would find the file
    } else if (result.size() <= STATUS_SIZE && isWanted(clip)) {
        const std::string failure = describeFailure(storage, result) + int32ToString(m_cameraId);
        engine::log("%s", failure.c_str());
        LinuxNetMgr::getInstance()->sendFrame(FrameCommand::NET_ERROR, FRAME_REQUEST, failure, FRAME_PLAIN,
                                              SERVER_ADDR_ID);
    }
}

void ClipUploader::announce(const RecordedClip& clip, MYJson::Value notice) {
    notice["cameraId"] = m_cameraId;
    notice["startTime"] = MYJson::Int64(clip.startTime);
    notice["endTime"] = MYJson::Int64(clip.endTime);
    notice["expired_time"] = MYJson::Int64(clip.expiryTime);
    notice["event_time"] = MYJson::Int64(clip.eventTime);
    notifyService(FrameCommand::UPLOADED_FILE, jsonToString(notice), clip.session);
}
