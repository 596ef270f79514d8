#include "app/net/SessionKeeper.h"

#include "app/net/DeviceMode.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/StoredSession.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TestClient.h"

#include <gtest/gtest.h>

#include <iterator>

using namespace std::chrono_literals;

namespace {

struct Trouble {
    const char* name;
    std::vector<std::string> steps;
    std::vector<std::string> relief;
    std::chrono::hours clockChange = 0h;
};

std::string behave(const std::string& server, const std::string& manner) {
    return R"({"do":"behave","server":")" + server + R"(","manner":")" + manner + "\"}";
}

const std::string DROP_GATEWAY = R"({"do":"drop","server":"gateway"})";
const std::string DROP_APPLICATION = R"({"do":"drop","server":"application"})";

const Trouble TROUBLES[] = {
    {"LostNetwork",
     {behave("gateway", "refusing"), behave("application", "refusing"), DROP_GATEWAY, DROP_APPLICATION},
     {behave("gateway", "usual"), behave("application", "usual")}},
    {"RestartedService",
     {R"({"do":"new key","server":"gateway"})", R"({"do":"new key","server":"application"})", DROP_GATEWAY,
      DROP_APPLICATION},
     {}},
    {"RefusedSignIn",
     {answerTo(FrameCommand::USER_RELOGIN, R"("refuse":{"message":"Busy"},"times":1)"),
      answerTo(FrameCommand::FIND_SERVER, R"("refuse":{"message":"Busy"},"times":1)"),
      pushOf(FrameCommand::NET_ERROR, R"("body":{"code":3})")},
     {}},
    {"MovedAccount", {R"({"do":"move accounts"})"}, {}},
    {"ChangedClock", {DROP_GATEWAY, DROP_APPLICATION}, {}, -100h},
};

/// The first trouble, and what works here.
using Case = std::tuple<std::size_t, DeviceMode>;

class SessionKeeperTest : public testing::TestWithParam<Case> {
protected:
    void follow(const std::vector<std::string>& steps) {
        for (const std::string& step : steps)
            ASSERT_GE(m_service.follow(step), 0) << step;
    }
    void begin(const Trouble& trouble) {
        follow(trouble.steps);
        m_client.setTimeOfDay(trouble.clockChange);
    }
    static bool isSignedIn() { return LinuxNetMgr::getInstance()->isLoggedIn(); }
    /// Not only by what the client believes.
    bool isServed() {
        const std::size_t before = m_client.countFrames(FrameCommand::SECURITY_GET_STATUS);
        LinuxNetMgr::getInstance()->sendFrame(FrameCommand::SECURITY_GET_STATUS, FRAME_REQUEST, "{}", FRAME_AES,
                                              SERVER_ADDR_ID);
        return m_client.turnUntil([&] { return m_client.countFrames(FrameCommand::SECURITY_GET_STATUS) > before; }, 5s);
    }

    TemporaryHome m_home;
    ServiceProcess m_service;
    TestClient m_client{m_home, m_service.address()};
};

TEST_P(SessionKeeperTest, FindsItsWayBackFromTheNextTroubleToo) {
    const auto& [firstIndex, mode] = GetParam();
    const Trouble& first = TROUBLES[firstIndex];
    m_client.mode = mode;
    // The client's time runs fast, and the server's doesn't.
    m_service.follow(answerTo(FrameCommand::SERVER_INFO, R"("change":{"socketTimeout":900000})"));
    ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7"));
    m_client.speed = 10;
    for (const Trouble& second : TROUBLES) {
        SCOPED_TRACE(std::string(first.name) + ", then " + second.name);
        begin(first);
        ASSERT_TRUE(m_client.turnUntil([] { return !isSignedIn(); }));
        begin(second);
        m_client.turnFor(500ms);
        follow(first.relief);
        follow(second.relief);
        ASSERT_TRUE(m_client.turnUntil(isSignedIn, 60s));
        ASSERT_TRUE(isServed());
        EXPECT_EQ(m_service.frames(FrameCommand::USER_RELOGIN).back()["body"]["mode"], mode);
        EXPECT_EQ(AccountData::getInstance()->getMode(), mode);
        m_client.pass(61s); // or the pauses would grow from round to round
    }
    EXPECT_EQ(std::count(m_client.asked.begin(), m_client.asked.end(), "login"), 0);
}

std::string nameOf(const testing::TestParamInfo<Case>& info) {
    const auto& [trouble, mode] = info.param;
    const std::string device = mode == VIEWER_MODE ? "Viewer" : mode == CAMERA_MODE ? "Camera" : "Hub";
    return device + TROUBLES[trouble].name;
}

INSTANTIATE_TEST_SUITE_P(, SessionKeeperTest,
                         testing::Combine(testing::Range(std::size_t{0}, std::size(TROUBLES)),
                                          testing::Values(VIEWER_MODE, CAMERA_MODE, HUB_MODE)),
                         nameOf);

