#include "app/media/recordings/NetCameraFileV3.h"

#include "app/media/recordings/NetCameraFileOtherClient.h"
#include "app/media/recordings/NetCameraFileService.h"
#include "app/media/recordings/RecordingAddress.h"

#include <algorithm>
#include <utility>

std::optional<StreamFrame> NetCameraFileV3::popFrame() {
    if (m_frames.empty() || !m_header)
        return std::nullopt;
    StreamFrame frame = std::move(m_frames.front());
    m_frames.pop_front();
    return frame;
}

void NetCameraFileV3::addFrames(std::vector<StreamFrame> frames, int second) {
    auto first = frames.begin();
    if (!m_hasBegun) {
        first = std::ranges::find_if(frames, &StreamFrame::isKeyFrame);
        if (first == frames.end())
            return;
        m_hasBegun = true;
        m_position = second;
    }
    std::move(first, frames.end(), std::back_inserter(m_frames));
}

int NetCameraFileV3::getWaitingSeconds() const {
    if (m_frames.empty())
        return 0;
    return static_cast<int>((m_frames.back().timestamp - m_frames.front().timestamp) / m_header->rate) + 1;
}

void NetCameraFileV3::finishPicture(std::vector<StreamFrame> frames) {
    finish();
    const RecordedPictureCallback onPicture = std::exchange(m_reading.onPicture, nullptr);
    const auto picture = std::ranges::find_if(frames, &StreamFrame::isKeyFrame);
    onPicture(picture == frames.end()
                  ? nullptr
                  : std::make_shared<const RecordedPicture>(RecordedPicture{m_header, std::move(*picture)}));
}

std::unique_ptr<NetCameraFileV3> createNetCameraFile(const std::string& baseUrl, const std::string& filePath,
                                                     const RecordingSources& sources,
                                                     NetCameraFileV3::Reading reading) {
    const std::optional<RecordingAddress> address = RecordingAddress::parse(baseUrl + filePath);
    if (!address)
        return nullptr;
    if (address->place == RecordingAddress::Place::OTHER_DEVICE)
        return std::make_unique<NetCameraFileOtherClient>(*address, sources.frameKey, std::move(reading));
    return std::make_unique<NetCameraFileService>(baseUrl, filePath, *address, sources, std::move(reading));
}
