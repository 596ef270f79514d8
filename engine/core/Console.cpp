#include "engine/core/Console.h"

#include "engine/core/Base64.h"
#include "engine/core/Configuration.h"
#include "engine/core/ConsoleReports.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/GLView.h"
#include "engine/platform/WholeFile.h"
#include "engine/renderer/TextureCache.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <fcntl.h>
#include <memory>
#include <optional>
#include <random>
#include <sstream>
#include <string_view>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace engine {

using namespace std::string_literals;
using namespace std::string_view_literals;

namespace {

constexpr char PROMPT[] = "> ";

constexpr char DIRECTOR_HELP[] =
    "available director directives:\n"
    "\tpause, pause all scheduled timers, the draw rate will be 4 FPS to reduce CPU consumption\n"
    "\tend, exit this app.\n"
    "\tresume, resume all scheduled timers\n"
    "\tstop, Stops the animation. Nothing will be drawn.\n"
    "\tstart, Restart the animation again, Call this function only if [director stop] was called earlier\n";

constexpr char TOUCH_HELP[] = "available touch directives:\n"
                              "\ttap x y: simulate touch tap at (x,y)\n"
                              "\tswipe x1 y1 x2 y2: simulate touch swipe from (x1,y1) to (x2,y2).\n";

// Answering

void sendText(int client, std::string_view text) {
    while (!text.empty()) {
        const ssize_t sent = ::send(client, text.data(), text.size(), MSG_NOSIGNAL);
        if (sent > 0)
            text.remove_prefix(static_cast<std::size_t>(sent));
        else if (errno != EINTR)
            return;
    }
}

void sendUnsupportedArgument(int client, const std::string& argument, const char* supported) {
    sendText(client, "Unsupported argument: '" + argument + "'. Supported arguments: " + supported);
}

void performOnMainThread(const std::function<void()>& function) {
    Director::getInstance()->getScheduler()->performOnMainThread(function);
}

/// Sends what `answer` gives on the main thread. By then the client's socket may be closed and its number in use for
/// another connection, so the answer has a descriptor of its own.
void answerOnMainThread(int client, const std::function<std::string()>& answer) {
    const std::shared_ptr<const int> socket(new int(::fcntl(client, F_DUPFD_CLOEXEC, 0)), [](const int* descriptor) {
        ::close(*descriptor);
        delete descriptor;
    });
    performOnMainThread([socket, answer] { sendText(*socket, answer()); });
}

// Arguments

bool isHelp(const std::string& argument) {
    return argument == "help" || argument == "-h";
}

std::optional<bool> readSwitch(const std::string& argument) {
    if (argument == "on")
        return true;
    if (argument == "off")
        return false;
    return std::nullopt;
}

const char* switchText(bool on) {
    return on ? "on" : "off";
}

/// Two blanks in a row have an empty word between them.
std::vector<std::string> splitWords(const std::string& text) {
    std::vector<std::string> words;
    std::istringstream stream(text);
    for (std::string word; std::getline(stream, word, ' ');)
        words.push_back(word);
    return words;
}

std::optional<float> readCoordinate(const std::string& word) {
    constexpr float FARTHEST = 32768; // beyond every surface; a swipe to infinity would never end
    std::istringstream stream(word);
    float coordinate = 0;
    stream >> std::noskipws >> coordinate;
    if (stream.fail() || !stream.eof() || std::abs(coordinate) > FARTHEST)
        return std::nullopt;
    return coordinate;
}

/// The points whose coordinates follow the first word; none when there is anything else.
std::vector<Vec2> readPoints(const std::vector<std::string>& words) {
    std::vector<Vec2> points;
    for (std::size_t i = 1; i < words.size(); i += 2) {
        const auto x = readCoordinate(words[i]);
        const auto y = i + 1 < words.size() ? readCoordinate(words[i + 1]) : std::nullopt;
        if (!x || !y)
            return {};
        points.emplace_back(*x, *y);
    }
    return points;
}

/// Puts a finger down, draws it straight over the surface, a pixel at a time, and lifts it.
void simulateFinger(GLView& view, const Vec2& from, const Vec2& to) {
    const std::intptr_t finger = std::random_device()(); // unlike those of real fingers
    view.handleTouchesBegin(1, &finger, &from.x, &from.y);
    const Vec2 way = to - from;
    const float pixels = std::max(std::abs(way.x), std::abs(way.y));
    for (float moved = 1; moved < pixels; ++moved) {
        const Vec2 point = from + way * (moved / pixels);
        view.handleTouchesMove(1, &finger, &point.x, &point.y);
    }
    view.handleTouchesEnd(1, &finger, &to.x, &to.y);
}

// Uploads. Bytes are read singly, since what follows an upload is the next command.

bool readByte(int client, char& byte) {
    ssize_t count = 0;
    do
        count = ::recv(client, &byte, 1, 0);
    while (count < 0 && errno == EINTR);
    return count == 1;
}

/// The name before the next blank. Nothing when it could lead out of a directory or isn't a name everywhere.
std::optional<std::string> readFileName(int client) {
    constexpr std::size_t MAX_LENGTH = 511;
    constexpr std::string_view FORBIDDEN = ":/\\?%*<>\"|\r\n\t\0"sv;
    std::string name;
    for (char byte = 0; name.size() < MAX_LENGTH && readByte(client, byte) && byte != ' ';) {
        if (FORBIDDEN.find(byte) != std::string_view::npos)
            return std::nullopt;
        name += byte;
    }
    return name;
}

/// Writes what the client sends in Base64 up to the end of the line or of the connection.
bool receiveFile(int client, std::FILE* file) {
    for (bool more = true; more;) {
        unsigned char group[] = {'=', '=', '=', '='}; // completes a last group without padding
        for (unsigned char& character : group) {
            char byte = 0;
            more = readByte(client, byte) && byte != '\n';
            if (!more)
                break;
            character = static_cast<unsigned char>(byte);
        }
        unsigned char bytes[3];
        unsigned int length = 0;
        if (base64DecodeInto(group, sizeof group, bytes, &length) != 0 || std::fwrite(bytes, 1, length, file) != length)
            return false;
    }
    return std::fflush(file) == 0;
}

} // namespace

