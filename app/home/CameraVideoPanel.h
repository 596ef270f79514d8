#pragma once

#include "app/net/account/CameraParameters.h"
#include "engine/ui/Layout.h"

#include <string>

namespace engine::ui {
class ListView;
}

class ItemSelectListStd;
class UIEditCellButton;

/// How a camera's video uses bandwidth: by a level of quality, or by resolution, bit rate and frame rate. Tells how
/// much data that means in a month. Main thread only.
class CameraVideoPanel : public engine::ui::Layout {
public:
    /// An item of that list, which follows its changes of height.
    static CameraVideoPanel* create(engine::ui::ListView& list, const CameraParameters& parameters);

    /// Only what the chosen way uses.
    void writeTo(CameraParameters& parameters) const;

private:
    /// A choice of the manual way. Indexes are those of the rows' lists.
    struct Manual {
        int size = -1;          // -1 when the camera's list doesn't hold it
        std::string resolution; // such as "1280:720"; decides the bit rates
        int bitrate = 0;
        int framerate = 0;
    };

    void load(engine::ui::ListView& list, const CameraParameters& parameters);
    void showMode();
    void showAutoBandwidth();
    void showManualBandwidth(const Manual& choice);
    void onSizePicked();
    void showLevelHint();
    void showDataHint();
    void showHint(const std::string& text);

    engine::ui::ListView* m_list = nullptr;
    CameraParameters m_parameters; // as stored
    int m_shownMode = 0;
    int m_shownSize = -1;
    std::string m_resolution;

    // Children; those of the other way are null
    ItemSelectListStd* m_mode = nullptr;
    engine::ui::Layout* m_choices = nullptr; // holds the next four
    ItemSelectListStd* m_level = nullptr;
    UIEditCellButton* m_size = nullptr;
    ItemSelectListStd* m_bitrate = nullptr;
    ItemSelectListStd* m_framerate = nullptr;
    engine::ui::Layout* m_hint = nullptr;
};
