#include "app/zwave/ZWavePairingPage.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/ProgressContent.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "app/zwave/ZWavePages.h"
#include "engine/ui/ListView.h"

using namespace engine;

namespace {

constexpr float WORKING_SECONDS = 30;
constexpr char TIMEOUT[] = "timeout";

/// "commandStata" of a hub's notice.
enum HubState : int { WAITS_FOR_BUTTON = 4, HAS_FOUND_DEVICE = 7, HAS_FINISHED = 8 };

} // namespace

bool ZWavePairingPage::init(const Size& size, unsigned addrId, unsigned homeId, const Way& way) {
    m_addrId = addrId;
    m_homeId = homeId;
    m_way = way;
    return ZWavePage::init(size, getLangText(TextId::ZWAVE_HUB_TITLE));
}

void ZWavePairingPage::onEnter() {
    ZWavePage::onEnter();
    request(m_way.start, m_addrId);
}

void ZWavePairingPage::onExit() {
    if (isHubBusy())
        LinuxNetMgr::getInstance()->sendFrame(FrameCommand::ZWAVE_STOP_PAIRING, FRAME_REQUEST, "{}", FRAME_AES,
                                              static_cast<int>(m_addrId));
    ZWavePage::onExit();
}

void ZWavePairingPage::onBack() {
    openZWaveController(m_addrId, m_homeId);
}

// ---- What the hub tells

void ZWavePairingPage::onAnswer(FrameCommand /*command*/, bool isSuccess, const MYJson::Value& /*reply*/) {
    if (!isSuccess)
        showText(TextId::CONTROLLER_OFFLINE);
    else if (m_state == State::ASKED) // its first notice may have come before
        showState(State::ACCEPTED);
}

void ZWavePairingPage::onNotice(const MYJson::Value& notice) {
    if (jsonInt(notice, "type") != PAIRING_PROGRESS)
        return;
    const MYJson::Value& hub = jsonMember(notice, "addrId");
    const MYJson::Value& progress = jsonMember(notice, "data");
    const bool isOurs = hub.isNull() || jsonUint(hub) == m_addrId;
    if (isOurs && jsonInt(progress, "command") == m_way.hubCommand)
        onProgress(progress);
}

void ZWavePairingPage::onProgress(const MYJson::Value& progress) {
    switch (jsonInt(progress, "commandStata")) {
    case WAITS_FOR_BUTTON:
        showState(State::WAITING);
        break;
    case HAS_FOUND_DEVICE:
        showState(State::WORKING);
        break;
    case HAS_FINISHED:
        onFinished();
        break;
    default:
        break;
    }
}

// ---- What the user sees

void ZWavePairingPage::showState(State state) {
    m_state = state;
    if (state == State::WORKING)
        showWorking();
    else if (state == State::DONE)
        showLine(getLangText(TextId::DEVICE_REMOVED));
    else
        showLine(getLangText(state == State::WAITING ? m_way.pressButton : TextId::WAIT_PATIENTLY));
}

void ZWavePairingPage::showLine(const std::string& text) {
    unschedule(TIMEOUT);
    getList()->removeAllItems();
    addRow(createLayoutWithSize({getContentSize().width, 0.3f * getContentSize().height}));
    addRow(UITemplateLayout::create())->loadTitle({getContentSize().width, ROW_HEIGHT}, text);
}

void ZWavePairingPage::showWorking() {
    unschedule(TIMEOUT);
    getList()->removeAllItems();
    addRow(createProgressContent(getContentSize(), getLangText(m_way.working)));
    scheduleOnce([this](float) { showFailure(m_way.timeout); }, WORKING_SECONDS, TIMEOUT);
}

void ZWavePairingPage::showFailure(TextId text) {
    showLine(getLangText(text));
    showText(text);
}
