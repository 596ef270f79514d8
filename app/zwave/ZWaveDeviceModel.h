#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/zwave/ZWaveNode.h"
#include "engine/ui/Layout.h"

#include <json/value.h>

#include <vector>

/// A tile of a device's page: it shows a value as the device last reported it. Main thread only.
class ZWaveDeviceModel : public engine::ui::Layout, public ovq::EventCustomDelegate {
public:
    /// Null for models without a tile.
    static ZWaveDeviceModel* createByModelType(unsigned modelType, int deviceId);
    /// What the home page shows for such a device; null for models without a tile.
    static const char* getIcon(unsigned modelType);

    void onEnter() override;
    void onExit() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    using Layout::init;
    /// Of that height, and nearly as wide as the screen.
    bool init(float height);
    virtual void loadDevice(const ZWaveData::t_ZWaveDevice& device) = 0;
    /// A value that this device has reported.
    virtual void onReport(const ZWaveReport& report) = 0;

    const ZWaveNode& getNode() const { return m_node; }
    /// A refusal is shown, and the loss of the connection, unless the device has reported that value by then.
    void sendValue(const ZWaveAddress& address, const Json::Value& value, unsigned destination);

    template <class Tile>
    static Tile* createTile(int deviceId) {
        auto tile = engine::makeRef<Tile>();
        if (!tile->init())
            return nullptr;
        tile->load(deviceId);
        return tile.autorelease();
    }

private:
    void load(int deviceId);
    bool takeReply(const EventCustonServerFrame& reply);
    void watchConnection();

    ZWaveNode m_node;
    std::vector<int> m_awaitedReplies; // sequence numbers
    ZWaveAddress m_sentAddress;        // of the last command
    Json::Value m_sentValue;           // likewise; null once the device has reported it
};
