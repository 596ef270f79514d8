#pragma once

#include <string>

/// Replaces user name and password of the addresses in a text by "***".
std::string hideCredentials(std::string text);

/// What an error code of FFmpeg means.
std::string describeMediaError(int error);

/// From now on FFmpeg's errors go to the program's log, without credentials.
void logMediaErrors();
