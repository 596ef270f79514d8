#include "app/media/hub/RecordCameraFtpFile.h"

#include "app/media/format/RecordingLayout.h"
#include "app/media/player/KeyFrameDecoder.h"
#include "tests/support/ClipFile.h"
#include "tests/support/RecordingServiceTest.h"

#include <gmock/gmock.h>

#include <filesystem>

namespace {

constexpr std::int64_t END = 1'700'000'000'000;
const std::string STREAM_KEY = "0123456789abcdef";
const std::string SERVER_KEY = "key of accounts!";

class CameraClipTest : public RecordingServiceTest {
protected:
    CameraClipTest() {
        account().setStreamKey(STREAM_KEY);
        account().setServerKey(SERVER_KEY);
        std::filesystem::create_directory(m_directory);
    }

    /// What the service gets.
    std::string convert() {
        m_job.start();
        return receive();
    }
    std::string receive() {
        m_notice = readNotice();
        std::string recording = readRecording(jsonInt(m_notice, "totle"));
        answerQuestion();
        return recording;
    }
    void waitForEnd() const {
        while (!m_job.isFinished())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_TRUE(std::filesystem::is_empty(m_directory));
    }
    std::vector<StreamFrame> decrypt(const std::string& recording) {
        const auto header = StreamHeader::decryptFileBlock(recording, SERVER_KEY);
        if (!header)
            return {};
        m_header = *header;
        const RecordingLayout layout(*header, recording.size());
        const RecordingLayout::Range all = layout.getRange(0, StreamHeader::INDEX_SIZE);
        return layout.decrypt(all, std::string_view(recording).substr(all.begin), STREAM_KEY);
    }

