#pragma once

#include <string>
#include <vector>

/// A camera hub that an IP camera can belong to. As constructed it stands for none.
struct CameraHubEntry {
    int id = -1;
    int addrId = 0;
    std::string name;
    std::string ftpUrl; // host and port of its server for alarm clips, with a ":" between them
};

enum class HubChoice { ALL, ACTIVATED };
/// The account's camera hubs.
std::vector<CameraHubEntry> getCameraHubs(HubChoice choice);
