#include "app/ui/Alarm.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/AccountData.h"
#include "app/net/SecurityData.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/LayerColor.h"
#include "engine/core/Scene.h"
#include "engine/core/actions/FadeTo.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/ScaleTo.h"
#include "engine/core/actions/Sequence.h"
#include "engine/platform/Clock.h"
#include "engine/platform/SurfaceView.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"

using namespace engine;

bool AlarmShown = false;

namespace {

constexpr int Z_ORDER = 11111; // over everything, message boxes included
constexpr Color3B RED{217, 45, 58};
constexpr Color4B DARK_RED{110, 12, 24, 255};
constexpr float PULSE = 0.5f; // seconds each way: slow enough for those whom flashes harm
constexpr int TITLE_SIZE = 88;

} // namespace

void Alarm::show() {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene)
        return;
    hide();
    auto alarm = makeRef<Alarm>();
    if (!alarm->init())
        return;
    scene->addChild(alarm, Z_ORDER, NAME);
    showAlarmNotification(getLangText(TextId::ALARM_TITLE)); // the window may lie behind others
}

void Alarm::hide() {
    hideAlarmNotification();
    const Scene* scene = Director::getInstance()->getRunningScene();
    if (auto* alarm = scene ? dynamic_cast<Alarm*>(scene->getChildByName(NAME)) : nullptr)
        alarm->close();
}

bool Alarm::init() {
    if (!Layout::init())
        return false;
    setContentSize(VisibleSize);
    setTouchEnabled(true); // for the screens below
    setBackgroundColorType(BackgroundColorType::SOLID);
    setBackgroundColor(RED);
    loadLayout();
    return true;
}

void Alarm::loadLayout() {
    const float middle = m_contentSize.width / 2;
    LayerColor* shade = LayerColor::create(DARK_RED);
    shade->setContentSize(m_contentSize);
    shade->runAction(RepeatForever::create(Sequence::create(FadeTo::create(PULSE, 0), FadeTo::create(PULSE, 255))));
    addChild(shade);

    auto* siren = ui::ImageView::create("security-alarm.png");
    siren->setPosition(Vec2(middle, 0.66f * m_contentSize.height));
    siren->runAction(RepeatForever::create(Sequence::create(ScaleTo::create(PULSE, 1.1f), ScaleTo::create(PULSE, 1))));
    addChild(siren);

    addLabel(*this, getLangText(TextId::ALARM_TITLE), TITLE_SIZE, {middle, 0.37f * m_contentSize.height});

    auto* button = ui::Button::create("alarm-button.png");
    button->setNineSliceEnabled(true);
    button->setContentSize({m_contentSize.width - 2 * PAGE_MARGIN, 100});
    button->setPosition(Vec2(middle, 0.14f * m_contentSize.height));
    button->setTitleFontName(AppFontFile);
    button->setTitleFontSize(LargeFontSize + 4);
    button->setTitleColor(RED);
    button->setTitleText(getLangText(TextId::OK));
    button->setClickCallback([](Ref*) { hide(); });
    addChild(button);
}

void Alarm::onEnter() {
    Layout::onEnter();
    SurfaceView::endTextEditingIfAny();
    ignoreFirstKeys();
    AlarmShown = true;
    m_siren.playLooped("siren.caf");
}

void Alarm::ignoreFirstKeys() {
    const auto isFirstSecond = [end = Clock::getInstance().steadyNow() + std::chrono::seconds(1)] {
        return Clock::getInstance().steadyNow() < end;
    };
    // Before the keys can choose and press the alarm's button.
    m_presses = EventListenerKeyboard::create();
    m_presses->onKeyPressed = [this, isFirstSecond](EventKeyboard::KeyCode key, Event* event) {
        if (!isFirstSecond())
            return;
        m_firstKeys.insert(key);
        event->setStopped(true);
    };
    getEventDispatcher()->addListenerWithFixedPriority(m_presses, -2);
    // Behind a button that a key still holds down, and before the screens.
    EventListenerKeyboard* releases = EventListenerKeyboard::create();
    releases->onKeyReleased = [this, isFirstSecond](EventKeyboard::KeyCode key, Event* event) {
        event->setStopped(m_firstKeys.erase(key) > 0 || isFirstSecond());
    };
    getEventDispatcher()->addListenerWithNodePriority(releases, this);
}

void Alarm::onExit() {
    Layout::onExit();
    getEventDispatcher()->removeEventListener(m_presses);
    AlarmShown = false;
    m_siren.stop();
    // Whoever replaced the scene knew nothing of the alarm, which rings on: the next page shows it again.
    SecurityData* security = AccountData::getInstance()->getSecurityData();
    if (!m_closed && security->isRinging())
        security->setPendingAlarm(true);
}

void Alarm::close() {
    m_closed = true;
    removeFromParent(); // may end this object
}
