#include "tests/program/gtk/RunningProgram.h"

#include "engine/core/RefPtr.h"
#include "engine/platform/Image.h"
#include "engine/renderer/PixelFormat.h"
#include "tests/support/WritePng.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <numeric>
#include <thread>
#include <vector>

namespace {

using namespace std::chrono_literals;

constexpr int WIDTH = 375;
constexpr int HEIGHT = 667;
constexpr int CELL = 5;

// Text fields, their menus and web pages take the desktop's font, and each desktop has another.
constexpr char FONTS[] = R"(<fontconfig>
    <dir>/usr/share/fonts/truetype/liberation</dir>
    <dir>/usr/share/fonts/truetype/liberation2</dir>
    <cachedir prefix="xdg">fontconfig</cachedir>
    <match><edit name="family" mode="assign" binding="strong"><string>Liberation Sans</string></edit></match>
</fontconfig>)";

// Three bytes each.
using Pixels = std::vector<std::uint8_t>;

/// Without a window manager the window lies in the corner of the screen.
Pixels readWindow(int factor) {
    const int width = WIDTH * factor;
    const int height = HEIGHT * factor;
    Display* display = XOpenDisplay(nullptr);
    XImage* image = XGetImage(display, DefaultRootWindow(display), 0, 0, width, height, AllPlanes, ZPixmap);
    Pixels pixels;
    for (int i = 0; i < width * height; ++i) {
        const unsigned long pixel = XGetPixel(image, i % width, i / width);
        for (const int shift : {16, 8, 0})
            pixels.push_back(static_cast<std::uint8_t>(pixel >> shift));
    }
    XDestroyImage(image);
    XCloseDisplay(display);
    return pixels;
}

/// The average of each cell.
Pixels shrink(const Pixels& window, int factor) {
    const int cell = CELL * factor;
    const int width = WIDTH * factor;
    Pixels small;
    for (int row = 0; row < HEIGHT / CELL; ++row) {
        for (int i = 0; i < WIDTH / CELL * 3; ++i) {
            int sum = 0;
            for (int y = row * cell; y < (row + 1) * cell; ++y)
                for (int x = i / 3 * cell; x < (i / 3 + 1) * cell; ++x)
                    sum += window[(y * width + x) * 3 + i % 3];
            small.push_back(static_cast<std::uint8_t>(sum / (cell * cell)));
        }
    }
    return small;
}

bool looksLike(const Pixels& small, const engine::Image& picture) {
    constexpr int VISIBLE = 32;
    const auto differs = [](int a, int b) { return std::abs(a - b) > VISIBLE; };
    const std::size_t differences =
        std::inner_product(small.begin(), small.end(), picture.getData(), std::size_t(0), std::plus<>(), differs);
    return differences * 400 < small.size();
}

void input(const std::string& commands) {
    if (std::system(("xdotool " + commands).c_str()) != 0)
        std::fprintf(stderr, "xdotool can't do this: %s\n", commands.c_str());
}

} // namespace

RunningProgram::RunningProgram(const TemporaryHome& home, const std::string& gateway) {
    ::setenv("HOME", home.path().c_str(), 1);
    ::setenv("XDG_CONFIG_HOME", (home.path() + "config").c_str(), 1);
    ::setenv("BRINDLEMAR_GATEWAY", gateway.c_str(), 1);
    ::setenv("LC_ALL", "C.UTF-8", 1);
    ::setenv("FONTCONFIG_FILE", home.write("fonts.conf", FONTS).c_str(), 1);
    const std::string log = home.path() + "log";
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, log.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    posix_spawn_file_actions_adddup2(&files, STDOUT_FILENO, STDERR_FILENO);
    std::string program = BRINDLEMAR_PROGRAM;
    const std::array<char*, 2> arguments{program.data(), nullptr};
    if (::posix_spawn(&m_process, program.c_str(), &files, nullptr, arguments.data(), environ) != 0)
        m_process = -1;
    posix_spawn_file_actions_destroy(&files);
    // Nobody else would give it the keys.
    input("search --sync --onlyvisible --name '^Brindlemar$' windowfocus --sync");
}

RunningProgram::~RunningProgram() {
    if (m_process > 0)
        close();
}

int RunningProgram::close() {
    ::kill(m_process, SIGTERM);
    int status = -1;
    ::waitpid(m_process, &status, 0);
    m_process = -1;
    return status;
}

void RunningProgram::click(int x, int y, int button) const {
    input("mousemove " + std::to_string(x * WIDTH * m_factor / 640) + ' ' +
          std::to_string(y * HEIGHT * m_factor / 1138) + " click " + std::to_string(button));
}

void RunningProgram::turnWheel(int x, int y, int notches) const {
    for (int i = 0; i < notches; ++i)
        click(x, y, 5);
}

void RunningProgram::resize(int factor) {
    m_factor = factor;
    input("search --onlyvisible --name '^Brindlemar$' windowsize --sync " + std::to_string(WIDTH * factor) + ' ' +
          std::to_string(HEIGHT * factor));
}

void RunningProgram::type(const std::string& text) const {
    input("type '" + text + "'");
}

void RunningProgram::press(const std::string& key) const {
    input("key " + key);
}

bool RunningProgram::waitForScreen(const std::filesystem::path& picture) const {
    const auto expected = engine::makeRef<engine::Image>();
    if (!expected->initWithFullPath(picture) || expected->getRenderFormat() != engine::PixelFormat::RGB888 ||
        expected->getWidth() != WIDTH / CELL || expected->getHeight() != HEIGHT / CELL)
        return false;
    const auto end = std::chrono::steady_clock::now() + 40s;
    while (!looksLike(shrink(readWindow(m_factor), m_factor), *expected)) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(20ms);
    }
    return true;
}

void RunningProgram::saveScreen(const std::filesystem::path& folder, const std::string& name) const {
    std::filesystem::create_directories(folder);
    const Pixels window = readWindow(m_factor);
    writePng(folder / (name + ".png"), PNG_FORMAT_RGB, WIDTH * m_factor, HEIGHT * m_factor, window);
    writePng(folder / (name + "-small.png"), PNG_FORMAT_RGB, WIDTH / CELL, HEIGHT / CELL, shrink(window, m_factor));
}
