#pragma once

#include "app/zwave/ZWavePage.h"

class UIEditInfoCellLayout;

/// What can be done with a Z-Wave controller, once it has turned out to be there. Main thread only.
class ZWaveControllerSettings : public ZWavePage {
public:
    static ZWaveControllerSettings* create(engine::Size size, unsigned addrId, unsigned homeId);

    void onEnter() override;
    void onBack() override;

protected:
    void onAnswer(FrameCommand command, bool isSuccess, const Json::Value& reply) override;

private:
    void showLayoutList();
    void addAction(const std::string& title, const std::function<void()>& onTap);
    void addPasswordView();
    void confirmReset();
    void reset();
    void showLayoutReset();

    unsigned m_addrId = 0; // the hub's
    unsigned m_homeId = 0;
    UIEditInfoCellLayout* m_password = nullptr; // within the page's list while that asks for it
};
