#pragma once

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/RandomIds.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/ClientKeys.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/UserDefault.h"
#include "engine/platform/headless/ManualClock.h"
#include "tests/support/OwnTimeClock.h"
#include "tests/support/TemporaryHome.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <map>
#include <string>
#include <thread>
#include <vector>

/// The client after its launch, without screens: the test plays the login page, and sees what is asked of the others.
/// Its time passes only in `turn`, as fast as the test wants.
class TestClient : public ovq::EventCustomDelegate, public ClientDelegate {
public:
    /// `gateway` is an address; a host name may be given for the client to try first.
    TestClient(const TemporaryHome& home, const std::string& gateway, const std::string& gatewayHost = "") {
        WritablePath = home.path();
        PlatformName = "iphone";
        GatewayAddress = gateway;
        GatewayHost = gatewayHost.empty() ? gateway : gatewayHost;
        makeClientKeys();
        setClientAddrId(static_cast<unsigned>(engine::UserDefault::getInstance()->getInt("SRC")));
        ClientDelegate::setInstance(this);
        ServerChangeMgr::getInstance();
        ovq::EventCustonListenerManager::getInstance()->addListener(this);
    }

    ~TestClient() override {
        ovq::EventCustonListenerManager::getInstance()->removeListener(this);
        ClientDelegate::setInstance(nullptr);
    }

    TestClient(const TestClient&) = delete;
    TestClient& operator=(const TestClient&) = delete;

    /// One short turn of the main loop. The longest is noted, for nothing on this thread may wait for the network.
    void turn() {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        const auto now = std::chrono::steady_clock::now();
        const std::chrono::duration<float> step = (now - m_lastTurn) * speed;
        m_lastTurn = now;
        const auto start = OwnTimeClock::now();
        m_clock.advance(std::chrono::duration_cast<std::chrono::microseconds>(step));
        engine::Director::getInstance()->getScheduler()->update(step.count());
        longestTurn = std::max(longestTurn, OwnTimeClock::now() - start);
    }

    /// Time in which the machine sleeps: the connection's clocks don't notice.
    void skip(std::chrono::seconds time) { m_clock.advance(time); }

    /// As somebody sets it, or a board without a battery after its start.
    void setTimeOfDay(std::chrono::hours ahead) { m_clock.set(m_clock.now() + ahead); }

    /// Lets so much time pass at once.
    static void pass(std::chrono::seconds time) {
        for (auto left = std::chrono::milliseconds(time); left.count() > 0; left -= std::chrono::milliseconds(100))
            engine::Director::getInstance()->getScheduler()->update(0.1F);
    }

    bool turnUntil(const std::function<bool()>& condition, std::chrono::seconds limit = std::chrono::seconds(20)) {
        const auto end = std::chrono::steady_clock::now() + limit;
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end)
                return false;
            turn();
        }
        return true;
    }

    void turnFor(std::chrono::milliseconds time) {
        for (const auto end = std::chrono::steady_clock::now() + time; std::chrono::steady_clock::now() < end;)
            turn();
    }

    /// From the gateway to the account's own server, as the login page does it. True when it has let the client in.
    bool signIn(const std::string& email, const std::string& password) {
        m_credentials["publicKey"] = readClientPublicKey();
        m_credentials["email"] = email;
        m_credentials["password"] = password;
        request(FrameCommand::FIND_SERVER, m_credentials, FRAME_RSA);
        return turnUntil([this] { return AccountData::getInstance()->getMode() == mode; });
    }

    static void request(FrameCommand command, const MYJson::Value& body, FrameEncryption encryption = FRAME_AES) {
        ServerChangeMgr::getInstance()->sendFrame(command, FRAME_REQUEST, jsonToString(body), encryption,
                                                  SERVER_ADDR_ID);
    }

    std::size_t countFrames(FrameCommand command) const {
        return static_cast<std::size_t>(std::count(commands.begin(), commands.end(), command));
    }

    void onServerFrameEvent(EventCustonServerFrame* frame) override {
        commands.push_back(frame->getCommand());
        bodies[frame->getCommand()] = frame->getBody();
        if (frame->getType() != FRAME_REPLY)
            return;
        const MYJson::Value reply = stringToJson(frame->getBody());
        if (jsonInt(reply, "status") != 1)
            return;
        if (frame->getCommand() == FrameCommand::FIND_SERVER) {
            const MYJson::Value& server = jsonMember(reply, "serverInfo");
            ServerChangeMgr::getInstance()->switchServer(jsonText(server, "server_ip"),
                                                         static_cast<std::uint16_t>(jsonInt(server, "server_port")));
            const std::string key = randomBytes(16);
            AccountData::getInstance()->setAESKey(key);
            m_credentials["timezone"] = "Europe/Stockholm";
            m_credentials["mode"] = mode;
            m_credentials["token"] = bytesToHex(key);
            request(FrameCommand::USER_LOGIN, m_credentials, FRAME_RSA);
        } else if (isFirstSignIn(frame->getCommand())) {
            AccountData::getInstance()->parseLoginReply(frame->getBody());
            AccountData::getInstance()->setMode(mode);
        }
    }

    void onDevicesChanged() override { asked.emplace_back("devices"); }
    void onSchedulesChanged() override { asked.emplace_back("schedules"); }
    void onSecurityChanged() override { asked.emplace_back("security"); }
    void onSessionEnded() override { asked.emplace_back("login"); }
    void onSignedOut(const std::string& /*reason*/) override { asked.emplace_back("signed out"); }
    void onAwake() override { asked.emplace_back("awake"); }
    void offerUpgrade(const std::function<void(bool)>& onAnswer) override {
        asked.emplace_back("upgrade");
        answerUpgrade = onAnswer;
    }

    int mode = 1;  // a `DeviceMode`
    int speed = 1; // seconds of the client's time in one of the machine's
    std::chrono::steady_clock::duration longestTurn{};

    std::vector<FrameCommand> commands;         // of the frames that the screens got
    std::map<FrameCommand, std::string> bodies; // the latest for each command
    std::vector<std::string> asked;             // of the screens
    std::function<void(bool)> answerUpgrade;

private:
    /// With a password, or after a restart; later ones are the program's own business.
    static bool isFirstSignIn(FrameCommand command) {
        return command == FrameCommand::USER_LOGIN ||
               (command == FrameCommand::USER_RELOGIN && AccountData::getInstance()->getMode() == 0);
    }

    /// Never destroyed: the connection's threads read it until the process ends.
    static engine::ManualClock& installClock() {
        static auto* const clock = new engine::ManualClock(
            std::chrono::time_point_cast<std::chrono::microseconds>(std::chrono::system_clock::now()));
        return *clock;
    }

    engine::ManualClock& m_clock = installClock();
    std::chrono::steady_clock::time_point m_lastTurn = std::chrono::steady_clock::now();
    MYJson::Value m_credentials;
};
