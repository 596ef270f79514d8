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

    /// Since the last call.
    std::vector<SentFrame> sentFrames() {
        constexpr auto LAST_COMMAND = static_cast<FrameCommand>(255);
        LinuxNetMgr::getInstance()->sendFrame(LAST_COMMAND, FRAME_REQUEST, "{}", FRAME_PLAIN, SERVER_ADDR_ID);

        std::vector<SentFrame> frames;
        FrameSplitter splitter([] { return account().getAESKey(); },
                               [&frames](FrameEncryption /*encryption*/, std::string_view payload) {
                                   frames.push_back({readFrameFields(payload).command,
                                                     static_cast<signed char>(payload[11]),
                                                     std::string(payload.substr(FRAME_HEADER_SIZE))});
                               });
        while (frames.empty() || frames.back().command != LAST_COMMAND) {
            const std::string bytes = m_server.read();
            if (bytes.empty()) {
                ADD_FAILURE() << "The client sends nothing.";
                return frames;
            }
            splitter.feed(bytes);
        }
        frames.pop_back();
        return frames;
    }

    std::vector<FrameCommand> sentCommands() {
        std::vector<FrameCommand> commands;
        for (const SentFrame& frame : sentFrames())
            commands.push_back(frame.command);
        return commands;
    }

    TemporaryHome m_home;
    LoopbackServer m_server;
};
