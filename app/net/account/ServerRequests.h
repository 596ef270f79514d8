#pragma once

#include "app/net/FrameCommands.h"

/// Asks the server, at once, for what the command gives without any arguments. The reply comes to the store by way of
/// `ServerChangeMgr`. Without a connection nothing happens.
void requestFromServer(FrameCommand command);
