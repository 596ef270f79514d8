#include "app/media/recordings/NetCameraEventsV3.h"

#include <algorithm>
#include <utility>

namespace {

/// So that its first pictures have come when the present one ends.
constexpr std::int64_t TIME_TO_OPEN_NEXT = 19'000; // milliseconds, as is the next
constexpr std::int64_t TIME_TO_OPEN_NEXT_OF_DEVICE = 5'000;
/// A recording begins when its first picture arrives: if that was late, it seems to overlap with the next one.
constexpr std::int64_t INACCURACY = 2'000;
constexpr std::chrono::seconds LONGEST_PREVIEW(1);

} // namespace

NetCameraEventsV3* NetCameraEventsV3::getInstance() {
    static auto* const instance = new NetCameraEventsV3;
    return instance;
}

void NetCameraEventsV3::dispatchFinishedRequests() {
    m_downloads.dispatch();
    openNext();
    startPreview();
}

void NetCameraEventsV3::releaseAll() {
    stop();
    m_thumbnail.reset();
}

// ---- Playing

void NetCameraEventsV3::play(FileList files, std::size_t file, int second, int fastStep) {
    stop();
    m_files = std::move(files);
    m_fastStep = fastStep;
    m_following = file;
    m_present = openFollowing(second);
}

void NetCameraEventsV3::stop() {
    m_present.reset();
    m_next.reset();
    m_currentFile = nullptr;
    m_currentHeader = nullptr;
    m_preview.reset();
    m_nextPreview.reset();
}

std::optional<NetCameraEventsV3::OpenFile> NetCameraEventsV3::openFollowing(int second) {
    for (; m_following < m_files->size(); second = 0) {
        const std::size_t index = m_following++;
        const RecordingFileData& file = (*m_files)[index];
        const std::int64_t overlap = m_currentFile ? m_currentFile->end - file.start : 0;
        if (overlap > INACCURACY) // what has been shown needn't be seen twice
            second = static_cast<int>(overlap / 1000);
        if (auto reader = createNetCameraFile(file.baseUrl, file.filePath, getSources(), {second, m_fastStep, {}}))
            return OpenFile{index, std::move(reader)};
    }
    return std::nullopt;
}

NetCameraEventsV3::ReadResult NetCameraEventsV3::readFrame(StreamFrame& frame) {
    while (m_present) {
        if (std::optional<StreamFrame> read = m_present->reader->popFrame()) {
            frame = std::move(*read);
            const bool isFirst = m_currentFile != &(*m_files)[m_present->index];
            if (isFirst)
                enterFile(frame);
            takeTime(frame);
            return isFirst ? ReadResult::FIRST_FRAME : ReadResult::FRAME;
        }
        if (m_present->reader->isReading())
            return ReadResult::WAITING;
        m_present = m_next ? std::exchange(m_next, std::nullopt) : openFollowing();
    }
    return ReadResult::END;
}

void NetCameraEventsV3::enterFile(const StreamFrame& first) {
    m_currentFile = &(*m_files)[m_present->index];
    m_currentHeader = m_present->reader->getHeader();
    m_firstTimestamp = first.timestamp;
}

void NetCameraEventsV3::takeTime(const StreamFrame& frame) {
    // Sound may be a little older than the key frame before it.
    const auto sinceFirst = static_cast<std::int32_t>(frame.timestamp - m_firstTimestamp);
    const std::int64_t position = m_present->reader->getPosition() * std::int64_t(1000);
    m_currentTime = m_currentFile->start + position + sinceFirst * std::int64_t(1000) / m_currentHeader->rate;
}

void NetCameraEventsV3::openNext() {
    if (m_next ? m_next->reader->isExhausted() : isNextDue())
        m_next = openFollowing();
}

bool NetCameraEventsV3::isNextDue() const {
    if (!m_present || m_currentFile != &(*m_files)[m_present->index]) // whose own beginning is awaited
        return false;
    if (m_fastStep > 0)
        return true;
    // Until all of the present one has come, it needs the line alone. Devices may send theirs no faster than it plays.
    const std::int64_t left = m_currentFile->end - m_currentTime;
    if (m_present->reader->isReading())
        return m_currentFile->isKeptByDevice() && left <= TIME_TO_OPEN_NEXT_OF_DEVICE;
    return left <= TIME_TO_OPEN_NEXT;
}

// ---- Single pictures

void NetCameraEventsV3::showPreviewFrame(const RecordingFileData& recording, int second,
                                         RecordedPictureCallback onPicture) {
    m_present.reset();
    m_next.reset();
    m_nextPreview = Preview{recording.baseUrl, recording.filePath, second, std::move(onPicture)};
    startPreview();
}

void NetCameraEventsV3::startPreview() {
    const auto now = std::chrono::steady_clock::now();
    if (!m_nextPreview || (m_preview && m_preview->isReading() && now - m_previewStart < LONGEST_PREVIEW))
        return;
    const Preview preview = *std::exchange(m_nextPreview, std::nullopt);
    m_previewStart = now;
    m_preview =
        createNetCameraFile(preview.baseUrl, preview.filePath, getSources(), {preview.second, 0, preview.onPicture});
}

bool NetCameraEventsV3::loadThumbnail(const RecordingFileData& recording, std::int64_t moment,
                                      RecordedPictureCallback onPicture) {
    if (m_thumbnail && m_thumbnail->isReading())
        return false;
    const std::int64_t second = std::max<std::int64_t>(0, moment / 1000 - recording.start / 1000);
    m_thumbnail = createNetCameraFile(recording.baseUrl, recording.filePath, getSources(),
                                      {static_cast<int>(second), 0, std::move(onPicture)});
    return m_thumbnail != nullptr;
}
