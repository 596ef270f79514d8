#include "app/player/ClipRecorder.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/NativeProxy.h"
#include "app/media/player/StreamCodecs.h"
#include "tests/support/CameraStream.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>

#include <utility>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

class ClipRecorderTest : private NativeProxy, public testing::Test {
protected:
    ClipRecorderTest() {
        setInstance(this);
        WritablePath = m_home.path();
    }
    ~ClipRecorderTest() override { setInstance(nullptr); }

    std::pair<int, int> clipSize; // as the file tells it

private:
    void saveToPhotoAlbum(const std::string& path) override {
        AVFormatContext* file = nullptr;
        ASSERT_EQ(avformat_open_input(&file, path.c_str(), nullptr, nullptr), 0);
        clipSize = {file->streams[0]->codecpar->width, file->streams[0]->codecpar->height};
        avformat_close_input(&file);
    }

    const TemporaryHome m_home;
};

} // namespace

// A hub's recording, where the camera's first picture came late.
TEST_F(ClipRecorderTest, SavesARecordingThatDoesNotTellItsSize) {
    for (const bool isH265 : {false, true}) {
        CameraStream stream({.width = 360, .height = 270, .sampleRate = 0, .isH265 = isH265});
        stream.header.width = stream.header.height = 0;
        const CodecParametersPointer codec = describeVideo(stream.header);
        ClipRecorder recorder;
        recorder.takeStreams({0, {1, 1000}, codec.get()}, nullptr);
        for (const StreamFrame& frame : stream.frames) {
            const PacketPointer packet(av_packet_alloc());
            fillPacket(*packet, frame);
            recorder.takePacket(*packet);
            if (frame.timestamp == 400)
                EXPECT_TRUE(recorder.start()) << isH265;
        }
        clipSize = {};
        EXPECT_TRUE(recorder.stop()) << isH265;
        EXPECT_EQ(clipSize, std::pair(360, 270)) << isH265;
    }
}
