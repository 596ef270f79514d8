#pragma once

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/FrameFormat.h"
#include "app/net/FrameSplitter.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

/// A request as a server got it.
struct SentFrame {
    FrameCommand command = FrameCommand::NET_ERROR;
    int destination = 0;
    std::string body;
};

/// The store of a registered client, with a server that only listens. Neither exists before a test asks for it, so that
/// it can prepare the settings.
class AccountTest : public testing::Test {
protected:
    AccountTest() {
        WritablePath = m_home.path();
        setCurrentServer({"127.0.0.1", m_server.port()});
        setClientAddrId(7);
    }

    static AccountData& account() { return *AccountData::getInstance(); }

    void connect() {
        account();
        LinuxNetMgr* connection = LinuxNetMgr::getInstance();
        ASSERT_TRUE(m_server.accept());
        while (connection->GetConnectState() != ConnectState::CONNECTED)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    /// The service lets the client in. Not before it is connected.
    void signIn() {
        account().setAESKey("0123456789abcdef");
        reply(FrameCommand::USER_RELOGIN, 0, R"({"status":1})");
        while (!LinuxNetMgr::getInstance()->isLoggedIn())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    /// `sequence` is the request's from a server that repeats it.
    void reply(FrameCommand command, std::uint32_t sequence, const std::string& body) {
        m_server.write(buildFrame({sequence, 0, 7, command, FRAME_REPLY}, body, FRAME_PLAIN, ""));
    }

    /// Of the client after notices, whether they have arrived. Answers it.
    bool isQuestion(std::string_view payload) {
        const FrameFields fields = readFrameFields(payload);
        if (fields.command != FrameCommand::CONNECTION_STATE ||
            jsonInt(stringToJson(std::string(payload.substr(FRAME_HEADER_SIZE))), "addrId") != 7)
            return false;
        reply(fields.command, countsReplies ? 0 : fields.sequence, R"({"status":1})");
        return true;
    }

    /// Since the last call, but for questions.
    std::vector<SentFrame> sentFrames() {
        constexpr auto LAST_COMMAND = static_cast<FrameCommand>(255);
        LinuxNetMgr::getInstance()->sendFrame(LAST_COMMAND, FRAME_REQUEST, "{}", FRAME_PLAIN, SERVER_ADDR_ID);

        const auto isLast = [](const SentFrame& frame) { return frame.command == LAST_COMMAND; };
        auto last = m_frames.end();
        while ((last = std::ranges::find_if(m_frames, isLast)) == m_frames.end()) {
            const std::string bytes = m_server.read();
            if (bytes.empty()) {
                ADD_FAILURE() << "The client sends nothing.";
                return {};
            }
            m_frameSplitter.feed(bytes);
        }
        std::vector<SentFrame> frames(m_frames.begin(), last);
        m_frames.erase(m_frames.begin(), last + 1);
        return frames;
    }

    std::vector<FrameCommand> sentCommands() {
        std::vector<FrameCommand> commands;
        for (const SentFrame& frame : sentFrames())
            commands.push_back(frame.command);
        return commands;
    }

    bool countsReplies = false; // and has sent none before
    TemporaryHome m_home;
    LoopbackServer m_server;

private:
    std::vector<SentFrame> m_frames; // not asked for yet
    FrameSplitter m_frameSplitter{[] { return account().getAESKey(); },
                                  [this](FrameEncryption /*encryption*/, std::string_view payload) {
                                      if (isQuestion(payload))
                                          return;
                                      m_frames.push_back({readFrameFields(payload).command,
                                                          static_cast<signed char>(payload[11]),
                                                          std::string(payload.substr(FRAME_HEADER_SIZE))});
                                  }};
};
