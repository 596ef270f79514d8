#include "engine/platform/GLView.h"

#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchAllAtOnce.h"
#include "engine/core/Touch.h"
#include "engine/renderer/Camera.h"
#include "tests/support/EngineTest.h"

#include <gmock/gmock.h>

#include <GLES2/gl2.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr float TOLERANCE = 0.01f;

struct Policy {
    const char* name;
    Size frame; // pixels
    Size design;
    ResolutionPolicy policy;
    Vec2 scale;
    Rect viewport;
    Rect visible;
    Size resultingDesign;
    // A finger at a quarter of the frame's width and a tenth of its height, from the top left, in scene coordinates.
    Vec2 finger;
};

void PrintTo(const Policy& policy, std::ostream* out) {
    *out << policy.name;
}

const Policy POLICIES[] = {
    {"ExactFit",
     {750, 1334},
     {640, 1138},
     ResolutionPolicy::EXACT_FIT,
     {1.171875f, 1.172232f},
     {0, 0, 750, 1334},
     {0, 0, 640, 1138},
     {640, 1138},
     {160, 1024.2f}},
    {"SameSize",
     {640, 1136},
     {640, 1136},
     ResolutionPolicy::SHOW_ALL,
     {1, 1},
     {0, 0, 640, 1136},
     {0, 0, 640, 1136},
     {640, 1136},
     {160, 1022.4f}},
    {"NoBorder",
     {750, 1334},
     {640, 960},
     ResolutionPolicy::NO_BORDER,
     {1.3895833f, 1.3895833f},
     {-69.66669f, 0, 889.33337f, 1334},
     {50.135f, 0, 539.73f, 960},
     {640, 960},
     {185.067f, 864}},
    {"ShowAll",
     {750, 1334},
     {640, 960},
     ResolutionPolicy::SHOW_ALL,
     {1.171875f, 1.171875f},
     {0, 104.5f, 750, 1125},
     {0, 0, 640, 960},
     {640, 960},
     {160, 935.339f}},
    {"FixedHeight",
     {750, 1334},
     {640, 960},
     ResolutionPolicy::FIXED_HEIGHT,
     {1.3895833f, 1.3895833f},
     {-0.1875f, 0, 750.375f, 1334},
     {0, 0, 540, 960},
     {540, 960},
     {135.067f, 864}},
    {"FixedWidth",
     {750, 1334},
     {640, 960},
     ResolutionPolicy::FIXED_WIDTH,
     {1.171875f, 1.171875f},
     {0, -0.3828125f, 750, 1334.7656f},
     {0, 0, 640, 1139},
     {640, 1139},
     {160, 1024.84f}},
};

void expectNear(const Vec2& actual, const Vec2& expected) {
    EXPECT_NEAR(actual.x, expected.x, TOLERANCE);
    EXPECT_NEAR(actual.y, expected.y, TOLERANCE);
}

void expectNear(const Size& actual, const Size& expected) {
    EXPECT_NEAR(actual.width, expected.width, TOLERANCE);
    EXPECT_NEAR(actual.height, expected.height, TOLERANCE);
}

void expectNear(const Rect& actual, const Rect& expected) {
    expectNear(actual.origin, expected.origin);
    expectNear(actual.size, expected.size);
}

/// Writes down each touch event as "phase: slot slot...".
class GLViewTest : public EngineTest {
protected:
    explicit GLViewTest(const Size& size = {375, 667}, float contentScaleFactor = 2)
        : EngineTest(size, contentScaleFactor) {
        m_listener = EventListenerTouchAllAtOnce::create();
        const auto record = [this](const std::string& phase) {
            return [this, phase](const std::vector<Touch*>& touches, Event*) {
                std::string line = phase;
                for (const Touch* touch : touches) {
                    line += ' ' + std::to_string(touch->getSlot());
                    m_lastPoint = touch->getLocation();
                }
                m_events.push_back(line);
            };
        };
        m_listener->onTouchesBegan = record("began");
        m_listener->onTouchesMoved = record("moved");
        m_listener->onTouchesEnded = record("ended");
        m_listener->onTouchesCancelled = record("cancelled");
        Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(m_listener, 1);
    }

    std::vector<std::string> takeEvents() { return std::exchange(m_events, {}); }

