#pragma once

#include "app/ui/FormPage.h"
#include "engine/core/RefPtr.h"

#include <map>
#include <memory>

class HubContral;
class HubListItem;
class ItemPopEditBox;
class ItemSwitchButtonStd;
class UITemplateLayout;
struct CameraRecord;

/// This device as a hub: the cameras around it with what each does, and the hub's settings. The hub works for as long
/// as the page exists, also behind a camera's settings. Main thread only.
class HubLayout : public FormPage {
public:
    static HubLayout* create(engine::Size size);

    HubLayout();
    ~HubLayout() override;

    /// The page of this device as a camera, where the way back leads. It has its own ways out of the mode.
    void setBackLayer(engine::Ref* layer);

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;
    void onBack() override;

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void onReply(FrameCommand command, const Json::Value& reply) override;
    LateReplyAction getLateAction(FrameCommand command) const override;

private:
    bool init(engine::Size size);
    using FormPage::init;

    bool isShowingSettings() const { return m_nameRow != nullptr; }
    void clearList();
    void showName();

    void showCameras();
    void loadCameras();
    void addCamera(const CameraRecord& camera);
    /// Whether the service can reach this hub.
    void showState();
    void showActivities();

    void showSettings();
    void takeSettings();
    void addWaysOut();
    void save();
    void confirmModeChange();
    void changeMode();
    void logout();

    std::shared_ptr<HubContral> m_contral;
    engine::RefPtr<engine::Node> m_backLayer;

    // In the list, while it shows the cameras
    UITemplateLayout* m_state = nullptr;
    engine::ui::Layout* m_cameras = nullptr;
    std::map<int, HubListItem*> m_items; // by the camera's id

    // In the list, while it shows the settings
    ItemPopEditBox* m_nameRow = nullptr;
    ItemSwitchButtonStd* m_sirenRow = nullptr;

    std::string m_savedSettings; // as last sent
};
