#pragma once

#include <string>

namespace Json {
class Value;
}

class CameraParameters;
struct CameraRecord;

/// The body of the request that saves a camera's settings.
Json::Value createEditRequest(const CameraRecord& camera, const std::string& name, const CameraParameters& parameters);

/// Whether a phone's camera must start anew to follow a change of its parameters.
bool restartsStream(const CameraParameters& before, const CameraParameters& after);
