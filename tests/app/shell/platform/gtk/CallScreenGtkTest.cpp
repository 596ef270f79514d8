#include "app/shell/platform/CallScreenGtk.h"

#include "tests/support/DesktopNotifications.h"
#include "tests/support/ShellTest.h"

namespace {

class CallScreenGtkTest : public ShellTest {};

struct WithDesktop {
    DesktopNotifications desktop;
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
        screen.showIncomingCall("Door Bell", "Front Door", 57);
        desktop.waitFor([&] { return desktop.shown.size() == 1; });
        EXPECT_EQ(desktop.shown[0].title, "Door Bell");
        EXPECT_EQ(desktop.shown[0].text, "Front Door");
        EXPECT_EQ(desktop.shown[0].urgency, 2); // critical
        desktop.press("Answer");
        desktop.waitFor([&] { return answered == 57; });

        screen.showIncomingCall("Door Bell", "Front Door", 58);
        desktop.waitFor([&] { return desktop.shown.size() == 2; });
        desktop.press("Decline");
        desktop.waitFor([&] { return declined == 1; });

        screen.showIncomingCall("Door Bell", "Front Door", 59);
        desktop.waitFor([&] { return desktop.shown.size() == 3; });
        desktop.waitForReplies(application);
        desktop.closed = 0;
    }
    desktop.waitFor([&] { return desktop.closed > 0; }); // a program that ends takes its notification along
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
        screen.showIncomingCall("Door Bell", "Front Door", 57);
        EXPECT_TRUE(scene->getChildByName("CallBar"));
    }
    EXPECT_FALSE(scene->getChildByName("CallBar"));
    g_object_unref(application);
}
