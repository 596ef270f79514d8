#include "engine/platform/gtk/HostGtk.h"

#include "engine/platform/Application.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <gio/gunixfdlist.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <functional>
#include <string>
#include <thread>
#include <vector>

using namespace engine;

namespace {

int s_ticks = 0;
HostGtk* s_host = nullptr;

bool waitUntil(const std::function<bool()>& condition) {
    const gint64 end = g_get_monotonic_time() + 20 * G_USEC_PER_SEC;
    while (!condition() && g_get_monotonic_time() < end)
        if (!g_main_context_iteration(nullptr, false))
            g_usleep(1000);
    return condition();
}

/// The login service, on a bus of its own.
class LoginService {
public:
    LoginService() : m_testBus(g_test_dbus_new(G_TEST_DBUS_NONE)) {
        g_test_dbus_up(m_testBus);
        ::setenv("DBUS_SYSTEM_BUS_ADDRESS", g_test_dbus_get_bus_address(m_testBus), 1);
        m_bus =
            g_dbus_connection_new_for_address_sync(g_test_dbus_get_bus_address(m_testBus),
                                                   GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                                        G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION),
                                                   nullptr, nullptr, nullptr);
        static const char* const description =
            "<node><interface name='org.freedesktop.login1.Manager'><method name='Inhibit'>"
            "<arg type='s'/><arg type='s'/><arg type='s'/><arg type='s'/><arg type='h' direction='out'/>"
            "</method></interface></node>";
        GDBusNodeInfo* node = g_dbus_node_info_new_for_xml(description, nullptr);
        static const GDBusInterfaceVTable functions = {inhibit, nullptr, nullptr, {}};
        g_dbus_connection_register_object(m_bus, "/org/freedesktop/login1", node->interfaces[0], &functions, this,
                                          nullptr, nullptr);
        g_dbus_node_info_unref(node);
        g_bus_own_name_on_connection(
            m_bus, "org.freedesktop.login1", G_BUS_NAME_OWNER_FLAGS_NONE,
            [](GDBusConnection*, const char*, gpointer self) { static_cast<LoginService*>(self)->m_isRunning = true; },
            nullptr, this, nullptr);
        waitUntil([this] { return m_isRunning; });
    }
    ~LoginService() {
        g_object_unref(m_bus);
        g_test_dbus_stop(m_testBus);
        g_object_unref(m_testBus);
    }

    void prepareForSleep(bool sleeps) {
        g_dbus_connection_emit_signal(m_bus, nullptr, "/org/freedesktop/login1", "org.freedesktop.login1.Manager",
                                      "PrepareForSleep", g_variant_new("(b)", sleeps), nullptr);
    }

    /// Whether somebody asked to be waited for, and hasn't let go yet.
    bool isDelayed() const {
        char byte;
        return m_pipe >= 0 && ::read(m_pipe, &byte, 1) < 0; // would block
    }

private:
    static void inhibit(GDBusConnection*, const char*, const char*, const char*, const char*, GVariant*,
                        GDBusMethodInvocation* invocation, gpointer data) {
        int ends[2];
        ASSERT_EQ(::pipe2(ends, O_NONBLOCK | O_CLOEXEC), 0);
        static_cast<LoginService*>(data)->m_pipe = ends[0];
        GUnixFDList* descriptors = g_unix_fd_list_new_from_array(&ends[1], 1);
        g_dbus_method_invocation_return_value_with_unix_fd_list(invocation, g_variant_new("(h)", 0), descriptors);
        g_object_unref(descriptors);
    }

    GTestDBus* m_testBus;
    GDBusConnection* m_bus;
    bool m_isRunning = false;
    int m_pipe = -1;
};

class RecordingApplication : public Application {
public:
    bool applicationDidFinishLaunching() override { return true; }
    void applicationDidEnterBackground() override { m_lifeCycle += "background "; }
    void applicationWillEnterForeground() override { m_lifeCycle += "foreground "; }
    std::string m_lifeCycle;
};

} // namespace

TEST(HostGtk, TicksOnAGridAndSkipsWhatItMissed) {
    HostGtk host;
    host.startTicks(3, [] { // 50 ms
        if (++s_ticks == 1)
            g_usleep(120'000); // the next two ticks
    });
    const gint64 start = g_get_monotonic_time();
    ASSERT_TRUE(waitUntil([] { return s_ticks == 3; })); // at 50, 200 and 250 ms
    EXPECT_GE(g_get_monotonic_time() - start, 245'000);
}

TEST(HostGtk, TicksMayStopThemselves) {
    HostGtk host;
    s_host = &host;
    host.startTicks(1, [] { s_host->startTicks(2, [] { ++s_ticks, s_host->stopTicks(); }); });
    ASSERT_TRUE(waitUntil([] { return s_ticks == 1; }));
    const gint64 later = g_get_monotonic_time() + 100'000;
    waitUntil([later] { return g_get_monotonic_time() > later; });
    EXPECT_EQ(s_ticks, 1);
}

TEST(HostGtk, RestsUntilSomethingHappens) {
    static std::atomic<int> ticks = 0;
    HostGtk host;
    s_host = &host;
    host.startTicks(1, [] { ++ticks, s_host->restFor(60); });
    std::atomic<int> before = 0;
    std::thread other([&before] {
        g_usleep(500'000);
        before = ticks.load();
        Host::wake();
    });
    bool isOver = false;
    const guint limit = g_timeout_add_seconds(
        20, [](gpointer over) { return *static_cast<bool*>(over) = true, 0; }, &isOver);
    while (!isOver && ticks == 0)
        g_main_context_iteration(nullptr, true);
    while (!isOver && (before == 0 || ticks == before))
        g_main_context_iteration(nullptr, true);
    other.join();
    EXPECT_FALSE(isOver);
    EXPECT_LT(before, 12); // of 30
    if (!isOver)
        g_source_remove(limit);
}

TEST(HostGtk, PassesOnTheMachinesSleepAndHoldsItUntilThen) {
    LoginService service;
    RecordingApplication application;
    HostGtk host;
    ASSERT_TRUE(waitUntil([&] { return service.isDelayed(); }));
    service.prepareForSleep(true);
    EXPECT_TRUE(waitUntil([&] { return !service.isDelayed(); }));
    EXPECT_EQ(application.m_lifeCycle, "background ");
    service.prepareForSleep(false);
    EXPECT_TRUE(waitUntil([&] { return service.isDelayed(); }));
    EXPECT_EQ(application.m_lifeCycle, "background foreground ");
}
