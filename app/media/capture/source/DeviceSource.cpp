#include "app/media/capture/source/DeviceSource.h"

#include "app/media/player/MediaLog.h"
#include "app/media/player/MediaPointers.h"
#include "app/media/player/StreamCodecs.h"

extern "C" {
#include <libavdevice/avdevice.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

using namespace std::chrono_literals;

namespace {

using Clock = std::chrono::steady_clock;
using InputPointer = std::unique_ptr<AVFormatContext, MediaDeleter<avformat_close_input>>;

/// One connection to the camera.
class DeviceReader {
public:
    DeviceReader(const std::string& path, const char* kind, const CaptureSource::Format& format)
        : m_format(format),
          m_input(openInput(path, kind, format)),
          m_codec(openCodec()) {}
    ~DeviceReader() { sws_freeContext(m_scaler); }
    DeviceReader(const DeviceReader&) = delete;
    DeviceReader& operator=(const DeviceReader&) = delete;

    bool isOpen() const { return m_codec != nullptr; }

    /// False when the camera has gone. `hasRead` says whether it had something.
    bool read(const CaptureSource::Receiver& receive, bool& hasRead) {
        const int result = av_read_frame(m_input.get(), m_packet.get());
        hasRead = result >= 0;
        if (!hasRead)
            return result == AVERROR(EAGAIN);
        if (m_packet->stream_index == 0)
            avcodec_send_packet(m_codec.get(), m_packet.get());
        av_packet_unref(m_packet.get());
        while (avcodec_receive_frame(m_codec.get(), m_decoded.get()) >= 0)
            if (const FramePointer picture = convert())
                receive(*picture);
        return true;
    }

private:
    static InputPointer openInput(const std::string& path, const char* kind, const CaptureSource::Format& format) {
        AVFormatContext* context = avformat_alloc_context();
        context->flags |= AVFMT_FLAG_NONBLOCK; // a camera that hangs must not keep the thread
        AVDictionary* options = nullptr;
        if (kind) {
            const std::string size = std::to_string(format.width) + "x" + std::to_string(format.height);
            av_dict_set(&options, "video_size", size.c_str(), 0);
            av_dict_set_int(&options, "framerate", format.frameRate, 0);
            if (format.isJpeg)
                av_dict_set(&options, "input_format", "mjpeg", 0);
        }
        const AVInputFormat* const input = kind ? av_find_input_format(kind) : nullptr;
        const int result = avformat_open_input(&context, path.c_str(), input, &options); // frees it on failure
        av_dict_free(&options);
        return InputPointer(result >= 0 ? context : nullptr);
    }

    CodecPointer openCodec() const {
        if (!m_input || m_input->nb_streams == 0)
            return nullptr;
        CodecPointer codec = createDecoder(*m_input->streams[0]->codecpar);
        return codec && avcodec_open2(codec.get(), nullptr, nullptr) >= 0 ? std::move(codec) : nullptr;
    }

    FramePointer convert() {
        FramePointer picture(av_frame_alloc());
        picture->format = AV_PIX_FMT_NV12;
        picture->width = m_format.width;
        picture->height = m_format.height;
        m_scaler = sws_getCachedContext(m_scaler, m_decoded->width, m_decoded->height,
                                        static_cast<AVPixelFormat>(m_decoded->format), picture->width, picture->height,
                                        AV_PIX_FMT_NV12, SWS_BILINEAR, nullptr, nullptr, nullptr);
        if (!m_scaler || av_frame_get_buffer(picture.get(), 0) < 0)
            return nullptr;
        sws_scale(m_scaler, m_decoded->data, m_decoded->linesize, 0, m_decoded->height, picture->data,
                  picture->linesize);
        picture->pts = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now().time_since_epoch()).count();
        return picture;
    }

    const CaptureSource::Format m_format;
    const InputPointer m_input;
    const CodecPointer m_codec;
    const PacketPointer m_packet{av_packet_alloc()};
    const FramePointer m_decoded{av_frame_alloc()};
    SwsContext* m_scaler = nullptr;
};

} // namespace

void DeviceSource::start(const Format& format, const Receiver& receive) {
    avdevice_register_all();
    logMediaErrors();
    m_thread.start([this, format, receive](const CaptureThread::Pause& pause) {
        Clock::time_point lastPicture;
        const Receiver pass = [&](const AVFrame& picture) {
            lastPicture = Clock::now();
            receive(picture);
        };
        do {
            DeviceReader reader(m_path, m_kind, format);
            lastPicture = Clock::now();
            bool hasRead = false;
            // Some cameras fall silent until they are opened anew.
            while (reader.isOpen() && Clock::now() - lastPicture < 10s && reader.read(pass, hasRead))
                if (!pause(Clock::now() + (hasRead ? 0ms : 5ms)))
                    return;
        } while (pause(Clock::now() + 1s));
    });
}
