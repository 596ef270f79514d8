#include "app/net/EventCustonListenerManager.h"

#include <benchmark/benchmark.h>

#include <array>

// Frames a second from a connection's thread to 30 screens that pick out none of them.

namespace {

class Screen : public ovq::EventCustomDelegate {
public:
    void onServerFrameEvent(EventCustonServerFrame* frame) override {
        m_picked += frame->getCommand() == FrameCommand::USER_RESET_CODE ? 1 : 0;
    }

private:
    int m_picked = 0;
};

void deliver(benchmark::State& state) {
    constexpr int BURST = 1000;
    auto* manager = ovq::EventCustonListenerManager::getInstance();
    std::array<Screen, 30> screens;
    for (Screen& screen : screens)
        manager->addListener(&screen);
    const std::string body(200, 'x');
    for ([[maybe_unused]] auto pass : state) {
        for (int i = 0; i < BURST; ++i)
            manager->postServerFrame(FRAME_AES, i, -1, 4660, FrameCommand::CAMERA_LIST, FRAME_REPLY, body);
        manager->updateData(0);
    }
    for (Screen& screen : screens)
        manager->removeListener(&screen);
    state.SetItemsProcessed(state.iterations() * BURST);
}
BENCHMARK(deliver);

} // namespace
