#include "app/media/hub/RecordCameraFtpFile.h"

#include "app/media/hub/CameraInput.h"
#include "app/media/serving/UnitEncryption.h"
#include "app/media/upload/RecordingFile.h"
#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <list>
#include <mutex>
#include <utility>

namespace {

constexpr std::uint32_t SECOND = 1000;

// Clips that wait
constexpr std::size_t MOST_CLIPS = 200;
constexpr std::uintmax_t MOST_BYTES = 1 << 30;

std::uintmax_t getFileSize(const std::string& path) {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    return error ? 0 : size;
}

/// Whether a key frame with that time gets an entry in the recording's index, which has room for one in two seconds.
bool isIndexed(const RecordingIndex& index, std::uint32_t time) {
    if (index.isEmpty())
        return true;
    const std::uint32_t second = index.getDurationUntil(time) / SECOND;
    return !index.isEarlier(time) && second >= index.getDuration() / SECOND + 2 && second < StreamHeader::INDEX_SIZE;
}

} // namespace

void RecordCameraFtpFile::record(const std::string& path, int cameraId, std::int64_t endTime, int session) {
    struct Jobs {
        ~Jobs() {
            LinuxNetMgr::getInstance()->setFtpServer(nullptr); // no more clips come
            LinuxNetMgr::getInstance()->stopRecordedFiles();
        }
        std::mutex mutex;
        std::list<RecordCameraFtpFile> list; // guarded by the mutex
    };
    LinuxNetMgr::getInstance(); // which the jobs need to their end
    static Jobs jobs;
    const std::lock_guard lock(jobs.mutex);
    jobs.list.remove_if([](const RecordCameraFtpFile& job) { return job.isFinished(); });
    std::uintmax_t size = getFileSize(path);
    for (const RecordCameraFtpFile& job : jobs.list)
        size += job.getSize();
    const FtpClip clip{path, cameraId, endTime, session};
    if (jobs.list.size() < MOST_CLIPS && size <= MOST_BYTES)
        jobs.list.emplace_back(clip).start();
    else
        FtpClips::reportBroken(clip);
}

RecordCameraFtpFile::RecordCameraFtpFile(FtpClip clip) : m_clip(std::move(clip)), m_size(getFileSize(m_clip.path)) {}

void RecordCameraFtpFile::start() {
    m_thread.start([this] { run(); });
}

// ---- The thread

void RecordCameraFtpFile::run() {
    const std::string path = m_clip.path + ".recording";
    const std::optional<int> duration = writeRecording(path);
    if (!duration) {
        FtpClips::reportBroken(m_clip);
        return;
    }
    std::remove(m_clip.path.c_str());
    const std::int64_t start = m_clip.endTime - std::int64_t{*duration} * SECOND;
    if (!LinuxNetMgr::getInstance()->uploadRecordedFile(path, m_clip.cameraId, start, m_clip.endTime, m_clip.session))
        FtpClips::reportBroken(m_clip);
    std::remove(path.c_str());
}

std::optional<int> RecordCameraFtpFile::writeRecording(const std::string& path) {
    constexpr std::uint32_t LONGEST = 60 * SECOND;
    CameraInput input(m_thread);
    if (input.open(m_clip.path, CameraInput::Source::CLIP) != CameraInput::Result::OPEN)
        return std::nullopt;
    RecordingFile file(path);
    const auto add = [&file](const EncryptedPiece& piece) {
        return !piece.bytes.empty() && file.add(piece.isWholeUnit(), piece.time, piece.bytes, 0);
    };
    UnitEncryption encryption;
    StreamFrame frame;
    std::optional<std::uint32_t> start;
    std::uint32_t duration = 0;
    bool isOver = false;
    while (!isOver && input.read(frame)) {
        const bool isKeyFrame = frame.type == StreamFrame::KEY_FRAME;
        if (!start && !isKeyFrame)
            continue; // nobody could decode it
        if (!start)
            start = frame.timestamp;
        if (!std::ranges::all_of(encryption.encrypt(frame, isKeyFrame && isIndexed(file.getIndex(), frame.timestamp)),
                                 add))
            return std::nullopt;
        if (frame.timestamp > *start)
            duration = frame.timestamp - *start;
        isOver = isKeyFrame && duration >= LONGEST;
    }
    if (!start || !std::ranges::all_of(encryption.finish(), add) ||
        !file.finish(input.getHeader(), AccountData::getInstance()->getServerKey()))
        return std::nullopt;
    return static_cast<int>(duration / SECOND);
}
