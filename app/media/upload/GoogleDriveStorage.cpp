#include "app/media/upload/GoogleDriveStorage.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/SGTime.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/upload/RecordingFile.h"
#include "app/net/AccountData.h"
#include "app/net/account/ServerRequests.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <utility>

namespace {

constexpr std::uint32_t FILE_TIME = 60'000;      // milliseconds, as is the next
constexpr std::int64_t SHORTEST_TIME = 10'000;   // of a recording that the service wants to know of
constexpr std::int64_t SHORTEST_STREAM = 20'000; // that is worth one: some cameras come and go all the time
constexpr std::int64_t MEBIBYTE = 1 << 20;

const std::time_t S_PROGRAM_START = std::time(nullptr);

bool isForDrive(int cameraId) {
    return AccountData::getInstance()->getSubscriptionByCameraId(cameraId).plan == DRIVE_PLAN;
}

std::string baseName(const std::string& path) {
    return path.substr(path.rfind('/') + 1);
}

/// Makes the folder, and removes what earlier runs of the program left in it. Others may use it already.
std::string prepareFolder(const std::string& name) {
    const std::string path = WritablePath + name + '/';
    makeDirectoryTree(path);
    for (const DirectoryEntry& entry : listDirectoryFiles(path, 0, 0).entries)
        if (entry.status.st_mtime < S_PROGRAM_START)
            removeFile(entry.path.c_str());
    return path;
}

} // namespace

GoogleDriveStorage* GoogleDriveStorage::getInstance() {
    static auto* const instance = new GoogleDriveStorage;
    return instance;
}

GoogleDriveStorage::GoogleDriveStorage()
    : m_cachePath(prepareFolder("cache")),
      m_storagePath(WritablePath + "storage/"),
      m_drivePath(prepareFolder("googeldrivestorage")) {
    makeDirectoryTree(m_storagePath);
}

GoogleDriveStorage::~GoogleDriveStorage() = default;

void GoogleDriveStorage::setStreamKeys(const std::string& headerKey, const std::string& frameKey) {
    const std::lock_guard lock(m_mutex);
    m_headerKey = headerKey;
    m_frameKey = frameKey;
    m_recordings.clear();
}

// ---- Writing

std::unique_ptr<RecordingFile> GoogleDriveStorage::createCacheFile(int cameraId) const {
    const std::string name = int32ToString(cameraId) + '_' + int64ToString(nowMillis() / 1000) + ".fm";
    auto file = std::make_unique<RecordingFile>(m_cachePath + name);
    return file->isWritable() ? std::move(file) : nullptr;
}

bool GoogleDriveStorage::openRecordFile(int cameraId, const StreamHeader& header) {
    const std::lock_guard lock(m_mutex);
    if (m_headerKey.empty() || m_frameKey.empty() || m_recordings.contains(cameraId))
        return false;
    std::unique_ptr<RecordingFile> file = createCacheFile(cameraId);
    if (!file)
        return false;
    m_recordings[cameraId] = {header, AccountData::getInstance()->getSessionNumber(), std::move(file)};
    return true;
}

bool GoogleDriveStorage::writeFrame(int cameraId, bool isKeyFrame, std::uint32_t time, std::string_view unit) {
    const std::lock_guard lock(m_mutex);
    const auto found = m_recordings.find(cameraId);
    if (found == m_recordings.end())
        return false;
    Recording& recording = found->second;
    if (recording.session != AccountData::getInstance()->getSessionNumber()) {
        m_recordings.erase(found);
        return false;
    }

    const std::int64_t now = nowMillis();
    if (isKeyFrame && recording.file) {
        const RecordingIndex& index = recording.file->getIndex();
        if (index.isEarlier(time) || (!index.isEmpty() && index.getDurationUntil(time) >= FILE_TIME))
            finishRecordFile(cameraId, recording, index.getEnd(time, now));
    }
    if (isKeyFrame && !recording.file)
        recording.file = createCacheFile(cameraId);
    // A full disk may have room again later.
    if (recording.file && !recording.file->add(isKeyFrame, time, unit, now))
        recording.file = nullptr;
    return recording.file != nullptr;
}

void GoogleDriveStorage::finishRecordFile(int cameraId, Recording& recording, std::int64_t end) {
    const std::unique_ptr<RecordingFile> file = std::move(recording.file);
    recording.isFirst = false;
    if (!file->finish(recording.header, m_headerKey))
        return;
    const DriveFile finished{file->getPath(), cameraId, file->getIndex().getStart(), end, recording.session};
    if (isForDrive(cameraId))
        sendToDrive(finished);
    else
        keepInStorage(finished);
}

void GoogleDriveStorage::sendToDrive(DriveFile file) {
    if (file.endTime - file.startTime < SHORTEST_TIME) {
        removeFile(file.path.c_str());
        return;
    }
    const std::string path = m_drivePath + baseName(file.path);
    renamePath(file.path, path);
    file.path = path;
    m_uploads.add(file);
}

void GoogleDriveStorage::keepInStorage(const DriveFile& file) {
    const std::string name = baseName(file.path);
    renamePath(file.path, m_storagePath + name);
    trimLocalStorage();
    if (file.endTime - file.startTime < SHORTEST_TIME)
        return;
    MYJson::Value recording;
    recording["cameraId"] = file.cameraId;
    recording["fileName"] = name;
    recording["startTime"] = MYJson::Int64(file.startTime);
    recording["endTime"] = MYJson::Int64(file.endTime);
    notifyService(FrameCommand::UPLOADED_FILE, jsonToString(recording), file.session);
}

void GoogleDriveStorage::trimLocalStorage() const {
    if (m_storageLimit == 0)
        return;
    const DirectoryListing storage = listDirectoryFiles(m_storagePath, 1, 1);
    std::int64_t excess = storage.totalSize - m_storageLimit * MEBIBYTE;
    for (auto file = storage.entries.begin(); excess > 0 && file != storage.entries.end(); ++file) {
        excess -= file->status.st_size;
        removeFile(file->path.c_str());
    }
}

bool GoogleDriveStorage::discardRecordFile(int cameraId) {
    const std::lock_guard lock(m_mutex);
    const auto found = m_recordings.find(cameraId);
    if (found == m_recordings.end())
        return false;
    // The last pictures may show who has ended the stream.
    Recording& recording = found->second;
    if (recording.file && isForDrive(cameraId)) {
        const RecordingIndex& index = recording.file->getIndex();
        if (!recording.isFirst || index.getLatest() - index.getStart() >= SHORTEST_STREAM)
            finishRecordFile(cameraId, recording, index.getLatest());
    }
    m_recordings.erase(found);
    return true;
}

// ---- Reading

GoogleDriveStorage::CacheFileData GoogleDriveStorage::readCacheFile(const std::string& fileName, std::uint64_t offset,
                                                                    std::uint64_t length) const {
    CacheFileData result;
    if (fileName.empty() || fileName.find('/') != std::string::npos) // others ask for it
        return result;
    std::size_t size = 0;
    const engine::FileHandle file = engine::openRegularFile(m_storagePath + fileName, "rb", size);
    if (!file)
        return result;
    result.isFound = true;
    result.fileSize = size;
    if (offset >= size || std::fseek(file.get(), static_cast<long>(offset), SEEK_SET) != 0)
        return result;
    const std::uint64_t rest = size - offset;
    result.data.resize(length == 0 ? rest : std::min(length, rest));
    result.data.resize(std::fread(result.data.data(), 1, result.data.size(), file.get()));
    return result;
}
