#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <set>
#include <string>

class BaseLayout;
class CameraParameters;
struct CameraRecord;
class UIEditCellButton;

/// Which place a camera's recordings are to go to.
struct StorageChoice {
    int cameraId = 0;
    int storageId = -1;  // that of a cloud storage, or one of the special ones
    bool isNew = false;  // picked by the user, and not saved yet
    std::set<int> tried; // cloud storages that the camera has only since they were picked here

    bool isKnown() const { return storageId != -1; }
};

/// To be called when the settings with that choice are saved: until then the camera's recordings go where they went
/// before. Frees the camera's other cloud storages. Binds the chosen one if that request was lost. Main thread only.
void settleStorage(const StorageChoice& choice);

/// Where a camera's recordings go, and whether it records all the time. A cloud storage is bound to the camera at once,
/// the rest is saved with the camera's settings. Main thread only.
class CameraStorageRows : public engine::ui::Layout {
public:
    enum class Places {
        CLOUD,    ///< the account's cloud storages
        ANYWHERE, ///< also the camera itself, and the storage that comes with it
    };

    /// Rows of that page. `onDrivePicked` runs when the user picks a storage in Google Drive. `former` is the choice of
    /// the rows that these replace.
    static CameraStorageRows* create(BaseLayout& page, const CameraRecord& camera, Places places,
                                     const std::function<void()>& onDrivePicked, const StorageChoice& former = {});

    /// Shows the cloud storage that the account has for the camera now, if the user hasn't chosen one here.
    void refresh(const CameraRecord& camera, Places places);

    StorageChoice getChoice() const { return {m_cameraId, m_storageId, m_isNewChoice, m_tried}; }
    /// From now on the camera may know of the choice, and needs the cloud storage until it has been told of another
    /// place.
    void keepTried() { m_tried.clear(); }
    void writeTo(CameraParameters& parameters) const;
    /// As shown.
    std::string getRecordingType() const;

private:
    void load(const CameraRecord& camera, Places places);
    void addPlan(const CameraParameters& parameters, Places places);
    void onPlanPicked();
    void showRecordingType();
    bool isContinuous() const;

    BaseLayout* m_page = nullptr;
    std::function<void()> m_onDrivePicked;
    int m_cameraId = 0;
    std::string m_serialNumber;
    int m_storageId = -1; // that of a cloud storage, or one of the special ones
    bool m_isNewChoice = false;
    std::set<int> m_tried;

    // Children
    UIEditCellButton* m_plan = nullptr;
    UIEditCellButton* m_recordingType = nullptr;
};
