#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/platform/Clock.h"

#include <cstdint>
#include <string>

namespace Json {
class Value;
}

// The program's process-wide values. Those of the service and of the machine are set by the launch, before the first
// thread that reads them, and never again: any thread may read them. The others belong to the main thread; what the
// connection threads need of them stands in ConnectionValues.h as well. Lengths are in the units of the design size,
// 640 wide.

// ---- Fixed

inline constexpr char APP_VERSION[] = "1.0.12";
inline constexpr char APP_BUILD[] = "Build 2017072104";

/// Port of the gateway, and of application servers that name none.
inline constexpr std::uint16_t DEFAULT_SERVER_PORT = 18004;

inline constexpr char BACKGROUND_IMAGE[] = "background.png";
inline constexpr char BUTTON_BACKGROUND_IMAGE[] = "buttonbg.png";

/// Separators, frames and secondary texts.
inline constexpr engine::Color3B LIGHT_GREY{202, 203, 204};
/// A hint in an empty field mustn't look like a text that someone typed.
inline engine::Color4B toHintColor(const engine::Color3B& color) {
    return {color.r, color.g, color.b, 128};
}

inline constexpr int PAGE_MARGIN = 30;
inline constexpr int STANDARD_ROW_HEIGHT = 80;
inline constexpr int SMALL_ROW_HEIGHT = 60;
inline constexpr float TOP_BAR_HEIGHT = 80;

// ---- The service, from service.json. Any thread.

extern std::string GatewayHost;
/// Dotted decimal, for when the host name can't be resolved.
extern std::string GatewayAddress;
/// Base addresses of recordings that lie in the local test bucket.
extern std::string LocalTestStorageUrl1;
extern std::string LocalTestStorageUrl2;
/// Where other recordings are fetched from: the hosts of two storages, and what follows the bucket in the host names of
/// a third.
extern std::string GoogleDriveHost;
extern std::string B2DownloadHost;
extern std::string ChinaBucketSuffix;
/// Stands in the addresses of recordings that a device of the account keeps itself; their port is its address id.
extern std::string LocalStorageHost;
/// Where recordings are uploaded to: S3 hosts are called bucket.s3.region.domain.
extern std::string S3Domain;
/// A PEM file of authorities that uploads trust besides the system's; mostly there is none.
extern std::string StorageAuthorities;
/// Key of encrypted frames until a sign-in has brought another: 16 characters.
extern std::string FrameKey;
/// Goes into the name under which the help center knows an account.
extern std::string HelpCenterSalt;
/// Empty when the service has none.
extern std::string HelpCenterUrl;

/// Takes the service's addresses from the resource "service.json"; what that lacks stays as it is. Once, at launch.
/// The environment's BRINDLEMAR_GATEWAY, a host name or an address, holds over the gateway named there.
void loadServiceConfiguration();

// ---- Set with the language. Main thread only.

extern const char* AppFontFile;
extern float SmallFontSize;
extern float LargeFontSize;
/// How far the menu pane slides.
extern float LeftPartWidth;

// ---- The machine, set at launch. Any thread.

extern engine::Size VisibleSize;
/// The same as plain numbers, which also hold before the launch.
extern float VisibleWidth;
extern float VisibleHeight;
/// The visible height in relation to the design's 1136.
extern float HeightScale;
extern float PopupWidth;
extern float StatusBarHeight;
/// Ends with "/".
extern std::string WritablePath;
/// Names that the service's servers know.
extern std::string PlatformName;
extern std::string OsName;

// ---- Set while running. Main thread only.

/// The `DeviceMode` to sign in with; 0 until it is chosen.
extern int SelectedMode;

extern std::string WebBaseUrl;
extern std::string FtpServerHost;
extern int FtpServerPort;
/// The account's id in decimal.
extern std::string AccountIdText;
/// The file of the writable folder with the latest picture of a camera.
std::string cameraPictureName(unsigned cameraId, unsigned addrId);
/// Camera type to newest firmware version; an empty text until the server has told.
extern Json::Value FirmwareVersionTable;

/// Device tokens of remote notifications, in hexadecimal.
extern std::string PushToken;
extern std::string VoipPushToken;
/// Query of the last address opened with the program's own scheme.
extern std::string ReturnUrlQuery;
/// The camera to open when a door-bell call is answered; 0 without a call.
extern int LastCameraId;
extern bool CallAnswered;

extern bool InBackground;
/// Cleared by its reader, the player's page.
extern bool PlayerWentToBackground;
/// When the program went to the background the last time.
extern engine::Clock::SteadyPoint BackgroundTime;
