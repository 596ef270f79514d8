#pragma once

#include "app/ui/widgets/MainIconImage.h"
#include "app/zwave/ZWaveNode.h"

#include <set>
#include <vector>

/// The tile of a Z-Wave device on the home page; a tap opens the device's page. Main thread only.
class ZWaveMainIcon : public MainIconImage {
public:
    /// One for each device that has a page or a state to show. A radio network is slow: sensors are asked for their
    /// state only if they aren't among `asked`, where they are noted.
    static std::vector<engine::ui::Widget*> createIconList(std::set<unsigned>& asked);
    /// Null for a device that the home page doesn't show.
    static ZWaveMainIcon* createByDevice(unsigned deviceId);

protected:
    bool init(const ZWaveData::t_ZWaveDevice& device, const std::string& picture);
    using MainIconImage::init;

    const ZWaveNode& getNode() const { return m_node; }
    /// For the state that it shows.
    virtual void askDevice() {}

private:
    ZWaveNode m_node;
};
