#pragma once

#include <gio/gio.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <string>
#include <vector>

/// The desktop's notifications on a session bus of the test's own. To be made before any thread: the bus's guard is a
/// copy of the process.
class DesktopNotifications {
public:
    struct Shown {
        std::string title;
        std::string text;
        std::vector<std::string> actions; // name and label in turn
        unsigned char urgency = 0;
    };

    DesktopNotifications() {
        g_test_dbus_up(m_bus);
        m_connection = g_dbus_connection_new_for_address_sync(
            g_test_dbus_get_bus_address(m_bus),
            static_cast<GDBusConnectionFlags>(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                              G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION),
            nullptr, nullptr, nullptr);
        GDBusNodeInfo* service = g_dbus_node_info_new_for_xml(SERVICE, nullptr);
        static constexpr GDBusInterfaceVTable CALLS = {onCall, nullptr, nullptr, {}};
        g_dbus_connection_register_object(m_connection, "/org/freedesktop/Notifications", service->interfaces[0],
                                          &CALLS, this, nullptr, nullptr);
        g_dbus_node_info_unref(service);
        g_bus_own_name_on_connection(m_connection, "org.freedesktop.Notifications", G_BUS_NAME_OWNER_FLAGS_NONE,
                                     nullptr, nullptr, nullptr, nullptr);
    }
    ~DesktopNotifications() {
        g_object_unref(m_connection);
        g_test_dbus_stop(m_bus);
        g_object_unref(m_bus);
    }

    void useBus() const { ::setenv("DBUS_SESSION_BUS_ADDRESS", g_test_dbus_get_bus_address(m_bus), 1); }

    void press(const std::string& label) {
        const std::vector<std::string>& actions = shown.back().actions;
        const auto found = std::find(actions.begin(), actions.end(), label);
        ASSERT_TRUE(found != actions.begin() && found != actions.end()) << label;
        invoke(*std::prev(found));
    }
    /// On the notification itself, if it takes that.
    void click() {
        ASSERT_EQ(shown.back().actions.front(), "default");
        invoke("default");
    }

    std::vector<Shown> shown;
    int closed = 0;

    /// Lets the program's main context work until the condition holds.
    template <typename Condition>
    static void waitFor(const Condition& condition) {
        for (int i = 0; i < 5000 && !condition(); ++i) {
            while (g_main_context_iteration(nullptr, FALSE)) {
            }
            g_usleep(1000);
        }
        EXPECT_TRUE(condition());
    }

    /// The answer to a later call comes after those to the earlier ones.
    static void waitForReplies(GApplication* application) {
        bool answered = false;
        g_dbus_connection_call(
            g_application_get_dbus_connection(application), "org.freedesktop.Notifications",
            "/org/freedesktop/Notifications", "org.freedesktop.DBus.Peer", "Ping", nullptr, nullptr,
            G_DBUS_CALL_FLAGS_NONE, -1, nullptr,
            [](GObject* connection, GAsyncResult* result, void* answered) {
                if (GVariant* reply = g_dbus_connection_call_finish(G_DBUS_CONNECTION(connection), result, nullptr))
                    g_variant_unref(reply);
                *static_cast<bool*>(answered) = true;
            },
            &answered);
        waitFor([&] { return answered; });
    }

private:
    static constexpr char SERVICE[] = R"(<node><interface name="org.freedesktop.Notifications">
    <method name="Notify">
        <arg type="s"/><arg type="u"/><arg type="s"/><arg type="s"/><arg type="s"/><arg type="as"/><arg type="a{sv}"/>
        <arg type="i"/><arg direction="out" type="u"/>
    </method>
    <method name="CloseNotification"><arg type="u"/></method>
    <signal name="ActionInvoked"><arg type="u"/><arg type="s"/></signal>
</interface></node>)";

    void invoke(const std::string& action) {
        g_dbus_connection_emit_signal(m_connection, nullptr, "/org/freedesktop/Notifications",
                                      "org.freedesktop.Notifications", "ActionInvoked",
                                      g_variant_new("(us)", 1, action.c_str()), nullptr);
    }

    static void onCall(GDBusConnection*, const char*, const char*, const char*, const char* method, GVariant* arguments,
                       GDBusMethodInvocation* invocation, void* data) {
        auto& self = *static_cast<DesktopNotifications*>(data);
        if (std::string(method) == "CloseNotification") {
            ++self.closed;
            g_dbus_method_invocation_return_value(invocation, nullptr);
            return;
        }
        const char* title = nullptr;
        const char* text = nullptr;
        char** actions = nullptr;
        GVariant* hints = nullptr;
        g_variant_get(arguments, "(&su&s&s&s^as@a{sv}i)", nullptr, nullptr, nullptr, &title, &text, &actions, &hints,
                      nullptr);
        Shown notification;
        notification.title = title;
        notification.text = text;
        for (char** action = actions; *action; ++action)
            notification.actions.emplace_back(*action);
        g_variant_lookup(hints, "urgency", "y", &notification.urgency);
        self.shown.push_back(notification);
        g_strfreev(actions);
        g_variant_unref(hints);
        g_dbus_method_invocation_return_value(invocation, g_variant_new("(u)", 1));
    }

    GTestDBus* m_bus = g_test_dbus_new(G_TEST_DBUS_NONE);
    GDBusConnection* m_connection = nullptr;
};
