#include "app/phonecam/CameraControls.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/CurrentTimeText.h"
#include "app/ui/widgets/SelectItem.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr float BAR_HEIGHT = 80;
constexpr float MIDDLE = BAR_HEIGHT / 2;
constexpr Size ICON_SIZE(80, 80);
constexpr Size SWITCH_SIZE(110, 64);
constexpr float NOTICE_MARGIN = 36;

TextId textOf(CameraControls::Notice notice) {
    switch (notice) {
    case CameraControls::Notice::MOTION:
        return TextId::MOTION;
    case CameraControls::Notice::SOUND:
        return TextId::SOUND;
    case CameraControls::Notice::RECORDING:
        return TextId::RECORDING_SHORT;
    case CameraControls::Notice::STOPPED:
        return TextId::STOPPED;
    case CameraControls::Notice::IDLE:
        break;
    }
    return TextId::IDLE;
}

} // namespace

CameraControls::CameraControls(Node& page, const Actions& actions)
    : m_page(page),
      m_bars(page, BAR_HEIGHT, 120),
      m_torch(createToggle(ICON_SIZE, "torch-toggle-off.png", "torch-toggle-on.png", actions.toggleTorch)),
      m_camera(
          createToggle(ICON_SIZE, "camera-back-camera-icon.png", "camera-back2-camera-icon.png", actions.switchCamera)),
      m_recordingMark(ui::ImageView::create("camera-Rec-icon.png")),
      m_notice(ui::Text::create("", AppFontFile, LargeFontSize)),
      m_liveSwitch(
          createToggle(SWITCH_SIZE, "setting-switch-off-icon.png", "setting-switch-on-icon.png", actions.toggleLive)),
      m_clock(CurrentTimeText::create(AppFontFile, SmallFontSize)),
      m_settings(createButton("video-setting-icon.png", actions.openSettings)),
      m_hub(createButton("camera-hub-menu-icon.png", actions.openHub)) {
    m_notice->setAnchorPoint({1, 0.5f});
    for (Node* node : std::initializer_list<Node*>{m_torch, m_camera, m_recordingMark, m_notice})
        m_bars.getTop().addChild(node);
    for (Node* node : std::initializer_list<Node*>{m_liveSwitch, m_clock, m_settings, m_hub})
        m_bars.getBottom().addChild(node);
    show(Notice::IDLE);
    layOut(false);
}

ui::Button* CameraControls::createButton(const char* image, const std::function<void()>& action) {
    ui::Button* button = ui::Button::create(image);
    button->setClickCallback([this, action](Ref*) {
        m_bars.keepShown();
        action();
    });
    return button;
}

SelectItem* CameraControls::createToggle(const Size& size, const char* image, const char* selectedImage,
                                         const std::function<void()>& action) {
    SelectItem* toggle = SelectItem::create(size, image, selectedImage);
    toggle->setShowUnselectedImage(true);
    toggle->setAnchorPoint({0.5f, 0.5f});
    toggle->addClickEventListener([this, action](Ref*) {
        m_bars.keepShown();
        action();
    });
    return toggle;
}

void CameraControls::layOut(bool isUpright) {
    const Size& page = m_page.getContentSize();
    const float width = isUpright ? page.height : page.width;
    for (ui::Layout* bar : {&m_bars.getTop(), &m_bars.getBottom()}) {
        bar->setContentSize({width, BAR_HEIGHT});
        bar->setRotation(isUpright ? -90 : 0);
    }
    if (isUpright)
        m_bars.place({{BAR_HEIGHT, 0}, {-BAR_HEIGHT, 0}}, {{page.width, 0}, {BAR_HEIGHT, 0}});
    else
        m_bars.place({{0, page.height - BAR_HEIGHT}, {0, BAR_HEIGHT}}, {{0, 0}, {0, -BAR_HEIGHT}});

    m_torch->setPosition(Vec2(PAGE_MARGIN + ICON_SIZE.width / 2, MIDDLE));
    m_camera->setPosition(Vec2(width / 2, MIDDLE));
    m_notice->setPosition(Vec2(width - NOTICE_MARGIN, MIDDLE));
    placeNotice();
    m_liveSwitch->setPosition(Vec2(PAGE_MARGIN + SWITCH_SIZE.width / 2, MIDDLE));
    m_clock->setPosition(Vec2(width / 2, MIDDLE));
    m_clock->setVisible(!isUpright);
    m_settings->setPosition(Vec2(width * 0.85f, MIDDLE));
    m_hub->setPosition(Vec2(width - PAGE_MARGIN - m_hub->getContentSize().width / 2, MIDDLE));
}

// ---- What they show

void CameraControls::setTorch(bool isThere, bool isOn) {
    m_torch->setVisible(isThere);
    m_torch->setSelected(isOn);
}

void CameraControls::setBackCamera(bool isBack) {
    m_camera->setSelected(!isBack);
}

void CameraControls::setLive(bool isLive) {
    m_liveSwitch->setSelected(isLive);
    m_clock->setStopped(!isLive);
}

void CameraControls::show(Notice notice) {
    const bool isQuiet = notice == Notice::IDLE || notice == Notice::STOPPED;
    const Color3B& color = isQuiet ? Color3B::WHITE : Color3B::RED;
    m_notice->setString(getLangText(textOf(notice)));
    m_notice->setColor(color);
    m_recordingMark->setColor(color);
    placeNotice();
}

void CameraControls::placeNotice() {
    m_recordingMark->setPosition(
        Vec2(m_notice->getPositionX() - m_notice->getContentSize().width - PAGE_MARGIN, MIDDLE));
}
