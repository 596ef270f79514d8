#include "app/net/VideoAddress.h"

#include "app/net/StreamAddress.h"

namespace {

constexpr char ADDRESS[] = "videoAddress";
constexpr char WRITTEN_ADDRESS[] = "videoAddressWritten";

} // namespace

std::string getVideoAddress(const MYJson::Value& parameters, const std::string& username, const std::string& password) {
    const std::string address = jsonText(parameters, ADDRESS);
    const std::string written = jsonText(parameters, WRITTEN_ADDRESS);
    return insertCredentials(written, username, password) == address ? written : address;
}

void setVideoAddress(MYJson::Value& parameters, const std::string& address, const std::string& username,
                     const std::string& password) {
    const std::string protocol = jsonText(parameters, "video_protocol");
    const bool isForPlayers = protocol.empty() || protocol == "rtsp";
    const std::string whole = isForPlayers ? address : insertCredentials(address, username, password);
    parameters[ADDRESS] = whole;
    parameters["video_url"] = whole;
    parameters.removeMember(WRITTEN_ADDRESS);
    if (whole != address)
        parameters[WRITTEN_ADDRESS] = address;
}
