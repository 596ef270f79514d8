#include "app/net/account/LanSetup.h"

#include "engine/platform/headless/ManualClock.h"
#include "tests/support/AccountTest.h"
#include "tests/support/DatagramPort.h"
#include "tests/support/LocalNetwork.h"

#include <gmock/gmock.h>

#include <functional>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;

std::string lanFrame(int command, int type, const std::string& body) {
    return "\xFF\xFD"s + static_cast<char>(command) + static_cast<char>(type) + "\0\0\0"s +
           static_cast<char>(body.size()) + body;
}

std::string found(const std::string& name, const std::string& serial, bool associated = false) {
    return R"({"name":")" + name + R"(","publickey":"k","serial_number":")" + serial + R"(","association":)" +
           (associated ? "1" : "0") + "}";
}

/// The client in a network with two devices.
class LanSetupTest : private LocalNetwork, public AccountTest {
protected:
    LanSetupTest() {
        connect();
        while (!LinuxNetMgr::getInstance()->sendLanFrameTo(9, 0, FRAME_PLAIN, "{}", "10.9.0.1"))
            std::this_thread::sleep_for(1ms);
    }

    static void send(const DatagramPort& device, int command, int type, const std::string& body) {
        device.send(lanFrame(command, type, body), {parseIPv4("10.9.0.1"), 6161});
    }

    static void waitFor(const std::function<bool()>& condition) {
        const auto end = std::chrono::steady_clock::now() + 10s;
        while (!condition()) {
            ASSERT_LT(std::chrono::steady_clock::now(), end);
            std::this_thread::sleep_for(1ms);
        }
    }

    /// The frames that were answered, as they travel.
    static std::vector<std::string> answers(const DatagramPort& device) {
        std::vector<std::string> frames;
        for (std::string frame = device.receive(1000); !frame.empty(); frame = device.receive(200))
            frames.push_back(std::move(frame));
        return frames;
    }

    /// One second of the client's time.
    void passSecond() {
        m_clock.advance(1s);
        account().update(1.001F);
    }

    bool takeChange() {
        const bool changed = account().getLanListChanged();
        account().setLanListChanged(false);
        return changed;
    }

