#include "engine/platform/gtk/SleepWatcher.h"

#include <gio/gunixfdlist.h>

#include <unistd.h>

#include <utility>

namespace engine {

namespace {

constexpr const char* SERVICE = "org.freedesktop.login1";
constexpr const char* PATH = "/org/freedesktop/login1";
constexpr const char* INTERFACE = "org.freedesktop.login1.Manager";

} // namespace

SleepWatcher::SleepWatcher(void (*onSleep)(), void (*onWake)())
    : m_onSleep(onSleep),
      m_onWake(onWake),
      m_bus(g_bus_get_sync(G_BUS_TYPE_SYSTEM, nullptr, nullptr)),
      m_cancellable(g_cancellable_new()) {
    if (!m_bus)
        return;
    g_dbus_connection_set_exit_on_close(m_bus, false);
    m_subscription = g_dbus_connection_signal_subscribe(
        m_bus, SERVICE, INTERFACE, "PrepareForSleep", PATH, nullptr, G_DBUS_SIGNAL_FLAGS_NONE,
        [](GDBusConnection*, const char*, const char*, const char*, const char*, GVariant* parameters, gpointer self) {
            if (g_variant_is_of_type(parameters, G_VARIANT_TYPE("(b)"))) {
                gboolean sleeps = false;
                g_variant_get(parameters, "(b)", &sleeps);
                static_cast<SleepWatcher*>(self)->handleSignal(sleeps);
            }
        },
        this, nullptr);
    delaySleep();
}

SleepWatcher::~SleepWatcher() {
    g_cancellable_cancel(m_cancellable);
    g_object_unref(m_cancellable);
    if (m_bus) {
        g_dbus_connection_signal_unsubscribe(m_bus, m_subscription);
        g_object_unref(m_bus);
    }
    letSleep();
}

void SleepWatcher::delaySleep() {
    g_dbus_connection_call_with_unix_fd_list(
        m_bus, SERVICE, PATH, INTERFACE, "Inhibit",
        g_variant_new("(ssss)", "sleep", "Brindlemar", "Takes leave of the server", "delay"), G_VARIANT_TYPE("(h)"),
        G_DBUS_CALL_FLAGS_NO_AUTO_START, -1, nullptr, m_cancellable,
        [](GObject* bus, GAsyncResult* result, gpointer self) {
            GUnixFDList* descriptors = nullptr;
            GVariant* reply =
                g_dbus_connection_call_with_unix_fd_list_finish(G_DBUS_CONNECTION(bus), &descriptors, result, nullptr);
            if (!reply)
                return; // no such service, or the watcher is gone
            if (descriptors) {
                static_cast<SleepWatcher*>(self)->letSleep();
                static_cast<SleepWatcher*>(self)->m_delay = g_unix_fd_list_get(descriptors, 0, nullptr);
                g_object_unref(descriptors);
            }
            g_variant_unref(reply);
        },
        this);
}

void SleepWatcher::handleSignal(bool sleeps) {
    if (sleeps) {
        m_onSleep();
        letSleep();
    } else {
        m_onWake();
        delaySleep();
    }
}

void SleepWatcher::letSleep() {
    if (m_delay >= 0)
        ::close(std::exchange(m_delay, -1));
}

} // namespace engine
