#include "app/media/capture/stream/CameraServer.h"

#include <gmock/gmock.h>

#include <thread>

using namespace testing;

namespace {

using Result = StreamReader::Result;

const std::string SEQUENCE = "\x67sequence";
const std::string PICTURE = "\x68picture";
const std::string START_CODE("\0\0\0\1", 4);

class CameraServerTest : public Test {
protected:
    CameraServerTest() {
        server.createLocalStream();
        server.createRelayStream();
    }

    void putKeyFrame(const std::string& slice = "\x65key") {
        server.putVideo(SEQUENCE);
        server.putVideo(PICTURE);
        server.putVideo(slice);
    }

    /// The next unit's payload, or what came instead.
    std::string read(StreamReader& reader) {
        switch (reader.getData(frame)) {
        case Result::NOTHING:
            return "nothing";
        case Result::LOST:
            return "lost";
        case Result::FRAME:
            break;
        }
        return frame.payload;
    }

    /// For more than three seconds, each of which lets every reader read one unit.
    void fallBehind(const std::vector<StreamReader*>& readers) {
        putKeyFrame();
        for (int i = 0; i < 20; ++i)
            server.putVideo("\x41" + std::string(995, 'x'));
        for (int i = 0; i < 4; ++i) {
            for (StreamReader* reader : readers)
                read(*reader);
            now += 1001;
        }
    }

    std::int64_t now = 5;
    std::vector<int> bitrates;
    CameraServer server{[this] { return now; }, [this](int bitrate) { bitrates.push_back(bitrate); }};
    StreamFrame frame;
};

} // namespace

TEST_F(CameraServerTest, ReaderBeginsWithAKeyFrameAndItsParameters) {
    StreamReader reader = server.attachReader();
    server.setPictureSize(1280, 720);
    server.putAudio("early");
    server.putVideo("\x41"
                    "early");
    EXPECT_EQ(read(reader), "nothing");
    EXPECT_FALSE(reader.getHeader());

    putKeyFrame();
    server.putAudio("sound", std::chrono::milliseconds(50));
    server.putAudio("sound from before", std::chrono::milliseconds(500));
    server.putVideo("\x06supplement");
    server.putVideo("\x41slice");
    now += 70;
    EXPECT_EQ(read(reader), START_CODE + SEQUENCE + START_CODE + PICTURE + START_CODE + "\x65key");
    EXPECT_EQ(frame.type, StreamFrame::KEY_FRAME);
    EXPECT_EQ(frame.timestamp, 70U);
    EXPECT_EQ(read(reader), "sound");
    EXPECT_EQ(frame.type, StreamFrame::AUDIO);
    EXPECT_EQ(frame.timestamp, 20U);
    EXPECT_EQ(read(reader), "sound from before");
    EXPECT_EQ(frame.timestamp, 0U);
    EXPECT_EQ(read(reader), START_CODE + "\x41slice");
    EXPECT_EQ(frame.type, StreamFrame::VIDEO);
    EXPECT_EQ(read(reader), "nothing");

    const std::string header = reader.getHeader().value().toBytes();
    EXPECT_EQ(header.size(), 599 + SEQUENCE.size() + PICTURE.size());
    EXPECT_EQ(header.substr(4, 12), std::string("1cva\x05\0\x02\xd0"
                                                "a4pm",
                                                12));
}

TEST_F(CameraServerTest, FifthReaderTakesTheLastSlot) {
    std::vector<StreamReader> readers;
    for (int i = 0; i < 5; ++i)
        readers.push_back(server.attachReader());
    EXPECT_EQ(read(readers[3]), "lost");
    EXPECT_EQ(read(readers[4]), "nothing");

    readers.erase(readers.begin() + 3); // which changes nothing for its successor
    putKeyFrame();
    for (StreamReader& reader : readers)
        EXPECT_THAT(read(reader), EndsWith("key"));

    readers.erase(readers.begin()); // which makes room
    const StreamReader next = server.attachReader();
    EXPECT_EQ(read(readers.back()), "nothing");
}

TEST_F(CameraServerTest, ResetEndsReadersAndOnlyTheRelayKeepsItsParameters) {
    std::optional<StreamReader> local = server.attachLocalStream();
    std::optional<StreamReader> relay = server.attachRelayStream();
    StreamReader reader = server.attachReader();
    putKeyFrame();
    server.reset();
    for (StreamReader* lost : {&*local, &*relay, &reader})
        EXPECT_EQ(read(*lost), "lost");
    EXPECT_FALSE(server.attachLocalStream()->getHeader());
    EXPECT_TRUE(server.attachRelayStream()->getHeader());
}

TEST_F(CameraServerTest, FullQueueGoesOnWithAKeyFrame) {
    StreamReader reader = server.attachReader();
    putKeyFrame();
    std::string slice(300'000, 'x');
    slice[0] = '\x41';
    for (int i = 0; i < 10; ++i) {
        slice[1] = static_cast<char>('0' + i);
        server.putVideo(slice);
    }
    putKeyFrame("\x65refused: no room for what follows");
    std::vector<char> kept;
    read(reader);
    while (read(reader) != "nothing")
        kept.push_back(frame.payload[5]);
    EXPECT_THAT(kept, ElementsAre('0', '1', '2', '3', '4', '5'));

    server.putVideo("\x41"
                    "can't be decoded");
    putKeyFrame();
    EXPECT_THAT(read(reader), EndsWith("key"));
}

TEST_F(CameraServerTest, LateReaderLosesItsBacklog) {
    for (const int late : {1500, 1501}) {
        StreamReader reader = server.attachReader();
        putKeyFrame();
        now += late;
        server.putVideo("\x41slice");
        EXPECT_THAT(read(reader), EndsWith("key"));
        EXPECT_EQ(read(reader), late > 1500 ? "nothing" : START_CODE + "\x41slice");
    }
}

TEST_F(CameraServerTest, SlowViewerLowersTheBitrateForAnHour) {
    StreamReader reader = *server.attachRelayStream();
    StreamReader other = server.attachReader(); // which has no say
    fallBehind({&reader, &other});
    EXPECT_THAT(bitrates, ElementsAre((33 + 3 * 1000) * 8 / 3));
    while (read(reader) != "nothing")
        continue;
    now += 3'600'001;
    putKeyFrame();
    read(reader);
    EXPECT_THAT(bitrates, ElementsAre(_, 0));
}

TEST_F(CameraServerTest, TheBitrateReturnsWhenThoseWhoLoweredItHaveGone) {
    StreamReader relay = *server.attachRelayStream();
    fallBehind({&relay});
    StreamReader local = *server.attachLocalStream();
    fallBehind({&local, &local, &local}); // which manages three times as much
    const StreamReader next = *server.attachRelayStream();
    server.reset();
    const int low = (33 + 3 * 1000) * 8 / 3;
    EXPECT_THAT(bitrates, ElementsAre(low, low, (33 + 9 * 1000) * 8 / 3, 0));
}

TEST_F(CameraServerTest, WaitingEndsWithTheNextUnitOrTheSlot) {
    using namespace std::chrono_literals;
    std::optional<StreamReader> reader = server.attachLocalStream();
    std::jthread camera([this] { putKeyFrame(); });
    reader->waitForData(60s);
    EXPECT_THAT(read(*reader), EndsWith("key"));
    camera = std::jthread([this] { server.reset(); });
    reader->waitForData(60s);
    EXPECT_EQ(read(*reader), "lost");
}
