#pragma once

#include "tests/support/TemporaryHome.h"

#include <sys/types.h>

#include <filesystem>
#include <string>

/// The program as people run it, in a process of its own, before a user with a mouse, a keyboard and eyes. Needs an X
/// server without other windows.
class RunningProgram {
public:
    /// `gateway` is the address of the service. What the program says is added to the file "log" in its home.
    RunningProgram(const TemporaryHome& home, const std::string& gateway);
    ~RunningProgram();

    RunningProgram(const RunningProgram&) = delete;
    RunningProgram& operator=(const RunningProgram&) = delete;

    /// Closes the window; gives the status of the program's exit.
    int close();

    /// In points of the engine, from the top left.
    void click(int x, int y) const { click(x, y, 1); }
    void rightClick(int x, int y) const { click(x, y, 3); }
    /// Turns the wheel down, over a point.
    void turnWheel(int x, int y, int notches) const;
    /// Makes the window so many times as large as at first.
    void resize(int factor);
    void type(const std::string& text) const;
    void press(const std::string& key) const;

    /// Waits until the window looks like a picture, which has a pixel for each 5 x 5 of the window at its first size.
    /// Small differences don't count: letters are drawn a little differently elsewhere, and a caret blinks.
    bool waitForScreen(const std::filesystem::path& picture) const;

    /// Writes what the window shows to "NAME.png", and the picture to wait for to "NAME-small.png".
    void saveScreen(const std::filesystem::path& folder, const std::string& name) const;

private:
    void click(int x, int y, int button) const;

    pid_t m_process = -1;
    int m_factor = 1; // of the window's first size
};
