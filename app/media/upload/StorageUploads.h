#pragma once

#include <functional>
#include <string>
#include <vector>

struct S3Access;

// One upload to a store outside the service. They wait for the network, and end soon after `isStopped` says so.
//
// The result is what the store calls the file. Shorter ones are failures: the status with which the store refused it,
// "000" when nobody knows the host, or nothing. The bytes are as before when it comes; no copy of them is made.

/// The service gives token and address.
std::string B2fileUpload(const std::string& token, const std::string& fileName, std::vector<char>& bytes,
                         const std::string& uploadUrl, const std::function<bool()>& isStopped);

/// `objectKey` is a name with its folder.
std::string S3FileUpload(const S3Access& access, const std::string& objectKey, std::vector<char>& bytes,
                         const std::function<bool()>& isStopped);
