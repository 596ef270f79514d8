#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

namespace Json {
class Value;
}

namespace engine {
class Node;
}

namespace engine::ui {
class Widget;
}

class BaseLayout;
struct AddedCamera;
struct CameraRecord;
struct HubRecord;

// The ways from one page to another. Pages don't know each other: what stands behind each way is said in one place,
// app/shell/Pages.cpp. Main thread only.

// ---- Whole screens

void goToLogin();
/// Signs in again from the stored session, or shows the login screen when there is none.
void autoLoginOrLogin();
/// Lets a new user choose what this device is to be.
void goToModeChoice();
/// The same for somebody who has signed in.
void goToModeChange();

/// Opens the main screen of a `DeviceMode`. False for any other number.
bool openMainScreen(int mode);
/// The same for the mode that the server's yes to a sign-in names. Keeps what that tells of this device as a camera.
bool openMainScreenOf(const Json::Value& signInReply);

// ---- Pages of the main screen

void goHome();
/// Opens the menu beside the page, or closes it.
void toggleMenu();
/// True when it was open.
bool closeMenu();

void openLiveView(const CameraRecord& camera);
/// Shows what the camera recorded from a moment on, in milliseconds since 1970.
void openRecording(const CameraRecord& camera, std::int64_t moment);
/// Opens the camera of the answered door-bell call, if there is one.
void openLastCamera();

/// What the camera has noticed.
void openCameraEvents(const CameraRecord& camera);
/// Shows that the camera installs new firmware.
void openFirmwareUpdate(const CameraRecord& camera);

/// The way back from a camera's settings leads where they were opened.
enum class SettingsOpener { LIVE_VIEW, HUB_EDITOR };
/// The settings keep the hub editor for the way back, so that what was entered there isn't lost.
void openCameraSettings(const CameraRecord& camera, SettingsOpener opener, BaseLayout* hubEditor = nullptr);
void leaveCameraSettings(const CameraRecord& camera, SettingsOpener opener, const engine::Node* hubEditor);

void openHubEditor(const HubRecord& hub);
void openSecurity();
void openAddCamera();
/// The same for a camera of another make.
void openAddIpCamera();
void openCameraTest(const AddedCamera& camera);
/// Hands the sign-in to a television box in the local network.
void openTvBox();

void openEvents();
void openNotifications();
void openScenes();
void openTriggers();
void openCloudStorage();
/// Of the account and the program.
void openPreferences();
void openAbout();

/// One tile for each Z-Wave device that the account's controllers know, for the home page. Sensors are asked for their
/// state only if they aren't among `asked`, where they are noted: the page makes its tiles anew with each change.
std::vector<engine::ui::Widget*> createZWaveTiles(std::set<unsigned>& asked);

// ---- Pages that settings lead to. While this device is a camera or a hub they are scenes of their own, from which the
// way leads back to `page`.

/// Those of this device as a camera.
void openOwnCameraSettings(BaseLayout& page);
/// Those of a camera that has this device as its hub, or is it.
void openHubCameraSettings(BaseLayout& page, int cameraId);
/// From the pages that the next two open. The page comes back as the user left it.
void returnToSettings(engine::Node& page);
void openSchedules(BaseLayout& page, int cameraId);
void openCloudStorage(BaseLayout& page);
