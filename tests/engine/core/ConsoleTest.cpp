#include "engine/core/Console.h"

#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchAllAtOnce.h"
#include "engine/core/Scene.h"
#include "engine/core/StringUtils.h"
#include "engine/core/Touch.h"
#include "engine/platform/FileUtils.h"
#include "tests/support/EngineTest.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace engine;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

class ConsoleTest : public EngineTest {
protected:
    ConsoleTest() {
        int sockets[2];
        if (::socketpair(AF_UNIX, SOCK_STREAM, 0, sockets) == 0) {
            m_client = sockets[0];
            m_served = sockets[1];
        }
        FileUtils::getInstance()->setWritablePath(m_home.path());
    }

    ~ConsoleTest() override {
        ::close(m_client);
        if (m_served >= 0)
            ::close(m_served);
    }

    /// Runs a command on a thread of its own, as a reader of commands would.
    void command(const std::string& line) {
        const std::size_t nameEnd = std::min(line.find(' '), line.size());
        const std::string argument = nameEnd < line.size() ? line.substr(nameEnd + 1) : "";
        const Console::Command& command =
            Director::getInstance()->getConsole()->getCommands().at(line.substr(0, nameEnd));
        std::thread([&] { command.handler(m_served, argument); }).join();
    }

    /// What has been answered so far.
    std::string answer() {
        std::string text(100'000, '\0');
        text.resize(std::max<ssize_t>(0, ::recv(m_client, text.data(), text.size(), MSG_DONTWAIT)));
        return text;
    }

    std::string ask(const std::string& line) {
        command(line);
        host().refresh();
        return answer();
    }

    std::string upload(const std::string& text) {
        ::send(m_client, text.data(), text.size(), MSG_NOSIGNAL);
        return ask("upload");
    }

    TemporaryHome m_home;
    int m_client = -1;
    int m_served = -1; // the console's end
};

} // namespace

TEST_F(ConsoleTest, Answers) {
    const struct {
        const char* command;
        std::string answer;
    } DIALOGUE[] = {
        {"version", "engine-3.8\n"},
        {"debugmsg", "Debug message is: off\n"},
        {"debugmsg on", ""},
        {"debugmsg maybe", "Debug message is: on\n"},
        {"debugmsg off", ""},
        {"fps", "FPS is: off\n"},
        {"fps on", ""},
        {"fps", "FPS is: on\n"},
        {"projection", "Current projection: 3d\n"},
        {"projection 2d", ""},
        {"projection 4d", "Unsupported argument: '4d'. Supported arguments: '2d' or '3d'\n"},
        {"projection", "Current projection: 2d\n"},
        {"resolution 320 569 2", ""},
        {"resolution wide", ""},
        {"resolution", "Window Size:\n\t320 x 569 (points)\n\t320 x 569 (pixels)\n\t320 x 569 (design resolution)\n"
                       "Resolution Policy: 2\nVisible Rect:\n\torigin: 0 x 0\n\tsize: 320 x 569\n"},
        {"texture all", "Unsupported argument: 'all'. Supported arguments: 'flush' or nothing"},
        {"texture flush", ""},
        {"texture", "TextureCache dumpDebugInfo: 0 textures, for 0 KB (0.00 MB)\n> "},
        {"director dance", ""},
        {"touch", ""},
        {"touch tap 1", "touch: invalid arguments.\n"},
        {"touch tap 1 2 3", "touch: invalid arguments.\n"},
        {"touch tap 1 2x", "touch: invalid arguments.\n"},
        {"touch tap  1 2", "touch: invalid arguments.\n"},
        {"touch swipe 1 2", "touch: invalid arguments.\n"},
        {"touch swipe 0 0 1e30 0", "touch: invalid arguments.\n"},
    };
    for (const auto& line : DIALOGUE)
        EXPECT_EQ(ask(line.command), line.answer) << line.command;
}

TEST_F(ConsoleTest, HelpListsTheCommandsInColumns) {
    const std::string help = ask("help");
    EXPECT_THAT(help, StartsWith("\nAvailable commands:\n\0\tallocator\t\tDisplay"s));
    EXPECT_THAT(help, HasSubstr("\n\tfps\t\t\tTurn on / off the FPS. Args: [on | off] \n"));
    EXPECT_THAT(help, EndsWith("\n\tversion\t\t\tprint version string \n"));
}

TEST_F(ConsoleTest, ReportsFilesAndConfiguration) {
    const std::string file = m_home.write("found/here.txt", "");
    FileUtils::getInstance()->setSearchPaths({m_home.path()});
    FileUtils::getInstance()->resolvePath("found/here.txt");
    const std::string found = "\nFull Path Cache:\nfound/here.txt -> " + file + "\n> ";
    EXPECT_THAT(ask("fileutils"), StartsWith("\nSearch Paths:\n" + m_home.path() + "\n"));
    EXPECT_THAT(ask("fileutils"), EndsWith("\nWriteble Path:\n" + m_home.path() + "\n" + found));
    EXPECT_EQ(ask("fileutils flush"), "");
    EXPECT_THAT(ask("fileutils"), EndsWith("\nFull Path Cache:\n> "));

    EXPECT_THAT(ask("config"), HasSubstr("engine.version: engine-3.8\n"));
}