class RefusedSessionTest : public SessionKeeperTest {
protected:
    void signInAs(DeviceMode mode) {
        m_client.mode = mode;
        m_service.follow(answerTo(FrameCommand::SERVER_INFO, R"("change":{"socketTimeout":900000})"));
        ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7"));
    }
    void refuseSignIns() {
        follow({answerTo(FrameCommand::USER_RELOGIN, R"("refuse":{"message":"Account suspended"})"),
                pushOf(FrameCommand::NET_ERROR, R"("body":{"code":3})")});
    }
    bool waitForFrame(FrameCommand command, std::size_t count) {
        return m_service.waitForFrame(
            command, count, [this] { m_client.turn(); }, 60s);
    }
    bool isToldToSignIn() const { return std::ranges::count(m_client.asked, "signed out") > 0; }
};

TEST_F(RefusedSessionTest, AHubThatIsSignedOutAtItsStartKeepsItsSession) {
    signInAs(HUB_MODE);
    AccountData::getInstance()->setUserId(-1); // as before the first reply
    AccountData::getInstance()->setMode(0);
    follow({pushOf(FrameCommand::NET_ERROR, R"("body":{"code":5})")});
    ASSERT_TRUE(m_client.turnUntil([this] { return m_client.countFrames(FrameCommand::NET_ERROR) > 0; }));
    EXPECT_FALSE(isToldToSignIn());
    EXPECT_NE(engine::UserDefault::getInstance()->getString("Token"), "");
}

TEST_F(RefusedSessionTest, AViewerIsToldAtLast) {
    signInAs(VIEWER_MODE);
    m_client.speed = 50;
    refuseSignIns();
    ASSERT_TRUE(m_client.turnUntil([this] { return isToldToSignIn(); }, 60s));
    EXPECT_EQ(AccountData::getInstance()->getUserId(), -1);

    // The service may only have been busy: the next start needs no password.
    follow({R"({"do":"forget"})", answerTo(FrameCommand::SERVER_INFO, R"("change":{"socketTimeout":900000})")});
    ASSERT_TRUE(loadStoredSession());
    m_client.speed = 10;
    ServerChangeMgr::getInstance()->getSessionKeeper().signIn();
    EXPECT_TRUE(m_client.turnUntil(isSignedIn, 60s));
}

TEST_F(RefusedSessionTest, AViewerOutlastsAServiceThatIsBusyForMinutes) {
    signInAs(VIEWER_MODE);
    m_client.speed = 50;
    follow({answerTo(FrameCommand::USER_RELOGIN, R"("refuse":{"message":"Busy"},"times":8)"), DROP_APPLICATION});
    ASSERT_TRUE(m_client.turnUntil([] { return !isSignedIn(); }));
    ASSERT_TRUE(m_client.turnUntil([this] { return isSignedIn() || isToldToSignIn(); }, 60s));
    EXPECT_FALSE(isToldToSignIn());
}

TEST_F(RefusedSessionTest, RefusalsWithSilenceBetweenThemAreNotInARow) {
    signInAs(VIEWER_MODE);
    m_client.speed = 20;
    follow({answerTo(FrameCommand::USER_RELOGIN, R"("refuse":{"message":"Busy"},"times":2)"),
            answerTo(FrameCommand::USER_RELOGIN, R"("silent":true,"times":1)"),
            answerTo(FrameCommand::USER_RELOGIN, R"("refuse":{"message":"Busy"},"times":3)"), DROP_APPLICATION});
    ASSERT_TRUE(waitForFrame(FrameCommand::USER_RELOGIN, 6));
    ASSERT_TRUE(m_client.turnUntil([this] { return isSignedIn() || isToldToSignIn(); }, 60s));
    EXPECT_FALSE(isToldToSignIn());
}

TEST_F(RefusedSessionTest, AHubGoesOnTrying) {
    signInAs(HUB_MODE);
    m_client.speed = 50;
    refuseSignIns();
    EXPECT_TRUE(waitForFrame(FrameCommand::USER_RELOGIN, 6));
    EXPECT_FALSE(isToldToSignIn());
}

TEST_F(RefusedSessionTest, PausesGrowRightAfterASignInByHand) {
    signInAs(HUB_MODE);
    m_client.speed = 4;
    refuseSignIns();
    ASSERT_TRUE(waitForFrame(FrameCommand::USER_RELOGIN, 5));
    const ServiceProcess::Entries attempts = m_service.frames(FrameCommand::USER_RELOGIN);
    EXPECT_GT((attempts[4]["time"].asDouble() - attempts[3]["time"].asDouble()) * m_client.speed, 15);
}

