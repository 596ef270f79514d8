#pragma once

#include "app/home/CameraStorageRows.h"
#include "app/net/account/AccountRecords.h"

#include <functional>
#include <string>

namespace engine::ui {
class ListView;
}

class CameraVideoPanel;
class DetectionRow;
class ItemPopEditBox;
class ItemSelectListStd;
class ItemSwitchButtonStd;
enum class TextId;

/// The settings of a camera as rows of a page's list. Its owner drops this object together with the rows. Main thread
/// only.
class CameraSettingRows {
public:
    /// Rows of that page, in its list. `onDrivePicked` runs when the user picks a storage in Google Drive. `storage` is
    /// what the rows that these replace held.
    CameraSettingRows(BaseLayout& page, engine::ui::ListView& list, const CameraRecord& camera,
                      const std::function<void()>& onDrivePicked, const StorageChoice& storage = {});
    /// PAL or NTSC.
    void addVideoStandard();

    const std::string& getName() const;
    /// Over the camera's own parameters: what no row shows is to stay.
    void writeTo(CameraParameters& parameters) const;
    StorageChoice getStorage() const { return m_storage->getChoice(); }
    void keepTriedStorage() { m_storage->keepTried(); }

private:
    void addCamera();
    void addDetection();
    void addRecording(BaseLayout& page, const std::function<void()>& onDrivePicked, const StorageChoice& storage);

    template <class Row>
    Row* add(Row* row);
    ItemSwitchButtonStd* addSwitch(TextId title, bool value);
    ItemSelectListStd* addList(TextId title, const std::vector<TextId>& choices, int index);

    engine::ui::ListView& m_list;
    const CameraRecord m_camera;

    // Rows; the last two are null for cameras without them
    ItemPopEditBox* m_name = nullptr;
    ItemSwitchButtonStd* m_live = nullptr;
    ItemSwitchButtonStd* m_audio = nullptr;
    ItemSwitchButtonStd* m_flip = nullptr;
    DetectionRow* m_motion = nullptr;
    DetectionRow* m_sound = nullptr;
    ItemSelectListStd* m_alarmMode = nullptr;
    CameraStorageRows* m_storage = nullptr;
    CameraVideoPanel* m_video = nullptr;
    ItemSelectListStd* m_sensorType = nullptr;
    ItemSelectListStd* m_torchMode = nullptr;
    UIEditCellButton* m_videoStandard = nullptr;
};
