#include "app/player/TalkBack.h"

#include "app/media/sound/AudioController.h"
#include "app/net/EventCustonServerFrame.h"
#include "app/net/FrameCommands.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/core/actions/FadeTo.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/Sequence.h"
#include "engine/ui/Button.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float BLINK = 0.25f; // seconds each way
constexpr std::uint8_t DIMMED = 70;

// What command 80 begins with
constexpr char SOUND = 1;
constexpr char END = 2;

} // namespace

TalkBack::TalkBack(ButtonSize size, const std::function<void()>& onClick)
    : m_size(size),
      m_button(ui::Button::create("video-mic-icon.png")) {
    m_button->setClickCallback([onClick](Ref*) { onClick(); });
    showIdle();
}

TalkBack::~TalkBack() = default;

void TalkBack::start(int cameraAddress) {
    m_cameraAddress = cameraAddress;
    m_microphone = std::make_unique<AudioController>(CAACEncoder::Framing::ADTS);
    m_microphone->setAacCallback([this](const std::string& aac) {
        if (!aac.empty())
            send(SOUND + aac);
    });
    m_microphone->startRecord();

    m_button->setColor(Color3B::RED);
    m_button->setScale(m_size == ButtonSize::LARGE ? 4 : 1.3f);
    m_button->runAction(
        RepeatForever::create(Sequence::create(FadeTo::create(BLINK, DIMMED), FadeTo::create(BLINK, 255))));
}

void TalkBack::end() {
    if (!isOn())
        return;
    m_microphone->finishRecord();
    m_microphone.reset();
    send(std::string(1, END));
    showIdle();
}

void TalkBack::send(const std::string& body) {
    LinuxNetMgr* network = LinuxNetMgr::getInstance();
    int number = 0;
    // Before the renewed sign-in the service would refuse it.
    if (!network->isLoggedIn() ||
        !network->sendFrame(FrameCommand::PLAYER_SOUND, FRAME_REQUEST, body, FRAME_PLAIN, m_cameraAddress, &number))
        return;
    m_firstNumber = std::min(m_firstNumber.load(), number);
}

bool TalkBack::isLate(const EventCustonServerFrame& reply) const {
    return reply.isLateFor(m_firstNumber);
}

void TalkBack::disable() {
    m_microphone.reset();
    showIdle();
    m_button->setColor(Color3B::GRAY);
    m_button->setTouchEnabled(false);
}

void TalkBack::enable() {
    m_button->setTouchEnabled(true);
    showIdle();
}

bool TalkBack::lacksMicrophone() const {
    return m_microphone && m_microphone->lacksMicrophone();
}

void TalkBack::showIdle() {
    m_button->stopAllActions();
    m_button->setOpacity(255);
    m_button->setColor(Color3B::WHITE);
    m_button->setScale(m_size == ButtonSize::LARGE ? 2 : 1);
}
