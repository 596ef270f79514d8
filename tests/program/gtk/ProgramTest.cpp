#include "tests/program/gtk/RunningProgram.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>
#include <gtk/gtk.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>
#include <set>
#include <string>
#include <vector>

using testing::ElementsAre;

namespace {

using enum FrameCommand;

const std::string EMAIL = "nora@lindqvist.example";
const std::string PASSWORD = "lighthouse7";

class ProgramTest : public testing::Test {
protected:
    /// What a screen looks like lies beside this test; what was really seen, in the folder "screens" where it runs.
    static testing::AssertionResult shows(const RunningProgram& program, const std::string& screen) {
        const std::filesystem::path resources = std::getenv("BRINDLEMAR_RESOURCES");
        const std::filesystem::path seen = std::filesystem::current_path() / "screens";
        const bool isThere = program.waitForScreen(resources / "../tests/program/gtk/screens" / (screen + ".png"));
        program.saveScreen(seen, screen);
        return isThere ? testing::AssertionSuccess()
                       : testing::AssertionFailure()
                             << "The window shows " << seen / (screen + ".png") << ". If it is right so, "
                             << screen + "-small.png beside it is the new picture for the test.";
    }

    /// What the program has sent on its main connections, from one frame on.
    std::vector<FrameCommand> commandsFrom(std::size_t first) const {
        // Joining the media server, and what Z-Wave hubs tell.
        const std::set<FrameCommand> whenever = {BIND_VIEWER_MEDIA, ZWAVE_CONTROLLER_LIST, ZWAVE_DEVICE_LIST,
                                                 ZWAVE_GET_VALUE};
        const auto frames = m_service.entries([&](const Json::Value& entry) {
            return entry["event"] == "frame" && !whenever.contains(ServiceProcess::commandOf(entry));
        });
        std::vector<FrameCommand> commands;
        for (std::size_t i = first; i < frames.size(); ++i)
            commands.push_back(ServiceProcess::commandOf(frames[i]));
        return commands;
    }

    /// The files in the home that hold a text.
    std::set<std::string> filesWith(const std::string& text) const {
        std::set<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(m_home.path())) {
            const std::string name = std::filesystem::relative(entry.path(), m_home.path());
            if (entry.is_regular_file() && m_home.read(name).find(text) != std::string::npos)
                files.insert(name);
        }
        return files;
    }

    bool isOnlyForItsOwner(const std::string& file) const {
        using std::filesystem::perms;
        const perms others = perms::group_all | perms::others_all;
        return (std::filesystem::status(m_home.path() + file).permissions() & others) == perms::none;
    }

    TemporaryHome m_home;
    ServiceProcess m_service;
};

TEST_F(ProgramTest, SignsInOnceAndKeepsItsSecrets) {
    {
        RunningProgram program(m_home, m_service.address());
        ASSERT_TRUE(shows(program, "modes"));
        program.click(320, 570); // to watch the home's cameras
        ASSERT_TRUE(shows(program, "login"));
        program.click(320, 470);
        program.type(EMAIL);
        program.click(320, 570);
        program.type(PASSWORD);
        program.click(480, 710); // Submit
        ASSERT_TRUE(shows(program, "home"));
        program.click(50, 80);
        ASSERT_TRUE(shows(program, "menu"));
        EXPECT_EQ(program.close(), 0);
    }
    const std::vector<FrameCommand> commands = commandsFrom(0);
    EXPECT_THAT(commands, ElementsAre(GET_ADDR_ID, FIND_SERVER, SERVER_INFO, USER_LOGIN, SCHEDULE_LIST,
                                      FIRMWARE_VERSIONS, CONST_PLAN_LIST, SECURITY_GET_STATUS));

    const std::string secretsFile = "data/brindlemar/secrets.plist";
    const std::string keyFile = "data/brindlemar/Key/privateKey.pem";
    const std::string token = m_service.frames(FrameCommand::USER_LOGIN).front()["body"]["token"].asString();
    EXPECT_THAT(filesWith(token), ElementsAre(secretsFile));
    EXPECT_THAT(filesWith("PRIVATE KEY"), ElementsAre(keyFile));
    EXPECT_TRUE(isOnlyForItsOwner(secretsFile) && isOnlyForItsOwner(keyFile));
    // The second is the key of the household's video, the others come with the account and its cameras.
    for (const std::string secret : {PASSWORD.c_str(), "00112233445566778899aabbccddeeff",
                                     "5d1f0c7be2a94836b07e4c1592fa6d38", "gull-harbour-42", "hT7mKq2WvR9x"})
        EXPECT_THAT(filesWith(secret), ElementsAre()) << secret;

    RunningProgram program(m_home, m_service.address());
    ASSERT_TRUE(shows(program, "home"));
    EXPECT_EQ(program.close(), 0);
    EXPECT_THAT(commandsFrom(commands.size()), ElementsAre(SERVER_INFO, USER_RELOGIN, SCHEDULE_LIST, FIRMWARE_VERSIONS,
                                                           CONST_PLAN_LIST, SECURITY_GET_STATUS));
    EXPECT_THAT(filesWith(token), ElementsAre(secretsFile));
}

