#include "app/player/VideoControls.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/SelectItem.h"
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

// Places of the buttons' middles, from one end of their bar
constexpr float FIRST_BUTTON = PAGE_MARGIN + BUTTON_SIZE / 2;
constexpr float SECOND_BUTTON = FIRST_BUTTON + BUTTON_SIZE + PAGE_MARGIN / 2.0F;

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
      m_bars(page, BAR_HEIGHT, 100),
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

// ---- Layouts

void VideoControls::showUpright() {
    m_bars.setAside();
    for (ui::Layout* panel : {m_topPanel, m_bottomPanel})
        panel->setVisible(true);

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
    const Size& page = m_page.getContentSize();
    m_bars.place({{0, page.height - BAR_HEIGHT}, {0, BAR_HEIGHT}}, {{0, 0}, {0, -BAR_REACH}});

    ui::Layout* top = &m_bars.getTop();
    ui::Layout* bottom = &m_bars.getBottom();
    constexpr float MIDDLE = BAR_HEIGHT / 2;
    place(m_backButton, top, FIRST_BUTTON, MIDDLE);
    if (m_cameraSwitch)
        place(m_cameraSwitch, top, FIRST_BUTTON + BUTTON_SIZE / 2 + PAGE_MARGIN + SWITCH_SIZE.width / 2, MIDDLE);
    place(m_timeLabel, top, page.width / 2, MIDDLE);
    place(m_eventsButton, top, page.width - SECOND_BUTTON, MIDDLE);
    place(m_settingButton, top, page.width - FIRST_BUTTON, MIDDLE);
    place(m_recordButton, top, 0.3f * page.width, MIDDLE);
    place(m_soundButton, bottom, FIRST_BUTTON, MIDDLE);
    place(m_talkButton, bottom, page.width - FIRST_BUTTON, MIDDLE);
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
