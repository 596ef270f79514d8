#include "engine/platform/gtk/SurfaceViewGtk.h"

#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/IMEDelegate.h"
#include "engine/core/LayerColor.h"
#include "engine/core/Scene.h"
#include "engine/core/Scheduler.h"
#include "engine/core/Touch.h"
#include "engine/platform/headless/HeadlessSurfaceView.h"
#include "engine/renderer/FrameDigest.h"
#include "tests/engine/platform/gtk/WindowTest.h"
#include "tests/support/TestPicture.h"
#include "tests/support/TouchScreen.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <tuple>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class SurfaceViewGtkTest : public WindowTest {
protected:
    using WindowTest::WindowTest;

    void showPicture() {
        const Size pixels(static_cast<float>(surface().getWidth()), static_cast<float>(surface().getHeight()));
        Director::getInstance()->runWithScene(TestPicture::createScene(pixels));
        ASSERT_TRUE(waitForPicture());
    }

    void recordTouches() {
        auto* listener = EventListenerTouchOneByOne::create();
        const auto record = [this](const std::string& phase) {
            return [this, phase](Touch* touch, Event*) {
                m_touches.push_back(phase);
                m_lastPoint = touch->getLocation();
                return true;
            };
        };
        listener->onTouchBegan = record("began");
        listener->onTouchMoved = record("moved");
        listener->onTouchEnded = record("ended");
        listener->onTouchCancelled = record("cancelled");
        Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(listener, 1);
    }

    bool waitForWidth(int width) const {
        return waitUntil([&] { return gtk_widget_get_width(GTK_WIDGET(window())) == width; });
    }

    bool waitForTouch(const std::string& phase) {
        return waitUntil([&] { return !m_touches.empty() && m_touches.back() == phase; });
    }

    std::vector<std::string> m_touches;
    Vec2 m_lastPoint;
};

class HighDensityTest : public SurfaceViewGtkTest {
protected:
    HighDensityTest() : SurfaceViewGtkTest(2) {}
};

/// Nothing here has a graphics card, but GTK draws as if there were one.
class GraphicsCardTest : public SurfaceViewGtkTest {
protected:
    GraphicsCardTest() : SurfaceViewGtkTest((::setenv("GSK_RENDERER", "gl", 1), 1)) {}
};

/// The window is on a screen that people touch.
class TouchScreenTest : protected TouchScreen, public SurfaceViewGtkTest {};

std::vector<Color4B> drawHeadless() {
    auto surface = HeadlessSurfaceView::create({375, 667}, 1);
    HeadlessSurfaceView& view = *surface;
    Director* director = Director::getInstance();
    director->setOpenGLView(GLViewImpl::createWithView(std::move(surface)));
    director->runWithScene(TestPicture::createScene({375, 667}));
    director->mainLoop();
    director->mainLoop();
    std::vector<Color4B> picture = view.readPicture();
    for (Color4B& pixel : picture)
        pixel.a = 255; // a screen has no other
    director->end();
    director->mainLoop();
    return picture;
}

} // namespace

TEST_F(SurfaceViewGtkTest, ShowsWhatTheEngineDrewWithNothingShiningThrough) {
    showPicture();
    const std::vector<Color4B> screen = readScreen(0, 0, 375, 667);
    endEngine();
    gdk_gl_context_clear_current(); // X's GL and the headless one can't be current together
    EXPECT_TRUE(screen == drawHeadless());
}

TEST_F(GraphicsCardTest, ShowsWhatTheEngineDrewWithNothingShiningThrough) {
    showPicture();
    const std::vector<Color4B> screen = readScreen(0, 0, 375, 667);
    endEngine();
    gdk_gl_context_clear_current();
    EXPECT_TRUE(screen == drawHeadless());
}

