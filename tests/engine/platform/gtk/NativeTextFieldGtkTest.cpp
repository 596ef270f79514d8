#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/Scene.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/EditBoxDelegate.h"
#include "tests/engine/platform/gtk/WindowTest.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace engine::ui;
using testing::ElementsAre;

namespace {

/// Real keys and clicks in an edit box of 400 x 80 points, in the middle of the window.
class NativeTextFieldGtkTest : public WindowTest, protected EditBoxDelegate {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        surface().makeCurrent();
        Scene* scene = Scene::create();
        m_box = EditBox::create({400, 80}, "none.png");
        m_box->setPosition({320, 569});
        m_box->setDelegate(this);
        scene->addChild(m_box);
        Director::getInstance()->runWithScene(scene);
        ASSERT_TRUE(waitForPicture());
        input("windowfocus --sync " + windowId());
    }

    void TearDown() override { endEngine(); } // while the delegate exists

    void setText(const std::string& text) {
        surface().makeCurrent();
        m_box->setText(text);
    }

    /// Returns when the box is edited.
    void clickBox() {
        input("mousemove 187 333 click 1");
        ASSERT_TRUE(waitUntil([&] { return surface().isKeyboardShown(); }));
    }

    void editBoxDidBeginEditing(EditBox*) override { m_events.push_back("begin"); }
    void editBoxTextChanged(EditBox*, const std::string& text) override { m_events.push_back(text); }
    void editBoxDidEndEditing(EditBox*) override { m_events.push_back("end"); }
    void editBoxReturn(EditBox*) override { m_events.push_back("return"); }

    bool waitForEvent(const std::string& event) {
        return waitUntil([&] { return !m_events.empty() && m_events.back() == event; });
    }

    GtkWidget* focus() const { return gtk_window_get_focus(window()); }

    /// The part of the window that isn't black, in pixels.
    Rect getInkBounds() const {
        const std::vector<Color4B> screen = readScreen(0, 0, 375, 667);
        int left = 375, top = 667, right = 0, bottom = 0;
        for (int i = 0; i < 375 * 667; ++i) {
            if (screen[i].r > 100) {
                left = std::min(left, i % 375);
                right = std::max(right, i % 375 + 1);
                top = std::min(top, i / 375);
                bottom = std::max(bottom, i / 375 + 1);
            }
        }
        return Rect(left, top, right - left, bottom - top);
    }

    EditBox* m_box = nullptr;
    std::vector<std::string> m_events;
};

} // namespace

TEST_F(NativeTextFieldGtkTest, TakesWhatIsTypedAndEndsWithReturn) {
    clickBox();
    input("type 'Ab'");
    ASSERT_TRUE(waitForEvent("Ab"));
    input("key BackSpace Return");
    ASSERT_TRUE(waitForEvent("return"));
    EXPECT_THAT(m_events, ElementsAre("begin", "A", "Ab", "A", "end", "return"));
    EXPECT_FALSE(surface().isKeyboardShown());
    EXPECT_EQ(m_box->getText(), "A");
}

TEST_F(NativeTextFieldGtkTest, AHeldReturnOnlyEndsTheTyping) {
    std::vector<EventKeyboard::KeyCode> keys;
    auto* listener = EventListenerKeyboard::create();
    listener->onKeyReleased = [&keys](EventKeyboard::KeyCode key, Event*) { keys.push_back(key); };
    Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(listener, 1);
    clickBox();
    input("keydown Return sleep 1"); // it repeats after 0.66 s
    ASSERT_TRUE(waitUntil([this] { return !surface().isKeyboardShown(); }));
    input("keyup Return key F10 key Return");
    EXPECT_TRUE(waitUntil([&] { return keys.size() == 2; }));
    EXPECT_THAT(keys, ElementsAre(EventKeyboard::KeyCode::MENU, EventKeyboard::KeyCode::ENTER));
}

TEST_F(NativeTextFieldGtkTest, LiesExactlyOverItsBoxWithTheSameLetters) {
    setText("Hx@lindqvist"); // small letters, each of which could be a pixel too narrow
    ASSERT_TRUE(waitForPicture());
    const Rect idle = getInkBounds();
    clickBox();
    ASSERT_TRUE(waitForPicture());
    graphene_rect_t bounds;
    ASSERT_TRUE(gtk_widget_compute_bounds(focus(), GTK_WIDGET(window()), &bounds));
    EXPECT_NEAR(bounds.origin.x, 120 * 375.0 / 640, 1);
    EXPECT_NEAR(bounds.origin.y, (569 - 40) * 667.0 / 1138, 1);
    EXPECT_NEAR(bounds.size.width, 400 * 375.0 / 640, 1);
    EXPECT_NEAR(bounds.size.height, 80 * 667.0 / 1138, 1);

    input("key Home");
    gtk_editable_select_region(GTK_EDITABLE(focus()), 0, 0);
    ASSERT_TRUE(waitForPicture());
    const Rect edited = getInkBounds(); // with the caret
    EXPECT_NEAR(edited.getMaxX(), idle.getMaxX(), 2);
    EXPECT_NEAR(edited.getMinX(), idle.getMinX(), 3);
}

