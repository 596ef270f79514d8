#include "app/shell/platform/AppController.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/shell/platform/CallBar.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include <cstdlib>
#include <functional>
#include <string>

using namespace engine;

namespace {

/// The program in this process, on a session bus of its own.
class AppControllerTest : public testing::Test {
protected:
    AppControllerTest() : m_bus(g_test_dbus_new(G_TEST_DBUS_NONE)) {
        const std::string display = std::getenv("DISPLAY");
        g_test_dbus_up(m_bus); // which the environment names from now on, but no display any more
        ::setenv("DISPLAY", display.c_str(), 1);
        ::setenv("BRINDLEMAR_GATEWAY", "127.0.0.1", 1);
    }

    ~AppControllerTest() override {
        g_test_dbus_stop(m_bus);
        g_object_unref(m_bus);
    }

    /// Runs the program until the condition holds, which is looked at after `begin` has run. Gives the exit status.
    int runUntil(std::function<void()> begin, std::function<bool()> condition) {
        m_begin = std::move(begin);
        m_condition = std::move(condition);
        m_end = g_get_monotonic_time() + 60 * G_USEC_PER_SEC;
        g_timeout_add(
            10, [](gpointer self) { return static_cast<AppControllerTest*>(self)->check(); }, this);
        std::string name = "brindlemar";
        char* arguments[] = {name.data(), nullptr};
        return AppController().run(1, arguments);
    }

    /// By way of the bus, as whatever receives the service's pushes would do it.
    static void activate(const char* action, GVariant* parameter) {
        GDBusConnection* bus = g_application_get_dbus_connection(g_application_get_default());
        GDBusActionGroup* actions = g_dbus_action_group_get(bus, "brindlemar.App", "/brindlemar/App");
        g_action_group_activate_action(G_ACTION_GROUP(actions), action, parameter);
        g_object_unref(actions);
    }

private:
    gboolean check() {
        Director* director = Director::getInstanceIfExists();
        if (!director || !director->getRunningScene())
            return G_SOURCE_CONTINUE;
        if (m_begin)
            std::exchange(m_begin, nullptr)();
        const bool holds = m_condition();
        EXPECT_TRUE(holds || g_get_monotonic_time() < m_end);
        if (!holds && g_get_monotonic_time() < m_end)
            return G_SOURCE_CONTINUE;
        director->end();
        return G_SOURCE_REMOVE;
    }

    TemporaryHome m_home{TemporaryHome::Keyring::OF_SESSION};
    GTestDBus* m_bus;
    std::function<void()> m_begin;
    std::function<bool()> m_condition;
    gint64 m_end = 0;
};

TEST_F(AppControllerTest, TakesTheAddressThatASecondStartWasGiven) {
    const char* secondStart = "\"" BRINDLEMAR_PROGRAM "\" brindlemar://done?code=5";
    EXPECT_EQ(runUntil([&] { EXPECT_TRUE(g_spawn_command_line_async(secondStart, nullptr)); },
                       [] { return ReturnUrlQuery == "code=5"; }),
              0);
}

TEST_F(AppControllerTest, FitsOnAPhoneThatIsHeldSidewaysOrShowsAKeyboard) {
    int height = 0;
    const auto measure = [&] {
        GtkWindow* window = gtk_application_get_active_window(GTK_APPLICATION(g_application_get_default()));
        gtk_widget_measure(GTK_WIDGET(window), GTK_ORIENTATION_VERTICAL, -1, &height, nullptr, nullptr, nullptr);
    };
    EXPECT_EQ(runUntil(measure, [] { return true; }), 0);
    EXPECT_LT(height, 200);
}

TEST_F(AppControllerTest, ShowsTheTextOfAPush) {
    EXPECT_EQ(runUntil([] { activate("remote-notification", g_variant_new_string(R"({"aps": {"alert": "Motion"}})")); },
                       [] { return Director::getInstance()->getRunningScene()->getChildByName(PopListView::NAME); }),
              0);
}

TEST_F(AppControllerTest, RingsUntilTheCallIsAnswered) {
    const auto isRinging = [] { return Director::getInstance()->getRunningScene()->getChildByName(CallBar::NAME); };
    bool hasRung = false;
    const auto isAnswered = [&] {
        if (!hasRung && isRinging()) {
            hasRung = true;
            EXPECT_EQ(LastCameraId, 57);
            activate("answer-call", g_variant_new_int32(57));
        }
        return CallAnswered && !isRinging();
    };
    EXPECT_EQ(runUntil([] { activate("voip-push", g_variant_new_string(R"({"aps": {"c": 57}})")); }, isAnswered), 0);
    EXPECT_TRUE(hasRung);
}

} // namespace
