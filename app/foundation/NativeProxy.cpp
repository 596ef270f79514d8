#include "app/foundation/NativeProxy.h"

#include "engine/core/Utils.h"

#include <algorithm>

namespace {

/// Stands in until the host has installed its own.
NativeProxy g_nothing;
NativeProxy* g_proxy = nullptr;

NativeProxy& proxy() {
    return g_proxy ? *g_proxy : g_nothing;
}

} // namespace

NativeProxy* NativeProxy::getInstance() {
    return g_proxy;
}

void NativeProxy::setInstance(NativeProxy* proxy) {
    g_proxy = proxy;
}

std::string getSystemName() {
    return proxy().getSystemName();
}

std::string getSystemVersion() {
    return proxy().getSystemVersion();
}

std::string getSystemVersionString() {
    return getSystemVersion();
}

float getSystemVersionFloat() {
    const std::string version = getSystemVersion();
    return version.empty() ? 0 : std::max(9.0F, static_cast<float>(engine::utils::atof(version.c_str())));
}

std::string getDeviceName() {
    return proxy().getDeviceName();
}

std::string getDeviceModel() {
    return proxy().getDeviceModel();
}

std::string getDeviceUUID() {
    return proxy().getDeviceUUID();
}

std::string getLocalTimeZoneName() {
    return proxy().getLocalTimeZoneName();
}

std::vector<std::string> getKnownTimeZoneNames() {
    return proxy().getKnownTimeZoneNames();
}

std::string getNetworkName() {
    return proxy().getNetworkName();
}

float getStatusBarHeight() {
    return proxy().getStatusBarHeight();
}

void setStatusBarHidden(bool hidden) {
    proxy().setStatusBarHidden(hidden);
}

void setKeptAwake(bool isKept) {
    proxy().setKeptAwake(isKept);
}

void saveToPhotoAlbum(const char* path) {
    proxy().saveToPhotoAlbum(path);
}

bool isTorchAvailable() {
    return proxy().isTorchAvailable();
}

void endCallKitCall() {
    proxy().endCallKitCall();
}

void showAlarmNotification(const std::string& title) {
    proxy().showAlarmNotification(title);
}

void hideAlarmNotification() {
    proxy().hideAlarmNotification();
}

void openUrlInSafariView(const char* url) {
    proxy().openUrlInSafariView(url);
}

void initHelpCenter(const std::string& userIdentifier) {
    proxy().initHelpCenter(userIdentifier);
}

void openHelpCenter() {
    proxy().openHelpCenter();
}
