#pragma once

#include "app/net/FrameCommands.h"

#include <string>

class EventCustonServerFrame;

// Requests of a client that is signed in. The replies come as events, and to the store by themselves.

/// Leaves at once. False without a connection. Any thread.
bool requestFromServer(FrameCommand command, const std::string& body = "{}");

/// For what the service has to learn, and doesn't answer: reaches it once there is a connection, even if the present
/// one breaks, as long as that session lasts (see SessionData::getSessionNumber). Any thread.
void notifyService(FrameCommand command, const std::string& body, int session);

/// Leaves in its turn, once the server can take it: see `ServerChangeMgr`. Main thread only.
void queueForServer(FrameCommand command, const std::string& body = "{}");
/// Likewise, and not encrypted: the server hands it on as it is, and cameras don't know the session's key.
void queueForCamera(int addrId, FrameCommand command, const std::string& body);

/// Tells another device that its request is carried out.
void acknowledge(const EventCustonServerFrame& request);

// Requests that leave at once, for lists

/// For what every signed-in program needs.
void requestAccountLists();
/// For what a `DeviceMode` needs besides.
void requestModeLists(int mode);
