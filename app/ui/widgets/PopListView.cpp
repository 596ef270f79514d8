#include "app/ui/widgets/PopListView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/OverlayRotation.h"
#include "app/ui/widgets/PopListItem.h"
#include "app/ui/widgets/PopupCard.h"
#include "app/ui/widgets/PopupOwner.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Scene.h"
#include "engine/platform/SurfaceView.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr Color3B GREY{106, 106, 106};
constexpr Color3B ACCENT{47, 111, 235};
constexpr Vec2 CENTER{0.5f, 0.5f};

constexpr int OWN_Z_ORDER = 110;
constexpr int LIST_Z_ORDER = 10;
constexpr int MESSAGE_Z_ORDER = 100;
constexpr int CONFIRM_Z_ORDER = 1000;
constexpr float CLOSE_DELAY = 0.2f; // seconds, to let the user see the mark
constexpr char CLOSE_KEY[] = "closeSelf";

constexpr char MAIN_BUTTON_IMAGE[] = "pop-button-main.png";
constexpr char OTHER_BUTTON_IMAGE[] = "pop-button-bg-icon.png";
constexpr char WHITE_IMAGE[] = "res/pub_bu_white.png";
constexpr float PART_HEIGHT = 80; // of the buttons, and of a message of one line
constexpr float MESSAGE_WIDTH = 0.9f;
constexpr float MESSAGE_PADDING = 20;
constexpr float MESSAGE_OVERLAP = 10; // with the blank row at the top of the list

/// Null while nothing can be shown: there is no running scene, or it is being replaced.
Scene* getStage() {
    Scene* scene = Director::getInstance()->getRunningScene();
    return scene && scene->isRunning() ? scene : nullptr;
}

UITemplateLayout* createTitleRow(const Size& size, const std::string& title, int fontSize) {
    UITemplateLayout* row = UITemplateLayout::create();
    row->loadTitle(size, title);
    row->setTitleFontSize(fontSize);
    row->setTitleColor(GREY);
    return row;
}

void setTitle(ui::Button* button, const std::string& title) {
    if (button)
        button->setTitleText(title);
}

void setFontSize(ui::Button* button, int size) {
    if (button)
        button->setTitleFontSize(static_cast<float>(size));
}

void setTitleColor(ui::Button* button, const Color3B& color) {
    if (button)
        button->setTitleColor(color);
}

} // namespace

// ---- Message boxes

PopListView* PopListView::createMessageBox(const std::string& title, const std::string& message,
                                           const Action& onClose) {
    PopListView* box = PopupWidth > 0 ? create(Buttons::OK, message) : nullptr;
    if (!box)
        return nullptr;
    const bool withMessage = !message.empty();
    const float above = withMessage ? 30 : 26;
    const float titleHeight = withMessage ? 30 : 40;
    const float below = withMessage ? 30 : 20;
    box->addItem(createLayoutWithSize({PopupWidth, above}));
    box->addItem(createTitleRow({PopupWidth, titleHeight}, title.empty() ? "Error" : title,
                                static_cast<int>(SmallFontSize) + 2));
    box->addItem(createLayoutWithSize({PopupWidth, below}));
    if (onClose)
        box->m_closeCallback = [onClose](Ref*) { onClose(); };
    box->finishMessageBox();
    return box;
}

void PopListView::finishMessageBox() {
    m_layoutMode = LayoutMode::ATTACHED;
    setOkButtonTitle(getLangText(TextId::OK));
    setOkButtonFontSize(static_cast<int>(LargeFontSize));
    refreshLayout();
    setName(NAME);
}

void PopListView::show(Scene& scene, Node* owner, int zOrder) {
    if (zOrder == MESSAGE_Z_ORDER)
        scene.removeChildByName(NAME);
    scene.addChild(this, zOrder);
    const auto turn = [this] {
        const Vec2 middle(VisibleSize.width / 2, VisibleSize.height / 2);
        for (Node* node : std::initializer_list<Node*>{this, m_shade}) {
            node->setAnchorPoint(CENTER);
            node->setPosition(middle);
        }
        setRotation(getOverlayRotation());
        m_shade->setRotation(-getOverlayRotation()); // it still covers the screen
    };
    turn();
    followOverlayRotation(*this, turn);
    if (owner)
        tieToOwner(*this, *owner);
}

