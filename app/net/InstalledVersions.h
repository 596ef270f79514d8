#pragma once

#include <string>

namespace Json {
class Value;
}

// The last three versions of the program that were installed here, which servers ask for. The settings keep them.
// Main thread only.

/// Notes the version that runs now.
void noteInstalledVersion();
int getInstalledVersion();

/// As "version_0", the newest, to "version_2".
void addInstalledVersions(Json::Value& body);
/// The same as a part of an address's query: "&version_0=..." and so on.
std::string getInstalledVersionsQuery();