TEST_F(SurfaceViewGtkTest, ShowsAChangeAsIfAllWereDrawnAnew) {
    const auto scene = makeRef<Scene>();
    auto* patch = LayerColor::create(Color4B::WHITE);
    patch->setContentSize(Size(20, 30));
    scene->addChild(patch);
    Director::getInstance()->runWithScene(scene);
    for (const float height : {0.0F, 300.0F, 571.0F, 1108.0F}) {
        patch->setPosition(Vec2(100, height));
        ASSERT_TRUE(waitForPicture());
        const std::vector<Color4B> screen = readScreen(0, 0, 375, 667);
        const int row = 667 - static_cast<int>((height + 15) * 667 / 1138);
        EXPECT_EQ(screen[row * 375 + 64], Color4B(255, 255, 255, 255)) << height;
        FrameDigest::noteChange();
        ASSERT_TRUE(waitForPicture());
        EXPECT_TRUE(readScreen(0, 0, 375, 667) == screen) << height;
    }
}

TEST_F(SurfaceViewGtkTest, HasNoLinesWhereItsPartsMeetInsideAPixel) {
    const auto scene = makeRef<Scene>();
    scene->addChild(LayerColor::create(Color4B::WHITE));
    Director::getInstance()->runWithScene(scene);
    ASSERT_TRUE(waitForPicture());
    GdkPaintable* widgets = gtk_widget_paintable_new(GTK_WIDGET(window()));
    GtkSnapshot* snapshot = gtk_snapshot_new();
    gdk_paintable_snapshot(widgets, snapshot, 375, 667);
    GskRenderNode* node = gtk_snapshot_free_to_node(snapshot);
    cairo_surface_t* screen = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 375, 667);
    cairo_t* drawing = cairo_create(screen);
    cairo_translate(drawing, 0, 0.5); // as below a title bar at a scale of 125 %
    gsk_render_node_draw(node, drawing);
    cairo_surface_flush(screen);
    const auto* pixels = reinterpret_cast<const std::uint32_t*>(cairo_image_surface_get_data(screen));
    for (int y = 1; y < 667; ++y)
        EXPECT_EQ(pixels[y * 375 + 100] & 0xFFFFFF, 0xFFFFFFU) << y;
    cairo_destroy(drawing);
    cairo_surface_destroy(screen);
    gsk_render_node_unref(node);
    g_object_unref(widgets);
}

TEST_F(SurfaceViewGtkTest, KeepsThePictureWhenTheWindowChanges) {
    showPicture();
    gtk_window_set_default_size(window(), 800, 667);
    ASSERT_TRUE(waitUntil([&] { return gtk_widget_get_width(GTK_WIDGET(window())) == 800; }) && waitForPicture());
    EXPECT_EQ(surface().getWidth(), 375);
    const int left = (800 - 375) / 2;
    const Color4B black(0, 0, 0, 255);
    EXPECT_THAT(readScreen(left - 3, 10, 1, 1), ElementsAre(black));
    EXPECT_THAT(readScreen(left + 3, 10, 1, 1), ElementsAre(Color4B(0, 0, 255, 255)));
    EXPECT_THAT(readScreen(left + 375 + 3, 10, 1, 1), ElementsAre(black));

    recordTouches();
    input("mousemove " + std::to_string(left + 187) + " 333 click 1");
    ASSERT_TRUE(waitForTouch("ended"));
    EXPECT_NEAR(m_lastPoint.x, 320, 2);
    EXPECT_NEAR(m_lastPoint.y, 569, 2);
}

TEST_F(SurfaceViewGtkTest, DrawsAtTheWindowsOwnPixels) {
    const auto scene = makeRef<Scene>();
    auto* line = LayerColor::create(Color4B::WHITE);
    line->setContentSize(Size(640, 1));
    line->setPosition(Vec2(0, 600));
    scene->addChild(line);
    Director::getInstance()->runWithScene(scene);
    for (const auto& [width, height, thickness] :
         {std::tuple(350, 623, 1), {375, 667, 1}, {800, 1001, 1}, {1100, 1380, 1}}) {
        gtk_window_set_default_size(window(), width, height);
        ASSERT_TRUE(waitUntil([&, w = width] { return gtk_widget_get_width(GTK_WIDGET(window())) == w; }) &&
                    waitForPicture() && waitForPicture());
        EXPECT_NEAR(surface().getHeight(), height, 1);
        EXPECT_NEAR(surface().getWidth(), height * 375 / 667, 1);
        const std::vector<Color4B> column = readScreen(width / 2, 0, 1, height);
        EXPECT_EQ(std::count(column.begin(), column.end(), Color4B(255, 255, 255, 255)), thickness) << width;
        EXPECT_EQ(std::count(column.begin(), column.end(), Color4B(0, 0, 0, 255)), height - thickness) << width;
    }
}

