#pragma once

#include <atomic>
#include <chrono>
#include <optional>
#include <string>

struct AVFrame;

/// The light beside the camera, which may go on by itself in the dark. Any thread.
class NightLight {
public:
    /// `folder` has the machine's lights.
    explicit NightLight(const std::string& folder = "/sys/class/leds");

    bool isThere() const { return !m_path.empty(); }
    bool isOn() const;
    void turn(bool isOn);
    /// No longer: it goes off, if need be.
    void setAutomatic(bool isAutomatic);

    /// Looks how dark the picture is. Gives whether the next ones can be compared: not for a second after a switch. The
    /// camera's thread.
    bool follow(const AVFrame& picture);

private:
    std::string m_path; // of the machine's file for its brightness; empty without a light
    std::atomic<bool> m_isAutomatic = false;
    std::optional<std::chrono::steady_clock::time_point> m_lastSwitch; // by itself
};