// Of a file with holes, each new page needs room, and a full disk ends the program that has mapped it.
TEST_F(ProgramTest, HasRoomForItsShadersBeforeTheDiskIsFull) {
    RunningProgram program(m_home, m_service.address());
    ASSERT_TRUE(shows(program, "modes"));
    struct stat index {};
    ASSERT_EQ(::stat((m_home.path() + "cache/mesa_shader_cache/index").c_str(), &index), 0);
    EXPECT_GE(index.st_blocks * 512, index.st_size);
}

TEST_F(ProgramTest, SurvivesTheEndOfATextFieldWithAMenu) {
    RunningProgram program(m_home, m_service.address());
    ASSERT_TRUE(shows(program, "modes"));
    program.click(320, 570);
    ASSERT_TRUE(shows(program, "login"));
    program.click(320, 470);
    program.type(EMAIL);
    program.click(320, 570);
    program.type(PASSWORD);
    ASSERT_TRUE(shows(program, "login-filled"));
    program.rightClick(320, 570);
    const bool changesDirection = GTK_CHECK_VERSION(4, 17, 0); // of writing, with an entry more
    ASSERT_TRUE(shows(program, changesDirection ? "login-menu-direction" : "login-menu"));
    program.press("Escape");
    ASSERT_TRUE(shows(program, "login-filled"));
    program.click(480, 710); // Submit, which ends the page and its fields
    ASSERT_TRUE(shows(program, "home"));
    EXPECT_EQ(program.close(), 0);
}

TEST_F(ProgramTest, FollowsWheelAndKeysInAWindowOfAnySize) {
    RunningProgram program(m_home, m_service.address());
    ASSERT_TRUE(shows(program, "modes"));
    program.press("Tab"); // the first mode
    program.press("Return");
    ASSERT_TRUE(shows(program, "login"));
    program.click(320, 470);
    program.type(EMAIL);
    program.press("Tab");
    program.type(PASSWORD);
    program.click(480, 710); // Submit
    ASSERT_TRUE(shows(program, "home"));

    program.press("Tab");
    program.press("Down");
    program.press("Right");
    ASSERT_TRUE(shows(program, "home-focus"));
    program.click(50, 80);
    ASSERT_TRUE(shows(program, "menu")); // no ring after a click
    program.turnWheel(100, 600, 9);
    ASSERT_TRUE(shows(program, "menu-end"));
    program.resize(2); // crisper, and so not quite the same
    ASSERT_TRUE(shows(program, "menu-end-large"));
    program.turnWheel(500, 600, 1); // beside the menu
    program.press("Tab");
    program.press("space"); // Home, to which the menu scrolls back
    ASSERT_TRUE(shows(program, "home-large"));
    EXPECT_EQ(program.close(), 0);
}

TEST_F(ProgramTest, SignsInThroughAProvidersPage) {
    RunningProgram program(m_home, m_service.address());
    ASSERT_TRUE(shows(program, "modes"));
    program.click(320, 570);
    ASSERT_TRUE(shows(program, "login"));
    program.click(490, 840); // the last provider
    ASSERT_TRUE(shows(program, "provider"));
    program.click(410, 530); // the page's button
    ASSERT_TRUE(shows(program, "home"));
    EXPECT_THAT(commandsFrom(0), ElementsAre(GET_ADDR_ID, FIND_SERVER, SERVER_INFO, OAUTH_LOGIN, SCHEDULE_LIST,
                                             FIRMWARE_VERSIONS, CONST_PLAN_LIST, SECURITY_GET_STATUS));
}

} // namespace
