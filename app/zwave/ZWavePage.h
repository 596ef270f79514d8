#pragma once

#include "app/ui/FormPage.h"

#include <json/value.h>

#include <map>

/// The base of the pages about Z-Wave hubs and their devices. What they send goes out at once, or the user reads that
/// it can't; only the replies to that are the page's. Main thread only.
class ZWavePage : public FormPage {
public:
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    /// With the busy indicator until the reply has come.
    bool request(FrameCommand command, unsigned destination, const Json::Value& body = Json::objectValue);
    bool requestQuietly(FrameCommand command, unsigned destination, const Json::Value& body = Json::objectValue);

    void onReply(FrameCommand command, const Json::Value& reply) final;
    virtual void onAnswer(FrameCommand command, bool isSuccess, const Json::Value& reply) = 0;
    /// What a hub tells all who are signed in.
    virtual void onNotice(const Json::Value& notice) {}

    /// Says which device has been deleted; then home.
    void showDeletion(const Json::Value& notice);

private:
    bool isLate(const EventCustonServerFrame& frame) const;

    std::map<FrameCommand, int> m_lastSequences; // of the latest request with each command
};
