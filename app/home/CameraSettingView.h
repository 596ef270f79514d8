#pragma once

#include "app/home/CameraStorageRows.h"
#include "app/net/AccountData.h"
#include "app/ui/FormPage.h"
#include "app/ui/Pages.h"
#include "engine/core/RefPtr.h"

#include <memory>
#include <optional>

class CameraSettingRows;
enum class TextId;

/// The settings of a camera of the program's own line, or of a phone that works as one. Main thread only.
class CameraSettingView : public FormPage {
public:
    static CameraSettingView* create(engine::Size size, const AccountData::CameraRecord& camera, SettingsOpener opener);
    /// For the camera of this phone.
    static CameraSettingView* createForPhone(engine::Size size, const AccountData::CameraRecord& camera);

    CameraSettingView();
    ~CameraSettingView() override;

    /// The page that opened this one while the phone is a camera or a hub. The way back shows it in a scene of its own.
    /// In a viewer it is the hub editor, if that opened this one.
    void setBackLayer(engine::Ref* layer);

    void onEnter() override;
    void onBack() override;

protected:
    void onDone() override { save(); }
    bool expectsReply(FrameCommand command) const override;
    bool isMeantForAnother(const EventCustonServerFrame& frame, const Json::Value& reply) const override;
    void onReply(FrameCommand command, const Json::Value& reply) override;
    LateReplyAction getLateAction(FrameCommand command) const override;
    void stopWaiting() override;

private:
    enum class View { NOTHING, WAYS_OUT, LIST, WIFI, FIRMWARE };

    bool init(engine::Size size, const AccountData::CameraRecord& camera);
    using FormPage::init;
    void requestCameraInfo();
    void onCameraInfo(FrameCommand command, const Json::Value& reply);

    // Views

    void clearList(View view);
    /// With what the user has changed and not yet saved, when the page comes back from one that a row leads to.
    CameraRecord getEditedCamera() const;
    void loadLayout();
    void addActionRow(TextId title, void (CameraSettingView::*action)());
    void addCommandRows();
    void addDeleteButton();
    void addPhoneCameraRows();
    /// In place of the settings, which the service hasn't told.
    void showWaysOut();
    void showLayout3();
    void showFirmwareUpdating();

    // Saving

    void save();
    void sendEdit();
    void onOnline(const Json::Value& reply);
    void onSaved(const Json::Value& reply);

    // What the camera or the account does at once

    void checkFirmware();
    void offerFirmware(const Json::Value& reply);
    void onCameraCommand(const Json::Value& reply);
    void confirmReboot();
    void confirmDelete();
    void onDeleted(const Json::Value& reply);
    void requestDriveToken();
    void openDrivePage(const Json::Value& reply);

    // Ways out

    /// The home page; while the phone is a camera or a hub, the page before this one.
    void leave();
    void confirmLeaveCameraMode();
    static void leaveCameraMode();
    static void logout();

    AccountData::CameraRecord m_camera;
    bool m_isPhoneCamera = false;
    SettingsOpener m_opener{};
    engine::RefPtr<engine::Node> m_backLayer;

    View m_view = View::NOTHING;
    std::unique_ptr<CameraSettingRows> m_rows;  // while the list shows them
    std::optional<CameraRecord> m_editedCamera; // what they held last
    StorageChoice m_storage;                    // likewise

    int m_pendingReplies = 0; // of those that the list waits for
    bool m_hasCameraInfo = false;

    bool m_checksOnline = true;
    bool m_changesVideoStandard = false;
    bool m_restartsStream = false;
    std::string m_editBody; // as last sent
};