TEST_F(SurfaceViewGtkTest, TurnsThePictureWithTheWindow) {
    showPicture();
    const std::vector<Color4B> upright = readScreen(0, 0, 375, 667);
    surface().setSideways(true);
    ASSERT_TRUE(waitForWidth(1600)); // the whole screen
    gtk_window_set_default_size(window(), 667, 375);
    ASSERT_TRUE(waitForWidth(667) && waitForPicture());
    const std::vector<Color4B> turned = readScreen(0, 0, 667, 375);
    for (int y = 5; y < 375; y += 10)
        for (int x = 5; x < 667; x += 10)
            ASSERT_EQ(turned[y * 667 + x], upright[x * 375 + 374 - y]) << x << ", " << y;

    recordTouches();
    input("mousemove 100 300 click 1");
    ASSERT_TRUE(waitForTouch("ended"));
    EXPECT_NEAR(m_lastPoint.x, 75 * 640 / 375, 2);
    EXPECT_NEAR(m_lastPoint.y, 1138 - 100 * 1138 / 667, 2);

    surface().setSideways(false);
    ASSERT_TRUE(waitForWidth(375) && waitForPicture());
    EXPECT_TRUE(readScreen(0, 0, 375, 667) == upright);
}

TEST_F(SurfaceViewGtkTest, StaysUprightInAWindowThatOpensWide) {
    auto* wide = GTK_WINDOW(gtk_window_new()); // as on a tablet, or a phone that is held sideways
    gtk_widget_set_size_request(GTK_WIDGET(wide), 900, 500);
    const auto surface = SurfaceViewGtk::create(wide, {375, 667});
    ASSERT_TRUE(surface);
    EXPECT_LT(surface->getWidth(), surface->getHeight());
}

TEST_F(SurfaceViewGtkTest, FillsTheScreenAsTheUserWants) {
    input("mousemove 100 100 key F11");
    ASSERT_TRUE(waitForWidth(1600));
    surface().setSideways(true); // by a page, which then leaves it as it was
    surface().setSideways(false);
    ASSERT_TRUE(waitForPicture());
    EXPECT_EQ(gtk_widget_get_width(GTK_WIDGET(window())), 1600);
    input("key F11");
    EXPECT_TRUE(waitForWidth(375));
}

TEST_F(SurfaceViewGtkTest, LetsTheUserLeaveTheFullScreenOfAPageOnItsSide) {
    showPicture();
    const std::vector<Color4B> upright = readScreen(0, 0, 375, 667);
    surface().setSideways(true);
    ASSERT_TRUE(waitForWidth(1600));
    input("mousemove 100 100 key F11");
    ASSERT_TRUE(waitForWidth(375) && waitForPicture());

    // Still turned, so that it can be read: the page's top is at the left.
    recordTouches();
    input("mousemove 30 333 click 1");
    ASSERT_TRUE(waitForTouch("ended"));
    EXPECT_NEAR(m_lastPoint.x, 320, 4);
    EXPECT_NEAR(m_lastPoint.y, 1138 - 30 * 1138 / 375, 4);

    input("key F11");
    ASSERT_TRUE(waitForWidth(1600));
    input("key F11");
    ASSERT_TRUE(waitForWidth(375));
    surface().setSideways(false);
    ASSERT_TRUE(waitForPicture());
    EXPECT_TRUE(readScreen(0, 0, 375, 667) == upright);
}

