#include "app/shell/platform/CallScreenGtk.h"

#include "tests/support/ShellTest.h"

#include <gio/gio.h>

#include <algorithm>

namespace {

constexpr char SERVICE[] = R"(<node><interface name="org.freedesktop.Notifications">
    <method name="Notify">
        <arg type="s"/><arg type="u"/><arg type="s"/><arg type="s"/><arg type="s"/><arg type="as"/><arg type="a{sv}"/>
        <arg type="i"/><arg direction="out" type="u"/>
    </method>
    <method name="CloseNotification"><arg type="u"/></method>
    <signal name="ActionInvoked"><arg type="u"/><arg type="s"/></signal>
</interface></node>)";

/// The desktop's notifications on a session bus of the test's own. To be made before any thread: the bus's guard is a
/// copy of the process.
class Notifications {
public:
    struct Shown {
        std::string title;
        std::vector<std::string> actions; // name and label in turn
        unsigned char urgency = 0;
    };

    Notifications() {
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
    ~Notifications() {
        g_object_unref(m_connection);
        g_test_dbus_stop(m_bus);
        g_object_unref(m_bus);
    }

    void useBus() const { ::setenv("DBUS_SESSION_BUS_ADDRESS", g_test_dbus_get_bus_address(m_bus), 1); }

    void press(const std::string& label) {
        const std::vector<std::string>& actions = shown.back().actions;
        const auto found = std::find(actions.begin(), actions.end(), label);
        ASSERT_TRUE(found != actions.begin() && found != actions.end()) << label;
        g_dbus_connection_emit_signal(m_connection, nullptr, "/org/freedesktop/Notifications",
                                      "org.freedesktop.Notifications", "ActionInvoked",
                                      g_variant_new("(us)", 1, std::prev(found)->c_str()), nullptr);
    }

    std::vector<Shown> shown;
    int closed = 0;

private:
    static void onCall(GDBusConnection*, const char*, const char*, const char*, const char* method, GVariant* arguments,
                       GDBusMethodInvocation* invocation, void* data) {
        auto& self = *static_cast<Notifications*>(data);
        if (std::string(method) == "CloseNotification") {
            ++self.closed;
            g_dbus_method_invocation_return_value(invocation, nullptr);
            return;
        }
        const char* title = nullptr;
        char** actions = nullptr;
        GVariant* hints = nullptr;
        g_variant_get(arguments, "(&su&s&s&s^as@a{sv}i)", nullptr, nullptr, nullptr, &title, nullptr, &actions, &hints,
                      nullptr);
        Shown notification;
        notification.title = title;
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

template <typename Condition>
void waitFor(const Condition& condition) {
    for (int i = 0; i < 5000 && !condition(); ++i) {
        while (g_main_context_iteration(nullptr, FALSE)) {
        }
        g_usleep(1000);
    }
    EXPECT_TRUE(condition());
}

/// The answer to a later call comes after those to the earlier ones.
void waitForReplies(GApplication* application) {
    bool answered = false;
    g_dbus_connection_call(
        g_application_get_dbus_connection(application), "org.freedesktop.Notifications",
        "/org/freedesktop/Notifications", "org.freedesktop.DBus.Peer", "Ping", nullptr, nullptr, G_DBUS_CALL_FLAGS_NONE,
        -1, nullptr,
        [](GObject* connection, GAsyncResult* result, void* answered) {
            if (GVariant* reply = g_dbus_connection_call_finish(G_DBUS_CONNECTION(connection), result, nullptr))
                g_variant_unref(reply);
            *static_cast<bool*>(answered) = true;
        },
        &answered);
    waitFor([&] { return answered; });
}

class CallScreenGtkTest : public ShellTest {};

struct WithDesktop {
    Notifications desktop;
};

class CallNotificationTest : protected WithDesktop, public ShellTest {
protected:
    CallNotificationTest() { desktop.useBus(); }
};

} // namespace

TEST_F(CallNotificationTest, AsksTheUser) {
    GApplication* application = g_application_new("org.brindlemar.Test", G_APPLICATION_DEFAULT_FLAGS);
    int answered = 0;
    int declined = 0;
    GSimpleAction* answer = g_simple_action_new("answer-call", G_VARIANT_TYPE_INT32);
    GSimpleAction* decline = g_simple_action_new("decline-call", nullptr);
    g_signal_connect(answer, "activate", G_CALLBACK(+[](GSimpleAction*, GVariant* camera, int* answered) {
                         *answered = g_variant_get_int32(camera);
                     }),
                     &answered);
    g_signal_connect(decline, "activate", G_CALLBACK(+[](GSimpleAction*, GVariant*, int* declined) { ++*declined; }),
                     &declined);
    g_action_map_add_action(G_ACTION_MAP(application), G_ACTION(answer));
    g_action_map_add_action(G_ACTION_MAP(application), G_ACTION(decline));
    g_application_set_default(application);
    ASSERT_TRUE(g_application_register(application, nullptr, nullptr));
    {
        CallScreenGtk screen;
        screen.showIncomingCall("Door Bell", 57);
        waitFor([&] { return desktop.shown.size() == 1; });
        EXPECT_EQ(desktop.shown[0].title, "Door Bell");
        EXPECT_EQ(desktop.shown[0].urgency, 2); // critical
        desktop.press("Answer");
        waitFor([&] { return answered == 57; });

        screen.showIncomingCall("Door Bell", 58);
        waitFor([&] { return desktop.shown.size() == 2; });
        desktop.press("Decline");
        waitFor([&] { return declined == 1; });

        screen.showIncomingCall("Door Bell", 59);
        waitFor([&] { return desktop.shown.size() == 3; });
        waitForReplies(application);
        desktop.closed = 0;
    }
    waitFor([&] { return desktop.closed > 0; }); // a program that ends takes its notification along
    g_object_unref(answer);
    g_object_unref(decline);
    g_object_unref(application);
}

TEST_F(CallScreenGtkTest, WithoutASessionBusTheProgramRingsByItself) {
    GApplication* application = g_application_new(nullptr, G_APPLICATION_NON_UNIQUE);
    g_application_set_default(application);
    ASSERT_TRUE(g_application_register(application, nullptr, nullptr));
    {
        CallScreenGtk screen;
        screen.showIncomingCall("Door Bell", 57);
        EXPECT_TRUE(scene->getChildByName("CallBar"));
    }
    EXPECT_FALSE(scene->getChildByName("CallBar"));
    g_object_unref(application);
}
