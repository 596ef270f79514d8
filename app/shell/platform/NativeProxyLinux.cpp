#include "app/shell/platform/NativeProxyLinux.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/media/capture/source/NightLight.h"
#include "app/shell/platform/CMUUIDManager.h"
#include "app/shell/platform/DoorbellCall.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Log.h"
#include "engine/platform/Host.h"

#include <gio/gio.h>
#include <sys/utsname.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sstream>

namespace {

std::string takeText(char* text) {
    const std::unique_ptr<char, decltype(&g_free)> owned(text, g_free);
    return text ? text : "";
}

std::string albumFolder(bool forVideos) {
    const char* folder = g_get_user_special_dir(forVideos ? G_USER_DIRECTORY_VIDEOS : G_USER_DIRECTORY_PICTURES);
    return folder ? folder : std::string(g_get_home_dir()) + (forVideos ? "/Videos" : "/Pictures");
}

/// "Brindlemar 2017-07-20 14.30.05.mp4", with a number when there is one already. Null, with an error, when that fails.
GFileOutputStream* createInAlbum(const std::string& folder, const std::string& extension, std::string& path,
                                 GError** error) {
    const std::unique_ptr<GDateTime, decltype(&g_date_time_unref)> now(g_date_time_new_now_local(), g_date_time_unref);
    const std::string name = folder + takeText(g_date_time_format(now.get(), "/Brindlemar %F %H.%M.%S"));
    GFileOutputStream* stream = nullptr;
    for (int number = 1; !stream; ++number) {
        const std::string suffix = number > 1 ? " (" + std::to_string(number) + ')' : "";
        path = name + suffix + extension;
        GFile* file = g_file_new_for_path(path.c_str());
        g_clear_error(error);
        stream = g_file_create(file, G_FILE_CREATE_NONE, nullptr, error);
        g_object_unref(file);
        if (!stream && !g_error_matches(*error, G_IO_ERROR, G_IO_ERROR_EXISTS))
            break;
    }
    return stream;
}

void reportFailure(GError* error) {
    engine::log("Not saved to the album: %s", error->message);
    const bool isDiskFull = g_error_matches(error, G_IO_ERROR, G_IO_ERROR_NO_SPACE);
    g_error_free(error);
    PopListView::showMessage(getLangText(isDiskFull ? TextId::DISK_FULL : TextId::NO_RECORDING));
}

/// `path` is the copy's.
void finishCopy(GObject* copy, GAsyncResult* result, gpointer path) {
    const std::unique_ptr<std::string> copiedTo(static_cast<std::string*>(path));
    GError* error = nullptr;
    if (g_output_stream_splice_finish(G_OUTPUT_STREAM(copy), result, &error) >= 0)
        return;
    std::error_code ignored;
    std::filesystem::remove(*copiedTo, ignored); // a part is of no use
    reportFailure(error);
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
    const std::string extension = std::filesystem::path(path).extension();
    const std::string folder = albumFolder(extension == ".mp4");
    g_mkdir_with_parents(folder.c_str(), 0755);
    GError* error = nullptr;
    // Opened at once: the next recording replaces the file. Copied by and by: recordings are large.
    GFile* file = g_file_new_for_path(path.c_str());
    GFileInputStream* original = g_file_read(file, nullptr, &error);
    std::string copyPath;
    GFileOutputStream* copy = original ? createInAlbum(folder, extension, copyPath, &error) : nullptr;
    if (copy) {
        constexpr auto FLAGS =
            GOutputStreamSpliceFlags(G_OUTPUT_STREAM_SPLICE_CLOSE_SOURCE | G_OUTPUT_STREAM_SPLICE_CLOSE_TARGET);
        g_output_stream_splice_async(G_OUTPUT_STREAM(copy), G_INPUT_STREAM(original), FLAGS, G_PRIORITY_DEFAULT,
                                     nullptr, finishCopy, new std::string(copyPath));
    } else {
        reportFailure(error);
    }
    g_clear_object(&copy);
    g_clear_object(&original);
    g_object_unref(file);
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
