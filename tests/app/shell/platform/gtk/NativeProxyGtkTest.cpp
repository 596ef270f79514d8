#include "app/shell/platform/NativeProxyGtk.h"

#include "app/foundation/GlobalConfiguration.h"

#include "tests/support/DesktopNotifications.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>
#include <libsoup/soup.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <functional>

namespace {

bool waitUntil(const std::function<bool()>& condition) {
    const gint64 end = g_get_monotonic_time() + 60 * G_USEC_PER_SEC;
    while (!condition() && g_get_monotonic_time() < end)
        if (!g_main_context_iteration(nullptr, false))
            g_usleep(1000);
    return condition();
}

/// Decides when the machine falls asleep, on a session bus of its own. It answers in GLib's thread: GTK waits for it.
class SessionManager {
public:
    SessionManager() {
        const std::string display = std::getenv("DISPLAY");
        g_test_dbus_up(s_bus); // which hides it
        ::setenv("DISPLAY", display.c_str(), 1);
        m_connection = g_dbus_connection_new_for_address_sync(
            g_test_dbus_get_bus_address(s_bus),
            static_cast<GDBusConnectionFlags>(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                              G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION),
            nullptr, nullptr, nullptr);
        g_dbus_connection_add_filter(m_connection, onMessage, this, nullptr);
        g_variant_unref(g_dbus_connection_call_sync(m_connection, "org.freedesktop.DBus", "/org/freedesktop/DBus",
                                                    "org.freedesktop.DBus", "RequestName",
                                                    g_variant_new("(su)", "org.gnome.SessionManager", 0), nullptr,
                                                    G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr));
    }
    ~SessionManager() {
        g_object_unref(m_connection);
        g_test_dbus_stop(s_bus);
    }

    std::atomic<int> inhibitions = 0; // of its sleep

private:
    static GDBusMessage* onMessage(GDBusConnection* connection, GDBusMessage* message, gboolean isIncoming,
                                   gpointer self) {
        if (!isIncoming || g_dbus_message_get_message_type(message) != G_DBUS_MESSAGE_TYPE_METHOD_CALL)
            return message;
        constexpr guint SUSPEND = 4;
        constexpr guint COOKIE = 7;
        const std::string method = g_dbus_message_get_member(message);
        GVariant* arguments = g_dbus_message_get_body(message);
        GDBusMessage* reply = g_dbus_message_new_method_reply(message);
        std::atomic<int>& inhibitions = static_cast<SessionManager*>(self)->inhibitions;
        guint value = 0;
        if (method == "Inhibit") {
            g_variant_get_child(arguments, 3, "u", &value);
            inhibitions += value == SUSPEND ? 1 : 0;
            g_dbus_message_set_body(reply, g_variant_new("(u)", COOKIE));
        } else if (method == "Uninhibit") {
            g_variant_get_child(arguments, 0, "u", &value);
            inhibitions -= value == COOKIE ? 1 : 0;
        }
        g_dbus_connection_send_message(connection, reply, G_DBUS_SEND_MESSAGE_FLAGS_NONE, nullptr, nullptr);
        g_object_unref(reply);
        g_object_unref(message);
        return nullptr;
    }

    static inline GTestDBus* s_bus = g_test_dbus_new(G_TEST_DBUS_NONE); // its end would wait for GTK's connection
    GDBusConnection* m_connection = nullptr;
};

/// A sign-in page of a provider on this machine, in the program's own web window.
class NativeProxyGtkTest : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(gtk_init_check());
        m_server = soup_server_new(nullptr, nullptr);
        soup_server_add_handler(m_server, nullptr, answer, this, nullptr);
        ASSERT_TRUE(soup_server_listen_local(m_server, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr));
        GSList* addresses = soup_server_get_uris(m_server);
        m_address = "http://127.0.0.1:" + std::to_string(g_uri_get_port(static_cast<GUri*>(addresses->data)));
        g_slist_free_full(addresses, [](gpointer uri) { g_uri_unref(static_cast<GUri*>(uri)); });
    }
    ~NativeProxyGtkTest() override { g_clear_object(&m_server); }

    static GtkWindow* window() {
        GListModel* windows = gtk_window_get_toplevels();
        auto* window = static_cast<GtkWindow*>(g_list_model_get_item(windows, 0));
        if (window)
            g_object_unref(window);
        return window;
    }

    NativeProxyGtk m_proxy;
    std::string m_address;
    std::string m_cookies; // that came with the last request
    bool m_isFileGivenUp = false;