void PopListView::showFor(Node& owner) {
    setName(LIST_NAME);
    if (Scene* scene = getStage())
        show(*scene, &owner, LIST_Z_ORDER);
}

void PopListView::showMessage(const std::string& title, const std::string& message) {
    showMessage(NOBODY, title, message, {});
}

void PopListView::showMessage(Node* owner, const std::string& title, const Action& onClose) {
    showMessage(owner, title, "", onClose);
}

void PopListView::showMessage(Node* owner, const std::string& title, const std::string& message,
                              const Action& onClose) {
    Scene* scene = getStage();
    if (PopListView* box = scene ? createMessageBox(title, message, onClose) : nullptr)
        box->show(*scene, owner, MESSAGE_Z_ORDER);
}

void PopListView::showMessageOn(Node* node, const std::string& title, const Action& onClose) {
    PopListView* box = getStage() && node ? createMessageBox(title, "", onClose) : nullptr;
    if (box)
        box->showOn(*node);
}

void PopListView::showOn(Node& node) {
    setAnchorPoint(CENTER);
    const Size& area = node.getContentSize();
    setPosition(Vec2(area.width / 2, area.height / 2 + 40));
    m_shade->setContentSize(area);
    m_shade->setPosition(Vec2(VisibleSize.width / 2, VisibleSize.height / 2) - getPosition());
    getStage()->removeChildByName(NAME);
    node.removeChildByName(NAME);
    node.addChild(this, MESSAGE_Z_ORDER);
}

void PopListView::showOffer(Node* owner, const std::string& title, const std::string& buttonTitle,
                            const Action& onAccept) {
    Scene* scene = getStage();
    PopListView* box = scene ? createMessageBox(title, "", {}) : nullptr;
    if (!box)
        return;
    box->setOkButtonTitle(buttonTitle);
    box->m_okCallback = onAccept;
    box->show(*scene, owner, MESSAGE_Z_ORDER);
}

void PopListView::showMessageWithOffer(Node* owner, const std::string& title, const std::string& buttonTitle,
                                       const Action& onAccept) {
    Scene* scene = getStage();
    PopListView* box = scene ? createConfirmBox(title, {}, onAccept) : nullptr;
    if (!box)
        return;
    box->setCancelButtonTitle(buttonTitle);
    box->show(*scene, owner, MESSAGE_Z_ORDER);
}

void PopListView::showNotice(const std::string& heading, const std::string& text) {
    Scene* scene = getStage();
    PopListView* box = scene ? create(Buttons::OK, "") : nullptr;
    if (!box)
        return;
    box->addItem(createTitleRow({PopupWidth, 40}, heading, static_cast<int>(SmallFontSize) + 2));
    UITemplateLayout* row = createTitleRow({PopupWidth, 60}, text, static_cast<int>(LargeFontSize));
    row->setTitleColor(Color3B::BLACK);
    box->addItem(row);
    box->addItem(createLayoutWithSize({PopupWidth, 20}));
    box->finishMessageBox();
    box->show(*scene, NOBODY, MESSAGE_Z_ORDER);
}

PopListView* PopListView::createConfirmBox(const std::string& title, const Action& onOk, const Action& onCancel) {
    PopListView* box = create(Buttons::OK_AND_CANCEL);
    if (!box)
        return nullptr;
    const Size rowSize(VisibleSize.width - 80, 30);
    box->addItem(createLayoutWithSize(rowSize));
    box->addItem(createTitleRow(rowSize, title, static_cast<int>(LargeFontSize)));
    box->addItem(createLayoutWithSize(rowSize));
    box->m_okCallback = onOk;
    box->m_cancelCallback = onCancel;
    box->m_layoutMode = LayoutMode::ATTACHED;
    box->setOkButtonTitle(getLangText(TextId::OK));
    box->setCancelButtonTitle(getLangText(TextId::CANCEL));
    box->setButtonsFontSize(static_cast<int>(LargeFontSize));
    box->refreshLayout();
    box->setName(NAME);
    return box;
}