Console::Console()
    : m_commands{
          {"allocator", {"Display allocator diagnostics for all allocators", commandAllocator}},
          {"config", {"Print the Configuration object", commandConfig}},
          {"debugmsg",
           {"Whether or not to forward the debug messages on the console. Args: [on | off]",
            std::bind_front(&Console::commandDebugMessages, this)}},
          {"director", {"director commands, type -h or [director help] to list supported directives", commandDirector}},
          {"exit", {"Close connection to the console", commandExit}},
          {"fileutils", {"Flush or print the FileUtils info. Args: [flush | ] ", commandFileUtils}},
          {"fps", {"Turn on / off the FPS. Args: [on | off] ", commandFps}},
          {"help", {"Print this message", std::bind_front(&Console::commandHelp, this)}},
          {"projection", {"Change or print the current projection. Args: [2d | 3d]", commandProjection}},
          {"resolution",
           {"Change or print the window resolution. Args: [width height resolution_policy | ]", commandResolution}},
          {"scenegraph", {"Print the scene graph", commandSceneGraph}},
          {"texture", {"Flush or print the TextureCache info. Args: [flush | ] ", commandTextures}},
          {"touch",
           {"simulate touch event via console, type -h or [touch help] to list supported directives", commandTouch}},
          {"upload",
           {"upload file. Args: [filename base64_encoded_data]",
            [](int client, const std::string&) { commandUpload(client); }}},
          {"version", {"print version string ", commandVersion}},
      } {
    setLogSink(this);
}

Console::~Console() {
    setLogSink(nullptr);
}

std::vector<std::string> Console::takeDebugStrings() {
    std::lock_guard lock(m_debugStringsMutex);
    return std::exchange(m_debugStrings, {});
}

void Console::log(const char* message) {
    if (!m_sendDebugStrings)
        return;
    std::lock_guard lock(m_debugStringsMutex);
    m_debugStrings.emplace_back(message);
}

void Console::commandAllocator(int client, const std::string&) {
    sendText(client, "allocator diagnostics not available. "
                     "ENG_ENABLE_ALLOCATOR_DIAGNOSTICS must be set to 1 in engineConfig");
}

void Console::commandConfig(int client, const std::string&) {
    answerOnMainThread(client, [] { return Configuration::getInstance()->getInfo() + PROMPT; });
}

void Console::commandDebugMessages(int client, const std::string& argument) {
    if (const auto send = readSwitch(argument))
        setSendDebugStrings(*send);
    else
        sendText(client, StringUtils::format("Debug message is: %s\n", switchText(m_sendDebugStrings)));
}

void Console::commandDirector(int client, const std::string& argument) {
    if (isHelp(argument))
        sendText(client, DIRECTOR_HELP);
    else if (argument == "pause")
        performOnMainThread([] { Director::getInstance()->pause(); });
    else if (argument == "stop")
        performOnMainThread([] { Director::getInstance()->stopAnimation(); });
    // The rest can't wait for the main thread, which takes no work while the director is paused or stopped.
    else if (argument == "resume")
        Director::getInstance()->resume();
    else if (argument == "start")
        Director::getInstance()->startAnimation();
    else if (argument == "end")
        Director::getInstance()->end();
}

