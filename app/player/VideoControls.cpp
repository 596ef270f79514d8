#include "app/player/VideoControls.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/SelectItem.h"
#include "engine/core/actions/CallFuncN.h"
#include "engine/core/actions/MoveTo.h"
#include "engine/core/actions/Sequence.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr int Z_ORDER = 50;
constexpr Vec2 CENTER{0.5f, 0.5f};
constexpr float UPRIGHT = -90; // on the page

constexpr float PANEL_HEIGHT = 70;
constexpr float BAR_HEIGHT = 80;
constexpr float BAR_REACH = 173; // with what stands over the lower bar
constexpr float BUTTON_SIZE = 48;
constexpr Size SOUND_SIZE(64, 64);
constexpr Size SWITCH_SIZE(110, 64);
constexpr float NAME_WIDTH = 0.45f; // of the screen's
constexpr Size TIME_SIZE(210, 30);
constexpr float TIME_MARGIN = 10;
constexpr Color3B TIME_COLOR{50, 50, 75};
constexpr char START_RECORDING[] = "record_start_bt.png";
constexpr char STOP_RECORDING[] = "record_stop_bt.png";

// In seconds
constexpr float SLIDE_TIME = 0.5f;
constexpr float TIME_TO_HIDE = 5;

// Places of the buttons' middles, from one end of their bar
constexpr float FIRST_BUTTON = PAGE_MARGIN + BUTTON_SIZE / 2;
constexpr float SECOND_BUTTON = FIRST_BUTTON + BUTTON_SIZE + PAGE_MARGIN / 2.0F;

ui::Layout* createColoredLayout(const Size& size, const Color3B& color, std::uint8_t opacity) {
    ui::Layout* layout = createLayoutWithSize(size);
    layout->setBackgroundColorType(ui::Layout::BackgroundColorType::SOLID);
    layout->setBackgroundColor(color);
    layout->setBackgroundOpacity(opacity);
    layout->setTouchEnabled(true); // taps beside the buttons don't reach the picture
    return layout;
}

ui::Button* createButton(const std::string& image, const VideoControls::Action& action) {
    ui::Button* button = ui::Button::create(image);
    button->setClickCallback(action);
    return button;
}

SelectItem* createSwitch(const Size& size, const std::string& image, const std::string& selectedImage,
                         const VideoControls::Action& action) {
    SelectItem* item = SelectItem::create(size, image, selectedImage);
    item->setShowUnselectedImage(true);
    item->setAnchorPoint(CENTER);
    item->addClickEventListener(action);
    return item;
}

void place(Node* node, Node* parent, float x, float y) {
    const RefPtr<Node> hold(node);
    node->removeFromParent();
    parent->addChild(node);
    node->setPosition(Vec2(x, y));
}

} // namespace

VideoControls::VideoControls(Node& page, const std::string& cameraName, ui::Button& talkButton, const Actions& actions)
    : m_page(page),
      m_backButton(createButton("pub_back.png", actions.goBack)),
      m_settingButton(createButton("video-setting-icon.png", actions.openSettings)),
      m_eventsButton(createButton("video-event-alarms-icon.png", actions.openEvents)),
      m_timeLabel(ui::Text::create("", AppFontFile, SmallFontSize)),
      m_soundButton(createSwitch(SOUND_SIZE, "video-sound-icon.png", "video-sound-red-icon.png", actions.toggleSound)),
      m_recordButton(createButton(START_RECORDING, actions.toggleRecording)),
      m_talkButton(&talkButton) {
    if (actions.toggleCamera) {
        m_cameraSwitch = createSwitch(SWITCH_SIZE, "setting-switch-off-icon.png", "setting-switch-on-icon.png",
                                      actions.toggleCamera);
    }
    createPanels(cameraName, actions.showFullScreen);
    createBars();
    showUpright();
}

VideoControls::~VideoControls() = default;

void VideoControls::createPanels(const std::string& cameraName, const Action& showFullScreen) {
    const Size& page = m_page.getContentSize();
    const float width = page.height;
    const float topHeight = StatusBarHeight + PANEL_HEIGHT;
    m_topPanel = createColoredLayout({width, topHeight}, Color3B::BLACK, 120);
    m_topPanel->setPosition(Vec2(topHeight, 0));
    m_bottomPanel = createColoredLayout({width, PANEL_HEIGHT}, Color3B::BLACK, 120);
    m_bottomPanel->setPosition(Vec2(page.width, 0));
    for (ui::Layout* panel : {m_topPanel, m_bottomPanel}) {
        panel->setRotation(UPRIGHT);
        m_page.addChild(panel, Z_ORDER);
    }

    const int fontSize = static_cast<int>(LargeFontSize);
    ui::Text* name =
        ui::Text::create(ellipsizeText(cameraName, fontSize, NAME_WIDTH * width), AppFontFile, LargeFontSize);
    name->setAnchorPoint({0, 0.5f});
    place(name, m_topPanel, SECOND_BUTTON - BUTTON_SIZE / 2, PANEL_HEIGHT / 2);
    place(createButton("video-full-screen-icon.png", showFullScreen), m_bottomPanel, width - FIRST_BUTTON,
          PANEL_HEIGHT / 2);

    m_timeBand = createColoredLayout(TIME_SIZE, TIME_COLOR, 255);
    m_timeBand->setAnchorPoint(CENTER);
    place(m_timeBand, m_topPanel, width / 2, -TIME_SIZE.height / 2);
}

