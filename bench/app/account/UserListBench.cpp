#include "app/account/UserInfoList.h"
#include "app/net/FrameCommands.h"

#include "app/foundation/JsonHelpers.h"
#include "bench/support/HeadlessScreen.h"
#include "engine/ui/ListView.h"
#include "tests/support/LaunchValues.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

#include <string>

// An account of 500 users. Run with GALLIUM_NOOP=1 in the environment to leave the software rasteriser out.

using namespace engine;

namespace {

constexpr int USERS = 500;

class Users : private TemporaryHome, public HeadlessScreen {
public:
    Users() {
        setLaunchValues();

        MYJson::Value list;
        list["status"] = 1;
        for (int id = 1; id <= USERS; ++id) {
            MYJson::Value user;
            user["id"] = id;
            user["first_name"] = "Maximilian " + std::to_string(id);
            user["last_name"] = "Lindqvist";
            list["userList"].append(user);
        }
        m_reply =
            EventCustonServerFrame(FRAME_PLAIN, 0, 0, 0, FrameCommand::USER_GET_LIST, FRAME_REPLY, jsonToString(list));
    }

    UserInfoList* open() {
        scene().removeAllChildren();
        auto* page = UserInfoList::create(VisibleSize);
        scene().addChild(page);
        return page;
    }
    void fill(UserInfoList& page) { page.onServerFrameEvent(&m_reply); }

private:
    EventCustonServerFrame m_reply;
};

Users& users() {
    static auto* const users = new Users; // the engine ends with the process
    return *users;
}

/// From the server's reply to the first frame with the rows.
void build(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        UserInfoList* page = users().open();
        users().refresh();
        state.ResumeTiming();
        users().fill(*page);
        users().refresh();
    }
}

void scrollFrame(benchmark::State& state) {
    UserInfoList* page = users().open();
    users().fill(*page);
    users().refresh();
    ui::ListView* list = nullptr;
    for (Node* child : page->getChildren())
        if (auto* view = dynamic_cast<ui::ListView*>(child))
            list = view;
    int frame = 0;
    for (auto _ : state) {
        list->jumpToVerticalPercent(static_cast<float>(frame++ % 1000) / 10);
        users().refresh();
    }
}

BENCHMARK(build)->Unit(benchmark::kMillisecond);
BENCHMARK(scrollFrame)->Unit(benchmark::kMillisecond);

} // namespace
