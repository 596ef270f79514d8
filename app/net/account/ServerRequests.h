#pragma once

#include "app/net/FrameCommands.h"

// Requests that leave at once, unless there is no connection. The replies come to the store by themselves.

/// For what the command gives without any arguments.
void requestFromServer(FrameCommand command);

/// For what every signed-in program needs.
void requestAccountLists();
/// For what a `DeviceMode` needs besides.
void requestModeLists(int mode);