void VideoControls::createBars() {
    const Size size(m_page.getContentSize().width, BAR_HEIGHT);
    m_topBar = createColoredLayout(size, Color3B::BLACK, 100);
    m_bottomBar = createColoredLayout(size, Color3B::BLACK, 100);
    m_page.addChild(m_topBar, Z_ORDER);
    m_page.addChild(m_bottomBar, Z_ORDER);
}

// ---- Layouts

void VideoControls::showUpright() {
    m_state = State::UPRIGHT;
    for (ui::Layout* panel : {m_topPanel, m_bottomPanel})
        panel->setVisible(true);
    for (ui::Layout* bar : {m_topBar, m_bottomBar})
        bar->setVisible(false);

    const float width = m_topPanel->getContentSize().width;
    constexpr float MIDDLE = PANEL_HEIGHT / 2;
    place(m_backButton, m_topPanel, FIRST_BUTTON, MIDDLE);
    place(m_eventsButton, m_topPanel, width - SECOND_BUTTON, MIDDLE);
    place(m_settingButton, m_topPanel, width - FIRST_BUTTON, MIDDLE);
    place(m_timeLabel, m_timeBand, m_timeBand->getContentSize().width / 2, TIME_SIZE.height / 2);
    place(m_soundButton, m_bottomPanel, FIRST_BUTTON, MIDDLE);
    place(m_recordButton, m_bottomPanel, 0.65f * width, MIDDLE);
}

void VideoControls::showFullScreen() {
    for (ui::Layout* panel : {m_topPanel, m_bottomPanel})
        panel->setVisible(false);
    for (ui::Layout* bar : {m_topBar, m_bottomBar}) {
        bar->stopAllActions();
        bar->setVisible(true);
    }
    m_topBar->setPosition(Vec2(0, m_page.getContentSize().height - BAR_HEIGHT));
    m_bottomBar->setPosition(Vec2());
    m_state = State::SHOWN;
    keepShown();

    const float width = m_topBar->getContentSize().width;
    constexpr float MIDDLE = BAR_HEIGHT / 2;
    place(m_backButton, m_topBar, FIRST_BUTTON, MIDDLE);
    if (m_cameraSwitch)
        place(m_cameraSwitch, m_topBar, FIRST_BUTTON + BUTTON_SIZE / 2 + PAGE_MARGIN + SWITCH_SIZE.width / 2, MIDDLE);
    place(m_timeLabel, m_topBar, width / 2, MIDDLE);
    place(m_eventsButton, m_topBar, width - SECOND_BUTTON, MIDDLE);
    place(m_settingButton, m_topBar, width - FIRST_BUTTON, MIDDLE);
    place(m_recordButton, m_topBar, 0.3f * width, MIDDLE);
    place(m_soundButton, m_bottomBar, FIRST_BUTTON, MIDDLE);
    place(m_talkButton, m_bottomBar, width - FIRST_BUTTON, MIDDLE);
}

// ---- Bars of the full screen

void VideoControls::toggle() {
    if (m_state == State::HIDDEN)
        moveBars(State::SHOWN);
    else
        hide();
}

void VideoControls::hide() {
    if (m_state == State::SHOWN)
        moveBars(State::HIDDEN);
}

void VideoControls::keepShown() {
    m_timeToHide = TIME_TO_HIDE;
}

void VideoControls::update(float seconds) {
    if (m_state == State::SHOWN && (m_timeToHide -= seconds) < 0)
        hide();
}

void VideoControls::moveBars(State end) {
    const bool isShown = end == State::SHOWN;
    const auto onEnd = [this, end](Node*) {
        m_state = end;
        keepShown();
    };
    m_state = State::SLIDING;
    const Vec2 top(0, m_page.getContentSize().height - (isShown ? BAR_HEIGHT : 0));
    m_topBar->runAction(Sequence::create(MoveTo::create(SLIDE_TIME, top), CallFuncN::create(onEnd), nullptr));
    m_bottomBar->runAction(MoveTo::create(SLIDE_TIME, Vec2(0, isShown ? 0 : -BAR_REACH)));
}

// ---- What they show

void VideoControls::setTime(const std::string& time) {
    if (m_timeLabel->getString() == time)
        return;
    m_timeLabel->setString(time);
    // Some languages' digits need more room.
    const float width = std::max(TIME_SIZE.width, m_timeLabel->getContentSize().width + 2 * TIME_MARGIN);
    m_timeBand->setContentSize({width, TIME_SIZE.height});
    if (m_timeLabel->getParent() == m_timeBand)
        m_timeLabel->setPosition(Vec2(width / 2, TIME_SIZE.height / 2));
}

void VideoControls::setSoundOn(bool on) {
    m_soundButton->setSelected(!on);
}

void VideoControls::setCameraOn(bool on) {
    if (m_cameraSwitch)
        m_cameraSwitch->setSelected(on);
}

void VideoControls::setRecording(bool recording) {
    m_recordButton->loadNormalImage(recording ? STOP_RECORDING : START_RECORDING);
}
