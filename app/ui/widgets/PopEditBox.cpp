#include "app/ui/widgets/PopEditBox.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/LoginWidgets.h"
#include "app/ui/widgets/PopupOwner.h"
#include "app/ui/widgets/SelectItem.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/platform/GLView.h"
#include "engine/platform/SurfaceView.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/RelativeLayoutParameter.h"

#include <algorithm>
#include <utility>

using namespace engine;
using ui::RelativeLayoutParameter;

namespace {

constexpr float KEYBOARD_DELAY = 0.01f;
constexpr float CLOSE_DELAY = 0.3f; // lets the keyboard go first
constexpr char KEYBOARD_KEY[] = "openKeyboard";
constexpr char FINISH_KEY[] = "finish";
constexpr char CLOSE_KEY[] = "removeFromParent";

// Of the design's height, from the top.
constexpr float EDIT_BOX_TOP = 200;
constexpr float SWITCH_TOP = 300;
constexpr float HINT_TOP = 350;
constexpr float HINT_TOP_BELOW_SWITCH = 450;

bool isAnyPressed(const Node* node) {
    if (!node)
        return false;
    const auto* widget = dynamic_cast<const ui::Widget*>(node);
    const Vector<Node*>& children = node->getChildren();
    return (widget && widget->isPressed()) || std::any_of(children.begin(), children.end(), isAnyPressed);
}

} // namespace

void PopEditBox::show(Node& owner, TextCallback callback, std::string text, std::string title, std::string hint,
                      Input input) {
    Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene)
        return;
    PopEditBox* page = create(std::move(callback), std::move(text), std::move(title), std::move(hint), input);
    if (!page)
        return;
    scene->addChild(page);
    tieToOwner(*page, owner);
}

PopEditBox* PopEditBox::create(TextCallback callback, std::string text, std::string title, std::string hint,
                               Input input) {
    auto page = makeRef<PopEditBox>();
    if (!page->init())
        return nullptr;
    page->m_callback = std::move(callback);
    page->loadLayer(text, title, hint, input);
    return page.autorelease();
}

std::string PopEditBox::maskText(const std::string& text) {
    std::string bullets;
    for (std::size_t i = 0; i < text.size(); ++i)
        bullets += "●";
    return bullets;
}

PopEditBox::~PopEditBox() {
    // The box may outlive its page when someone else holds it.
    if (m_editBox)
        m_editBox->setDelegate(nullptr);
}

bool PopEditBox::init() {
    if (!Layout::init())
        return false;
    setName(NAME);
    setContentSize(VisibleSize);
    setLayoutType(LayoutType::RELATIVE);
    return true;
}

void PopEditBox::loadLayer(const std::string& text, const std::string& title, const std::string& hint, Input input) {
    // A button, to keep the touches off the screen beneath.
    ui::Button* background = ui::Button::create(BACKGROUND_IMAGE);
    background->setPressedZoom(0);
    RelativeLayoutParameter* center = RelativeLayoutParameter::create();
    center->setAlignment(RelativeLayoutParameter::Alignment::PARENT_CENTER);
    background->setLayoutParameter(center);
    addChild(background, -1);

    addTopBar(title);
    const bool isPassword = input != Input::TEXT;
    addEditBox(text, isPassword ? maskText(text) : std::string(), isPassword);
    const bool hasSwitch = input == Input::VIEWABLE_PASSWORD;
    if (hasSwitch)
        addPasswordSwitch();
    const Size hintSize(m_editBox->getContentSize().width, VisibleSize.height);
    addBelowTop(createTextPanel(hint, hintSize), HeightScale * (hasSwitch ? HINT_TOP_BELOW_SWITCH : HINT_TOP));
}

void PopEditBox::addBelowTop(ui::Widget* widget, float top) {
    RelativeLayoutParameter* place = RelativeLayoutParameter::create();
    place->setAlignment(RelativeLayoutParameter::Alignment::PARENT_TOP_CENTER);
    place->setMargin({0, top, 0, 0});
    widget->setLayoutParameter(place);
    addChild(widget);
}

void PopEditBox::addTopBar(const std::string& title) {
    TopBar* bar = TopBar::create(title.empty() ? "Input" : title);
    m_backButton = ui::Button::create("pub_back.png");
    m_backButton->setClickCallback([this](Ref*) { removeFromParent(); });
    bar->setLeftButton(m_backButton);
    addBelowTop(bar, StatusBarHeight);
}

void PopEditBox::addEditBox(const std::string& text, const std::string& placeholder, bool password) {
    m_editBox = password ? createLoginPasswordBox("") : createLoginInputBox("");
    m_editBox->setDelegate(this);
    m_editBox->setText(text);
    m_editBox->setPlaceholder(placeholder);
    addBelowTop(m_editBox, HeightScale * EDIT_BOX_TOP);
}

void PopEditBox::addPasswordSwitch() {
    m_showPasswordToggle = SelectItem::createRow({0.9f * VisibleSize.width, 60}, getLangText(TextId::SHOW_PASSWORD),
                                                 "schedule-unselect-icon.png", "schedule-select-icon.png");
    m_showPasswordToggle->addClickEventListener([this](Ref*) {
        const bool show = !m_showPasswordToggle->isSelected();
        m_showPasswordToggle->setSelected(show);
        setPasswordHide(!show);
    });
    addBelowTop(m_showPasswordToggle, HeightScale * SWITCH_TOP);
}

void PopEditBox::setPasswordHide(bool hide) {
    // The user goes on editing.
    unschedule(FINISH_KEY);
    unschedule(CLOSE_KEY);
    const std::string text = m_editBox->getText();
    const std::string placeholder = m_editBox->getPlaceholder();
    m_editBox->setDelegate(nullptr); // its end is not the end of the editing
    removeChild(m_editBox);
    addEditBox(text, placeholder, hide);
    openKeyboard();
}

void PopEditBox::onEnterTransitionDidFinish() {
    Layout::onEnterTransitionDidFinish();
    openKeyboard();
}

void PopEditBox::openKeyboard() {
    scheduleOnce([this](float) { m_editBox->handleTouch(m_editBox, TouchEventType::ENDED); }, KEYBOARD_DELAY,
                 KEYBOARD_KEY);
}

void PopEditBox::interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) {
    m_isTouchLost = false;
    Layout::interceptChildTouch(type, sender, touch);
}

void PopEditBox::editBoxReturn(ui::EditBox* editBox) {
    m_isTouchLost = Director::getInstance()->getOpenGLView()->getNativeView()->isTypingEndedByTouch();
    // A touch ends the editing before any button hears of it: by the next frame it is known whether the user finished
    // the text, or went for the back button or the switch.
    const auto finish = [this, text = editBox->getText()](float) {
        if (isAnyPressed(m_backButton) || isAnyPressed(m_showPasswordToggle))
            return;
        if (m_isTouchLost) // the second click of a double click on what has opened the page
            return openKeyboard();
        const RefPtr<PopEditBox> self(this); // the callback may remove the page
        if (m_callback)
            m_callback(text);
        scheduleOnce([this](float) { removeFromParent(); }, CLOSE_DELAY, CLOSE_KEY);
    };
    scheduleOnce(finish, 0, FINISH_KEY);
}

void PopEditBox::editBoxCancelled(ui::EditBox*) {
    unschedule(FINISH_KEY);
    scheduleOnce([this](float) { removeFromParent(); }, 0, CLOSE_KEY);
}