void PopListView::showConfirm(Node* owner, const std::string& title, const Action& onOk, const Action& onCancel) {
    Scene* scene = getStage();
    if (PopListView* box = scene ? createConfirmBox(title, onOk, onCancel) : nullptr)
        box->show(*scene, owner, CONFIRM_Z_ORDER);
}

void PopListView::showConfirmOn(Node* node, const std::string& title, const Action& onOk) {
    PopListView* box = getStage() && node ? createConfirmBox(title, onOk, {}) : nullptr;
    if (box)
        box->showOn(*node);
}

void PopListView::showWarning(Node* owner, const std::string& title, const Action& onOk) {
    Scene* scene = getStage();
    PopListView* box = scene ? createConfirmBox(title, onOk, {}) : nullptr;
    if (!box)
        return;
    box->preferCancel();
    box->show(*scene, owner, CONFIRM_Z_ORDER);
}

PopListView* PopListView::findOn(const Node& node) {
    return dynamic_cast<PopListView*>(node.getChildByName(NAME));
}

void PopListView::close() {
    if (const Scene* scene = Director::getInstance()->getRunningScene())
        closeOn(*scene);
}

bool PopListView::closeOn(const Node& node) {
    PopListView* popUp = findOn(node);
    if (popUp)
        popUp->closeSelf();
    return popUp != nullptr;
}

bool PopListView::accept() {
    const Scene* scene = Director::getInstance()->getRunningScene();
    return scene && acceptOn(*scene);
}

bool PopListView::acceptOn(const Node& node) {
    PopListView* popUp = findOn(node);
    if (!popUp || !popUp->m_okButton)
        return false;
    popUp->answer(popUp->m_prefersCancel ? &PopListView::m_cancelCallback : &PopListView::m_okCallback);
    return true;
}

// ---- Building

PopListView* PopListView::create() {
    auto view = makeRef<PopListView>();
    return view->init() ? view.autorelease() : nullptr;
}

PopListView* PopListView::create(Buttons buttons) {
    return create(buttons, "");
}

PopListView* PopListView::create(Buttons buttons, const std::string& message) {
    auto view = makeRef<PopListView>();
    return view->init(buttons, message) ? view.autorelease() : nullptr;
}

PopListView::PopListView() = default;

PopListView::~PopListView() = default;

bool PopListView::init() {
    return init(Buttons::NONE, "");
}

bool PopListView::init(Buttons buttons, const std::string& message) {
    if (!Layout::init())
        return false;
    m_buttons = buttons;
    setContentSize(VisibleSize);
    loadLayout(message);
    return true;
}

void PopListView::loadLayout(const std::string& message) {
    setLocalZOrder(OWN_Z_ORDER);
    float listHeight = VisibleSize.height - PART_HEIGHT;

    m_shade = createShade(VisibleSize);
    addChild(m_shade);
    m_card = PopupCard::create();
    addChild(m_card);

    m_listView = ui::ListView::create();
    m_listView->setAnchorPoint(CENTER);
    m_listView->setPosition(Vec2(VisibleSize.width / 2, VisibleSize.height / 2));
    m_listView->setEventCallback([this](Ref* sender, ui::ListView::EventType type) { onListEvent(sender, type); });
    m_listView->setBackgroundImageNineSlice(true);
    m_listView->setBackgroundImage(WHITE_IMAGE);
    addChild(m_listView);

    if (!message.empty()) {
        listHeight -= PART_HEIGHT;
        addMessageLayout(message);
    }
    if (m_buttons != Buttons::NONE) {
        listHeight -= PART_HEIGHT;
        addButtons();
    }
    m_maxListHeight = static_cast<int>(listHeight);
    m_listView->setContentSize({PopupWidth, listHeight});
}

