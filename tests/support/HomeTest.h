#pragma once

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/Pages.h"
#include "tests/support/ScreenTest.h"

/// The viewer's main scene. A test signs in, or puts together an account that no server knows.
class HomeTest : public ScreenTest {
protected:
    HomeTest() {
        ServerChangeMgr::getInstance(); // takes in what the server pushes
        ZWaveData::getInstance();
        account->setMode(1);
        setLists("[]", "[]");
    }
    ~HomeTest() override { GlobalMethod::getInstance()->setSceneControl(nullptr); }

    void signIn() {
        signInAs(VIEWER_MODE);
        ASSERT_TRUE(waitForText("Stairs")); // among the tiles that come last
    }

    void setLists(const std::string& cameras, const std::string& hubs) {
        account->parseCameras(stringToJson(cameras));
        account->parseHubs(stringToJson(hubs));
    }
    void openHome() {
        openMainScreen(VIEWER_MODE);
        host().refresh(8);
    }

    /// As the connection delivers them.
    static void receive(FrameCommand command, FrameType type, const std::string& body, int sequence = 0,
                        int source = 0) {
        EventCustonServerFrame frame(FRAME_AES, sequence, source, 0, command, type, body);
        ovq::EventCustonListenerManager::getInstance()->dispatchFrame(frame);
    }
    static void push(const std::string& type, const std::string& info) {
        receive(FrameCommand::EVENT_BROADCAST, FRAME_REQUEST, R"({"type":")" + type + R"(","info":)" + info + "}");
    }
    static void pushSecurity(int level, int status) {
        receive(FrameCommand::SECURITY_STATUS_BROADCAST, FRAME_REQUEST,
                R"({"arm_level":)" + std::to_string(level) + R"(,"arm_status":)" + std::to_string(status) + "}");
    }

    AccountData* const account = AccountData::getInstance();
};
