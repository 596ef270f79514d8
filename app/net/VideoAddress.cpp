#include "app/net/VideoAddress.h"

#include "app/net/StreamAddress.h"
#include "app/net/account/CameraParameters.h"

std::string getVideoAddress(const CameraParameters& parameters, const std::string& username,
                            const std::string& password) {
    const std::string& address = parameters.videoAddress;
    const std::string& written = parameters.writtenVideoAddress;
    return insertCredentials(written, username, password) == address ? written : address;
}

void setVideoAddress(CameraParameters& parameters, const std::string& address, const std::string& username,
                     const std::string& password) {
    const std::string& protocol = parameters.videoProtocol;
    const bool isForPlayers = protocol.empty() || protocol == "rtsp";
    const std::string whole = isForPlayers ? address : insertCredentials(address, username, password);
    parameters.videoAddress = whole;
    if (whole != address)
        parameters.writtenVideoAddress = address;
    else
        parameters.writtenVideoAddress.remove();
}