    const std::string m_directory = m_home.path() + "clips/";
    const std::string m_path = m_directory + "clip-1";
    RecordCameraFtpFile m_job{FtpClip{m_path, 57, END, account().getSessionNumber()}};
    MYJson::Value m_notice;
    StreamHeader m_header;
};

TEST_F(CameraClipTest, BecomesARecordingThatPlays) {
    const std::string START_CODE{0, 0, 0, 1};
    const CameraStream camera({.pictures = 125});
    writeClip(m_path, "mp4", camera); // which has another form of pictures
    const std::vector<StreamFrame> frames = decrypt(convert());
    waitForEnd();
    EXPECT_EQ(jsonInt(m_notice, "cameraId"), 57);
    EXPECT_EQ(jsonInt64(m_notice, "startTime"), END - 4000);
    EXPECT_EQ(jsonInt64(m_notice, "endTime"), END);

    EXPECT_EQ(m_header.videoCodec, camera.header.videoCodec);
    EXPECT_EQ(m_header.audioCodec, camera.header.audioCodec);
    EXPECT_EQ(m_header.width, 320);
    EXPECT_EQ(m_header.sampleRate, 8000U);
    EXPECT_TRUE(m_header.videoExtradata.starts_with(START_CODE));
    int pictures = 0;
    for (const StreamFrame& frame : frames) {
        EXPECT_TRUE(frame.payload.starts_with(frame.isAudio() ? "\xff\xf1" : START_CODE)) << frame.timestamp;
        pictures += frame.isAudio() ? 0 : 1;
    }
    EXPECT_EQ(pictures, 125);
    for (std::size_t second = 0; second < 6; ++second)
        EXPECT_EQ(m_header.keyFrames[second].size > 0, second % 2 == 0) << second;
}

TEST_F(CameraClipTest, PicturesInH265PlayWhateverTheirDescriptionsLength) {
    const CameraStream camera({.pictures = 10, .sampleRate = 0, .isH265 = true});
    EXPECT_GT(camera.header.videoExtradata.size(), 119U); // more than a recording has room for
    writeClip(m_path, "mp4", camera);
    const std::vector<StreamFrame> frames = decrypt(convert());
    waitForEnd();
    ASSERT_EQ(frames.size(), 10U);
    EXPECT_EQ(m_header.length, 1); // 0 would be a live stream's
    const PacketPointer keyFrame(av_packet_alloc());
    ASSERT_TRUE(fillPacket(*keyFrame, frames[0]));
    EXPECT_TRUE(KeyFrameDecoder().decode(std::make_shared<StreamHeader>(m_header), *keyFrame, 320, 240));
}

TEST_F(CameraClipTest, PicturesWithoutTimesFollowEachOther) {
    for (const bool isH265 : {false, true}) {
        const CameraStream camera({.pictures = 60, .picturesPerSecond = 10, .sampleRate = 0, .isH265 = isH265});
        std::string pictures = camera.header.videoExtradata;
        for (const StreamFrame& frame : camera.frames)
            pictures += frame.payload;
        m_home.write("clips/clip-1", pictures);
        const std::vector<StreamFrame> frames = decrypt(convert());
        waitForEnd();
        ASSERT_EQ(frames.size(), 60U);
        for (std::size_t i = 0; i < frames.size(); ++i)
            EXPECT_EQ(frames[i].timestamp, i * 100);
        EXPECT_EQ(jsonInt64(m_notice, "startTime"), END - 5000);
    }
}

TEST_F(CameraClipTest, ALongClipBecomesSeveralRecordingsWithoutASeam) {
    const struct {
        int pictures;
        std::vector<std::int64_t> starts;                                // in milliseconds from the clip's end
    } CASES[] = {{300, {-149'000, -89'000, -29'000}}, {121, {-60'000}}}; // the last one ends with a key frame
    for (const auto& [pictures, starts] : CASES) {
        const CameraStream camera({.pictures = pictures, .picturesPerSecond = 2, .keyFrameDistance = 5});
        writeClip(m_path, "mpegts", camera); // which holds sound back for up to a second
        m_job.start();
        std::vector<StreamFrame> all;
        for (std::size_t i = 0; i < starts.size(); ++i) {
            const std::vector<StreamFrame> frames = decrypt(receive());
            EXPECT_EQ(jsonInt64(m_notice, "startTime"), END + starts[i]);
            EXPECT_EQ(jsonInt64(m_notice, "endTime"), i + 1 < starts.size() ? END + starts[i + 1] : END);
            ASSERT_FALSE(frames.empty());
            EXPECT_TRUE(frames.front().isKeyFrame());
            all.insert(all.end(), frames.begin(), frames.end());
        }
        waitForEnd();
        EXPECT_TRUE(std::ranges::is_sorted(all, {}, &StreamFrame::timestamp));
        EXPECT_EQ(std::ranges::count_if(all, &StreamFrame::isAudio),
                  std::ranges::count_if(camera.frames, &StreamFrame::isAudio));
        EXPECT_EQ(all.size(), camera.frames.size());
    }
}

TEST_F(CameraClipTest, NoRecordingIsLargerThanTheServiceTakes) {
    constexpr int MOST_PIECES = 65'535;
    const std::string filler = std::string{0, 0, 0, 1, 12} + std::string(1'800'000, '\xff') + '\x80';
    CameraStream camera({.pictures = 40, .picturesPerSecond = 2, .keyFrameDistance = 5, .sampleRate = 0});
    for (StreamFrame& frame : camera.frames)
        frame.payload += filler;
    writeClip(m_path, "mp4", camera);
    m_job.start();
    std::int64_t end = END - 19'000;
    for (std::size_t size = 0; size < filler.size() * camera.frames.size();) {
        const MYJson::Value notice = readNotice();
        EXPECT_LT(jsonInt(notice, "totle"), MOST_PIECES);
        EXPECT_EQ(jsonInt64(notice, "startTime"), end);
        end = jsonInt64(notice, "endTime");
        size += static_cast<std::size_t>(jsonInt(notice, "totle")) * 1024;
        answer(0, fileId); // to send them would take long
        ASSERT_FALSE(HasFailure());
    }
    EXPECT_EQ(end, END);
    waitForEnd();
}

TEST_F(CameraClipTest, SoundWithAnotherClockStaysWhereItIs) {
    constexpr std::uint32_t HOUR = 3'600'000;
    CameraStream camera({.pictures = 200});
    for (StreamFrame& frame : camera.frames)
        frame.timestamp += frame.isAudio() ? 0 : HOUR;
    writeClip(m_path, "mpegts", camera);
    const std::vector<StreamFrame> frames = decrypt(convert());
    waitForEnd();
    const auto countSound = [](const std::vector<StreamFrame>& all) { // in its first half
        return std::count_if(all.begin(), all.begin() + 130, std::mem_fn(&StreamFrame::isAudio));
    };
    ASSERT_GE(frames.size(), 200U);
    EXPECT_NEAR(countSound(frames), countSound(camera.frames), 10);
}

TEST_F(CameraClipTest, AClockThatIsSetInMidClipDoesNotMoveItsRecordings) {
    CameraStream camera({.pictures = 200, .picturesPerSecond = 2, .keyFrameDistance = 5, .sampleRate = 0});
    for (StreamFrame& frame : camera.frames)
        frame.timestamp += frame.timestamp >= 70'000 ? 3'600'000 : 0;
    writeClip(m_path, "mpegts", camera);
    m_job.start();
    for (const std::int64_t start : {-99'000, -39'000}) {
        receive();
        EXPECT_EQ(jsonInt64(m_notice, "startTime"), END + start);
    }
    waitForEnd();
}

TEST_F(CameraClipTest, BrokenAndHostileClipsBecomeEvents) {
    const std::string other = m_home.path() + "private.ts"; // what a playlist would like to show
    writeClip(other, "mpegts", CameraStream({}));
    writeClip(m_home.path() + "whole.mp4", "mp4", CameraStream({}));
    const std::string whole = m_home.read("whole.mp4");
    const std::string clips[] = {
        "",
        "no clip",
        whole.substr(0, whole.size() / 2),
        "#EXTM3U\n#EXT-X-TARGETDURATION:9\n#EXTINF:9,\n" + other + "\n#EXT-X-ENDLIST\n",
        "ffconcat version 1.0\nfile '" + other + "'\n",
    };
    for (const std::string& clip : clips) {
        m_home.write("clips/clip-1", clip);
        m_job.start();
        waitForEnd();
        const std::vector<SentFrame> frames = sentFrames();
        ASSERT_EQ(frames.size(), 1U) << clip;
        EXPECT_EQ(frames[0].command, FrameCommand::EVENT_PRODUCE);
        EXPECT_EQ(frames[0].body, "{\"cameraId\":57,\"type\":1}\n");
    }
}

TEST_F(CameraClipTest, LargeClipsMayWaitTogether) {
    for (const char* name : {"clip-1", "clip-2"}) {
        const std::string path = m_directory + name;
        writeClip(path, "mp4", CameraStream({}));
        std::filesystem::resize_file(path, (1 << 30) + 262'144); // takes no room on the disk
        RecordCameraFtpFile::record(path, 57, END, account().getSessionNumber());
    }
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(jsonInt64(readNotice(), "endTime"), END);
        answer(0, fileId);
    }
}

TEST_F(CameraClipTest, IsNothingForTheNextAccount) {
    account().clearSession();
    signIn();
    account().setStreamKey(STREAM_KEY);
    account().setServerKey(SERVER_KEY);
    writeClip(m_home.path() + "whole.mp4", "mp4", CameraStream({}));
    for (const std::string& clip : {std::string("no clip"), m_home.read("whole.mp4")}) {
        m_home.write("clips/clip-1", clip);
        m_job.start();
        waitForEnd();
        EXPECT_THAT(sentCommands(), testing::IsEmpty());
    }
}

TEST_F(CameraClipTest, WithoutRoomForTheRecordingThereIsAnEvent) {
    writeClip(m_path, "mp4", CameraStream({}));
    std::filesystem::create_directory(m_path + ".recording0");
    m_job.start();
    while (!m_job.isFinished())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_THAT(sentCommands(), testing::ElementsAre(FrameCommand::EVENT_PRODUCE));
    EXPECT_FALSE(std::filesystem::exists(m_path));
}

} // namespace
