#include "app/shell/platform/CallBar.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/OverlayRotation.h"
#include "engine/core/actions/MoveTo.h"
#include "engine/platform/SurfaceView.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float MARGIN = 16; // to the screen's edges
constexpr float PADDING = 28;
constexpr float GAP = 20;
constexpr float TITLE_HEIGHT = 56;
constexpr float BUTTON_HEIGHT = 84;
constexpr float HEIGHT = PADDING + TITLE_HEIGHT + GAP + BUTTON_HEIGHT + PADDING;
constexpr float SLIDE_SECONDS = 0.2f;

/// In the scene, of the point so far below the middle of the edge that people see at the top.
Vec2 belowTop(float distance) {
    const float rotation = getOverlayRotation();
    if (rotation == 0)
        return {VisibleSize.width / 2, VisibleSize.height - distance};
    return {rotation > 0 ? VisibleSize.width - distance : distance, VisibleSize.height / 2};
}

} // namespace

CallBar* CallBar::create(const std::string& caller, const std::string& place, const Callback& onAnswer,
                         const Callback& onDecline) {
    auto bar = makeRef<CallBar>();
    if (!bar->init())
        return nullptr;
    bar->loadLayout(caller, place);
    const float middle = bar->getContentSize().width / 2;
    const float width = middle - PADDING - GAP / 2;
    bar->addButton("call-decline.png", TextId::DECLINE, {PADDING, PADDING, width, BUTTON_HEIGHT}, onDecline);
    bar->addButton("call-answer.png", TextId::ANSWER, {middle + GAP / 2, PADDING, width, BUTTON_HEIGHT}, onAnswer);
    return bar.autorelease();
}

void CallBar::loadLayout(const std::string& caller, const std::string& place) {
    setName(NAME);
    setContentSize({VisibleSize.width - 2 * MARGIN, HEIGHT});
    setAnchorPoint({0.5f, 0});
    moveToTop();
    followOverlayRotation(*this, [this] { moveToTop(); });
    setTouchEnabled(true); // what lies behind gets none of its touches

    ui::ImageView* background = ui::ImageView::create("call-bar.png");
    background->setNineSliceEnabled(true);
    background->setContentSize(m_contentSize);
    background->setPosition({m_contentSize.width / 2, m_contentSize.height / 2});
    addChild(background);

    const float middle = HEIGHT - PADDING - TITLE_HEIGHT / 2;
    ui::ImageView* bell = ui::ImageView::create("icon-notifications-white.png");
    bell->setAnchorPoint({0, 0.5f});
    bell->setPosition({PADDING, middle});
    addChild(bell);

    ui::Text* title = addLabel(*this, caller, LargeFontSize, {bell->getRightEdge() + GAP, middle}, {0, 0.5f});

    const int size = static_cast<int>(SmallFontSize) + 4;
    const float room = m_contentSize.width - PADDING - title->getRightEdge() - GAP;
    addLabel(*this, ellipsizeText(place, size, room), size, {m_contentSize.width - PADDING, middle}, {1, 0.5f})
        ->setColor(LIGHT_GREY);
}

void CallBar::moveToTop() {
    stopAllActions();
    setRotation(getOverlayRotation());
    setPosition(belowTop(StatusBarHeight + HEIGHT));
}

void CallBar::addButton(const std::string& image, TextId text, const Rect& place, const Callback& onClick) {
    ui::Button* button = ui::Button::create(image);
    button->setNineSliceEnabled(true);
    button->setContentSize(place.size);
    button->setPosition(place.origin + Vec2(place.size.width / 2, place.size.height / 2));
    button->setTitleFontName(AppFontFile);
    button->setTitleFontSize(LargeFontSize);
    button->setTitleText(getLangText(text));
    button->setPressedZoom(0.03f);
    button->setClickCallback([onClick](Ref*) { onClick(); });
    addChild(button);
}

void CallBar::slideIn() {
    SurfaceView::endTextEditingIfAny();
    const Vec2 place = getPosition();
    setPosition(belowTop(0));
    runAction(MoveTo::create(SLIDE_SECONDS, place));
}