TEST_F(SurfaceViewGtkTest, KeepsThePictureOverTheMachinesSleep) {
    showPicture();
    const std::vector<Color4B> before = readScreen(0, 0, 375, 667);
    Application::getInstance()->applicationDidEnterBackground();
    ASSERT_TRUE(waitForPicture());
    EXPECT_TRUE(readScreen(0, 0, 375, 667) == before);
    Application::getInstance()->applicationWillEnterForeground();
    ASSERT_TRUE(waitForPicture());
    EXPECT_TRUE(readScreen(0, 0, 375, 667) == before);
}

TEST_F(SurfaceViewGtkTest, TimersGoOnWhileTheWindowIsHidden) {
    showPicture();
    int calls = 0;
    Director::getInstance()->getScheduler()->schedule([&](float) { ++calls; }, this, 0.01f, false, "timer");
    gtk_widget_set_visible(GTK_WIDGET(window()), false);
    EXPECT_FALSE(surface().isShown());
    const int shown = surface().getShownFrames();
    EXPECT_TRUE(waitUntil([&] { return calls > 10; }));
    EXPECT_EQ(surface().getShownFrames(), shown);

    gtk_widget_set_visible(GTK_WIDGET(window()), true);
    ASSERT_TRUE(waitForPicture());
    EXPECT_THAT(readScreen(10, 10, 1, 1), ElementsAre(Color4B(0, 0, 255, 255)));
}

TEST_F(SurfaceViewGtkTest, FollowsTheMouseBeyondItsEdge) {
    recordTouches();
    input("mousemove 100 100 mousedown 1");
    ASSERT_TRUE(waitForTouch("began"));
    input("mousemove 600 100");
    ASSERT_TRUE(waitForTouch("moved"));
    EXPECT_GT(m_lastPoint.x, 640);
    input("mouseup 1");
    EXPECT_TRUE(waitForTouch("ended"));
    input("mousemove 100 100 click 3"); // other buttons are no fingers
    m_touches.clear();
    ASSERT_TRUE(waitForPicture());
    EXPECT_THAT(m_touches, IsEmpty());
}

TEST_F(TouchScreenTest, FollowsEachFinger) {
    recordTouches();
    for (const auto& [finger, phase, name, x, y] : {std::tuple(0, Phase::BEGAN, "began", 100, 200),
                                                    {0, Phase::MOVED, "moved", 120, 250},
                                                    {1, Phase::BEGAN, "began", 200, 400},
                                                    {1, Phase::MOVED, "moved", 210, 500},
                                                    {0, Phase::MOVED, "moved", 90, 150},
                                                    {0, Phase::ENDED, "ended", 90, 150},
                                                    {1, Phase::ENDED, "ended", 210, 500}}) {
        m_touches.clear();
        touch(finger, phase, x, y);
        ASSERT_TRUE(waitForTouch(name)) << finger;
        EXPECT_THAT(m_touches, ElementsAre(name)) << finger;
        EXPECT_NEAR(m_lastPoint.x, x * 640 / 375, 2);
        EXPECT_NEAR(m_lastPoint.y, 1138 - y * 1138 / 667, 2);
    }
}

TEST_F(SurfaceViewGtkTest, CancelsTheTouchOfAHiddenWindow) {
    recordTouches();
    input("mousemove 100 100 mousedown 1");
    ASSERT_TRUE(waitForTouch("began"));
    gtk_widget_set_visible(GTK_WIDGET(window()), false);
    EXPECT_THAT(m_touches, ElementsAre("began", "cancelled"));
    input("mouseup 1");
}