    engine::ManualClock m_clock{engine::Clock::TimePoint(1'700'000'000s)};
    DatagramPort m_first{"10.9.0.2", 6161};
    DatagramPort m_second{"10.9.0.3", 6161};
};

TEST_F(LanSetupTest, DevicesAreFoundKeptFreshAndForgotten) {
    send(m_first, 2, 3, found("brindlemar_camera-ring", "R1"));
    waitFor([] { return account().getLanDeviceAdded(); });
    EXPECT_TRUE(takeChange());
    EXPECT_EQ(account().getLanDeviceBySerial("R1").address, "10.9.0.2");
    EXPECT_EQ(account().getLanDevice("10.9.0.2").kind, 2);
    EXPECT_TRUE(account().hasPendingLanDevice());

    for (int second = 0; second < 7; ++second)
        passSecond();
    EXPECT_TRUE(account().hasPendingLanDevice());
    passSecond();
    EXPECT_FALSE(account().hasPendingLanDevice());

    // Heard again, it is as good as new, but no news.
    const std::int64_t before = account().getLanDeviceBySerial("R1").lastSeen;
    send(m_first, 2, 3, found("brindlemar_camera-ring", "R1"));
    waitFor([&] { return account().getLanDeviceBySerial("R1").lastSeen > before; });
    EXPECT_TRUE(account().hasPendingLanDevice());

    for (int second = 0; second < 20; ++second)
        passSecond();
    EXPECT_EQ(account().getLanDeviceList().size(), 1u);
    EXPECT_FALSE(takeChange());
    passSecond();
    EXPECT_THAT(account().getLanDeviceList(), IsEmpty());
    EXPECT_TRUE(takeChange());
}

TEST_F(LanSetupTest, ADeviceIsKnownByItsSerialNumberElseByItsAddress) {
    const auto hear = [](const std::string& address, const std::string& serial, bool associated = false) {
        account().handleLanMessage(2, 3, found("brindlemar_appletv", serial, associated), address);
    };
    hear("10.9.0.2", "A");
    hear("10.9.0.3", "A");
    ASSERT_EQ(account().getLanDeviceList().size(), 1u);
    EXPECT_EQ(account().getLanDeviceBySerial("A").address, "10.9.0.2");
    hear("10.9.0.4", "");
    hear("10.9.0.5", "");
    hear("10.9.0.5", "");
    EXPECT_EQ(account().getLanDeviceList().size(), 3u);

    // Only leaving an account is news.
    takeChange();
    hear("10.9.0.2", "A", true);
    EXPECT_FALSE(takeChange());
    hear("10.9.0.2", "A");
    EXPECT_TRUE(takeChange());

    account().clearSession();
    EXPECT_THAT(account().getLanDeviceList(), IsEmpty());
}

TEST_F(LanSetupTest, IgnoresWhatIsNoDeviceOfTheService) {
    const std::string good = found("brindlemar_camera", "S");
    account().handleLanMessage(2, 3, found("toaster", "S"), "10.9.0.2");
    account().handleLanMessage(2, 3, good, "192.168.20.2");
    account().handleLanMessage(2, 3, good, LinuxNetMgr::getInstance()->getLocalAddress());
    for (const char* body : {"", "{", "[1]", "7", R"({"name":["brindlemar_camera"]})"})
        account().handleLanMessage(2, 3, body, "10.9.0.2");
    EXPECT_THAT(account().getLanDeviceList(), IsEmpty());
}

TEST_F(LanSetupTest, ACameraTakesItsSettings) {
    const std::string acknowledgement = lanFrame(1, 2, "{}");
    const std::string answer = R"({"status":1,"id":57,"src":3000000000})";

    EXPECT_TRUE(account().sendLanSettings("10.9.0.2", "sealed"));
    EXPECT_THAT(answers(m_first), ElementsAre("\xFF\xFF\x01\x01\0\0\0\x06sealed"s));
    send(m_first, 1, 2, answer); // nobody adds cameras yet
    EXPECT_THAT(answers(m_first), IsEmpty());

    account().setAddingCamera(true);
    send(m_second, 1, 2, answer); // not the one that was asked
    EXPECT_THAT(answers(m_second), IsEmpty());
    send(m_first, 1, 2, R"({"status":0,"id":57})");
    send(m_first, 1, 2, answer);
    send(m_first, 1, 2, answer); // a late copy
    EXPECT_THAT(answers(m_first), ElementsAre(acknowledgement, acknowledgement, acknowledgement));
    EXPECT_EQ(account().getCameraSetupState(), LanSetup::CAMERA_ACCEPTED);
    EXPECT_EQ(account().getSetupCameraId(), 57);
    EXPECT_EQ(account().getSetupCameraAddrId(), static_cast<int>(3'000'000'000U));
}

TEST_F(LanSetupTest, ADeviceLetsItselfBeBound) {
    send(m_first, 2, 3, found("brindlemar_camera", "TV")); // where it was before it changed its network
    waitFor([] { return account().getLanDeviceAdded(); });
    account().setAddingCamera(true);
    account().setLanBindState(LanSetup::SEARCHING);
    send(m_second, 3, 2, R"({"status":1,"serial_number":"TV"})");
    const std::string bound = lanFrame(3, 2, "{}");
    const std::string confirmed = lanFrame(4, 2, "{}");
    EXPECT_THAT(answers(m_second), ElementsAre(bound, bound, bound));
    EXPECT_EQ(account().getLanBindState(), LanSetup::BOUND);
    EXPECT_EQ(account().getLanDevice(account().getBoundDeviceAddress()).serialNumber, "TV");
    EXPECT_EQ(account().getLanDeviceBySerial("TV").kind, 1);

    // A confirmation is always acknowledged, but counts only while one is waited for.
    send(m_second, 4, 2, R"({"status":1})");
    EXPECT_THAT(answers(m_second), ElementsAre(confirmed));
    EXPECT_EQ(account().getLanBindState(), LanSetup::BOUND);
    account().setLanBindState(LanSetup::SEARCHING);
    send(m_second, 4, 2, R"({"status":1})");
    EXPECT_THAT(answers(m_second), ElementsAre(confirmed));
    EXPECT_EQ(account().getLanBindState(), LanSetup::BIND_CONFIRMED);
}

} // namespace
