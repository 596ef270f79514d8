#include "app/foundation/JsonHelpers.h"
#include "app/home/Main.h"
#include "app/net/AccountData.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/widgets/PopListView.h"
#include "bench/support/HeadlessScreen.h"
#include "tests/support/LaunchValues.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

// A hub reports 1,000 values at once, while the home page shows 50 motion sensors. "Time" is the whole frame's, drawing
// included: on a machine that does nothing else it must stay below the 16.7 ms that a display gives. Run with
// GALLIUM_NOOP=1 in the environment to leave the software rasteriser out.

using namespace engine;

namespace {

constexpr int SENSORS = 50;
constexpr int REPORTS = 1000;

class Home : private TemporaryHome, public HeadlessScreen {
public:
    Home() {
        setLaunchValues();
        WritablePath = path();
        AccountData::getInstance();
        ZWaveData::getInstance();

        MYJson::Value reply;
        reply["status"] = 1;
        for (int node = 1; node <= SENSORS; ++node) {
            MYJson::Value device;
            device["id"] = device["node_id"] = node;
            device["addr_id"] = 13;
            device["home_id"] = 7;
            device["name"] = "Sensor " + std::to_string(node);
            device["custom_config"] = R"({"icon":8})";
            device["parameters"] = R"({"classes":{"1":{"48":{"0":{"type":"bool","value":false}}}}})";
            reply["list"].append(device);
        }
        EventCustonServerFrame frame(FRAME_AES, 0, 0, 0, FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY,
                                     jsonToString(reply));
        ovq::EventCustonListenerManager::getInstance()->dispatchFrame(frame);

        scene().addChild(Main::create(VisibleSize));
        for (int i = 0; i < 10; ++i)
            refresh();
        PopListView::close(); // which says that there is no server
    }
};

Home& home() {
    static auto* const home = new Home; // the engine ends with the process
    return *home;
}

/// The last ones change what the page shows.
void postReports(int count, int round) {
    for (int i = REPORTS - count; i < REPORTS; ++i) {
        const std::string body = R"({"type":2,"addrId":13,"data":{"homeId":7,"nodeId":)" +
                                 std::to_string(SENSORS - i % SENSORS) +
                                 R"(,"instance":1,"classId":48,"index":0,"value":)" +
                                 ((i / SENSORS + round) % 2 == 0 ? "true}}" : "false}}");
        ovq::EventCustonListenerManager::getInstance()->postServerFrame(FRAME_AES, i, 13, 1, FrameCommand::ZWAVE_NOTICE,
                                                                        FRAME_REQUEST, body);
    }
}

void frameWithReports(benchmark::State& state) {
    Home& page = home();
    int round = 0;
    for (auto _ : state) {
        state.PauseTiming();
        postReports(static_cast<int>(state.range(0)), ++round);
        state.ResumeTiming();
        ovq::EventCustonListenerManager::getInstance()->updateData(0);
        page.refresh();
    }
}

} // namespace

// One report is the yardstick: the page is drawn anew for it, too.
BENCHMARK(frameWithReports)->Arg(1)->Arg(REPORTS)->Unit(benchmark::kMillisecond);
