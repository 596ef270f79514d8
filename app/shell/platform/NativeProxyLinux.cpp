#include "app/shell/platform/NativeProxyLinux.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/media/capture/source/NightLight.h"
#include "app/shell/platform/CMUUIDManager.h"
#include "app/shell/platform/DoorbellCall.h"
#include "app/shell/platform/PhotoAlbum.h"
#include "engine/platform/Host.h"

#include <gio/gio.h>
#include <sys/utsname.h>

#include <algorithm>
#include <fstream>
#include <memory>
#include <sstream>

namespace {

std::string takeText(char* text) {
    const std::unique_ptr<char, decltype(&g_free)> owned(text, g_free);
    return text ? text : "";
}

} // namespace

std::string NativeProxyLinux::getSystemName() {
    return takeText(g_get_os_info(G_OS_INFO_KEY_NAME));
}

std::string NativeProxyLinux::getSystemVersion() {
    std::string version = takeText(g_get_os_info(G_OS_INFO_KEY_VERSION_ID));
    utsname kernel;
    if (version.empty() && ::uname(&kernel) == 0) // a distribution without releases
        version = kernel.release;
    return version;
}

std::string NativeProxyLinux::getDeviceName() {
    return g_get_host_name();
}

std::string NativeProxyLinux::getDeviceModel() {
    // The second is a phone's or a small board's.
    for (const char* path : {"/sys/class/dmi/id/product_name", "/proc/device-tree/model"}) {
        std::string model;
        std::getline(std::ifstream(path), model);
        model = model.c_str(); // up to the zero byte that ends some
        if (!model.empty())
            return model;
    }
    return {};
}

std::string NativeProxyLinux::getDeviceUUID() {
    if (m_deviceUuid.empty())
        m_deviceUuid = CMUUIDManager::readUUID();
    return m_deviceUuid;
}

std::string NativeProxyLinux::getLocalTimeZoneName() {
    const std::unique_ptr<GTimeZone, decltype(&g_time_zone_unref)> zone(g_time_zone_new_local(), g_time_zone_unref);
    return g_time_zone_get_identifier(zone.get());
}

std::vector<std::string> NativeProxyLinux::getKnownTimeZoneNames() {
    std::vector<std::string> names;
    std::ifstream table("/usr/share/zoneinfo/zone.tab"); // country, coordinates, name, perhaps a comment
    for (std::string line; std::getline(table, line);) {
        std::istringstream columns(line);
        std::string name;
        if (!line.starts_with('#') && columns >> name >> name >> name)
            names.push_back(name);
    }
    std::sort(names.begin(), names.end());
    return names;
}

void NativeProxyLinux::saveToPhotoAlbum(const std::string& path) {
    moveToPhotoAlbum(path);
}

bool NativeProxyLinux::isTorchAvailable() {
    return NightLight().isThere();
}

void NativeProxyLinux::endCallKitCall() {
    DoorbellCall::getInstance()->end();
}

void NativeProxyLinux::openHelpCenter() {
    if (HelpCenterUrl.empty())
        return;
    const std::string user = takeText(g_uri_escape_string(m_helpCenterUser.c_str(), nullptr, false));
    const char separator = HelpCenterUrl.find('?') == std::string::npos ? '?' : '&';
    engine::Host::getInstance()->openURL(HelpCenterUrl + separator + "user=" + user);
}