TEST_F(SurfaceViewGtkTest, NativeTextFieldsRaiseTheKeyboardAndMoveWithThePicture) {
    showPicture();
    GtkWidget* field = gtk_text_new();
    gtk_widget_set_size_request(field, 100, 30);
    gtk_fixed_put(surface().getContainer(), field, 50, 500);
    gtk_widget_grab_focus(field);
    EXPECT_TRUE(surface().isKeyboardShown());

    surface().doAnimationWhenKeyboardMove(0.05f, 300);
    const auto fieldTop = [&] {
        graphene_point_t corner;
        const graphene_point_t zero = {0, 0};
        return gtk_widget_compute_point(field, GTK_WIDGET(window()), &zero, &corner) ? corner.y : -1;
    };
    EXPECT_TRUE(waitUntil([&] { return std::abs(fieldTop() - (500 - 175.8f)) < 1; })) << fieldTop();
    ASSERT_TRUE(waitForPicture());
    EXPECT_THAT(readScreen(10, 620, 1, 1), ElementsAre(Color4B(0, 0, 0, 255))); // where the picture was

    // A click beside the field ends the editing and reaches the engine.
    recordTouches();
    input("mousemove 20 20 click 1");
    ASSERT_TRUE(waitForTouch("ended"));
    EXPECT_FALSE(surface().isKeyboardShown());
    EXPECT_NEAR(m_lastPoint.y, 1138 - (20 + 175.8f) * 1138 / 667, 3);
}

TEST_F(SurfaceViewGtkTest, TypesIntoTheEngine) {
    class TextTaker : public IMEDelegate {
    public:
        bool canAttachWithIME() override { return true; }
        void insertText(const char* text, std::size_t length) override { m_text.append(text, length); }
        void deleteBackward() override { m_text += "<-"; }
        std::string m_text;
    } taker;
    taker.attachWithIME();
    surface().setKeyboardVisible(true);
    EXPECT_TRUE(surface().isKeyboardShown());
    input("windowfocus --sync " + windowId() + " type 'ab'");
    input("key BackSpace Return");
    EXPECT_TRUE(waitUntil([&] { return taker.m_text == "ab<-\n"; })) << taker.m_text;
    surface().setKeyboardVisible(false);
    EXPECT_FALSE(surface().isKeyboardShown());
}

TEST_F(HighDensityTest, HasTheScreensPixels) {
    EXPECT_EQ(surface().getWidth(), 750);
    EXPECT_EQ(surface().getHeight(), 1334);
    showPicture();
    EXPECT_THAT(readScreen(374, 600, 2, 1), ElementsAre(Color4B(0, 0, 255, 255), Color4B(128, 64, 0, 255)));

    recordTouches();
    input("mousemove 375 667 click 1");
    ASSERT_TRUE(waitForTouch("ended"));
    EXPECT_NEAR(m_lastPoint.x, 320, 1);
    EXPECT_NEAR(m_lastPoint.y, 569, 1);
}

TEST_F(SurfaceViewGtkTest, TellsTheKeysOfTheScreenFromThoseOfAText) {
    std::vector<int> keys;
    auto* listener = EventListenerKeyboard::create();
    listener->onKeyReleased = [&keys](EventKeyboard::KeyCode key, Event*) { keys.push_back(static_cast<int>(key)); };
    Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(listener, 1);
    input("key Escape F10 a Menu");
    EXPECT_TRUE(waitUntil([&] { return keys.size() == 3; }));
    EXPECT_THAT(keys, ElementsAre(6, 18, 18));

    surface().setKeyboardVisible(true);
    input("key Escape");
    EXPECT_TRUE(waitUntil([this] { return !surface().isKeyboardShown(); }));
    input("key Escape");
    EXPECT_TRUE(waitUntil([&] { return keys.size() > 3; }));
    EXPECT_EQ(keys.size(), 4);
}

TEST_F(SurfaceViewGtkTest, TellsOfEachKeyWhenTheNextIsPressedBeforeItIsLetGo) {
    using enum EventKeyboard::KeyCode;
    std::vector<EventKeyboard::KeyCode> keys;
    auto* listener = EventListenerKeyboard::create();
    listener->onKeyReleased = [&keys](EventKeyboard::KeyCode key, Event*) { keys.push_back(key); };
    Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(listener, 1);
    input("mousemove 100 100 keydown Tab keydown Return keyup Tab keyup Return");
    input("keydown Return keydown Tab keyup Return keyup Tab key F10");
    EXPECT_TRUE(waitUntil([&] { return !keys.empty() && keys.back() == MENU; }));
    EXPECT_THAT(keys, ElementsAre(TAB, ENTER, ENTER, TAB, MENU));
}
