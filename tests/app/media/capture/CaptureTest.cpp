#include "app/foundation/GlobalConfiguration.h"
#include "app/media/capture/CameraControllerLinux.h"
#include "app/media/capture/CameraPicture.h"
#include "app/media/capture/source/DeviceSource.h"
#include "app/media/capture/stream/CameraServer.h"
#include "app/media/player/StreamCodecs.h"
#include "tests/app/media/capture/FakeWebcam.h"
#include "tests/support/FakeSound.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <future>
#include <random>

using namespace std::chrono_literals;
using namespace testing;

namespace {

const std::string START_CODE("\0\0\0\1", 4);

FramePointer createPicture(int width, int height, std::uint8_t luma) {
    FramePointer picture(av_frame_alloc());
    picture->format = AV_PIX_FMT_NV12;
    picture->width = width;
    picture->height = height;
    av_frame_get_buffer(picture.get(), 0);
    std::fill_n(picture->data[0], picture->linesize[0] * height, luma);
    std::fill_n(picture->data[1], picture->linesize[1] * height / 2, std::uint8_t(128));
    return picture;
}

/// Nothing that an encoder could foresee.
void addNoise(AVFrame& picture) {
    static std::minstd_rand random;
    for (int i = 0; i < picture.linesize[0] * picture.height; i += 4)
        picture.data[0][i] = static_cast<std::uint8_t>(random());
}

/// The one picture of a key frame.
FramePointer decode(const std::string& keyFrame) {
    const AVCodec* decoder = avcodec_find_decoder(AV_CODEC_ID_H264);
    const CodecPointer codec(avcodec_alloc_context3(decoder));
    avcodec_open2(codec.get(), decoder, nullptr);
    const PacketPointer packet(av_packet_alloc());
    av_new_packet(packet.get(), static_cast<int>(keyFrame.size()));
    std::ranges::copy(keyFrame, packet->data);
    avcodec_send_packet(codec.get(), packet.get());
    avcodec_send_packet(codec.get(), nullptr);
    FramePointer picture(av_frame_alloc());
    EXPECT_EQ(avcodec_receive_frame(codec.get(), picture.get()), 0);
    return picture;
}

/// The next unit of that type.
StreamFrame waitFor(StreamReader& reader, std::uint8_t type) {
    StreamFrame frame;
    for (const auto end = std::chrono::steady_clock::now() + 20s; std::chrono::steady_clock::now() < end;)
        if (reader.getData(frame) != StreamReader::Result::FRAME)
            reader.waitForData();
        else if (frame.type == type)
            return frame;
    ADD_FAILURE() << "no unit of type " << int(type);
    return {};
}

std::int64_t getMilliseconds() {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

class Decoder {
public:
    explicit Decoder(const CodecParametersPointer& stream) : m_codec(createDecoder(*stream)) {
        m_codec->flags |= AV_CODEC_FLAG_LOW_DELAY;
        avcodec_open2(m_codec.get(), nullptr, nullptr);
    }
    FramePointer decode(const StreamFrame& frame) {
        const PacketPointer packet(av_packet_alloc());
        fillPacket(*packet, frame);
        FramePointer decoded(av_frame_alloc());
        EXPECT_EQ(avcodec_send_packet(m_codec.get(), packet.get()), 0);
        EXPECT_EQ(avcodec_receive_frame(m_codec.get(), decoded.get()), 0);
        return decoded;
    }

private:
    const CodecPointer m_codec;
};

/// In which the test picture's mark crosses it, in milliseconds of the machine's clock.
constexpr std::int64_t MARK_PERIOD = 4'000;

/// When that picture was made, within the period.
std::int64_t findMarkTime(const AVFrame& picture) {
    const std::uint8_t* const row = picture.data[0] + picture.linesize[0] * (picture.height - 20);
    const auto mark = std::find_if(row, row + picture.width, [](std::uint8_t luma) { return luma > 130; }) - row;
    return mark * MARK_PERIOD / (picture.width - picture.width / 16);
}

/// After how many milliseconds something is heard.
std::optional<std::int64_t> findTone(const AVFrame& sound) {
    const std::span samples(reinterpret_cast<const float*>(sound.data[0]), std::size_t(sound.nb_samples));
    const auto tone = std::ranges::find_if(samples, [](float sample) { return std::abs(sample) > 0.1F; });
    return tone == samples.end() ? std::nullopt : std::optional((tone - samples.begin()) * 1000 / sound.sample_rate);
}

} // namespace

TEST(Capture, TestPictureAndSoundReachAReader) {
    const TemporaryHome home;
    auto* const input = new FakeInput;
    CameraDevice device;
    device.modes = {{640, 480, 1, 30}, {1280, 720, 1, 30}};
    CameraControllerLinux camera([&] { return std::vector{device}; },
                                 std::make_unique<AudioController>(CAACEncoder::Framing::RAW,
                                                                   std::unique_ptr<AudioInput>(input),
                                                                   std::make_unique<FakeOutput>()));
    EXPECT_EQ(CameraController::getInstance(), &camera);
    EXPECT_THAT(camera.getCameraNames(), ElementsAre("Back Camera", "Front Camera"));
    EXPECT_THAT(camera.getCameraResolutionsByName("Front Camera"), ElementsAre("640:480", "1280:720"));
    camera.selectFrameRate(10);

    for (const int height : {480, 720}) {
        const std::string resolution = height == 480 ? "640:480" : "1280:720";
        EXPECT_TRUE(camera.selectResolution(resolution));
        EXPECT_FALSE(camera.selectResolution(resolution));
        StreamReader reader = CameraServer::getInstance()->attachReader();
        camera.start();
        const FramePointer picture = decode(waitFor(reader, StreamFrame::KEY_FRAME).payload);
        EXPECT_EQ(picture->height, height);
        EXPECT_EQ(reader.getHeader()->height, height);
        EXPECT_NEAR(picture->data[0][10], 180, 8) << "the white bar";
        EXPECT_EQ(waitFor(reader, StreamFrame::VIDEO).payload.substr(0, 4), START_CODE);
        for (int block = 0; block < 3; ++block)
            input->hear(std::vector<std::int16_t>(1024, 900));
        EXPECT_FALSE(waitFor(reader, StreamFrame::AUDIO).payload.empty());
        camera.stop();
        EXPECT_FALSE(input->hear);
    }
}

TEST(Capture, SoundIsInStepWithThePictures) {
    const TemporaryHome home;
    auto* const input = new FakeInput;
    CameraDevice device;
    device.modes = {{640, 480, 1, 30}};
    CameraControllerLinux camera([&] { return std::vector{device}; },
                                 std::make_unique<AudioController>(CAACEncoder::Framing::RAW,
                                                                   std::unique_ptr<AudioInput>(input),
                                                                   std::make_unique<FakeOutput>()));
    camera.selectFrameRate(30);
    const std::int64_t begin = getMilliseconds();
    StreamReader reader = CameraServer::getInstance()->attachReader();
    camera.start();
    while (!reader.getHeader())
        reader.waitForData();
    Decoder pictures(describeVideo(*reader.getHeader()));
    Decoder sound(describeAudio(*reader.getHeader()));

    // In milliseconds; what the machine is too busy for comes later.
    const auto getLateness = [begin](std::int64_t time, std::int64_t madeAt) {
        return (begin + time - madeAt + 1000) % MARK_PERIOD - 1000;
    };
    std::int64_t pictureLateness = MARK_PERIOD;
    std::optional<std::int64_t> toneTime;
    const auto take = [&](const StreamFrame& frame) {
        const FramePointer decoded = (frame.isAudio() ? sound : pictures).decode(frame);
        if (!frame.isAudio())
            pictureLateness = std::min(pictureLateness, getLateness(frame.timestamp, findMarkTime(*decoded)));
        else if (const auto tone = findTone(*decoded); tone && !toneTime)
            toneTime = frame.timestamp + *tone;
    };

    // Like a sound server's, the blocks don't begin with those of the encoder.
    constexpr auto BLOCK_TIME = 128ms;
    std::int64_t toneBegin = 0;
    auto next = std::chrono::steady_clock::now();
    for (int block = 0; !toneTime && block < 30; ++block) {
        for (next += BLOCK_TIME; std::chrono::steady_clock::now() < next; reader.waitForData(5ms))
            for (StreamFrame frame; reader.getData(frame) == StreamReader::Result::FRAME;)
                take(frame);
        if (block == 8)
            toneBegin = getMilliseconds() - BLOCK_TIME.count();
        input->hear(std::vector<std::int16_t>(block == 0 ? 1000 : 1024, block < 8 ? 0 : 12'000));
    }
    ASSERT_TRUE(toneTime);
    EXPECT_NEAR(getLateness(*toneTime, toneBegin), pictureLateness, 50);
}

TEST(Capture, NothingOfTheLastTimeIsSeenOrHeardAgain) {
    const TemporaryHome home;
    auto* const input = new FakeInput;
    auto* const output = new FakeOutput;
    CameraDevice device;
    device.modes = {{640, 480, 1, 30}};
    CameraControllerLinux camera([&] { return std::vector{device}; },
                                 std::make_unique<AudioController>(CAACEncoder::Framing::RAW,
                                                                   std::unique_ptr<AudioInput>(input),
                                                                   std::unique_ptr<AudioOutput>(output)));
    camera.selectFrameRate(30);
    camera.start();
    const auto waitForSnapshot = [](std::chrono::milliseconds patience) {
        const auto end = std::chrono::steady_clock::now() + patience;
        while (!CameraSnapshot::getInstance()->get() && std::chrono::steady_clock::now() < end)
            std::this_thread::sleep_for(10ms);
        return CameraSnapshot::getInstance()->get() != nullptr;
    };
    EXPECT_TRUE(waitForSnapshot(20s));
    const std::string words(8192, '\1');
    camera.pushAudioData(words, AudioController::Coding::PCM);
    EXPECT_NE(output->play(100).front(), 0);
    std::this_thread::sleep_for(100ms); // the next picture waits for the detection

    camera.stop();
    EXPECT_FALSE(CameraSnapshot::getInstance()->get());
    camera.pushAudioData(words, AudioController::Coding::PCM);
    camera.selectCameraByName("unplugged");
    camera.start();
    EXPECT_THAT(output->play(5000), Each(0));
    EXPECT_FALSE(waitForSnapshot(500ms));
}

TEST(Capture, TheMicrophoneIsOpenOnlyWhileSoundIsWanted) {
    const TemporaryHome home;
    auto* const input = new FakeInput;
    CameraControllerLinux camera([] { return std::vector<CameraDevice>(); },
                                 std::make_unique<AudioController>(CAACEncoder::Framing::RAW,
                                                                   std::unique_ptr<AudioInput>(input),
                                                                   std::make_unique<FakeOutput>()));
    camera.turnOnCameraAudio();
    EXPECT_FALSE(input->hear) << "while the camera is off";
    camera.turnOffCameraAudio();
    camera.start();
    EXPECT_FALSE(input->hear);
    camera.turnOnCameraAudio();
    EXPECT_TRUE(input->hear);
    camera.turnOffCameraAudio();
    EXPECT_FALSE(input->hear);
}

TEST(Capture, AWebcamMayComeAtAnyTimeAndFallSilent) {
    const TemporaryHome home;
    GatewayHost = "192.0.2.1"; // a real one's, so nothing takes the place of a camera
    const auto findDevices = [&home] { return findCameraDevices(home.path() + "dev"); };
    auto sound = std::make_unique<AudioController>(CAACEncoder::Framing::RAW, std::make_unique<FakeInput>(),
                                                   std::make_unique<FakeOutput>());
    CameraControllerLinux camera(findDevices, std::move(sound));
    camera.selectResolution("1280:720");
    camera.start();
    EXPECT_THAT(camera.getCameraNames(), IsEmpty());
    EXPECT_FALSE(camera.findNewCameras());

    const struct {
        const char* file;
        int width;
        int height;
    } webcams[] = {{"video0", 640, 480}, {"video2", 1920, 1080}};
    for (const auto& [file, width, height] : webcams) {
        SCOPED_TRACE(file);
        FakeWebcam webcam(home.path() + "dev/" + file, width, height);
        const auto end = std::chrono::steady_clock::now() + 20s;
        while (!camera.findNewCameras() && std::chrono::steady_clock::now() < end)
            std::this_thread::sleep_for(100ms);
        camera.stop();
        StreamReader reader = CameraServer::getInstance()->attachReader();
        camera.start();
        EXPECT_EQ(decode(waitFor(reader, StreamFrame::KEY_FRAME).payload)->height, height);
        EXPECT_FALSE(camera.findNewCameras());

        webcam.fallSilent();
        std::this_thread::sleep_for(1s);
        for (StreamFrame frame; reader.getData(frame) == StreamReader::Result::FRAME;)
            continue;
        waitFor(reader, StreamFrame::KEY_FRAME);
    }
}

TEST(Capture, CamerasKeepTheirOrderWhenTheyGetOtherNumbers) {
    const TemporaryHome home;
    const FakeWebcam driver(home.path() + "dev/video0", 640, 480);
    const std::string builtIn = "usb-0000:00:14.0-2"; // has two devices
    const std::string webcam = "usb-0000:00:14.0-10";
    const struct {
        std::vector<std::string> ports;
        std::vector<std::string> order;
    } starts[] = {{{builtIn, builtIn, webcam}, {"video0", "video2", "video10"}},
                  {{webcam, builtIn, builtIn}, {"video2", "video10", "video0"}}};
    for (const auto& [ports, order] : starts) {
        home.write("dev/video0", ports[0]);
        home.write("dev/video2", ports[1]);
        home.write("dev/video10", ports[2]);
        std::vector<std::string> names;
        for (const CameraDevice& device : findCameraDevices(home.path() + "dev"))
            names.push_back(std::filesystem::path(device.path).filename());
        EXPECT_EQ(names, order);
    }
}

TEST(Capture, EncoderKeepsTheBitrateAndTheKeyFrames) {
    H264Encoder encoder;
    ASSERT_TRUE(encoder.open({320, 240, 10, 1'000'000}));
    std::vector<std::int64_t> keyFrames;
    std::size_t sizes[2] = {};
    const FramePointer picture = createPicture(320, 240, 100);
    for (int i = 0; i < 120; ++i) {
        if (i == 60)
            encoder.setBitrate(250'000);
        addNoise(*picture);
        picture->pts = 5'000 + i * 100;
        int slices = 0;
        encoder.encode(*picture, [&](std::string_view unit) {
            const int type = unit.front() & 0x1F;
            if (type == 5)
                keyFrames.push_back(picture->pts);
            slices += type == 1 || type == 5 ? 1 : 0;
            if (i % 60 >= 20) // once it has adapted
                sizes[i / 60] += unit.size();
        });
        EXPECT_EQ(slices, 1);
    }
    EXPECT_THAT(keyFrames, ElementsAre(5'000, 7'000, 9'000, 11'000, 13'000, 15'000));
    EXPECT_GT(sizes[0], 2 * sizes[1]);
}

TEST(Capture, SlicesOfAPictureStayTogether) {
    CameraServer server([] { return 0; }, nullptr);
    StreamReader reader = server.attachReader();
    FFmpegEncoder units(server);
    for (const std::string& unit : {std::string("\x67s"), std::string("\x68p"),
                                    std::string("\x65\x80"
                                                "1"),
                                    std::string("\x65\0"
                                                "2",
                                                3),
                                    std::string("\x41\x80"
                                                "3")})
        units.pushNal(unit);
    StreamFrame frame;
    ASSERT_EQ(reader.getData(frame), StreamReader::Result::FRAME);
    EXPECT_THAT(frame.payload, EndsWith(START_CODE +
                                        "\x65\x80"
                                        "1" +
                                        START_CODE +
                                        std::string("\x65\0"
                                                    "2",
                                                    3)));
    EXPECT_EQ(reader.getData(frame), StreamReader::Result::NOTHING) << "another slice may follow";
    units.endPicture();
    EXPECT_EQ(reader.getData(frame), StreamReader::Result::FRAME);
}

TEST(Capture, DevicePicturesGetTheWantedForm) {
    const TemporaryHome home;
    std::string stream;
    H264Encoder encoder;
    encoder.open({320, 240, 10, 1'000'000});
    for (int i = 0; i < 5; ++i)
        encoder.encode(*createPicture(320, 240, 90),
                       [&](std::string_view unit) { stream.append(START_CODE).append(unit); });

    DeviceSource source(home.write("camera.h264", stream));
    std::promise<FramePointer> first;
    std::atomic<int> pictures = 0;
    source.start({640, 480, 10}, [&](const AVFrame& picture) {
        if (pictures++ == 0)
            first.set_value(FramePointer(av_frame_clone(&picture)));
    });
    const FramePointer picture = first.get_future().get();
    source.stop();
    EXPECT_EQ(picture->format, AV_PIX_FMT_NV12);
    EXPECT_EQ(picture->width, 640);
    EXPECT_NEAR(picture->data[0][picture->linesize[0] * 400 + 600], 90, 3);
    EXPECT_GT(picture->pts, 0);

    DeviceSource missing("/dev/no-camera", "video4linux2");
    missing.start({}, [](const AVFrame& /*picture*/) { FAIL(); });
}

TEST(Capture, CameraGetsASizeAndAFrameRateThatItHas) {
    CameraDevice device;
    device.modes = {{640, 480, 2, 10}, {640, 480, 20, 30, true}, {1280, 720, 5, 5}};
    const auto adapt = [&](int width, int height, int rate) {
        const CaptureSource::Format format = device.adapt({width, height, rate});
        return std::pair(format.frameRate, format.isJpeg);
    };
    EXPECT_EQ(adapt(640, 480, 1), std::pair(2, false));
    EXPECT_EQ(adapt(640, 480, 7), std::pair(7, false));
    EXPECT_EQ(adapt(640, 480, 15), std::pair(10, false));
    EXPECT_EQ(adapt(640, 480, 16), std::pair(20, true));
    EXPECT_EQ(adapt(640, 480, 60), std::pair(30, true));
    EXPECT_EQ(adapt(1280, 720, 5), std::pair(5, false));

    const auto getWidth = [&](int width, int height) { return device.adapt({width, height, 5}).width; };
    EXPECT_EQ(getWidth(1920, 1080), 1280);
    device.modes.erase(device.modes.begin(), device.modes.begin() + 2);
    EXPECT_EQ(getWidth(640, 480), 1280);
}

TEST(Capture, LightGoesOnInTheDark) {
    const TemporaryHome home;
    home.write("leds/white:flash/brightness", "0");
    NightLight light(home.path() + "leds");
    EXPECT_TRUE(light.follow(*createPicture(320, 240, 10)));
    EXPECT_FALSE(light.isOn()) << "only if it may";
    light.setAutomatic(true);
    EXPECT_FALSE(light.follow(*createPicture(320, 240, 10))) << "the next picture differs by the light alone";
    EXPECT_TRUE(light.isOn());
    light.follow(*createPicture(320, 240, 200));
    EXPECT_TRUE(light.isOn()) << "or it would flicker";
    light.setAutomatic(false);
    EXPECT_FALSE(light.isOn()) << "nobody else would turn it off";
    EXPECT_FALSE(NightLight(home.path() + "none").isThere());
}
