#pragma once

#include <string>

/// How the picture of an IP camera is reached. The service knows it of many models; the user may type it.
struct IpCameraInfo {
    int id = -1; // of the service's entry; -1 for none
    std::string vendorName;
    std::string modelNo;
    std::string protocol; // as "rtsp://"
    std::string sourceType;
    std::string url; // what follows the port; may hold "[USERNAME]" and "[PASSWORD]"
    std::string snapshotUrl;
    std::string snapshotPort;
    int port = 0;
    std::string audioModel;
    std::string audioType;
    std::string audioUrl;
    std::string flag;
    std::string cookies;
    std::string dateCreated;
    std::string dateUpdated;
    std::string ipAddress; // in the local network
};