TEST_F(NativeTextFieldGtkTest, CutsALongTextWithinTheFrame) {
    setText(std::string(100, 'W'));
    clickBox(); // with the caret at the end
    ASSERT_TRUE(waitForPicture());
    EXPECT_GE(getInkBounds().getMinX(), 120 * 375 / 640 + 2);
    input("key Home");
    ASSERT_TRUE(waitForPicture());
    EXPECT_LE(getInkBounds().getMaxX(), 520 * 375 / 640 - 1);
}

TEST_F(NativeTextFieldGtkTest, KeepsTheLengthWhenTypedOverASelectionPastedOrComposed) {
    m_box->setMaxLength(5);
    setText("abcde");
    clickBox();
    input("key f"); // too many
    input("key shift+Left shift+Left x");
    ASSERT_TRUE(waitForEvent("abcx"));
    EXPECT_THAT(m_events, ElementsAre("begin", "abcx"));

    // Six units for two selected ones: all is as it was.
    gdk_clipboard_set_text(gtk_widget_get_clipboard(focus()), "123456");
    input("key shift+Left shift+Left ctrl+v");
    input("key BackSpace");
    ASSERT_TRUE(waitForEvent("ab")); // the selection is still there
    EXPECT_THAT(m_events, ElementsAre("begin", "abcx", "ab"));

    input("key ctrl+shift+u e 9 space"); // composed by number
    ASSERT_TRUE(waitForEvent("abé"));
    m_box->setMaxLength(3);
    input("key ctrl+shift+u e 9 space BackSpace");
    ASSERT_TRUE(waitForEvent("ab"));
    EXPECT_THAT(m_events, ElementsAre("begin", "abcx", "ab", "abé", "ab"));
}

TEST_F(NativeTextFieldGtkTest, HidesAPassword) {
    setText("ab");
    m_box->setInputFlag(EditBox::InputFlag::PASSWORD);
    clickBox();
    EXPECT_FALSE(gtk_text_get_visibility(GTK_TEXT(focus())));
    input("key c");
    ASSERT_TRUE(waitForEvent("abc"));
    input("mousemove 20 20 click 1"); // elsewhere
    ASSERT_TRUE(waitForEvent("return"));
    EXPECT_EQ(m_box->getText(), "abc");
}

TEST_F(NativeTextFieldGtkTest, ShowsTheMenuForFingersBesideTheText) {
#if GTK_CHECK_VERSION(4, 17, 0)
    GTEST_SKIP() << "GTK takes no mouse for a finger any more";
#else
    gtk_set_debug_flags(GTK_DEBUG_TOUCHSCREEN); // which the mouse touches from now on
#endif
    setText("Some words");
    clickBox();
    ASSERT_TRUE(waitForPicture());
    input("key ctrl+a mousemove 100 333 click 1");
    GtkWidget* menu = nullptr;
    ASSERT_TRUE(waitUntil([&] {
        menu = gtk_widget_get_last_child(focus());
        return GTK_IS_POPOVER(menu) && gtk_widget_get_mapped(menu);
    }));
    EXPECT_NEAR(gdk_popup_get_position_y(GDK_POPUP(gtk_native_get_surface(GTK_NATIVE(menu)))), 345, 25);
}

TEST_F(NativeTextFieldGtkTest, TabMovesToTheNextBoxAndBack) {
    surface().makeCurrent();
    EditBox* lower = EditBox::create({400, 80}, "none.png");
    lower->setPosition({320, 400});
    Director::getInstance()->getRunningScene()->addChild(lower);
    ASSERT_TRUE(waitForPicture());
    clickBox();
    input("key a Tab b shift+Tab c"); // which replaces the first letter
    ASSERT_TRUE(waitForEvent("c"));
    EXPECT_EQ(lower->getText(), "b");
    EXPECT_THAT(m_events, ElementsAre("begin", "a", "end", "return", "begin", "c"));
}
