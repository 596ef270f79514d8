#pragma once

#include "app/addcamera/NewIpCamera.h"
#include "app/addcamera/WizardPage.h"
#include "app/foundation/BackgroundJob.h"
#include "app/net/ipcamera/PortForwarding.h"
#include "app/net/ipcamera/StreamSearch.h"
#include "engine/core/RefPtr.h"

#include <memory>
#include <string>
#include <vector>

class CameraNameForm;
class CameraSearch;
class IpCameraForm;
class ItemPopEditBox;
class ListItemLayout;
class ModelForm;

/// Adds an IP camera of any make: finds it in the local network, finds out how its picture is reached, and from where.
/// The searching is done by workers, which end when the page leaves the stage. Main thread only.
class AddCameraView : public WizardPage {
public:
    static AddCameraView* create(engine::Size size);
    ~AddCameraView() override;

    void onEnter() override;
    void onExit() override;
    /// Takes what the workers have found.
    void update(float seconds) override;
    void onBack() override;
    void backView() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void onReply(FrameCommand command, const Json::Value& reply) override;
    void onNext() override;

private:
    enum class Step { NONE, HUB, MODEL, DETECT, ADDRESS, SIGN_IN, DETAILS, PUBLIC_ADDRESS, NAME };

    void showHubs();
    void showModel();
    void showDetection();
    void showAddresses();
    void showSignIn();
    void showDetails();
    void showPublicAddress(const PublicAddress& address);
    void showName();

    void selectHub(const CameraHubEntry& hub, ListItemLayout* row);
    void detect();
    void selectAddress(const std::string& address, ListItemLayout* row);
    // The busy indicator of the two jobs below. The back key ends them.
    void showWork();
    void hideWork();
    void stopWork();

    void searchStream();
    void onStreamSearched(const StreamSearchResult& result);
    void takeDetails();
    void takePublicAddress();
    void addCamera();
    void onAdded(int id);

    Step m_step = Step::NONE;
    NewIpCamera m_camera;
    std::vector<IpCameraInfo> m_streamSources; // of every model that was chosen
    bool m_isTestWanted = false;               // whether the service should reach the new camera

    // Null until first shown
    engine::RefPtr<engine::ui::Layout> m_hubRows;
    engine::RefPtr<ModelForm> m_modelForm;
    engine::RefPtr<engine::ui::Layout> m_signInForm;
    engine::RefPtr<IpCameraForm> m_detailsForm;
    engine::RefPtr<CameraNameForm> m_nameForm;

    // Children of the forms
    ListItemLayout* m_selectedHubRow = nullptr;
    ListItemLayout* m_selectedAddressRow = nullptr;
    ItemPopEditBox* m_username = nullptr;
    ItemPopEditBox* m_password = nullptr;
    ItemPopEditBox* m_publicIp = nullptr;
    ItemPopEditBox* m_publicPort = nullptr;

    std::vector<std::string> m_shownHosts;
    std::unique_ptr<CameraSearch> m_search; // while the page is on the stage
    bool m_isWorking = false;
    BackgroundJob<StreamSearchResult> m_streamSearch;
    BackgroundJob<PublicAddress> m_portForwarding;
};
