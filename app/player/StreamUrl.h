#pragma once

#include <string>

struct CameraRecord;

/// Where the player finds the stream of a camera that speaks RTSP or HTTP. A client with an address in the camera's own
/// network goes there directly. Holds the camera's password: never to be logged.
std::string streamUrl(const CameraRecord& camera, const std::string& localAddress);