void Console::commandExit(int client, const std::string&) {
    ::close(client);
}

void Console::commandFileUtils(int client, const std::string& argument) {
    if (argument == "flush")
        FileUtils::getInstance()->clearPathCache();
    else if (argument.empty())
        answerOnMainThread(client, [] { return fileUtilsReport() + PROMPT; });
    else
        sendUnsupportedArgument(client, argument, "'flush' or nothing");
}

void Console::commandFps(int client, const std::string& argument) {
    if (const auto display = readSwitch(argument))
        performOnMainThread([display] { Director::getInstance()->setDisplayStats(*display); });
    else
        answerOnMainThread(client, [] {
            return StringUtils::format("FPS is: %s\n", switchText(Director::getInstance()->isDisplayStats()));
        });
}

void Console::commandHelp(int client, const std::string&) const {
    std::string list = "\nAvailable commands:\n\0"s; // clients know the heading by its zero byte
    for (const auto& [name, command] : m_commands) {
        const std::string tabs(3 - name.size() / 8, '\t'); // every name is shorter than three tab stops
        list += '\t' + name + tabs + command.help + '\n';
    }
    sendText(client, list);
}

void Console::commandProjection(int client, const std::string& argument) {
    static constexpr const char* NAMES[] = {"2d", "3d", "custom"}; // by Projection
    if (argument.empty())
        answerOnMainThread(client, [] {
            const auto projection = static_cast<std::size_t>(Director::getInstance()->getProjection());
            return StringUtils::format("Current projection: %s\n", NAMES[projection]);
        });
    else if (argument == "2d")
        performOnMainThread([] { Director::getInstance()->setProjection(Projection::ORTHOGRAPHIC_2D); });
    else if (argument == "3d")
        performOnMainThread([] { Director::getInstance()->setProjection(Projection::PERSPECTIVE_3D); });
    else
        sendUnsupportedArgument(client, argument, "'2d' or '3d'\n");
}

void Console::commandResolution(int client, const std::string& argument) {
    if (argument.empty()) {
        answerOnMainThread(client, resolutionReport);
        return;
    }
    int width = 0;
    int height = 0;
    int policy = 0;
    std::istringstream(argument) >> width >> height >> policy;
    performOnMainThread([=] {
        if (GLView* view = Director::getInstance()->getOpenGLView())
            view->setDesignResolutionSize(width, height, static_cast<ResolutionPolicy>(policy));
    });
}

void Console::commandSceneGraph(int client, const std::string&) {
    answerOnMainThread(client, [] { return sceneGraphReport() + PROMPT; });
}

void Console::commandTextures(int client, const std::string& argument) {
    if (argument == "flush")
        performOnMainThread([] { Director::getInstance()->getTextureCache()->removeAllTextures(); });
    else if (argument.empty())
        answerOnMainThread(client,
                           [] { return Director::getInstance()->getTextureCache()->getCachedTextureInfo() + PROMPT; });
    else
        sendUnsupportedArgument(client, argument, "'flush' or nothing");
}

void Console::commandTouch(int client, const std::string& argument) {
    if (isHelp(argument)) {
        sendText(client, TOUCH_HELP);
        return;
    }
    const std::vector<std::string> words = splitWords(argument);
    const bool isTap = !words.empty() && words[0] == "tap";
    const bool isSwipe = !words.empty() && words[0] == "swipe";
    if (!isTap && !isSwipe)
        return;
    const std::vector<Vec2> points = readPoints(words);
    if (points.size() != (isTap ? 1 : 2)) {
        sendText(client, "touch: invalid arguments.\n");
        return;
    }
    performOnMainThread([from = points.front(), to = points.back()] {
        if (GLView* view = Director::getInstance()->getOpenGLView())
            simulateFinger(*view, from, to);
    });
}

void Console::commandUpload(int client) {
    constexpr std::string_view CANNOT_CREATE = "can't create file!\n\0"sv;
    const auto name = readFileName(client);
    if (!name) {
        sendText(client, "upload: invalid file name!\n\0"sv);
        return;
    }
    const std::string path = FileUtils::getInstance()->getWritablePath() + *name;
    // Only a new file: the program's settings and secrets lie in the same directory.
    const FileHandle file(std::fopen(path.c_str(), "wbx"));
    if (!file) {
        sendText(client, CANNOT_CREATE);
        return;
    }
    if (!receiveFile(client, file.get())) {
        std::remove(path.c_str());
        sendText(client, CANNOT_CREATE);
    }
}

void Console::commandVersion(int client, const std::string&) {
    sendText(client, Configuration::ENGINE_VERSION + "\n"s);
}

} // namespace engine