TEST_F(ConsoleTest, ReportsTheSceneGraphEvenToAClientThatLeaves) {
    Scene* scene = Scene::create();
    Node* child = Node::create();
    child->addChild(Node::create());
    scene->addChild(child);
    Director::getInstance()->runWithScene(scene);
    host().refresh();

    command("scenegraph");
    command("exit");
    m_served = -1;
    EXPECT_EQ(answer(), "") << "the scene was read on the client's thread";
    host().refresh();
    const std::string report = answer();
    EXPECT_THAT(report, StartsWith("\n <Scene"));
    EXPECT_THAT(report, HasSubstr("\n- <Node"));
    EXPECT_THAT(report, HasSubstr("\n-- <Node"));
    EXPECT_THAT(report, EndsWith("\nTotal Nodes: 4\n> ")); // with the scene's camera
    char byte;
    EXPECT_EQ(::recv(m_client, &byte, 1, MSG_DONTWAIT), 0) << "the connection is still open";
}

TEST_F(ConsoleTest, DirectorCanBeHaltedAndBroughtBack) {
    Director& director = *Director::getInstance();
    ask("director pause");
    EXPECT_TRUE(director.isPaused());
    ask("director resume");
    EXPECT_FALSE(director.isPaused());

    ask("director stop");
    const auto frames = director.getTotalFrames();
    host().refresh(3);
    EXPECT_EQ(director.getTotalFrames(), frames);
    ask("director start");
    EXPECT_GT(director.getTotalFrames(), frames);

    ask("director end");
    EXPECT_EQ(Director::getInstanceIfExists(), nullptr);
}

TEST_F(ConsoleTest, FingersReachTheListenersOnTheMainThread) {
    view().setDesignResolutionSize(750, 1334, ResolutionPolicy::EXACT_FIT);
    Director::getInstance()->setProjection(Projection::ORTHOGRAPHIC_2D); // a point for each pixel
    std::vector<std::string> events;
    const auto record = [&events](const std::string& phase) {
        return [&events, phase](const std::vector<Touch*>& touches, Event*) {
            const Vec2 point = touches.front()->getLocation();
            events.push_back(
                StringUtils::format("%s %.4g %.4g", phase.c_str(), point.x, 1334 - point.y)); // from the top
        };
    };
    const auto listener = EventListenerTouchAllAtOnce::create();
    listener->onTouchesBegan = record("began");
    listener->onTouchesMoved = record("moved");
    listener->onTouchesEnded = record("ended");
    Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(listener, 1);

    command("touch tap 10.5 20");
    EXPECT_THAT(events, IsEmpty());
    host().refresh();
    EXPECT_THAT(events, ElementsAre("began 10.5 20", "ended 10.5 20"));

    events.clear();
    ask("touch swipe 10 20 8 24"); // straight, though it goes further down than to the left
    EXPECT_THAT(events, ElementsAre("began 10 20", "moved 9.5 21", "moved 9 22", "moved 8.5 23", "ended 8 24"));
}

TEST_F(ConsoleTest, UploadsANewFile) {
    EXPECT_EQ(upload("padded aGVsbG8=\n"), "");
    EXPECT_EQ(m_home.read("padded"), "hello");
    EXPECT_EQ(upload("unpadded aGVsbG8\nversion"), "");
    EXPECT_EQ(m_home.read("unpadded"), "hello");

    char next[8] = {};
    ::recv(m_served, next, sizeof next - 1, MSG_DONTWAIT);
    EXPECT_STREQ(next, "version") << "the next command was read as part of the file";
}

TEST_F(ConsoleTest, UploadsStayInTheWritableDirectoryAndReplaceNothing) {
    m_home.write("settings", "mine");
    std::filesystem::create_symlink(m_home.path() + "elsewhere", m_home.path() + "link");
    const std::string invalid = "upload: invalid file name!\n\0"s;
    const std::string refused = "can't create file!\n\0"s;
    const struct {
        std::string name;
        std::string answer;
    } UPLOADS[] = {
        {"../escaped", invalid}, {"/tmp/escaped", invalid}, {"new\0settings"s, invalid}, {"", refused},
        {"..", refused},         {"settings", refused},     {"link", refused},           {"damaged", refused},
    };
    for (const auto& [name, expected] : UPLOADS) {
        EXPECT_EQ(upload(name + " aGVsbG8hh\n"), expected) << name; // a lone last character holds no byte
        char rest[64];
        while (::recv(m_served, rest, sizeof rest, MSG_DONTWAIT) > 0) {
        }
    }
    EXPECT_EQ(m_home.read("settings"), "mine");
    EXPECT_FALSE(std::filesystem::exists(m_home.path() + "elsewhere"));
    EXPECT_FALSE(std::filesystem::exists(m_home.path() + "damaged"));
}
