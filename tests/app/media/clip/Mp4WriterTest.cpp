#include "app/media/clip/Mp4Writer.h"
#include "tests/support/CameraStream.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

/// A relayed stream, as the player reports it to its page.
class Mp4WriterTest : public testing::Test {
protected:
    Mp4WriterTest() {
        describe(*m_videoCodec, AVMEDIA_TYPE_VIDEO, AV_CODEC_ID_H264, stream.header.videoExtradata);
        m_videoCodec->width = stream.header.width;
        m_videoCodec->height = stream.header.height;
        describe(*m_audioCodec, AVMEDIA_TYPE_AUDIO, AV_CODEC_ID_AAC, "\x0D\x88");
        m_audioCodec->sample_rate = 8000;
        av_channel_layout_default(&m_audioCodec->ch_layout, 1);
    }

    static void describe(AVCodecParameters& codec, AVMediaType type, AVCodecID id, const std::string& extradata) {
        codec.codec_type = type;
        codec.codec_id = id;
        codec.extradata = static_cast<std::uint8_t*>(av_mallocz(extradata.size() + AV_INPUT_BUFFER_PADDING_SIZE));
        std::ranges::copy(extradata, codec.extradata);
        codec.extradata_size = static_cast<int>(extradata.size());
    }

    static void write(Mp4Writer& writer, const StreamFrame& frame, const std::string& head = {}) {
        const PacketPointer packet(av_packet_alloc());
        const std::string data = head + frame.payload;
        av_new_packet(packet.get(), static_cast<int>(data.size()));
        std::ranges::copy(data, packet->data);
        packet->pts = packet->dts = frame.timestamp;
        packet->stream_index = frame.isAudio() ? 1 : 0;
        packet->flags = frame.isKeyFrame() ? AV_PKT_FLAG_KEY : 0;
        writer.write(*packet);
    }

    struct Clip {
        std::vector<std::int64_t> pictures; // milliseconds
        int blocks = 0;
        std::string soundSettings;
    };
    Clip read() const {
        Clip clip;
        AVFormatContext* file = nullptr;
        if (avformat_open_input(&file, path.c_str(), nullptr, nullptr) < 0)
            return clip;
        const PacketPointer packet(av_packet_alloc());
        while (av_read_frame(file, packet.get()) >= 0) {
            const AVStream* track = file->streams[packet->stream_index];
            if (track->codecpar->codec_type == AVMEDIA_TYPE_VIDEO)
                clip.pictures.push_back(av_rescale_q(packet->pts, track->time_base, {1, 1000}));
            else if (packet->data[0] != 0xFF)
                ++clip.blocks;
            av_packet_unref(packet.get());
        }
        if (file->nb_streams > 1)
            clip.soundSettings = {reinterpret_cast<const char*>(file->streams[1]->codecpar->extradata), 2};
        avformat_close_input(&file);
        return clip;
    }

    const TemporaryHome home;
    const std::string path = home.path() + "clip.mp4";
    const CameraStream stream{{}};

private:
    const CodecParametersPointer m_videoCodec{avcodec_parameters_alloc()};
    const CodecParametersPointer m_audioCodec{avcodec_parameters_alloc()};

protected:
    const PlayedStream video{0, {1, 1000}, m_videoCodec.get()};
    const PlayedStream audio{1, {1, 1000}, m_audioCodec.get()};
};

} // namespace

TEST_F(Mp4WriterTest, BeginsWithAKeyFrameAndKeepsTheTime) {
    Mp4Writer writer(path, video, &audio);
    int expected = 0;
    for (const StreamFrame& frame : stream.frames) {
        write(writer, frame, frame.isAudio() ? std::string("\xFF\xF1\x6C\x40\x01\x7F\xFC", 7) : "");
        expected += frame.timestamp >= 1000 ? 1 : 0; // the first key frame has no time that counts
    }
    EXPECT_EQ(writer.close(), expected);
    const Clip clip = read();
    ASSERT_EQ(clip.pictures.size(), 25U);
    EXPECT_EQ(clip.pictures.front(), 0);
    EXPECT_NEAR(clip.pictures.back(), 960, 1);
    EXPECT_GE(clip.blocks, expected - 26); // the reader may leave out one at an end
    EXPECT_EQ(clip.soundSettings, "\x15\x88");
}

TEST_F(Mp4WriterTest, CanGoByTheMachinesClock) {
    Mp4Writer writer(path, video, nullptr, Mp4Writer::Clock::OF_WRITING);
    for (const StreamFrame& frame : stream.frames)
        write(writer, frame);
    EXPECT_EQ(writer.close(), 25);
    EXPECT_LT(read().pictures.back(), 900);
}

TEST_F(Mp4WriterTest, TellsWhenThereIsNothingToPlay) {
    Mp4Writer empty(path, video, &audio);
    write(empty, stream.frames[1]);
    EXPECT_EQ(empty.close(), 0);
    EXPECT_FALSE(empty.hasFilledDisk());

    // Here no byte ever fits.
    Mp4Writer full("/dev/full", video, nullptr);
    for (const StreamFrame& frame : stream.frames)
        write(full, frame);
    EXPECT_EQ(full.close(), 0);
    EXPECT_TRUE(full.hasFilledDisk());

    Mp4Writer nowhere(home.path() + "missing/clip.mp4", video, nullptr);
    EXPECT_FALSE(nowhere.isOpen());
    write(nowhere, stream.frames[0]);
    EXPECT_EQ(nowhere.close(), 0);
}

TEST_F(Mp4WriterTest, LeavesOutSoundThatHasNoPlaceInSuchFiles) {
    const CodecParametersPointer telephone(avcodec_parameters_alloc());
    telephone->codec_type = AVMEDIA_TYPE_AUDIO;
    telephone->codec_id = AV_CODEC_ID_PCM_ALAW;
    const PlayedStream sound{1, {1, 8000}, telephone.get()};
    Mp4Writer writer(path, video, &sound);
    for (const StreamFrame& frame : stream.frames)
        write(writer, frame);
    EXPECT_EQ(writer.close(), 25);
}
