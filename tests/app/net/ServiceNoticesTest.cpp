#include "app/net/account/ServerRequests.h"
#include "tests/support/AccountTest.h"

#include <gmock/gmock.h>

#include <future>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ServiceNoticesTest : public AccountTest {
protected:
    ServiceNoticesTest() {
        connect();
        signIn();
    }

    static void notify(const std::string& text) {
        notifyService(FrameCommand::UPLOADED_FILE, text, account().getSessionNumber());
    }

    std::vector<std::string> arrived() {
        std::vector<std::string> texts;
        for (const SentFrame& frame : sentFrames())
            texts.push_back(frame.body);
        return texts;
    }

    /// After a sign-in the client sends them when it has time.
    std::vector<std::string> waitFor(std::size_t count) {
        std::vector<std::string> texts;
        for (int i = 0; i < 10'000 && texts.size() < count; ++i) {
            std::ranges::move(arrived(), std::back_inserter(texts));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return texts;
    }

    /// All that was answered so far.
    void waitUntilHeard() {
        ServiceNotices& notices = LinuxNetMgr::getInstance()->getNotices();
        auto heard = std::async(std::launch::async, [&] { return notices.confirm(notices.getConnection()); });
        while (heard.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready)
            EXPECT_THAT(arrived(), IsEmpty());
        EXPECT_TRUE(heard.get());
    }

    /// The client finds out by and by that there is nobody any more.
    static void loseConnection() {
        LinuxNetMgr::getInstance()->requestReconnect();
        while (LinuxNetMgr::getInstance()->isLoggedIn())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

    void reconnect() {
        while (LinuxNetMgr::getInstance()->GetConnectState() != ConnectState::CONNECTED)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        while (m_server.accept(0)) // the former sign-in was followed by a connection for media
            ;
    }
};

class ServiceNoticesWayTest : public ServiceNoticesTest, public testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(TheServiceCountsItsReplies, ServiceNoticesWayTest, testing::Bool());

TEST_P(ServiceNoticesWayTest, ArriveOnceWhateverBecomesOfTheConnection) {
    countsReplies = GetParam();
    notify("arrived");
    EXPECT_THAT(arrived(), ElementsAre("arrived"));
    waitUntilHeard();

    m_server.hangUp();
    notify("into a dead connection");
    loseConnection();
    notify("without a connection");

    reconnect();
    notify("before the sign-in");
    EXPECT_THAT(arrived(), IsEmpty());
    signIn();
    EXPECT_THAT(waitFor(3), ElementsAre("into a dead connection", "without a connection", "before the sign-in"));
    waitUntilHeard(); // and nothing comes twice
}

TEST_F(ServiceNoticesTest, AreNothingForTheNextAccount) {
    m_server.hangUp();
    notify("of the last account");
    loseConnection();
    reconnect();
    account().setMode(0);
    account().clearSession();
    signIn();
    EXPECT_THAT(arrived(), IsEmpty());
}

} // namespace
