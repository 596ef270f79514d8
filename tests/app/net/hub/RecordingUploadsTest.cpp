#include "app/net/LinuxNetMgr.h"

#include "tests/support/RecordingServiceTest.h"

#include <filesystem>
#include <functional>

namespace {

class RecordingUploadsTest : public RecordingServiceTest {
protected:
    ~RecordingUploadsTest() override {
        if (m_upload.joinable())
            m_upload.join();
    }

    void upload(const std::string& path) {
        m_upload = std::thread([path] {
            LinuxNetMgr::getInstance()->uploadRecordedFile(path, 57, 1000, 2000, account().getSessionNumber());
        });
    }

private:
    std::thread m_upload;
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
