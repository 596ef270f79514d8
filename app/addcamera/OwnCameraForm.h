#pragma once

#include "app/net/account/LanDevices.h"
#include "engine/ui/Layout.h"

#include <string>

namespace Json {
class Value;
}

class ItemPopEditBox;
class ItemSelectListStd;

/// What the user decides about a new camera of the program's own line. Main thread only.
class OwnCameraForm : public engine::ui::Layout {
public:
    static OwnCameraForm* create(float width, const LanDevice& camera);

    const std::string& getAddress() const { return m_address; }
    const std::string& getCameraName() const;
    /// 0 to 2, from the lowest.
    int getVideoLevel() const;
    /// Adds them to what the camera is sent.
    void writeTo(Json::Value& settings) const;

private:
    void load(const LanDevice& camera);
    void addVideoLevel();

    std::string m_address;

    // Children
    ItemPopEditBox* m_name = nullptr;
    ItemSelectListStd* m_alarmType = nullptr;
    ItemSelectListStd* m_videoLevel = nullptr;
};
