#include "app/media/player/KeyFrameDecoder.h"

#include "app/media/format/StreamHeader.h"
#include "app/media/player/StreamCodecs.h"

#include <utility>

std::shared_ptr<const PlayerPicture> KeyFrameDecoder::decode(const std::shared_ptr<const StreamHeader>& header,
                                                             const AVPacket& keyFrame, int width, int height) {
    if (!open(header))
        return nullptr;

    // The decoder waits for frames that may have to be shown before this one, unless it hears that none follow.
    const bool isDecoded = avcodec_send_packet(m_codec.get(), &keyFrame) >= 0 &&
                           avcodec_send_packet(m_codec.get(), nullptr) >= 0 &&
                           avcodec_receive_frame(m_codec.get(), m_frame.get()) >= 0;
    avcodec_flush_buffers(m_codec.get());
    return isDecoded ? m_converter.convert(*m_frame, width, height) : nullptr;
}

bool KeyFrameDecoder::open(const std::shared_ptr<const StreamHeader>& header) {
    if (m_codec && (m_header == header || m_header->hasFormatOf(*header)))
        return true;
    m_codec = nullptr;
    const CodecParametersPointer parameters = describeVideo(*header);
    CodecPointer decoder = parameters ? createDecoder(*parameters) : nullptr;
    if (!decoder || avcodec_open2(decoder.get(), nullptr, nullptr) < 0)
        return false;
    m_header = header;
    m_codec = std::move(decoder);
    return true;
}
