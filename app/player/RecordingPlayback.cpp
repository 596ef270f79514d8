#include "app/player/RecordingPlayback.h"

#include "app/media/player/SoundPace.h"
#include "app/player/StreamIntake.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

/// Later starts would show next to nothing before the next file.
constexpr std::int64_t LATEST_START = 55; // seconds

// In seconds
constexpr double READ_AHEAD = 2;
constexpr float PICTURES_MISSING = 1; // the player has none left, or can't show them
constexpr float FAST_INTERVAL = 0.5f;
constexpr float LONGEST_STILL = 3; // then the user sees that pictures are awaited
constexpr float PICTURE_TIME = RecordingFileData::PICTURE_TIME / 1000.0F;

/// Between two files, and between pictures without a time of their own.
constexpr std::uint32_t PAUSE = 100; // milliseconds

} // namespace

RecordingPlayback::~RecordingPlayback() {
    m_recordings.stop();
}

bool RecordingPlayback::play(FileList files, std::int64_t moment) {
    return start(Mode::NORMAL, files, moment, 0);
}

bool RecordingPlayback::playFast(FileList files, std::int64_t moment, int step) {
    return start(Mode::FAST, files, moment, step);
}

bool RecordingPlayback::start(Mode mode, const FileList& files, std::int64_t moment, int fastStep) {
    stop();
    m_moment = moment;
    const RecordingFileData* file = findRecording(*files, moment / 1000, Reach::PLAYING);
    if (!file)
        return false;
    const std::int64_t second = std::clamp<std::int64_t>((moment - file->start) / 1000, 0, LATEST_START);
    m_moment = file->start + second * 1000;
    m_mode = mode;
    m_intake.openForRecordings();
    m_recordings.play(files, file - files->data(), static_cast<int>(second), fastStep);
    m_page.setBusy(true);
    return true;
}

void RecordingPlayback::stop() {
    if (std::exchange(m_mode, Mode::IDLE) == Mode::IDLE)
        return;
    m_page.stopRecordedStream();
    m_recordings.stop();
    m_intake.close();
    m_sincePicture = 0;
    m_header = nullptr;
    m_held.reset();
    m_isHeldFirst = m_isReadToEnd = m_isPicture = false;
    m_lastTime = 0;
    m_preview.clear();
}

void RecordingPlayback::end() {
    stop();
    m_page.onRecordingsEnded();
}

void RecordingPlayback::update(float seconds) {
    m_recordings.dispatchFinishedRequests();
    m_sincePicture += seconds;
    if (m_mode == Mode::NORMAL)
        playNormal();
    else if (m_mode == Mode::FAST)
        playFast();
}

bool RecordingPlayback::isPlaying() const {
    return m_mode == Mode::NORMAL || m_mode == Mode::FAST;
}

bool RecordingPlayback::isFast() const {
    return m_mode == Mode::FAST;
}

// ---- At normal speed

void RecordingPlayback::playNormal() {
    if (m_sincePicture > LONGEST_STILL + (m_isPicture ? PICTURE_TIME : 0))
        m_page.setBusy(true);
    constexpr int MOST_UNITS = 8; // in a frame of the page, lest it waits for them
    for (int i = 0; i < MOST_UNITS && isReadingDue() && (m_held || readUnit()); ++i)
        if (!queueUnit())
            return;
    if (m_isReadToEnd && isShownToEnd())
        end();
}

bool RecordingPlayback::isReadingDue() const {
    return !m_isReadToEnd && (!m_header || m_sincePicture > PICTURES_MISSING ||
                              double(m_lastTime) / m_header->rate - m_shownTime < READ_AHEAD);
}

bool RecordingPlayback::readUnit() {
    StreamFrame frame;
    const NetCameraEventsV3::ReadResult result = m_recordings.readFrame(frame);
    m_isReadToEnd = result == NetCameraEventsV3::ReadResult::END;
    if (m_isReadToEnd || result == NetCameraEventsV3::ReadResult::WAITING)
        return false;
    m_isHeldFirst = result == NetCameraEventsV3::ReadResult::FIRST_FRAME;
    m_held = std::move(frame);
    return true;
}

