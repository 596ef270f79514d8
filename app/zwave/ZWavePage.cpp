#include "app/zwave/ZWavePage.h"
#include "app/ui/Pages.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/widgets/PopListView.h"
#include "app/zwave/ZWaveNode.h"

bool ZWavePage::request(FrameCommand command, unsigned destination, const MYJson::Value& body) {
    if (!requestQuietly(command, destination, body))
        return false;
    showBusyUntil(command);
    return true;
}

bool ZWavePage::requestQuietly(FrameCommand command, unsigned destination, const MYJson::Value& body) {
    const auto sequence = sendZWaveRequest(command, destination, body);
    if (!sequence)
        return false;
    m_lastSequences[command] = *sequence;
    awaitReply(command, *sequence);
    return true;
}

void ZWavePage::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (!isLate(*frame))
        FormPage::onServerFrameEvent(frame);
    const MYJson::Value& notice = ZWaveData::getInstance()->getNotice();
    if (!notice.isNull())
        onNotice(notice);
}

/// The reply to a request that another of the same kind has followed, or to another page's.
bool ZWavePage::isLate(const EventCustonServerFrame& frame) const {
    const auto last = m_lastSequences.find(frame.getCommand());
    return frame.getType() == FRAME_REPLY && last != m_lastSequences.end() && last->second != frame.getSequence() &&
           frame.getSequence() != UNKNOWN_REQUEST;
}

void ZWavePage::onReply(FrameCommand command, const MYJson::Value& reply) {
    onAnswer(command, jsonInt(reply, "status") == 1, reply);
}

void ZWavePage::showDeletion(const MYJson::Value& notice) {
    PopListView::showMessage(this,
                             getLangText(TextId::THE_ZWAVE_DEVICE) + "(" + jsonText(notice, "name") + ")" +
                                 getLangText(TextId::HAS_BEEN_DELETED),
                             goHome);
}
