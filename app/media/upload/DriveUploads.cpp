#include "app/media/upload/DriveUploads.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/JsonHelpers.h"
#include "app/media/upload/GoogleDriveCalls.h"
#include "app/net/AccountData.h"
#include "app/net/account/ServerRequests.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <optional>
#include <system_error>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr char FOLDER_NAME[] = "videoData";
constexpr std::size_t MOST_FILES = 10;
constexpr std::size_t MANY_FILES = 8;
/// They may wait of each camera, however many there are: those of a hub all end at the same time.
constexpr std::ptrdiff_t FILES_PER_CAMERA = 2;

constexpr int UPLOADS_PER_CHECK = 10;
constexpr std::uint64_t LEAST_SPACE = 1024; // MiB

constexpr std::chrono::milliseconds STEP_TIME = 500ms;
constexpr std::chrono::milliseconds FAILURE_TIME = 30s;
constexpr std::chrono::seconds LOOK_TIME = 5s; // until a look at the free space that failed is repeated
constexpr std::chrono::seconds TOKEN_TIME = 60s;
constexpr std::chrono::minutes FIRST_PAUSE = 1min;
constexpr std::chrono::minutes LONGEST_PAUSE = 8min; // a single camera's files can wait for so long

constexpr char EXPIRED[] = "401";
constexpr char NO_FOLDER[] = "404";
constexpr std::size_t CODE_SIZE = 3; // ids are longer

} // namespace

DriveUploads::~DriveUploads() {
    {
        const std::lock_guard lock(m_mutex);
        m_running = false;
    }
    m_ended.notify_all();
    for (std::thread* thread : {&m_uploadThread, &m_cleanupThread})
        if (thread->joinable())
            thread->join();
}

void DriveUploads::startThreads() {
    if (m_uploadThread.joinable())
        return;
    m_uploadThread = std::thread([this] { runUploads(); });
    m_cleanupThread = std::thread([this] { runCleanup(); });
}

// ---- What others tell

void DriveUploads::setAccessToken(const std::string& token) {
    const std::lock_guard lock(m_mutex);
    dropOfFormerAccount();
    m_access.accessToken = token;
}

void DriveUploads::setRefreshToken(const std::string& token) {
    const std::lock_guard lock(m_mutex);
    dropOfFormerAccount();
    m_access.refreshToken = token;
}

void DriveUploads::setFolderId(const std::string& id) {
    const std::lock_guard lock(m_mutex);
    dropOfFormerAccount();
    if (m_access.folderId.empty())
        m_access.folderId = id;
}

void DriveUploads::add(const DriveFile& file) {
    const std::lock_guard lock(m_mutex);
    dropOfFormerAccount();
    if (file.session != m_access.session) {
        removeFile(file.path.c_str());
        return;
    }
    m_files.push_back(file);
    startThreads();
    if (m_files.size() <= MOST_FILES)
        return;
    // The first may be on its way. Of the others the latest count most: they may show why somebody makes room in Drive.
    auto oldest = std::ranges::max_element(std::next(m_files.begin()), m_files.end(), {},
                                           [this](const DriveFile& each) { return countFiles(each.cameraId); });
    if (countFiles(oldest->cameraId) <= FILES_PER_CAMERA)
        return;
    removeFile(oldest->path.c_str());
    // Its camera keeps its turn, or on a slow line the same ones would lose all.
    for (auto each = std::next(oldest); each != m_files.end(); ++each)
        if (each->cameraId == oldest->cameraId)
            *std::exchange(oldest, each) = *each;
    m_files.erase(oldest);
}

std::ptrdiff_t DriveUploads::countFiles(int cameraId) const {
    return std::ranges::count(m_files, cameraId, &DriveFile::cameraId);
}

void DriveUploads::dropOfFormerAccount() {
    const int session = AccountData::getInstance()->getSessionNumber();
    if (session == m_access.session)
        return;
    for (const DriveFile& file : m_files)
        removeFile(file.path.c_str());
    m_files.clear();
    m_access = {"", "", "", session};
    m_nextTokenRequest = {};
    m_uploadCount = UPLOADS_PER_CHECK; // Drive may be full already
    m_mayLookEarly = true;
    m_pause = {};
}

