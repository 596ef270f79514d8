#pragma once

#include "app/net/StreamAddress.h"
#include "app/net/ipcamera/Onvif.h"

#include <optional>
#include <string>
#include <string_view>

// What is said in ONVIF and WS-Discovery, and what is understood of the answers. These may hold anything. Any thread.

/// Asks a group of devices for its cameras.
std::string createProbe();
/// Nothing for a datagram that names no address to be reached by HTTP.
std::optional<OnvifDeviceAddress> readProbeMatch(std::string_view datagram);

/// Signs a request in with a digest of the password, which holds for this moment.
std::string onvifMakeSecurityHeader(const std::string& username, const std::string& password);

/// Makes the body of a request. `security` comes from `onvifMakeSecurityHeader`; an empty one asks anonymously.
std::string createGetCapabilities(const std::string& security);
std::string createGetProfiles(const std::string& security);
std::string createGetStreamUri(const std::string& security, const std::string& profileToken);
std::string createGetSnapshotUri(const std::string& security, const std::string& profileToken);

/// Whether a whole reply turns the name and password down. Cameras differ in the status that goes with it.
bool isSignInRefused(std::string_view reply);
/// Of the service that tells of streams; the usual one where the reply has none.
std::string readMediaServicePath(std::string_view capabilities);
/// Of the first profile, as it stands in the XML. Nothing when there is no profile.
std::optional<std::string> readProfileToken(std::string_view profiles);
std::optional<UrlParts> readUri(std::string_view reply);
