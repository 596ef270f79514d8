#pragma once

#include <string>

/// What an error code of FFmpeg means.
std::string describeMediaError(int error);

/// From now on FFmpeg's errors go to the program's log, without credentials.
void logMediaErrors();
