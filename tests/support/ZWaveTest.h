#pragma once

#include "app/net/LinuxNetMgr.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/zwave/ZWavePages.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Scale9Sprite.h"
#include "tests/support/HomeTest.h"

/// A home with Z-Wave devices: the demonstration home with its hub, or one that only `receive` tells of.
class ZWaveTest : public HomeTest {
protected:
    static constexpr unsigned HUB = 13; // address ids
    static constexpr unsigned OTHER_HUB = 20;
    static constexpr unsigned HOME = 3607101442;
    static constexpr int LIGHT = 411;
    static constexpr int DIMMER = 412;
    static constexpr int GARAGE = 413;

    /// One device of the hub, node 2. `classes` are the values of its only instance.
    static void setDevice(const std::string& config, const std::string& classes) {
        MYJson::Value device;
        device["id"] = 5;
        device["addr_id"] = HUB;
        device["home_id"] = HOME;
        device["node_id"] = 2;
        device["name"] = "Hatch";
        device["custom_config"] = config;
        device["parameters"] = R"({"classes":{"1":)" + classes + "}}";
        MYJson::Value reply;
        reply["status"] = 1;
        reply["list"].append(device);
        ZWaveData::getInstance()->clear(); // what the former one has reported
        receive(FrameCommand::ZWAVE_DEVICE_LIST, FRAME_REPLY, jsonToString(reply));
    }

    static void notify(const std::string& notice) { receive(FrameCommand::ZWAVE_NOTICE, FRAME_REQUEST, notice); }
    static void report(int node, int classId, int index, const std::string& value, unsigned hub = HUB) {
        notify(R"({"type":2,"addrId":)" + std::to_string(hub) + R"(,"data":{"homeId":)" + std::to_string(HOME) +
               R"(,"nodeId":)" + std::to_string(node) + R"(,"instance":1,"classId":)" + std::to_string(classId) +
               R"(,"index":)" + std::to_string(index) + R"(,"value":)" + value + "}}");
    }
    /// As the hub tells of an inclusion (3) or an exclusion (4).
    static void progress(int command, int state, unsigned hub = HUB, int error = 0) {
        notify(R"({"type":3,"addrId":)" + std::to_string(hub) + R"(,"data":{"command":)" + std::to_string(command) +
               R"(,"commandStata":)" + std::to_string(state) + R"(,"commandError":)" + std::to_string(error) + "}}");
    }

    /// Of the requests with that command, so far, in compact text.
    std::vector<std::string> sentValues() const {
        std::vector<std::string> values;
        for (const MYJson::Value& frame : service.frames(FrameCommand::ZWAVE_SET_VALUE)) {
            std::string value = jsonToString(frame["body"]["value"]);
            value.pop_back(); // the line feed
            values.push_back(value);
        }
        return values;
    }
    bool waitForValues(std::size_t count) {
        return service.waitForFrame(FrameCommand::ZWAVE_SET_VALUE, count, [this] { host().refresh(); });
    }

    static bool isConnected() { return LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED; }

    void tapBack() {
        tap({54, 1059});
        host().refresh(2);
    }

    /// The picture with that file name, anywhere on the screen.
    static engine::ui::ImageView* findPicture(const std::string& name) {
        const auto* texture = engine::Director::getInstance()->getTextureCache()->getTextureForKey(name);
        return texture ? findPicture(*screen(), *texture) : nullptr;
    }

private:
    static engine::ui::ImageView* findPicture(engine::Node& node, const engine::Texture2D& texture) {
        if (auto* view = dynamic_cast<engine::ui::ImageView*>(&node))
            if (auto* picture = dynamic_cast<engine::ui::Scale9Sprite*>(view->getRendererNode()))
                if (picture->getSprite() && picture->getSprite()->getTexture() == &texture)
                    return view;
        for (engine::Node* child : node.getChildren())
            if (auto* found = findPicture(*child, texture))
                return found;
        return nullptr;
    }
};
