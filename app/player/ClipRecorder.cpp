#include "app/player/ClipRecorder.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/NativeProxy.h"
#include "app/media/player/StreamCodecs.h"

#include <filesystem>

namespace {

std::string clipPath() {
    return WritablePath + "temp.mp4";
}

void removeClip() {
    std::error_code ignored;
    std::filesystem::remove(clipPath(), ignored);
}

/// A hub that waited long for the camera's first picture hasn't told its size, and no file does without.
void findSize(AVCodecParameters& video, const AVPacket& keyFrame) {
    const CodecPointer decoder = createDecoder(video);
    if (!decoder || avcodec_open2(decoder.get(), nullptr, nullptr) < 0 ||
        avcodec_send_packet(decoder.get(), &keyFrame) < 0)
        return;
    video.width = decoder->width;
    video.height = decoder->height;
}

} // namespace

ClipRecorder::ClipRecorder() = default;

ClipRecorder::~ClipRecorder() {
    stop();
}

bool ClipRecorder::start(Mp4Writer::Clock clock, bool isOverturned) {
    const std::lock_guard lock(m_mutex);
    m_hasFilledDisk = false;
    if (m_isRunning || !m_video.codec)
        return false;
    m_writer = std::make_unique<Mp4Writer>(clipPath(), m_video.stream, m_audio.codec ? &m_audio.stream : nullptr, clock,
                                           isOverturned);
    m_isRunning = m_writer->isOpen();
    m_hasFilledDisk = m_writer->hasFilledDisk();
    return m_isRunning;
}

bool ClipRecorder::stop() {
    if (!m_isRunning)
        return false;
    m_isRunning = false;
    const std::lock_guard lock(m_mutex);
    const bool isSaved = m_writer->close() > 0;
    m_hasFilledDisk = m_writer->hasFilledDisk();
    m_writer.reset();
    if (isSaved)
        saveToPhotoAlbum(clipPath().c_str());
    else
        removeClip(); // nobody can play it, and it may hold the last of the disk
    return isSaved;
}

void ClipRecorder::forgetStreams() {
    takeStreams({}, nullptr);
}

void ClipRecorder::takeStreams(const PlayedStream& video, const PlayedStream* audio) {
    const std::lock_guard lock(m_mutex);
    remember(m_video, &video);
    remember(m_audio, audio);
}

void ClipRecorder::remember(KnownStream& known, const PlayedStream* stream) {
    known.codec.reset();
    if (!stream || !stream->codec)
        return;
    known.codec.reset(avcodec_parameters_alloc());
    avcodec_parameters_copy(known.codec.get(), stream->codec);
    known.stream = *stream;
    known.stream.codec = known.codec.get();
}

void ClipRecorder::takePacket(const AVPacket& packet) {
    const std::lock_guard lock(m_mutex);
    if (m_video.codec && m_video.codec->width == 0 && packet.stream_index == m_video.stream.index &&
        packet.flags & AV_PKT_FLAG_KEY)
        findSize(*m_video.codec, packet);
    if (m_writer)
        m_writer->write(packet);
}
