#pragma once

#include <string>

namespace Json {
class Value;
}

struct CameraRecord;

/// The body of the request that saves a camera's settings.
Json::Value createEditRequest(const CameraRecord& camera, const std::string& name, const Json::Value& parameters);

/// Whether a phone's camera must start anew to follow a change of its parameters.
bool restartsStream(const Json::Value& before, const Json::Value& after);
