#include "app/net/LinuxNetMgr.h"

#include "tests/support/RecordingServiceTest.h"

#include <filesystem>
#include <functional>

namespace {

class RecordingUploadsTest : public RecordingServiceTest {
protected:
    ~RecordingUploadsTest() override { LinuxNetMgr::getInstance()->stopRecordedFiles(); }

    void upload(const std::string& path, int cameraId = 57, std::int64_t endTime = 2000) {
        m_uploads.emplace_back([=] {
            LinuxNetMgr::getInstance()->uploadRecordedFile(path, cameraId, 1000, endTime, account().getSessionNumber());
        });
    }

    void breakConnection() {
        loseConnection();
        signIn();
    }
    /// Until the next sign-in.
    void loseConnection() {
        LinuxNetMgr* connection = LinuxNetMgr::getInstance();
        connection->requestReconnect();
        while (connection->isLoggedIn() || connection->GetConnectState() != ConnectState::CONNECTED)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        while (m_server.accept(0)) // the former sign-in was followed by a connection for media
            ;
    }

private:
    std::vector<std::jthread> m_uploads;
};

TEST_F(RecordingUploadsTest, ARecordingLargerThanAnyBufferArrivesWhole) {
    std::string recording(5'000'000, '\0');
    for (std::size_t i = 0; i < recording.size(); ++i)
        recording[i] = static_cast<char>(i * i >> 7);
    upload(m_home.write("recording", recording));

    const MYJson::Value notice = readNotice();
    EXPECT_EQ(jsonInt(notice, "cameraId"), 57);
    EXPECT_EQ(jsonInt64(notice, "endTime"), 2000);
    EXPECT_EQ(jsonInt(notice, "totle"), 4883);
    answer(1, fileId);
    // The service needs its time.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));

    std::string received;
    for (int number = 1; number <= 4883; ++number) {
        const RecordingPiece piece = readPiece();
        ASSERT_EQ(piece.number, number);
        ASSERT_EQ(piece.fileId, fileId);
        received += piece.data;
    }
    EXPECT_TRUE(received == recording);
    answerQuestion();
}

TEST_F(RecordingUploadsTest, RecordingsGoOneAtATimeAndOneThatBrokeOffGoesLast) {
    const std::string path = m_home.write("recording", std::string(2048, 'r'));
    upload(path, 57);
    EXPECT_EQ(jsonInt(readNotice(), "cameraId"), 57);
    upload(path, 58);
    ASSERT_TRUE(m_server.read(1, 500).empty());

    breakConnection();
    for (const int camera : {58, 57}) {
        ASSERT_EQ(jsonInt(readNotice(), "cameraId"), camera);
        EXPECT_EQ(readRecording(2), std::string(2048, 'r'));
        answerQuestion();
    }
}

TEST_F(RecordingUploadsTest, TheNewestGoesFirst) {
    const std::string path = m_home.write("recording", "r");
    loseConnection();
    for (const int camera : {57, 59, 58}) {
        upload(path, camera, camera);
        std::this_thread::sleep_for(std::chrono::milliseconds(700)); // in which the first one tries
    }
    signIn();
    for (const int camera : {59, 60, 58, 57}) {
        ASSERT_EQ(jsonInt(readNotice(), "cameraId"), camera);
        if (camera == 59) {
            upload(path, 60, 60);
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
        readRecording(1);
        answerQuestion();
    }
}

TEST_F(RecordingUploadsTest, AnOldOneGetsThroughAmongEverNewerOnes) {
    const std::string path = m_home.write("recording", "r");
    upload(path, 100, 100);
    readNotice();
    upload(path, 57, 57);
    int camera = 100;
    while (camera != 57 && camera < 120) {
        ++camera;
        upload(path, camera, camera);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        readRecording(1);
        answerQuestion();
        if (jsonInt(readNotice(), "cameraId") == 57)
            camera = 57;
    }
    EXPECT_EQ(camera, 57);
}

TEST_F(RecordingUploadsTest, AQuestionWithoutAnAnswerDoesNotHoldUpTheOthers) {
    answersQuestions = false;
    const std::string path = m_home.write("recording", "r");
    upload(path, 57);
    readNotice();
    upload(path, 58);
    readRecording(1);
    EXPECT_EQ(jsonInt(readNotice(), "cameraId"), 58);
}

TEST_F(RecordingUploadsTest, RecordingsThatAreAcceptedTogetherStillGoOneAtATime) {
    constexpr int PIECES = 2000; // more than the sockets hold
    const std::string path = m_home.write("recording", std::string(PIECES * 1024UL, 'r'));
    upload(path, 57);
    readNotice();
    const int first = fileId;
    upload(path, 58);
    readNotice();
    answer(1, first);
    answer(1, fileId);
    for (int i = 0; i < 2 * PIECES; ++i)
        ASSERT_EQ(readPiece().number, i % PIECES + 1);
}

TEST_F(RecordingUploadsTest, ANoticeWithoutAnAnswerDoesNotHoldUpTheOthers) {
    const std::string path = m_home.write("recording", "r");
    upload(path, 57);
    readNotice();
    const int first = fileId;
    upload(path, 58);
    EXPECT_EQ(jsonInt(readNotice(), "cameraId"), 58);
    answer(0, fileId);
    answer(1, first); // late, but not too late
    EXPECT_EQ(readPiece().fileId, first);
}

TEST_F(RecordingUploadsTest, ARefusedRecordingIsNotSent) {
    upload(m_home.write("recording", std::string(2048, 'r')));
    EXPECT_EQ(jsonInt(readNotice(), "totle"), 2);
    answer(1, fileId + 1); // of another upload
    answer(0, fileId);
    EXPECT_TRUE(m_server.read(1, 500).empty());
}

TEST_F(RecordingUploadsTest, AMissingRecordingIsAnnouncedEmpty) {
    upload(m_home.path() + "missing");
    EXPECT_EQ(jsonInt(readNotice(), "totle"), 0);
    answer(1, fileId);
}

TEST_F(RecordingUploadsTest, PieceNumbersNeverWrapAround) {
    const std::string path = m_home.write("recording", "");
    std::filesystem::resize_file(path, 100'000'000);
    upload(path);
    EXPECT_EQ(jsonInt(readNotice(), "totle"), 65'535);
    answer(0, fileId);
}

} // namespace
