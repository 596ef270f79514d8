#pragma once

#include <ctime>
#include <string>
#include <string_view>
#include <vector>

/// What opens a bucket for one account.
struct S3Access {
    std::string secretAccessKey;
    std::string accessKeyId;
    std::string userName; // the account's folder in each of the bucket's folders
    std::string region;
    std::string bucket;

    bool isComplete() const;
    /// Of the bucket.
    std::string getHost() const;
};

/// The path of an object's address.
std::string toS3Path(const std::string& objectKey);

/// The headers of a PUT that stores `body` under that key, readable for everyone, with a version 4 signature. `time` is
/// in seconds since 1970.
std::vector<std::string> signS3Upload(const S3Access& access, const std::string& objectKey, std::string_view body,
                                      std::time_t time);