// ---- Both threads

bool DriveUploads::isStopped(const Access& access) const {
    return !m_running || access.session != AccountData::getInstance()->getSessionNumber();
}

void DriveUploads::pause(std::chrono::milliseconds time) {
    std::unique_lock lock(m_mutex);
    m_ended.wait_for(lock, time, [this] { return !m_running; });
}

DriveUploads::Access DriveUploads::getAccess() {
    const std::lock_guard lock(m_mutex);
    dropOfFormerAccount();
    return m_access;
}

void DriveUploads::renewTokens(const Access& expired) {
    const std::lock_guard lock(m_mutex);
    if (m_access.accessToken == expired.accessToken)
        m_access.accessToken = m_access.refreshToken = "";
    if (Clock::now() < m_nextTokenRequest)
        return;
    m_nextTokenRequest = Clock::now() + TOKEN_TIME;
    requestFromServer(FrameCommand::DRIVE_RENEW_ACCESS);
}

// ---- Uploading

void DriveUploads::runUploads() {
    while (m_running)
        if (!uploadStep())
            pause(STEP_TIME);
}

bool DriveUploads::uploadStep() {
    const Access access = getAccess();
    DriveFile file;
    {
        const std::lock_guard lock(m_mutex);
        if (m_files.empty())
            return false;
        file = m_files.front();
    }
    if (file.session != access.session)
        return true;
    if (access.accessToken.empty() || access.refreshToken.empty()) {
        renewTokens(access);
        return false;
    }
    if (!mayUpload(access, file))
        return false;
    return access.folderId.empty() ? createFolder(access) : upload(access, file);
}

bool DriveUploads::mayUpload(const Access& access, const DriveFile& file) {
    std::unique_lock lock(m_mutex);
    if (m_pause.count() == 0)
        return true;
    if (engine::Clock::getInstance().steadyNow() < m_nextTry)
        return false;
    lock.unlock();
    // A full Drive needn't get a whole recording each time to say so.
    const auto space = googleDriveGetFreeSpace(access.accessToken, [&] { return isStopped(access); });
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(file.path, error);
    if (!space || error || *space > size >> 20)
        return true;
    lock.lock();
    m_nextTry = engine::Clock::getInstance().steadyNow() + FIRST_PAUSE;
    return false;
}

void DriveUploads::followFailure(const Access& access, const std::string& answer) {
    const std::lock_guard lock(m_mutex);
    if (answer.empty() || access.session != m_access.session)
        return;
    m_pause = std::clamp(2 * m_pause, FIRST_PAUSE, LONGEST_PAUSE);
    m_nextTry = engine::Clock::getInstance().steadyNow() + m_pause;
}

bool DriveUploads::createFolder(const Access& access) {
    const std::string id = googleDriveCreateFolder(access.accessToken, FOLDER_NAME, [&] { return isStopped(access); });
    if (id == EXPIRED) {
        renewTokens(access);
        return true;
    }
    if (id.size() <= CODE_SIZE) {
        followFailure(access, id);
        return false;
    }
    if (isStopped(access))
        return false;
    setFolderId(id);
    MYJson::Value folder;
    folder["folderId"] = id;
    notifyService(FrameCommand::DRIVE_SET_FOLDER, jsonToString(folder), access.session);
    return true;
}