    void begin(std::vector<std::intptr_t> ids) { send(&GLView::handleTouchesBegin, ids); }
    void move(std::vector<std::intptr_t> ids) { send(&GLView::handleTouchesMove, ids); }
    void end(std::vector<std::intptr_t> ids) { send(&GLView::handleTouchesEnd, ids); }
    void cancel(std::vector<std::intptr_t> ids) { send(&GLView::handleTouchesCancel, ids); }

    Vec2 m_lastPoint;

private:
    using Handler = void (GLView::*)(int, const std::intptr_t*, const float*, const float*);
    void send(Handler handler, const std::vector<std::intptr_t>& ids) {
        const std::vector<float> zeros(ids.size());
        (view().*handler)(static_cast<int>(ids.size()), ids.data(), zeros.data(), zeros.data());
    }

    RefPtr<EventListenerTouchAllAtOnce> m_listener;
    std::vector<std::string> m_events;
};

class ResolutionPolicyTest : public GLViewTest, public testing::WithParamInterface<Policy> {
protected:
    ResolutionPolicyTest() : GLViewTest(GetParam().frame, 1) {}
};

} // namespace

TEST_P(ResolutionPolicyTest, LaysTheDesignOverTheFrame) {
    const Policy& expected = GetParam();
    view().setDesignResolutionSize(expected.design.width, expected.design.height, expected.policy);

    expectNear(Vec2(view().getScaleX(), view().getScaleY()), expected.scale);
    expectNear(view().getViewportRect(), expected.viewport);
    expectNear(view().getVisibleRect(), expected.visible);
    expectNear(view().getDesignResolutionSize(), expected.resultingDesign);
    expectNear(Director::getInstance()->getWinSize(), expected.resultingDesign);

    const Viewport& camera = Camera::defaultViewport;
    expectNear(Rect(camera.left, camera.bottom, camera.width, camera.height), expected.viewport);

    surface().touchBegan(1, {expected.frame.width / 4, expected.frame.height / 10});
    // The engine's perspective is a little too large: up to a point at the edges.
    EXPECT_NEAR(m_lastPoint.x, expected.finger.x, 1);
    EXPECT_NEAR(m_lastPoint.y, expected.finger.y, 1);
}

INSTANTIATE_TEST_SUITE_P(, ResolutionPolicyTest, testing::ValuesIn(POLICIES),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(GLViewTest, EmptyDesignSizeChangesNothing) {
    view().setDesignResolutionSize(0, 960, ResolutionPolicy::NO_BORDER);
    view().setDesignResolutionSize(640, 0, ResolutionPolicy::NO_BORDER);
    EXPECT_EQ(view().getDesignResolutionSize(), Size(640, 1138));
    EXPECT_EQ(view().getVisibleSize(), Size(640, 1138));
}

TEST_F(GLViewTest, ScissorIsInDesignPoints) {
    view().setDesignResolutionSize(640, 960, ResolutionPolicy::SHOW_ALL);
    view().setScissorInPoints(64, 96, 320, 480);
    GLint box[4];
    glGetIntegerv(GL_SCISSOR_BOX, box);
    EXPECT_THAT(box, ElementsAre(75, 217, 375, 562)); // fractions are cut
    const Rect read = view().getScissorRect();
    EXPECT_NEAR(read.getMinY(), 96, 1);
    EXPECT_NEAR(read.size.height, 480, 1);
}

TEST_F(GLViewTest, TouchesKeepTheirSlotAndFreeItAtTheirEnd) {
    begin({100, 200, 300});
    end({200});
    begin({400});
    move({100, 999, 400});
    begin({100}); // is down already
    move({999});
    cancel({300, 100, 400});
    move({100});
    EXPECT_THAT(takeEvents(), ElementsAre("began 0 1 2", "ended 1", "began 1", "moved 0 1", "cancelled 2 0 1"));
}

TEST_F(GLViewTest, SixteenthTouchIsDropped) {
    for (std::intptr_t id = 1; id <= GLView::MAX_TOUCHES; ++id)
        begin({id});
    EXPECT_EQ(takeEvents().back(), "began 14");
    begin({16});
    move({16});
    end({16});
    EXPECT_THAT(takeEvents(), IsEmpty());
    end({7});
    begin({17});
    EXPECT_THAT(takeEvents(), ElementsAre("ended 6", "began 6"));
}
