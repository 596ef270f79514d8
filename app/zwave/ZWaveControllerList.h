#pragma once

#include "app/ui/FormPage.h"

/// The account's Z-Wave controllers, by the names of their hubs. Main thread only.
class ZWaveControllerList : public FormPage {
public:
    static ZWaveControllerList* create(engine::Size size);

    void onBack() override;

protected:
    bool expectsReply(FrameCommand command) const override { return command == FrameCommand::ZWAVE_CONTROLLER_LIST; }
    void onReply(FrameCommand command, const Json::Value& reply) override { loadLayout(); }

private:
    void loadLayout();
};