void PopListView::addMessageLayout(const std::string& message) {
    m_messageLayout = createLayoutWithSize({PopupWidth, PART_HEIGHT});
    m_messageLayout->setAnchorPoint(CENTER);
    m_messageLayout->setBackgroundColorType(BackgroundColorType::SOLID);
    m_messageLayout->setBackgroundColor(Color3B::WHITE);
    addChild(m_messageLayout);

    ui::Text* text = ui::Text::create(message, AppFontFile, LargeFontSize);
    text->setHorizontalAlignment(TextHAlignment::CENTER);
    text->setVerticalAlignment(TextVAlignment::CENTER);
    text->setTextColor(Color4B::BLACK);
    text->setPosition(Vec2(PopupWidth / 2, 0.3f * PART_HEIGHT));
    m_messageLayout->addChild(text);

    const float width = MESSAGE_WIDTH * PopupWidth;
    if (text->getAutoRenderSize().width <= width)
        return;
    text->setUseRendererSize(false);
    text->setLabelDimensions({width, 0});
    const float height = text->getRendererSize().height;
    text->setContentSize({width, height});
    text->setPosition(Vec2(PopupWidth / 2, height / 2));
    m_messageLayout->setContentSize({PopupWidth, height + MESSAGE_PADDING});
}

void PopListView::addButtons() {
    const float center = VisibleSize.width / 2;
    if (m_buttons == Buttons::OK) {
        const Size size(PopupWidth - 2 * PAGE_MARGIN, PART_HEIGHT);
        m_okButton = addButton("OK", MAIN_BUTTON_IMAGE, size, center, &PopListView::m_okCallback);
        return;
    }
    // One margin between the two, and half of one more than that on each side.
    const Size size(PopupWidth / 2 - 1.5f * PAGE_MARGIN, PART_HEIGHT);
    const float offset = PopupWidth / 4 - PAGE_MARGIN / 4.0f;
    m_okButton = addButton("OK", MAIN_BUTTON_IMAGE, size, center - offset, &PopListView::m_okCallback);
    m_cancelButton = addButton("Cancel", OTHER_BUTTON_IMAGE, size, center + offset, &PopListView::m_cancelCallback);
    m_cancelButton->setTitleColor(ACCENT);
}

void PopListView::preferCancel() {
    m_prefersCancel = true;
    const Size size = m_okButton->getContentSize();
    m_okButton->loadNormalImage(OTHER_BUTTON_IMAGE);
    m_okButton->setTitleColor(ACCENT);
    m_cancelButton->loadNormalImage(MAIN_BUTTON_IMAGE);
    m_cancelButton->setTitleColor(Color3B::WHITE);
    for (ui::Button* button : {m_okButton, m_cancelButton})
        button->setContentSize(size); // a new picture brings its own
}

ui::Button* PopListView::addButton(const std::string& title, const std::string& image, const Size& size, float x,
                                   Action PopListView::*callback) {
    ui::Button* button = ui::Button::create(image);
    button->setNineSliceEnabled(true);
    button->setContentSize(size);
    button->setPressedZoom(0);
    button->setPosition(Vec2(x, 0));
    button->setTitleFontName(AppFontFile);
    button->setTitleText(title);
    button->setTitleColor(Color3B::WHITE);
    button->setClickCallback([this, callback](Ref*) { answer(callback); });
    addChild(button);
    return button;
}

void PopListView::answer(Action PopListView::*callback) {
    const RefPtr<PopListView> self(this); // the callback may remove the pop-up
    if (const Action action = this->*callback)
        action();
    closeSelf();
}

// ---- Changing

void PopListView::addItem(const std::string& text) {
    addItem(PopListItem::create(text));
}

void PopListView::addItem(ui::Widget* item) {
    m_listView->appendItem(item);
}

void PopListView::selectItem(int index) {
    if (auto* item = dynamic_cast<PopListItem*>(m_listView->getItem(index))) {
        m_selectedIndex = index;
        item->setSelected(true);
    }
}

