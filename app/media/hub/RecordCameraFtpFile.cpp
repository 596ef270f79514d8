#include "app/media/hub/RecordCameraFtpFile.h"

#include "app/media/hub/CameraInput.h"
#include "app/media/player/SoundPace.h"
#include "app/media/serving/UnitEncryption.h"
#include "app/media/upload/RecordingFile.h"
#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <list>
#include <mutex>
#include <optional>
#include <utility>

namespace {

constexpr std::uint32_t SECOND = 1000;

// Clips that wait
constexpr std::size_t MOST_CLIPS = 200;
constexpr std::uintmax_t MOST_BYTES = std::uintmax_t{4} << 30; // a few of the largest

constexpr std::size_t MOST_RECORDINGS = 200; // of one clip: more than three hours

std::uintmax_t getFileSize(const std::string& path) {
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    return error ? 0 : size;
}

/// A clip's pictures and its sound by their times: the formats keep them up to a second or two apart.
class ClipFrames {
public:
    explicit ClipFrames(CameraInput& input) : m_input(input) { readAhead(); }

    /// Null at the clip's end.
    const StreamFrame* getNext() const { return m_ahead.empty() ? nullptr : &m_ahead.front(); }
    void dropNext() {
        m_bytesAhead -= m_ahead.front().payload.size();
        m_ahead.pop_front();
        readAhead();
    }
    /// Whether the clip goes on for a second after the next frame.
    bool hasMore() const { return m_ahead.back().timestamp - m_ahead.front().timestamp >= SECOND; }

private:
    static constexpr std::size_t MOST_AHEAD = 300;            // a few seconds
    static constexpr std::size_t MOST_BYTES_AHEAD = 16 << 20; // all cameras may send clips at once

    void readAhead() {
        StreamFrame frame;
        while (!m_isOver && m_ahead.size() < MOST_AHEAD && m_bytesAhead < MOST_BYTES_AHEAD) {
            m_isOver = !m_input.read(frame);
            if (!m_isOver)
                insert(frame);
        }
    }
    /// Pictures keep their order, and so does sound. Far from each other, they have different clocks: then only their
    /// order in the clip tells what belongs together.
    void insert(const StreamFrame& frame) {
        const auto isLater = [&frame](const StreamFrame& other) {
            const std::int64_t lead = std::int64_t{other.timestamp} - frame.timestamp;
            return other.isAudio() != frame.isAudio() && lead >= (other.isAudio() ? 0 : 1) &&
                   lead < SoundPace::UNRELATED * SECOND;
        };
        const auto place = std::find_if_not(m_ahead.rbegin(), m_ahead.rend(), isLater);
        m_ahead.insert(place.base(), frame);
        m_bytesAhead += frame.payload.size();
    }

    CameraInput& m_input;
    std::deque<StreamFrame> m_ahead;
    std::size_t m_bytesAhead = 0;
    bool m_isOver = false;
};

/// Whether a key frame with that time gets an entry in the recording's index, which has room for one in two seconds.
bool isIndexed(const RecordingIndex& index, std::uint32_t time) {
    if (index.isEmpty())
        return true;
    const std::uint32_t second = index.getDurationUntil(time) / SECOND;
    return !index.isEarlier(time) && second >= index.getDuration() / SECOND + 2 && second < StreamHeader::INDEX_SIZE;
}

/// Up to the key frame with which the next recording begins. Gives the milliseconds that it lasts. Nothing when the
/// disk is full; then there is no file.
std::optional<std::uint32_t> writeRecording(const std::string& path, ClipFrames& frames, const StreamHeader& header) {
    constexpr std::uint32_t LONGEST = 60 * SECOND;
    constexpr std::size_t ENOUGH_BYTES = 32 << 20; // the service takes twice as much, and the next key frame may be far
    RecordingFile file(path);
    const auto add = [&file](const EncryptedPiece& piece) {
        return !piece.bytes.empty() && file.add(piece.isWholeUnit(), piece.time, piece.bytes, 0);
    };
    UnitEncryption encryption;
    std::int64_t latest = frames.getNext()->timestamp; // of the pictures
    std::uint32_t duration = 0;
    for (; const StreamFrame* frame = frames.getNext(); frames.dropNext()) {
        const std::int64_t step = frame->isAudio() ? 0 : frame->timestamp - latest;
        const bool isJump = std::abs(step) >= LONGEST; // the camera has set its clock
        if (step > 0 && !isJump)
            duration += static_cast<std::uint32_t>(step);
        if (step > 0 || isJump)
            latest = frame->timestamp;
        const bool isFull = duration >= LONGEST || file.getIndex().getSize() >= ENOUGH_BYTES;
        if (frame->isKeyFrame() && isFull && frames.hasMore())
            break;
        const bool isAlone = frame->isKeyFrame() && isIndexed(file.getIndex(), frame->timestamp);
        if (!std::ranges::all_of(encryption.encrypt(*frame, isAlone), add))
            return std::nullopt;
    }
    if (!std::ranges::all_of(encryption.finish(), add) ||
        !file.finish(header, AccountData::getInstance()->getServerKey()))
        return std::nullopt;
    return duration;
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
    std::vector<Recording> recordings;
    const bool isWhole = writeRecordings(recordings);
    std::remove(m_clip.path.c_str());
    const auto getTime = [&](std::int64_t position) {
        return m_clip.endTime - (recordings.back().end - position) / SECOND * SECOND;
    };
    bool isKnown = false; // to the service
    for (const Recording& recording : recordings) {
        if (isWhole &&
            LinuxNetMgr::getInstance()->uploadRecordedFile(recording.path, m_clip.cameraId, getTime(recording.start),
                                                           getTime(recording.end), m_clip.session))
            isKnown = true;
        std::remove(recording.path.c_str());
    }
    if (!isKnown)
        FtpClips::reportBroken(m_clip);
}

bool RecordCameraFtpFile::writeRecordings(std::vector<Recording>& recordings) const {
    CameraInput input(m_thread);
    if (input.open(m_clip.path, CameraInput::Source::CLIP) != CameraInput::Result::OPEN)
        return false;
    ClipFrames frames(input);
    while (frames.getNext() && !frames.getNext()->isKeyFrame())
        frames.dropNext(); // nobody could decode it
    std::int64_t position = 0;
    while (frames.getNext() && recordings.size() < MOST_RECORDINGS) {
        const std::string path = m_clip.path + ".recording" + std::to_string(recordings.size());
        const std::optional<std::uint32_t> duration = writeRecording(path, frames, input.getHeader());
        if (!duration)
            return false;
        recordings.push_back({path, position, position + *duration});
        position += *duration;
    }
    return true;
}
