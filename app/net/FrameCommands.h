#pragma once

#include <string>

// Names of command codes and frame types, for the log.

std::string frameCmdName(int command);
std::string frameCmdTypeName(int type);
