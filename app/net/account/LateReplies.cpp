#include "app/net/account/LateReplies.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/FrameFormat.h"

#include <map>

namespace {

struct LateReplies final : ovq::EventCustomDelegate {
    void onServerFrameEvent(EventCustonServerFrame* frame) override {
        const FrameCommand command = frame->getCommand();
        if (frame->getType() != FRAME_REPLY)
            return;
        if (isSignIn(command))
            actions.clear(); // their replies went with the connection
        const auto expected = actions.extract(command);
        if (!expected || AccountData::getInstance()->getUserId() == -1)
            return;
        const MYJson::Value reply = stringToJson(frame->getBody());
        if (jsonInt(reply, "status") == 1)
            expected.mapped()(reply);
    }

    std::map<FrameCommand, LateReplyAction> actions;
};

LateReplies& getLateReplies() {
    static auto* const instance = new LateReplies;
    return *instance;
}

} // namespace

void expectLateReply(FrameCommand command, const LateReplyAction& action) {
    getLateReplies().actions[command] = action;
    ovq::EventCustonListenerManager::getInstance()->addListener(&getLateReplies());
}

void forgetLateReply(FrameCommand command) {
    getLateReplies().actions.erase(command);
}
