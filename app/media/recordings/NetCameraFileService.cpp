#include "app/media/recordings/NetCameraFileService.h"

#include "app/media/recordings/RangeDownloads.h"
#include "app/net/AccountData.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <string_view>
#include <utility>

namespace {

constexpr int PARTIAL_CONTENT = 206;
constexpr int HEADER_TRIES = 4;
constexpr int RANGE_TRIES = 3;
constexpr int LONGEST_RANGE = 5;                // seconds
constexpr std::chrono::milliseconds PAUSE(200); // between two tries
constexpr std::chrono::milliseconds PAUSE_WITHOUT_ANSWER(1000);
/// Twice half a minute. Lines that drop are often back by then, and without one the next recording won't come either.
constexpr std::chrono::seconds LONGEST_WAIT(60);

constexpr RecordingLayout::Range FILE_BLOCK = {0, StreamHeader::FILE_BLOCK_SIZE};

/// The file's size, as the end of the field "Content-Range" tells it; 0 without one.
std::uint64_t readFileSize(std::string header) {
    std::ranges::transform(header, header.begin(), [](unsigned char letter) { return std::tolower(letter); });
    const std::size_t field = header.find("\ncontent-range:");
    const std::size_t slash = header.find('/', field);
    std::uint64_t size = 0;
    if (field != std::string::npos && slash < header.find('\n', field + 1))
        std::from_chars(header.data() + slash + 1, header.data() + header.size(), size);
    return size;
}

bool isUnanswered(const RangeResponse& response) {
    return response.status == 0 || response.isSilent;
}

} // namespace

NetCameraFileService::NetCameraFileService(const std::string& baseUrl, const std::string& filePath,
                                           const RecordingAddress& address, const RecordingSources& sources,
                                           Reading reading)
    : NetCameraFileV3(std::move(reading)),
      m_baseUrl(baseUrl),
      m_filePath(filePath),
      m_address(address),
      m_sources(sources),
      m_recording(sources.known.find(baseUrl + filePath)),
      m_firstTry(engine::Clock::getInstance().steadyNow()) {
    if (m_recording)
        begin();
    else
        fetch(FILE_BLOCK, &NetCameraFileService::takeHeader);
}

NetCameraFileService::~NetCameraFileService() {
    m_sources.downloads.cancel(m_request);
}

void NetCameraFileService::fetch(const RecordingLayout::Range& range, Answer answer, std::chrono::milliseconds pause) {
    const auto onResponse = [this, answer](const RangeResponse& response) { (this->*answer)(response); };
    RangeDownloads& downloads = m_sources.downloads;
    m_request = m_address.place == RecordingAddress::Place::THIS_DEVICE
                    ? downloads.readOwnFile(m_address.fileName, range.begin, range.end, onResponse)
                    : downloads.fetch(m_baseUrl, m_filePath, range.begin, range.end, onResponse, pause);
}

bool NetCameraFileService::tryAgain(const RecordingLayout::Range& range, Answer answer, const RangeResponse& response,
                                    int tries) {
    if (isUnanswered(response) && !m_reading.onPicture) {
        if (engine::Clock::getInstance().steadyNow() - m_firstTry >= LONGEST_WAIT)
            return false;
    } else {
        // Waiting in vain for a picture takes long: a second time is enough.
        m_failures += response.isSilent ? 2 : 1;
        if (m_failures >= tries)
            return false;
    }
    fetch(range, answer, response.status == 0 && !response.isSilent ? PAUSE_WITHOUT_ANSWER : PAUSE);
    return true;
}

// ---- The header

void NetCameraFileService::takeHeader(const RangeResponse& response) {
    if (response.status != PARTIAL_CONTENT || response.body.size() < StreamHeader::FILE_BLOCK_SIZE) {
        if (!tryAgain(FILE_BLOCK, &NetCameraFileService::takeHeader, response, HEADER_TRIES))
            finish();
        return;
    }
    const auto header = StreamHeader::decryptFileBlock(response.body, AccountData::getInstance()->getServerKey());
    if (!header) {
        finish();
        return;
    }
    m_recording = std::make_shared<const KnownRecordings::Recording>(
        KnownRecordings::Recording{m_baseUrl + m_filePath, std::make_shared<const StreamHeader>(*header),
                                   RecordingLayout(*header, readFileSize('\n' + response.header))});
    m_sources.known.add(m_recording);
    begin();
}

// ---- The units

void NetCameraFileService::begin() {
    m_header = m_recording->header;
    const RecordingLayout& layout = m_recording->layout;
    if (m_reading.onPicture) // of what has happened, not of what came before
        m_second = layout.findKeyFrame(m_reading.second);
    if (!m_second)
        m_second = layout.findStart(m_reading.second);
    requestRange();
}

void NetCameraFileService::requestRange() {
    if (!m_second) {
        if (m_reading.onPicture)
            finishPicture({});
        else
            finish();
        return;
    }
    m_failures = 0;
    m_firstTry = engine::Clock::getInstance().steadyNow();
    const bool isForPictures = m_reading.onPicture || m_reading.fastStep > 0;
    const RecordingLayout& layout = m_recording->layout;
    m_range = isForPictures ? layout.getKeyFrame(*m_second) : layout.getRange(*m_second, m_rangeSeconds);
    fetch(m_range, &NetCameraFileService::takeRange);
}

void NetCameraFileService::takeRange(const RangeResponse& response) {
    const bool isWhole = response.status == PARTIAL_CONTENT && response.body.size() == m_range.end - m_range.begin;
    if (!isWhole && tryAgain(m_range, &NetCameraFileService::takeRange, response, RANGE_TRIES))
        return;

    std::vector<StreamFrame> frames;
    if (response.status == PARTIAL_CONTENT) // the last try may have brought a part of it
        frames = m_recording->layout.decrypt(m_range, response.body, m_sources.frameKey);
    if (m_reading.onPicture) {
        finishPicture(std::move(frames));
        return;
    }
    addFrames(std::move(frames), *m_second);
    if (isUnanswered(response)) {
        finish();
        return;
    }
    const int begin = *m_second;
    m_second = m_recording->layout.findKeyFrame(begin + (m_reading.fastStep > 0 ? m_reading.fastStep : m_rangeSeconds));
    if (m_second)
        m_rangeSeconds = chooseLength(*m_second - begin);
    requestRange();
}

int NetCameraFileService::chooseLength(int lastLength) const {
    // While it comes, playing lives on what waits. But where each request takes long, short ranges are never in time.
    const bool wasSlow = engine::Clock::getInstance().steadyNow() - m_firstTry > std::chrono::seconds(lastLength);
    return std::clamp(getWaitingSeconds() + (wasSlow ? 1 : 0), 1, LONGEST_RANGE);
}
