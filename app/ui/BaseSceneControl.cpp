#include "app/ui/BaseSceneControl.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/net/AccountData.h"
#include "app/net/SecurityData.h"
#include "app/net/account/SignIn.h"
#include "app/ui/BaseSceneTouchLayout.h"
#include "app/ui/PartFunc.h"
#include "engine/core/Touch.h"
#include "engine/core/actions/CallFuncN.h"
#include "engine/core/actions/MoveTo.h"
#include "engine/core/actions/Sequence.h"
#include "engine/ui/ImageView.h"

#include <cmath>

using namespace engine;

namespace {

constexpr int TOUCH_Z_ORDER = 50;
constexpr int LEFT_Z_ORDER = 10;

constexpr float SLIDE_TIME = 0.5f; // seconds
constexpr char LOAD_KEY[] = "loadLeftPart";

constexpr float SWIPE_LENGTH = 30;
constexpr float SWIPE_DRIFT = 14;
constexpr float TAP_DRIFT = 8;

void slide(PartFunc* part, const Vec2& position, const std::function<void(Node*)>& onEnd) {
    part->stopAllActions();
    part->runAction(Sequence::create(MoveTo::create(SLIDE_TIME, position), CallFuncN::create(onEnd), nullptr));
}

} // namespace

BaseSceneControl* BaseSceneControl::create() {
    auto control = makeRef<BaseSceneControl>();
    return control->init() ? control.autorelease() : nullptr;
}

bool BaseSceneControl::init() {
    if (!Layout::init())
        return false;
    setContentSize(VisibleSize);
    addChild(BaseSceneTouchLayout::create(this), TOUCH_Z_ORDER);

    auto* background = ui::ImageView::create(BACKGROUND_IMAGE);
    background->setPosition(Vec2(VisibleSize.width / 2, VisibleSize.height / 2));
    addChild(background, -1);

    const float height = VisibleSize.height - TOP_BAR_HEIGHT;
    m_mainPart = PartFunc::create();
    m_mainPart->setContentSize({VisibleSize.width, height});
    addChild(m_mainPart);
    m_leftPart = PartFunc::create();
    m_leftPart->setContentSize({LeftPartWidth, height});
    m_leftPart->setPosition(Vec2(-LeftPartWidth, 0));
    addChild(m_leftPart, LEFT_Z_ORDER);
    return true;
}

void BaseSceneControl::onEnter() {
    Layout::onEnter();
    SecurityData* security = AccountData::getInstance()->getSecurityData();
    security->setEnabled(true);
    security->requestStatus();
}

void BaseSceneControl::onExit() {
    Layout::onExit();
    AccountData::getInstance()->getSecurityData()->setEnabled(false);
}

// ---- Panes

void BaseSceneControl::loadMainPart(Node* screen, PageId page, bool closeSidePanes) {
    m_mainPart->setScreen(screen, page);
    if (closeSidePanes && isLeftFullyOpen())
        hideLeftPart(false);
}

void BaseSceneControl::loadLeftPart(Node* node, PageId page) {
    if (m_leftPart->getPositionX() <= -m_leftPart->getContentSize().width) {
        // The language may have changed the width.
        m_leftPart->setContentSize({LeftPartWidth, m_leftPart->getContentSize().height});
        m_leftPart->setPosition(Vec2(-LeftPartWidth, 0));
        m_leftPart->setScreen(node, page);
        slideLeftPartIn();
    } else if (m_leftPart->getPage() == page) {
        slideLeftPartIn();
    } else {
        hideLeftPart(false);
        const auto load = [this, node = RefPtr<Node>(node), page](float) {
            m_leftPart->setScreen(node, page);
            slideLeftPartIn();
        };
        scheduleOnce(load, SLIDE_TIME, LOAD_KEY);
    }
}

void BaseSceneControl::slideLeftPartIn() {
    slide(m_leftPart, Vec2(), [this](Node*) { m_leftShown = m_leftPart->getPage() == PageId::MENU; });
}

void BaseSceneControl::hideLeftPart(bool atOnce) {
    unschedule(LOAD_KEY);
    m_leftShown = false;
    const Vec2 position(-LeftPartWidth, 0);
    if (atOnce) {
        m_leftPart->stopAllActions();
        m_leftPart->setPosition(position);
        m_leftPart->removeScreen();
    } else {
        slide(m_leftPart, position, [this](Node*) { m_leftPart->removeScreen(); });
    }
}

void BaseSceneControl::showLeftPart() {
    m_mainPart->stopAllActions();
    m_mainPart->runAction(MoveTo::create(SLIDE_TIME, Vec2(LeftPartWidth, 0)));
}

void BaseSceneControl::moveMainPartHome(bool atOnce) {
    m_mainPart->stopAllActions();
    if (atOnce)
        m_mainPart->setPosition(Vec2());
    else
        m_mainPart->runAction(MoveTo::create(SLIDE_TIME, Vec2()));
}

void BaseSceneControl::refreshPart(PageId page) {
    for (PartFunc* part : {m_mainPart, m_leftPart}) {
        if (part->getPage() == page) {
            part->refreshScreen();
            return;
        }
    }
}

bool BaseSceneControl::isLeftFullyOpen() const {
    return m_leftPart->getPositionX() == 0;
}

void BaseSceneControl::closeMenu() {
    hideLeftPart(false);
    moveMainPartHome(false);
}

// ---- Touches

bool BaseSceneControl::onTouchBegan(Touch* touch, Event* /*event*/) {
    m_isTracking = true;
    m_touchStart = convertTouchToNodeSpace(touch);
    // On its very edge, rounding may miss the menu and hit the screen. The keys that scroll look just there for a list.
    Rect menu = m_leftPart->getBoundingBox();
    menu.size.width -= 1;
    if (menu.containsPoint(m_touchStart) || m_touchStart.y >= m_contentSize.height - TOP_BAR_HEIGHT)
        return false;
    return m_leftPart->getChildrenCount() > 0; // from the moment it is to come
}

void BaseSceneControl::onTouchMoved(Touch* touch, Event* /*event*/) {
    const Vec2 way = convertTouchToNodeSpace(touch) - m_touchStart;
    if (touch->getDelta().x * way.x < 0)
        m_isTracking = false;
    if (m_isTracking && way.x < -SWIPE_LENGTH && std::abs(way.y) < SWIPE_DRIFT && isLeftFullyOpen())
        closeMenu();
}

void BaseSceneControl::onTouchEnded(Touch* touch, Event* /*event*/) {
    const Vec2 point = convertTouchToNodeSpace(touch);
    const Vec2 way = point - m_touchStart;
    const bool isTap = std::abs(way.x) < TAP_DRIFT && std::abs(way.y) < TAP_DRIFT;
    if (isTap && isLeftFullyOpen() && !m_leftPart->getBoundingBox().containsPoint(point))
        closeMenu();
}