bool RecordingPlayback::queueUnit() {
    if (m_isHeldFirst && !beginFile())
        return false;
    m_isHeldFirst = false;
    // Sound comes a little later than the pictures of its moment. Far from them, it has another clock.
    const bool isPicture = !m_held->isAudio();
    const auto sinceFirst = static_cast<std::int32_t>(m_held->timestamp - m_fileTimestamp);
    const bool isOlder = !isPicture && sinceFirst < 0 && sinceFirst > -SoundPace::UNRELATED * m_header->rate;
    const std::int64_t position = std::int64_t{m_fileTime} + (isOlder ? sinceFirst : std::max(sinceFirst, 0));
    if (position < 0) { // nor are its pictures shown
        m_held.reset();
        return true;
    }
    const auto time = static_cast<std::uint32_t>(position);
    if (!m_intake.put(*m_held, time))
        return false;
    m_held.reset();
    m_lastTime = std::max(m_lastTime, time);
    if (isPicture)
        m_lastPictureTime = time;
    return true;
}

bool RecordingPlayback::beginFile() {
    const std::shared_ptr<const StreamHeader>& header = m_recordings.getCurrentFileHeader();
    const bool isPicture = m_recordings.getCurrentFile()->isPicture();
    if (m_header && !m_isPicture && !isPicture && header->hasFormatOf(*m_header)) {
        m_fileTime = m_lastTime + header->rate * PAUSE / 1000;
    } else if (isShownToEnd()) {
        if (m_header)
            m_page.stopRecordedStream();
        m_header = header;
        m_isPicture = isPicture;
        m_passages.clear();
        m_fileTime = m_lastTime = m_lastPictureTime = 0;
        m_shownTime = 0;
        m_sincePicture = 0;
        m_page.playRecordedStream(header);
    } else {
        return false;
    }
    m_fileTimestamp = m_held->timestamp;
    m_passages.push_back({double(m_fileTime) / header->rate, m_recordings.getCurrentTime()});
    return true;
}

bool RecordingPlayback::isShownToEnd() const {
    if (m_isPicture)
        return m_sincePicture >= PICTURE_TIME;
    return !m_header || m_sincePicture > PICTURES_MISSING ||
           std::lround(m_shownTime * m_header->rate) >= static_cast<long>(m_lastPictureTime);
}

void RecordingPlayback::onPicture(double time) {
    if (m_mode != Mode::NORMAL || !std::isfinite(time) || m_passages.empty())
        return;
    if (m_shownTime == 0 || m_sincePicture > LONGEST_STILL)
        m_page.setBusy(false);
    m_sincePicture = 0;
    m_shownTime = time;
    while (m_passages.size() > 1 && m_passages[1].time <= time)
        m_passages.pop_front();
    m_moment = m_passages.front().moment + std::llround((time - m_passages.front().time) * 1000);
}

// ---- Single pictures

void RecordingPlayback::playFast() {
    if (m_sincePicture > LONGEST_STILL)
        m_page.setBusy(true);
    if (m_sincePicture < FAST_INTERVAL)
        return;
    StreamFrame frame;
    switch (m_recordings.readFrame(frame)) {
    case NetCameraEventsV3::ReadResult::FIRST_FRAME:
        m_page.showRecordedPictures(m_recordings.getCurrentFileHeader());
        [[fallthrough]];
    case NetCameraEventsV3::ReadResult::FRAME:
        showPicture(std::move(frame), m_recordings.getCurrentTime());
        break;
    case NetCameraEventsV3::ReadResult::END:
        end();
        break;
    case NetCameraEventsV3::ReadResult::WAITING:
        break;
    }
}

void RecordingPlayback::showPicture(StreamFrame frame, std::int64_t moment) {
    m_sincePicture = 0;
    m_moment = moment;
    m_lastTime += PAUSE;
    m_intake.put(frame, m_lastTime); // without room there are newer ones soon
    m_page.setBusy(false);
}

bool RecordingPlayback::showPreview(FileList files, std::int64_t moment) {
    if (m_mode != Mode::PREVIEW) {
        stop();
        m_intake.openForRecordings();
        m_mode = Mode::PREVIEW;
    }
    m_moment = moment;
    const RecordingFileData* file = findRecording(*files, moment / 1000, Reach::EXACT);
    if (!file)
        return false;
    const auto second = static_cast<int>(moment / 1000 - file->start / 1000);
    const std::string preview = file->filePath + ' ' + std::to_string(second);
    // Devices send no single pictures while somebody looks for a moment.
    if (file->isKeptByDevice() || std::exchange(m_preview, preview) == preview)
        return true;
    m_recordings.showPreviewFrame(*file, second, [this](const std::shared_ptr<const RecordedPicture>& picture) {
        if (!picture)
            return;
        m_page.showRecordedPictures(picture->header);
        showPicture(picture->frame, m_moment);
    });
    return true;
}
