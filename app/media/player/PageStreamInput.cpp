#include "app/media/player/PageStreamInput.h"

#include "app/media/format/StreamHeader.h"
#include "app/media/player/PageLink.h"
#include "app/media/player/PlayerPage.h"
#include "app/media/player/StreamCodecs.h"

#include <cstring>
#include <utility>

namespace {

constexpr int VIDEO_INDEX = 0;
constexpr int AUDIO_INDEX = 1;

} // namespace

PageStreamInput::PageStreamInput(PageLink& page) : m_page(page) {}

bool PageStreamInput::open() {
    std::shared_ptr<const StreamHeader> header;
    m_page.call([&header](PlayerPage& page) { header = page.getStreamHeader(); });
    if (!header)
        return false;

    const AVRational timeBase{1, header->rate};
    if (CodecParametersPointer video = describeVideo(*header))
        m_video = Stream{VIDEO_INDEX, timeBase, 0, std::move(video)};
    if (CodecParametersPointer audio = describeAudio(*header))
        m_audio = Stream{AUDIO_INDEX, timeBase, 0, std::move(audio)};
    return m_video || m_audio;
}

PlayerInput::Result PageStreamInput::read(AVPacket& packet) {
    std::optional<StreamFrame> frame;
    m_page.call([&](PlayerPage& page) { frame = page.popStreamFrame(m_page.getStop()); });
    if (!frame || av_new_packet(&packet, static_cast<int>(frame->payload.size())) < 0)
        return Result::CLOSED;
    std::memcpy(packet.data, frame->payload.data(), frame->payload.size());
    packet.pts = packet.dts = frame->timestamp;
    packet.stream_index = frame->isAudio() ? AUDIO_INDEX : VIDEO_INDEX;
    packet.flags = frame->isKeyFrame() ? AV_PKT_FLAG_KEY : 0;
    return Result::PACKET;
}
