#pragma once

#include <string>

class CameraParameters;

// The way to an IP camera's picture, as the parameters of its record tell it. Players sign in to RTSP by themselves;
// for the rest the address holds the user name and the password. Beside it stays how people wrote it, so that a new
// password gets there too.

/// With "[USERNAME]" and "[PASSWORD]" where it was written so. The record's user name and password tell whether it
/// still holds: others change the address alone.
std::string getVideoAddress(const CameraParameters& parameters, const std::string& username,
                            const std::string& password);
/// Depends on the protocol, which has to be there.
void setVideoAddress(CameraParameters& parameters, const std::string& address, const std::string& username,
                     const std::string& password);
