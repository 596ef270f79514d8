#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>

class BaseLayout;
class CameraParameters;
struct CameraRecord;
class UIEditCellButton;

/// Where a camera's recordings go, and whether it records all the time. A cloud storage is bound to the camera at once,
/// the rest is saved with the camera's settings. Main thread only.
class CameraStorageRows : public engine::ui::Layout {
public:
    enum class Places {
        CLOUD,    ///< the account's cloud storages
        ANYWHERE, ///< also the camera itself, and the storage that comes with it
    };

    /// Rows of that page. `onDrivePicked` runs when the user picks a storage in Google Drive.
    static CameraStorageRows* create(BaseLayout& page, const CameraRecord& camera, Places places,
                                     const std::function<void()>& onDrivePicked);

    /// Shows the cloud storage that the account has for the camera now, if the user hasn't chosen one here.
    void refresh(const CameraRecord& camera, Places places);

    void writeTo(CameraParameters& parameters) const;
    /// As shown.
    std::string getRecordingType() const;
    /// To be called when the settings are saved: the request that bound or freed a cloud storage may have been lost.
    void confirmCloudStorage() const;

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

    // Children
    UIEditCellButton* m_plan = nullptr;
    UIEditCellButton* m_recordingType = nullptr;
};
