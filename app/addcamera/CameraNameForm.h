#pragma once

#include "app/net/account/CameraParameters.h"
#include "engine/ui/Layout.h"

#include <string>

class ItemPopEditBox;
class SelectItem;
enum class TextId;

/// What the new camera is called, and whether it looks indoors. Main thread only.
class CameraNameForm : public engine::ui::Layout {
public:
    static CameraNameForm* create(float width);

    const std::string& getCameraName() const;
    SensorType getSensorType() const;

private:
    void load();
    SelectItem* addChoice(TextId text, SensorType sensorType);
    void choose(SelectItem* item);

    // Children
    ItemPopEditBox* m_name = nullptr;
    SelectItem* m_sensorItem = nullptr; // the chosen one
};
