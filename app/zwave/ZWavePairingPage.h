#pragma once

#include "app/foundation/LangText.h"
#include "app/zwave/ZWavePage.h"

/// Where a hub takes a device in or out: it waits for the user to press a button on the device. Whoever leaves the page
/// ends the waiting, or the next button pressed at home would count. Main thread only.
class ZWavePairingPage : public ZWavePage {
public:
    void onEnter() override;
    void onExit() override;
    void onBack() override;

protected:
    /// What is different between the two ways.
    struct Way {
        FrameCommand start;
        int hubCommand; // "command" of the hub's notices about it
        TextId pressButton;
        TextId working;
        TextId timeout;
    };
    enum class State {
        ASKED = 0,
        ACCEPTED = 2,
        WAITING = 3, // for the button
        DONE = 4,
        WORKING = 5,
    };

    using ZWavePage::init;
    bool init(const engine::Size& size, unsigned addrId, unsigned homeId, const Way& way);

    void onAnswer(FrameCommand command, bool isSuccess, const Json::Value& reply) override;
    void onNotice(const Json::Value& notice) override;

    virtual void onProgress(const Json::Value& progress);
    virtual void onFinished() = 0;
    /// Whether the hub still has to be told that nobody waits any more.
    virtual bool isHubBusy() const = 0;

    State getState() const { return m_state; }
    unsigned getAddrId() const { return m_addrId; }
    unsigned getHomeId() const { return m_homeId; }
    void showState(State state);
    /// In place of all else.
    void showLine(const std::string& text);
    /// The same, also in a box: there is nothing more to wait for.
    void showFailure(TextId text);

private:
    void showWorking();

    unsigned m_addrId = 0; // the hub's
    unsigned m_homeId = 0;
    Way m_way{};
    State m_state = State::ASKED;
};
