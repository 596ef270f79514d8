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
    if (!sendZWaveRequest(command, destination, body))
        return false;
    awaitReply(command);
    return true;
}

void ZWavePage::onServerFrameEvent(EventCustonServerFrame* frame) {
    FormPage::onServerFrameEvent(frame);
    const MYJson::Value& notice = ZWaveData::getInstance()->getNotice();
    if (!notice.isNull())
        onNotice(notice);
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
