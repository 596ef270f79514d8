#pragma once

#include "app/net/AccountData.h"
#include "app/net/CameraHubEntry.h"
#include "app/ui/FormPage.h"
#include "app/ui/Pages.h"
#include "engine/core/RefPtr.h"

#include <vector>

class CameraInfoRows;

/// The settings of an IP camera, with or without a hub. Main thread only.
class UpdateCameraInfo : public FormPage {
public:
    static UpdateCameraInfo* create(engine::Size size, int cameraId, SettingsOpener opener);
    ~UpdateCameraInfo() override;

    /// Where there is no main scene, the way back leads to this layer, in a scene of its own. In a viewer it is the
    /// hub editor, if that opened this page.
    void setBackLayer(engine::Ref* layer);

    void onEnter() override;
    void onBack() override;

protected:
    bool expectsReply(FrameCommand command) const override;
    bool isMeantForAnother(const EventCustonServerFrame& frame, const Json::Value& reply) const override;
    void onReply(FrameCommand command, const Json::Value& reply) override;
    LateReplyAction getLateAction(FrameCommand command) const override;
    void onDone() override { save(); }

private:
    bool init(engine::Size size, int cameraId, SettingsOpener opener);
    using FormPage::init;

    void requestCameraInfo();
    void takeCamera(const Json::Value& info);
    void onSaved(FrameCommand command);

    void loadLayout();
    void showLayout2();
    void showContent(engine::ui::Layout* layout);

    void save();
    void confirmRemoval();
    void resetPortMapping();
    void leavePage();

    int m_cameraId = 0;
    SettingsOpener m_opener{};
    AccountData::CameraRecord m_cameraInfo;
    std::vector<CameraHubEntry> m_hubList;
    engine::RefPtr<engine::Node> m_backLayer;

    // One of the two is in the page's list. Null until first shown.
    engine::RefPtr<CameraInfoRows> m_rows;
    engine::RefPtr<engine::ui::Layout> m_alarmTrigger;
};