private:
    static void answer(SoupServer*, SoupServerMessage* message, const char* path, GHashTable*, gpointer self) {
        const char* cookies = soup_message_headers_get_one(soup_server_message_get_request_headers(message), "Cookie");
        static_cast<NativeProxyGtkTest*>(self)->m_cookies = cookies ? cookies : "none";
        soup_message_headers_append(soup_server_message_get_response_headers(message), "Set-Cookie",
                                    "session=1; Max-Age=3600");
        soup_server_message_set_status(message, SOUP_STATUS_OK, nullptr);
        const std::string name = path;
        if (name == "/file")
            return sendEndlessFile(message, static_cast<NativeProxyGtkTest*>(self)->m_isFileGivenUp);
        const std::string page = name == "/auth"
                                     ? "<script>location = 'Brindlemar://camera/?type=mail&uuid=77'</script>"
                                 : name == "/link" ? "<a href='Brindlemar://camera/?type=mail&uuid=77' target='_blank' "
                                                     "style='display:block; height:100vh'></a>"
                                 : name == "/saver" ? "<script>location = '/file'</script>"
                                                    : "<title>Sign in</title>";
        soup_server_message_set_response(message, "text/html", SOUP_MEMORY_COPY, page.data(), page.size());
    }
    static void sendEndlessFile(SoupServerMessage* message, bool& isGivenUp) {
        SoupMessageHeaders* headers = soup_server_message_get_response_headers(message);
        soup_message_headers_append(headers, "Content-Type", "application/octet-stream");
        soup_message_headers_append(headers, "Content-Disposition", "attachment; filename=brindlemar-unasked");
        soup_message_headers_set_encoding(headers, SOUP_ENCODING_CHUNKED);
        const auto sendMore = +[](SoupServerMessage* message) {
            static const char chunk[4096] = {};
            soup_message_body_append(soup_server_message_get_response_body(message), SOUP_MEMORY_STATIC, chunk,
                                     sizeof chunk);
        };
        sendMore(message);
        g_signal_connect(message, "wrote-chunk", G_CALLBACK(sendMore), nullptr);
        g_signal_connect_swapped(message, "finished", G_CALLBACK(+[](bool* flag) { *flag = true; }), &isGivenUp);
    }

    SoupServer* m_server = nullptr;
};

} // namespace

TEST_F(NativeProxyGtkTest, PageAnswersWithTheProgramsOwnAddress) {
    ReturnUrlQuery.clear();
    m_proxy.openUrlInSafariView(m_address + "/auth");
    EXPECT_TRUE(waitUntil([] { return !ReturnUrlQuery.empty(); }));
    EXPECT_EQ(ReturnUrlQuery, "type=mail&uuid=77");
    EXPECT_TRUE(waitUntil([] { return !window(); }));
}

TEST_F(NativeProxyGtkTest, AnswerMayAskForANewWindow) {
    ReturnUrlQuery.clear();
    m_proxy.openUrlInSafariView(m_address + "/link");
    // Only a user's click may open a window, and the page doesn't tell when it is ready for one.
    const guint clicks = g_timeout_add(
        500, [](gpointer) -> gboolean { return std::system("xdotool mousemove 200 200 click 1") == 0; }, nullptr);
    EXPECT_TRUE(waitUntil([] { return !ReturnUrlQuery.empty(); }));
    g_source_remove(clicks);
    EXPECT_EQ(ReturnUrlQuery, "type=mail&uuid=77");
    EXPECT_TRUE(waitUntil([] { return !window(); }));
}

