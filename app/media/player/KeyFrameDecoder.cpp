#include "app/media/player/KeyFrameDecoder.h"

#include "app/media/format/StreamHeader.h"
#include "app/media/player/StreamCodecs.h"

#include <cstring>

std::shared_ptr<const PlayerPicture> KeyFrameDecoder::decode(const std::shared_ptr<const StreamHeader>& header,
                                                             std::string_view keyFrame, int width, int height) {
    const PacketPointer packet(av_packet_alloc());
    if (!open(header) || av_new_packet(packet.get(), static_cast<int>(keyFrame.size())) < 0)
        return nullptr;
    std::memcpy(packet->data, keyFrame.data(), keyFrame.size());
    packet->flags = AV_PKT_FLAG_KEY;

    // The decoder waits for frames that may have to be shown before this one, unless it hears that none follow.
    const bool isDecoded = avcodec_send_packet(m_codec.get(), packet.get()) >= 0 &&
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
    const AVCodec* codec = parameters ? avcodec_find_decoder(parameters->codec_id) : nullptr;
    if (!codec)
        return false;
    CodecPointer decoder(avcodec_alloc_context3(codec));
    if (avcodec_parameters_to_context(decoder.get(), parameters.get()) < 0 ||
        avcodec_open2(decoder.get(), codec, nullptr) < 0)
        return false;
    m_header = header;
    m_codec = std::move(decoder);
    return true;
}
