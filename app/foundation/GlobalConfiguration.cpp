#include "app/foundation/GlobalConfiguration.h"

#include "app/foundation/JsonHelpers.h"
#include "engine/platform/FileUtils.h"

#include <cstdlib>

// As in the service.json that comes with the program: the stand-in server on this machine.
std::string GatewayHost = "127.0.0.1";
std::string GatewayAddress = "127.0.0.1";
std::string LocalTestStorageUrl1 = "http://127.0.0.1:10001/s3bkt";
std::string LocalTestStorageUrl2 = "http://127.0.0.1:10001/test-recordings";
std::string GoogleDriveHost = "127.0.0.1:10001";
std::string B2DownloadHost = "127.0.0.1:10001";
std::string ChinaBucketSuffix = ".localhost:10001";
std::string LocalStorageHost = "devices.localhost";
std::string S3Domain = "localhost:10443";
std::string StorageAuthorities;
std::string FrameKey = "BrindlemarFrames";
std::string HelpCenterSalt = "BrindlemarHelpID";
std::string HelpCenterUrl;

const char* AppFontFile = "fonts/arial.ttf";
float SmallFontSize = 22;
float LargeFontSize = 32;
float LeftPartWidth = 0;

engine::Size VisibleSize;
float VisibleWidth = 1024;
float VisibleHeight = 768;
float HeightScale = 1;
float PopupWidth = 0;
float StatusBarHeight = 0;
std::string WritablePath;
std::string PlatformName;
std::string OsName;

int SelectedMode = 0;

std::string WebBaseUrl;
std::string FtpServerHost;
int FtpServerPort = 0;
std::string AccountIdText;
Json::Value FirmwareVersionTable = "";

std::string PushToken;
std::string VoipPushToken;
std::string ReturnUrlQuery;
int LastCameraId = 0;
bool CallAnswered = false;

bool InBackground = false;
bool PlayerWentToBackground = false;
engine::Clock::SteadyPoint BackgroundTime;

void loadServiceConfiguration() {
    const Json::Value service = stringToJson(engine::FileUtils::getInstance()->readTextFile("service.json"));
    const auto take = [&service](const char* member, std::string& value) {
        if (std::string text = jsonText(service, member); !text.empty())
            value = std::move(text);
    };
    take("gatewayHost", GatewayHost);
    take("gatewayAddress", GatewayAddress);
    take("localTestStorageUrl1", LocalTestStorageUrl1);
    take("localTestStorageUrl2", LocalTestStorageUrl2);
    take("googleDriveHost", GoogleDriveHost);
    take("b2DownloadHost", B2DownloadHost);
    take("chinaBucketSuffix", ChinaBucketSuffix);
    take("localStorageHost", LocalStorageHost);
    take("s3Domain", S3Domain);
    take("storageAuthorities", StorageAuthorities);
    take("frameKey", FrameKey);
    take("helpCenterSalt", HelpCenterSalt);
    take("helpCenterUrl", HelpCenterUrl);
    if (const char* gateway = std::getenv("BRINDLEMAR_GATEWAY"); gateway && *gateway) {
        GatewayHost = gateway;
        GatewayAddress = gateway; // the configured one belongs to another host
    }
}

std::string cameraPictureName(unsigned cameraId, unsigned addrId) {
    return AccountIdText + "_pub_" + std::to_string(cameraId) + std::to_string(addrId) + ".png";
}
