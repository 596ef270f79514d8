#include "app/foundation/SGTime.h"
#include "app/media/hub/HubKeyFrames.h"
#include "app/media/serving/RecordingTarget.h"
#include "tests/app/media/upload/UploadTest.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr std::uint32_t SECOND = 1000; // milliseconds, as are all times

struct Film {
    enum class Camera { OF_HUB, OWN };

    Camera camera;
    std::size_t kbit; // a second
    std::uint32_t keyFrameInterval;
    std::uint32_t pictureInterval = 250;

    friend void PrintTo(const Film& film, std::ostream* out) {
        *out << (film.camera == Camera::OWN ? "own, " : "") << film.kbit << " kbit/s, key frames each "
             << film.keyFrameInterval << " ms, pictures each " << film.pictureInterval << " ms";
    }
};

/// Whether the recordings have all that a camera has filmed. No time passes but the camera's, and its line is fast.
class WholeFilmTest : public UploadTest, public testing::WithParamInterface<Film> {
protected:
    void begin(const std::string& plan) {
        signIn();
        AccountData::getInstance()->setStreamKey(STREAM_KEY);
        AccountData::getInstance()->setRecordingStorage(AccountData::S3_STORAGE);
        subscribe(plan);
        target.start(EncryptedCamera::makeHeader());
        ASSERT_TRUE(waitForReply(FrameCommand::IAM_GET_KEY));
        client.speed = 0;
        m_start = nowMillis();
    }

    void filmUntil(std::uint32_t end) {
        for (; m_time < end; m_time += GetParam().pictureInterval) {
            if (m_time >= m_nextSecond) {
                m_nextSecond += SECOND;
                client.skip(1s);
            }
            StreamFrame frame{StreamFrame::VIDEO, m_time, std::to_string(m_time) + '.'};
            frame.payload.resize(std::max<std::size_t>(GetParam().kbit * GetParam().pictureInterval / 8, 20), '.');
            if (m_time >= m_nextKeyFrame) {
                m_nextKeyFrame += GetParam().keyFrameInterval;
                frame.type = StreamFrame::KEY_FRAME;
            }
            record(frame);
        }
    }

    /// The times of the pictures in all recordings. Checks what the service was told of them.
    std::vector<std::uint32_t> readRecordings() {
        const auto files = stored();
        EXPECT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, files.size()));
        std::vector<std::uint32_t> pictures;
        for (std::size_t i = 0; i < files.size(); ++i) {
            const std::vector<std::uint32_t> times = pictureTimes(files[i]);
            EXPECT_NEAR(static_cast<double>(notice(i)["startTime"].asInt64() - m_start), times.front(), 1500) << i;
            EXPECT_NEAR(static_cast<double>(notice(i)["endTime"].asInt64() - m_start), times.back(), 1500) << i;
            pictures.insert(pictures.end(), times.begin(), times.end());
        }
        return pictures;
    }

    static std::vector<std::uint32_t> everyPicture(std::uint32_t from, std::uint32_t to) {
        std::vector<std::uint32_t> times;
        for (; from <= to; from += GetParam().pictureInterval)
            times.push_back(from);
        return times;
    }

    RecordingTarget target{CAMERA, RecordingTarget::Place::CLOUD_STORAGE};

private:
    void record(const StreamFrame& frame) {
        const bool isAlone =
            GetParam().camera == Film::Camera::OWN ? m_ownKeyFrames.take(frame) : m_hubKeyFrames.take(frame);
        for (const EncryptedPiece& piece : m_encryption.encrypt(frame, isAlone))
            target.push(piece);
        if (isAlone)
            ASSERT_TRUE(client.turnUntil([this] { return !target.getCache().isUploading(); }));
    }

    std::int64_t m_start = 0;
    std::uint32_t m_time = 0; // of the next picture
    std::uint32_t m_nextKeyFrame = 0;
    std::uint32_t m_nextSecond = SECOND;
    LoneKeyFrames m_ownKeyFrames;
    HubKeyFrames m_hubKeyFrames;
    UnitEncryption m_encryption;
};

TEST_P(WholeFilmTest, IsRecorded) {
    begin("home_30_const");
    for (std::uint32_t end = 0; stored().size() < 3; end += SECOND) {
        ASSERT_LE(end, 190 * SECOND);
        filmUntil(end);
    }
    const std::vector<std::uint32_t> pictures = readRecordings();
    EXPECT_EQ(pictures, everyPicture(0, pictures.back()));
}

TEST_P(WholeFilmTest, IsRecordedAroundAMovement) {
    constexpr std::uint32_t ALARM = 31 * SECOND;
    begin("motion_7");
    filmUntil(ALARM);
    target.setMotionStatus(true);
    filmUntil(90 * SECOND);
    EXPECT_EQ(stored().size(), 2U);
    const std::vector<std::uint32_t> pictures = readRecordings();
    ASSERT_FALSE(pictures.empty());
    EXPECT_EQ(pictures, everyPicture(pictures.front(), pictures.back()));
    EXPECT_LE(pictures.front(), ALARM - 4 * SECOND);
    EXPECT_GE(pictures.back(), ALARM + 16 * SECOND);
    EXPECT_LE(pictures.back(), ALARM + 17 * SECOND + 3 * GetParam().keyFrameInterval);
    // Or a line that is just fast enough would be taken when the event's recording is complete, and that be lost.
    const auto getDuration = [this](std::size_t i) {
        return notice(i)["endTime"].asInt64() - notice(i)["startTime"].asInt64();
    };
    EXPECT_LE(getDuration(0), getDuration(1) + SECOND);
}

std::vector<Film> makeFilms() {
    std::vector<Film> films;
    for (const std::size_t kbit : {2000, 4000, 8000})
        for (const std::uint32_t seconds : {1, 2, 4, 10})
            films.push_back({Film::Camera::OF_HUB, kbit, seconds * SECOND});
    for (const std::size_t kbit : {64, 2048}) // the lowest and the highest that its settings offer, as are the next
        for (const std::uint32_t pictureInterval : {40, 1000})
            films.push_back({Film::Camera::OWN, kbit, 2 * SECOND, pictureInterval});
    return films;
}

INSTANTIATE_TEST_SUITE_P(Cameras, WholeFilmTest, testing::ValuesIn(makeFilms()));

} // namespace