TEST_F(NativeProxyGtkTest, PageCannotSaveAFile) {
    const char* downloads = g_get_user_special_dir(G_USER_DIRECTORY_DOWNLOAD);
    const std::filesystem::path folder = downloads ? downloads : g_get_home_dir();
    std::filesystem::create_directories(folder);
    const std::filesystem::path file = folder / "brindlemar-unasked";
    m_proxy.openUrlInSafariView(m_address + "/saver");
    EXPECT_TRUE(waitUntil([&] { return m_isFileGivenUp || std::filesystem::exists(file); }));
    EXPECT_FALSE(std::filesystem::remove(file));
}

TEST_F(NativeProxyGtkTest, UserClosesThePageAndNothingOfItIsKept) {
    for (int visit = 0; visit < 2; ++visit) {
        ReturnUrlQuery.clear();
        m_cookies.clear();
        m_proxy.openUrlInSafariView(m_address + "/page");
        ASSERT_TRUE(waitUntil([this] { return !m_cookies.empty(); }));
        EXPECT_EQ(m_cookies, "none");
        ASSERT_TRUE(waitUntil([] { return gtk_window_get_title(window()) == std::string("127.0.0.1"); }));
        EXPECT_EQ(ReturnUrlQuery, "");
        gtk_window_close(window());
        EXPECT_EQ(ReturnUrlQuery, "type=&uuid=");
        EXPECT_TRUE(waitUntil([] { return !window(); }));
    }
}

TEST(AlarmNotificationTest, LeadsToTheProgramAndEndsWithTheAlarm) {
    DesktopNotifications desktop;
    desktop.useBus();
    GApplication* application = g_application_new("org.brindlemar.Test", G_APPLICATION_DEFAULT_FLAGS);
    bool isOpened = false;
    GSimpleAction* show = g_simple_action_new("show", nullptr);
    g_signal_connect(show, "activate", G_CALLBACK(+[](GSimpleAction*, GVariant*, bool* opened) { *opened = true; }),
                     &isOpened);
    g_action_map_add_action(G_ACTION_MAP(application), G_ACTION(show));
    g_application_set_default(application);
    ASSERT_TRUE(g_application_register(application, nullptr, nullptr));

    NativeProxyGtk proxy;
    proxy.showAlarmNotification("ALARM");
    desktop.waitFor([&] { return desktop.shown.size() == 1; });
    EXPECT_EQ(desktop.shown[0].title, "ALARM");
    EXPECT_EQ(desktop.shown[0].urgency, 2); // critical
    desktop.click();
    desktop.waitFor([&] { return isOpened; });

    proxy.showAlarmNotification("ALARM");
    desktop.waitFor([&] { return desktop.shown.size() == 2; });
    desktop.waitForReplies(application);
    proxy.hideAlarmNotification();
    desktop.waitFor([&] { return desktop.closed == 1; });
    g_object_unref(show);
    g_object_unref(application);
}

TEST(SleepTest, DesktopDoesNotSuspendAMachineThatIsKeptAwake) {
    SessionManager desktop;
    GtkApplication* application = gtk_application_new("org.brindlemar.Test", G_APPLICATION_DEFAULT_FLAGS);
    ASSERT_TRUE(g_application_register(G_APPLICATION(application), nullptr, nullptr));
    g_application_set_default(G_APPLICATION(application));
    NativeProxyGtk proxy;
    for (int i = 0; i < 2; ++i) {
        proxy.setKeptAwake(true);
        proxy.setKeptAwake(true);
        ASSERT_TRUE(waitUntil([&] { return desktop.inhibitions == 1; }));
        proxy.setKeptAwake(false);
        proxy.setKeptAwake(false);
        ASSERT_TRUE(waitUntil([&] { return desktop.inhibitions == 0; }));
    }
    g_object_unref(application);
}