bool DriveUploads::upload(const Access& access, const DriveFile& file) {
    const std::string id =
        googleDriveUploadFile(access.accessToken, file.path, access.folderId, [&] { return isStopped(access); });
    if (id == EXPIRED) {
        renewTokens(access);
        return true;
    }
    if (id == NO_FOLDER) {
        std::unique_lock lock(m_mutex);
        m_access.folderId.clear();
        lock.unlock();
        dropFileIfManyWait(file);
        return true;
    }
    if (id.size() <= CODE_SIZE) {
        followFailure(access, id);
        std::unique_lock lock(m_mutex);
        if (std::exchange(m_mayLookEarly, false)) // Drive may be full; other failures mustn't go on costing recordings
            m_uploadCount = UPLOADS_PER_CHECK;
        lock.unlock();
        dropFileIfManyWait(file);
        return false;
    }

    dropFile(file);
    MYJson::Value recording;
    recording["cameraId"] = file.cameraId;
    recording["fileName"] = id;
    recording["startTime"] = MYJson::Int64(file.startTime);
    recording["endTime"] = MYJson::Int64(file.endTime);
    recording["storageType"] = "googleDrive";
    recording["protocol"] = "https";
    notifyService(FrameCommand::UPLOADED_FILE, jsonToString(recording), file.session);
    const std::lock_guard lock(m_mutex);
    ++m_uploadCount;
    m_mayLookEarly = true;
    m_pause = {};
    return true;
}

void DriveUploads::dropFile(const DriveFile& file) {
    const std::lock_guard lock(m_mutex);
    std::erase_if(m_files, [&](const DriveFile& each) { return each.path == file.path; });
    removeFile(file.path.c_str());
}

void DriveUploads::dropFileIfManyWait(const DriveFile& file) {
    std::unique_lock lock(m_mutex);
    const bool doManyWait = m_files.size() > MANY_FILES && countFiles(file.cameraId) >= FILES_PER_CAMERA;
    lock.unlock();
    if (doManyWait)
        dropFile(file);
}

// ---- Making room

void DriveUploads::runCleanup() {
    while (m_running)
        pause(cleanupStep());
}

std::chrono::milliseconds DriveUploads::cleanupStep() {
    const Access access = getAccess();
    if (std::exchange(m_deletionSession, access.session) != access.session)
        m_deletions.clear();
    if (access.accessToken.empty() || access.refreshToken.empty())
        return STEP_TIME;
    if (m_deletions.empty() && !chooseDeletions(access)) {
        renewTokens(access);
        return STEP_TIME;
    }

    bool hasFailed = false;
    std::vector<std::string> left;
    for (const std::string& id : m_deletions) {
        const int code = googleDriveDeleteFile(access.accessToken, id, [&] { return isStopped(access); });
        if (code == 401) {
            renewTokens(access);
            return STEP_TIME;
        }
        if (code != 200 && code != 404)
            left.push_back(id); // an empty answer means success, which the next try confirms
        hasFailed |= code != 0 && code != 200 && code != 404;
    }
    m_deletions = std::move(left);
    return hasFailed ? FAILURE_TIME : STEP_TIME;
}

bool DriveUploads::chooseDeletions(const Access& access) {
    if (access.folderId.empty() || Clock::now() < m_nextLook)
        return true;
    {
        const std::lock_guard lock(m_mutex);
        if (m_uploadCount < UPLOADS_PER_CHECK)
            return true;
        m_uploadCount = 0;
    }
    const auto isCallStopped = [&] { return isStopped(access); };
    const std::optional<std::uint64_t> space = googleDriveGetFreeSpace(access.accessToken, isCallStopped);
    if (space && *space >= LEAST_SPACE)
        return true;
    const std::string reply =
        space ? googleDriveListChildren(access.accessToken, access.folderId, isCallStopped) : std::string();
    const std::lock_guard lock(m_mutex);
    if (reply.empty() || reply == EXPIRED) {
        m_uploadCount = UPLOADS_PER_CHECK; // still due
        m_nextLook = Clock::now() + LOOK_TIME;
        return reply.empty();
    }
    // An upload that was refused meanwhile needs no further room.
    m_uploadCount = 0;
    m_mayLookEarly = false;
    const MYJson::Value files = stringToJson(reply);
    const MYJson::Value& items = jsonMember(files, "items");
    for (unsigned i = 0; items.isArray() && i < items.size(); ++i)
        m_deletions.push_back(jsonText(items[i], "id"));
    return true;
}
