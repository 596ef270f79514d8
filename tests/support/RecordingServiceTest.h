#pragma once

#include "tests/support/AccountTest.h"

#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// A piece of a recording as the service gets it.
struct RecordingPiece {
    int fileId = 0;
    int number = 0;
    std::string data;
};

/// The service as it takes the recordings of a hub.
class RecordingServiceTest : public AccountTest {
protected:
    RecordingServiceTest() {
        connect();
        signIn();
    }
    ~RecordingServiceTest() override { LinuxNetMgr::getInstance()->stopRecordedFiles(); }

    RecordingPiece readPiece() {
        constexpr int PATIENCE = 60'000; // milliseconds: some sanitizers need long to convert a large clip
        while (m_pieces.size() == m_taken) {
            const std::string bytes = m_server.read(65'536, PATIENCE);
            if (bytes.empty()) {
                ADD_FAILURE() << "No piece comes.";
                return {};
            }
            m_splitter.feed(bytes);
        }
        return std::move(m_pieces[m_taken++]);
    }

    MYJson::Value readNotice() {
        const RecordingPiece piece = readPiece();
        EXPECT_EQ(piece.number, 0);
        fileId = piece.fileId;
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

    /// The client asks whether all has arrived.
    void answerQuestion() {
        for (++m_expectedQuestions; m_questions < m_expectedQuestions;) {
            const std::string bytes = m_server.read();
            ASSERT_FALSE(bytes.empty()) << "No question comes.";
            m_splitter.feed(bytes);
        }
    }

    /// Accepts a whole recording. Its notice was read.
    std::string readRecording(int pieces) {
        answer(1, fileId);
        std::string recording;
        for (int i = 0; i < pieces; ++i)
            recording += readPiece().data;
        return recording;
    }

    int fileId = 0;
    bool answersQuestions = true;

private:
    static int number(std::string_view bytes) {
        return static_cast<unsigned char>(bytes[0]) << 8 | static_cast<unsigned char>(bytes[1]);
    }

    std::vector<RecordingPiece> m_pieces;
    std::size_t m_taken = 0;
    int m_questions = 0;
    int m_expectedQuestions = 0;
    FrameSplitter m_splitter{
        [] { return account().getAESKey(); },
        [this](int /*encryption*/, std::string_view payload) {
            m_questions += answersQuestions && isQuestion(payload) ? 1 : 0;
            if (payload[12] != 67)
                return;
            const std::string_view body = payload.substr(FRAME_HEADER_SIZE);
            m_pieces.push_back({number(body), number(body.substr(2)), std::string(body.substr(4))});
        }};
};
