#pragma once

#include <string>

/// Sets the video level of a camera that was just added: it can be told once the account's list names it and its
/// settings. Waits for that as long as the account stays signed in. The last camera counts. Main thread only.
void setVideoLevelOnceListed(const std::string& serialNumber, int level);