TEST_F(RefusedSessionTest, TheGatewayGetsNothingThatItCannotRead) {
    signInAs(VIEWER_MODE);
    follow({pushOf(FrameCommand::NET_ERROR, R"("body":{"code":3})")});
    ASSERT_TRUE(m_client.turnUntil([] { return ServerChangeMgr::getInstance()->isGatewaySelected(); }));
    m_client.request(FrameCommand::GET_TIMEZONE, MYJson::objectValue);
    m_client.request(FrameCommand::USER_FORGOT_PASSWORD, MYJson::objectValue, FRAME_PLAIN); // isn't held up
    ServerChangeMgr::getInstance()->getSessionKeeper().rest();                              // so that it stays there
    ASSERT_TRUE(waitForFrame(FrameCommand::USER_FORGOT_PASSWORD, 1));
    EXPECT_TRUE(m_service
                    .entries([](const Json::Value& entry) {
                        return entry["server"] == "gateway" &&
                               (entry["event"] == "damaged" || entry["encryption"] == FRAME_AES);
                    })
                    .empty());
}

TEST_F(RefusedSessionTest, WhatBypassesTheQueueDoesNotCostTheWayBack) {
    signInAs(VIEWER_MODE);
    m_client.speed = 4;
    follow({pushOf(FrameCommand::NET_ERROR, R"("body":{"code":3})")});
    ASSERT_TRUE(m_client.turnUntil([] { return !isSignedIn(); }));
    EXPECT_TRUE(m_client.turnUntil([] {
        requestFromServer(FrameCommand::RELAY_CONTROL); // as a live page does, to keep its stream
        return isSignedIn();
    }));
    EXPECT_TRUE(m_service.entries([](const Json::Value& entry) { return entry["event"] == "damaged"; }).empty());
}

TEST_F(RefusedSessionTest, AHubAsksForItsListsUntilTheyCome) {
    constexpr FrameCommand LISTS[] = {FrameCommand::SUBSCRIPTION_LIST, FrameCommand::CAMERA_LIST,
                                      FrameCommand::SCHEDULE_LIST};
    follow({answerTo(LISTS[0], R"("refuse":{"message":"Busy"},"times":2)"),
            answerTo(LISTS[1], R"("refuse":{"message":"Busy"},"times":2)"),
            answerTo(LISTS[2], R"("silent":true,"times":2)")});
    signInAs(HUB_MODE);
    m_client.speed = 20;
    const auto hasCome = [this](FrameCommand list) {
        return jsonInt(stringToJson(m_client.bodies[list]), "status") == 1;
    };
    ASSERT_TRUE(m_client.turnUntil([&] { return std::ranges::all_of(LISTS, hasCome); }));
    EXPECT_NE(AccountData::getInstance()->getSubscriptionByCameraId(57).id, 0);

    ASSERT_TRUE(isServed()); // what was asked until now has arrived
    const auto asked = m_service.requests({LISTS[0], LISTS[1], LISTS[2]});
    m_client.pass(300s);
    ASSERT_TRUE(isServed());
    EXPECT_EQ(m_service.requests({LISTS[0], LISTS[1], LISTS[2]}), asked);
}

TEST_F(RefusedSessionTest, AHubAsksForThePlansOfItsStorages) {
    follow({answerTo(FrameCommand::USER_LOGIN, R"("change":{"planList":null})"),
            answerTo(FrameCommand::CLOUD_PLAN_LIST, R"("refuse":{"message":"Busy"},"times":3)")});
    signInAs(HUB_MODE);
    m_client.speed = 20;
    const auto isKeptFor = [](const std::string& label) {
        return [label] { return AccountData::getInstance()->getSubscriptionByCameraId(57).storageLabel == label; };
    };
    ASSERT_TRUE(m_client.turnUntil(isKeptFor("30d/")));

    const auto buy = [this](const std::string& plan) {
        follow({pushOf(FrameCommand::EVENT_BROADCAST,
                       R"("body":{"type":"billing edit","info":{"id":301,"camera_id":57,"plan":")" + plan + "\"}}")});
    };
    follow({answerTo(FrameCommand::CLOUD_PLAN_LIST,
                     R"("body":{"status":1,"list":[{"plan_id":"new","plan_period":168}]})")});
    buy("new");
    ASSERT_TRUE(m_client.turnUntil(isKeptFor("7d/")));

    buy("unknown to the service itself");
    ASSERT_TRUE(m_client.turnUntil(isKeptFor("")));
    m_client.turnFor(1s);
    const std::size_t asked = m_service.frames(FrameCommand::CLOUD_PLAN_LIST).size();
    m_client.pass(300s);
    ASSERT_TRUE(isServed());
    EXPECT_EQ(m_service.frames(FrameCommand::CLOUD_PLAN_LIST).size(), asked);
}

} // namespace
