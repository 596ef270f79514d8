#pragma once

#include "tests/support/TemporaryHome.h"

#include <X11/extensions/XI2.h>
#include <xorg/xf86-input-inputtest-protocol.h>

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>

/// An X server with a touch screen and no mouse. The windows that this process opens from now on are there. Needs no
/// rights and no hardware.
class TouchScreen {
public:
    enum class Phase { BEGAN = XI_TouchBegin, MOVED = XI_TouchUpdate, ENDED = XI_TouchEnd };

    TouchScreen() {
        const std::string socket = m_home.path() + "fingers";
        // It ends with this process: GTK keeps its connection until then.
        const std::string server =
            "exec setpriv --pdeathsig TERM /usr/lib/xorg/Xorg -displayfd 1 -nolisten tcp -config " +
            m_home.write("xorg.conf", configuration(socket)) + " -logfile " + m_home.path() + "log";
        std::FILE* output = ::popen(server.c_str(), "r"); // closing it would wait for the server's end
        int number = 0;
        if (output && std::fscanf(output, "%d", &number) == 1)
            ::setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);

        sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
        socket.copy(address.sun_path, sizeof address.sun_path - 1);
        if (::connect(m_fingers, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
            std::perror("The touch screen did not start");
        send(xf86ITEventClientVersion{{}, XF86IT_PROTOCOL_VERSION_MAJOR, XF86IT_PROTOCOL_VERSION_MINOR},
             XF86IT_EVENT_CLIENT_VERSION);
    }
    ~TouchScreen() { ::close(m_fingers); }
    TouchScreen(const TouchScreen&) = delete;
    TouchScreen& operator=(const TouchScreen&) = delete;

    /// In pixels of the screen.
    void touch(int finger, Phase phase, int x, int y) const {
        xf86ITEventTouch event{};
        event.touchid = finger;
        event.touch_type = static_cast<std::uint32_t>(phase);
        event.valuators.mask[0] = 0b11;
        event.valuators.valuators[0] = x * AXIS / WIDTH;
        event.valuators.valuators[1] = y * AXIS / HEIGHT;
        send(event, XF86IT_EVENT_TOUCH);
    }

private:
    static constexpr double AXIS = 0xffff; // the driver's range in both directions
    static constexpr int WIDTH = 1024;     // what the server takes when nobody asks for more
    static constexpr int HEIGHT = 768;

    static std::string configuration(const std::string& socket) {
        return R"(
            Section "ServerFlags"
                Option "AutoAddDevices" "false"
                Option "AutoAddGPU" "false"
            EndSection
            Section "Device"
                Identifier "screen"
                Driver "dummy"
            EndSection
            Section "InputDevice"
                Identifier "fingers"
                Driver "inputtest"
                Option "CorePointer"
                Option "DeviceType" "Touch"
                Option "TouchCount" "2"
                Option "SocketPath" ")" +
               socket + R"("
            EndSection)";
    }

    template <typename Event>
    void send(Event event, xf86ITEventType type) const {
        event.header = {sizeof event, type};
        if (::send(m_fingers, &event, sizeof event, MSG_NOSIGNAL) != sizeof event)
            std::perror("The touch screen is gone");
    }

    TemporaryHome m_home;
    int m_fingers = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
};