void PopListView::refreshSelectionMarks() {
    for (ui::Widget* item : m_listView->getItems())
        if (auto* row = dynamic_cast<PopListItem*>(item))
            row->setSelected(row == m_selectedItem);
}

void PopListView::setOkButtonTitle(const std::string& title) {
    setTitle(m_okButton, title);
}

void PopListView::setOkButtonFontSize(int size) {
    setFontSize(m_okButton, size);
}

void PopListView::setOkButtonColor(const Color3B& color) {
    ::setTitleColor(m_okButton, color);
}

void PopListView::setCancelButtonTitle(const std::string& title) {
    setTitle(m_cancelButton, title);
}

void PopListView::setCancelButtonColor(const Color3B& color) {
    ::setTitleColor(m_cancelButton, color);
}

void PopListView::setButtonsFontSize(int size) {
    setFontSize(m_cancelButton, size);
    setFontSize(m_okButton, size);
}

void PopListView::resizeList() {
    int height = 0;
    for (const ui::Widget* item : m_listView->getItems())
        height = static_cast<int>(static_cast<float>(height) + item->getContentSize().height);
    m_listView->setContentSize({PopupWidth, static_cast<float>(std::min(height, m_maxListHeight))});
}

void PopListView::refreshLayout() {
    resizeList();
    const bool isAttached = m_layoutMode == LayoutMode::ATTACHED;
    const float halfHeight = m_listView->getContentSize().height / 2;
    const float middle = m_listView->getPositionY();
    const float bottom = middle - (isAttached ? halfHeight : 2 * halfHeight);
    for (ui::Button* button : {m_okButton, m_cancelButton})
        if (button)
            button->setPositionY(bottom - button->getContentSize().height / 2);
    if (m_messageLayout) {
        const float overlap = isAttached ? MESSAGE_OVERLAP : 0;
        m_messageLayout->setPosition(
            Vec2(VisibleSize.width / 2, middle + halfHeight + m_messageLayout->getContentSize().height / 2 - overlap));
    }
    placeCard();
}

void PopListView::placeCard() {
    const ui::Widget* highest = m_messageLayout ? static_cast<ui::Widget*>(m_messageLayout) : m_listView;
    const ui::Widget* lowest = m_listView;
    for (const ui::Button* button : {m_okButton, m_cancelButton})
        if (button)
            lowest = button;
    const float top = highest->getPositionY() + highest->getContentSize().height / 2;
    const float bottom = lowest->getPositionY() - lowest->getContentSize().height / 2;
    m_card->lieUnder({(VisibleSize.width - PopupWidth) / 2, bottom, PopupWidth, top - bottom});
}

void PopListView::refreshListView() {
    m_listView->refreshItems();
}

// ---- Touches

void PopListView::onEnter() {
    Layout::onEnter();
    SurfaceView::endTextEditingIfAny();
    registerEvent();
}

void PopListView::onExit() {
    Layout::onExit();
    getEventDispatcher()->removeEventListener(m_touchListener);
    m_touchListener = nullptr;
}

void PopListView::registerEvent() {
    m_touchListener = EventListenerTouchOneByOne::create();
    m_touchListener->setConsumesTouches(true);
    m_touchListener->onTouchBegan = [](Touch*, Event*) { return true; };
    m_touchListener->onTouchEnded = [this](Touch*, Event*) { closeSelf(); };
    getEventDispatcher()->addListenerWithNodePriority(m_touchListener, this);
}

void PopListView::onListEvent(Ref* /*sender*/, ui::ListView::EventType type) {
    if (type != ui::ListView::EventType::SELECTION_ENDED)
        return;
    m_selectedIndex = m_listView->getSelectedIndex();
    m_selectedItem = m_listView->getItem(m_selectedIndex);
    refreshSelectionMarks();
    scheduleOnce([this](float) { closeSelf(); }, CLOSE_DELAY, CLOSE_KEY);
}

void PopListView::closeSelf() {
    const RefPtr<PopListView> self(this);
    if (const CloseCallback callback = m_closeCallback)
        callback(this);
    removeFromParent();
}
