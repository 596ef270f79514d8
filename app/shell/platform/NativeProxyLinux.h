#pragma once

#include "app/foundation/NativeProxy.h"
#include "app/shell/platform/NetworkName.h"

/// What a Linux machine tells and does without a window. Main thread only.
class NativeProxyLinux : public NativeProxy {
public:
    std::string getSystemName() override;
    std::string getSystemVersion() override;
    std::string getDeviceName() override;
    std::string getDeviceModel() override;
    std::string getDeviceUUID() override;
    std::string getLocalTimeZoneName() override;
    std::vector<std::string> getKnownTimeZoneNames() override;
    std::string getNetworkName() override { return m_networkName.get(); }
    void saveToPhotoAlbum(const std::string& path) override;
    bool isTorchAvailable() override;
    void endCallKitCall() override;
    void initHelpCenter(const std::string& userIdentifier) override { m_helpCenterUser = userIdentifier; }
    /// Does nothing when the service has no help center.
    void openHelpCenter() override;

private:
    NetworkName m_networkName;
    std::string m_deviceUuid; // once it is known: the keyring is slow
    std::string m_helpCenterUser;
};
