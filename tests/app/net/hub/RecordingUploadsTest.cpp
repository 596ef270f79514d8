#include "app/net/LinuxNetMgr.h"

#include "tests/support/AccountTest.h"

#include <filesystem>
#include <functional>

namespace {

/// A piece of a recording as the service gets it.
struct Piece {
    int fileId = 0;
    int number = 0;
    std::string data;
};

class RecordingUploadsTest : public AccountTest {
protected:
    RecordingUploadsTest() { connect(); }
    ~RecordingUploadsTest() override {
        if (m_upload.joinable())
            m_upload.join();
    }

    void upload(const std::string& path) {
        m_upload = std::thread([path] { LinuxNetMgr::getInstance()->uploadRecordedFile(path, 57, 1000, 2000); });
    }

    Piece readPiece() {
        while (m_pieces.size() == m_taken) {
            const std::string bytes = m_server.read();
            if (bytes.empty()) {
                ADD_FAILURE() << "No piece comes.";
                return {};
            }
            m_splitter.feed(bytes);
        }
        return std::move(m_pieces[m_taken++]);
    }

    MYJson::Value readNotice() {
        const Piece piece = readPiece();
        EXPECT_EQ(piece.number, 0);
        m_fileId = piece.fileId;
        return stringToJson(piece.data);
    }

    void answer(int status, int fileId) {
        MYJson::Value body;
        body["sequence"] = 0;
        body["fileId"] = fileId;
        body["status"] = status;
        FrameFields fields;
        fields.command = FrameCommand::RECORDED_FILE;
        fields.type = FRAME_REPLY;
        m_server.write(buildFrame(fields, jsonToString(body), FRAME_PLAIN, ""));
    }

    int m_fileId = 0;

private:
    static int number(std::string_view bytes) {
        return static_cast<unsigned char>(bytes[0]) << 8 | static_cast<unsigned char>(bytes[1]);
    }

    std::vector<Piece> m_pieces;
    std::size_t m_taken = 0;
    FrameSplitter m_splitter{
        [] { return std::string(); },
        [this](int /*encryption*/, std::string_view payload) {
            if (payload[12] != 67)
                return;
            const std::string_view body = payload.substr(FRAME_HEADER_SIZE);
            m_pieces.push_back({number(body), number(body.substr(2)), std::string(body.substr(4))});
        }};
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
    answer(1, m_fileId);
    // The service needs its time.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));

    std::string received;
    for (int number = 1; number <= 4883; ++number) {
        const Piece piece = readPiece();
        ASSERT_EQ(piece.number, number);
        ASSERT_EQ(piece.fileId, m_fileId);
        received += piece.data;
    }
    EXPECT_TRUE(received == recording);
}

TEST_F(RecordingUploadsTest, ARefusedRecordingIsNotSent) {
    upload(m_home.write("recording", std::string(2048, 'r')));
    EXPECT_EQ(jsonInt(readNotice(), "totle"), 2);
    answer(1, m_fileId + 1); // of another upload
    answer(0, m_fileId);
    EXPECT_TRUE(m_server.read(1, 500).empty());
}

TEST_F(RecordingUploadsTest, AMissingRecordingIsAnnouncedEmpty) {
    upload(m_home.path() + "missing");
    EXPECT_EQ(jsonInt(readNotice(), "totle"), 0);
    answer(1, m_fileId);
}

TEST_F(RecordingUploadsTest, PieceNumbersNeverWrapAround) {
    const std::string path = m_home.write("recording", "");
    std::filesystem::resize_file(path, 100'000'000);
    upload(path);
    EXPECT_EQ(jsonInt(readNotice(), "totle"), 65'535);
    answer(0, m_fileId);
}

} // namespace
