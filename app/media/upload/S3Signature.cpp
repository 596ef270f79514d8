#include "app/media/upload/S3Signature.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/StringHelpers.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

namespace {

std::string sha256Hex(std::string_view data) {
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned length = 0;
    EVP_Digest(data.data(), data.size(), reinterpret_cast<unsigned char*>(digest.data()), &length, EVP_sha256(),
               nullptr);
    digest.resize(length);
    return bytesToHex(digest);
}

std::string hmacSha256(const std::string& key, const std::string& text) {
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned length = 0;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(text.data()),
         text.size(), reinterpret_cast<unsigned char*>(digest.data()), &length);
    digest.resize(length);
    return digest;
}

std::string makeAmzDate(std::time_t time) {
    std::tm utc = {};
    gmtime_r(&time, &utc);
    char text[32] = "";
    return {text, std::strftime(text, sizeof text, "%Y%m%dT%H%M%SZ", &utc)};
}

/// Recordings that are kept longer cost less in another class.
std::string storageClass(const std::string& objectKey) {
    const std::string folder = objectKey.substr(0, objectKey.find('/'));
    if (folder == "4h")
        return "REDUCED_REDUNDANCY";
    return folder == "30d" ? "STANDARD_IA" : "STANDARD";
}

} // namespace

bool S3Access::isComplete() const {
    return !secretAccessKey.empty() && !accessKeyId.empty() && !region.empty() && !bucket.empty();
}

std::string S3Access::getHost() const {
    return bucket + (region == "cn-north-1" ? ChinaBucketSuffix : ".s3." + region + '.' + S3Domain);
}

std::string toS3Path(const std::string& objectKey) {
    return '/' + percentEncode(objectKey, "/");
}

std::vector<std::string> signS3Upload(const S3Access& access, const std::string& objectKey, std::string_view body,
                                      std::time_t time) {
    const std::string moment = makeAmzDate(time);
    const std::string date = moment.substr(0, 8);
    const std::string scope = date + '/' + access.region + "/s3/aws4_request";
    const std::string bodyDigest = sha256Hex(body);

    // Sorted by name. The transfer itself adds the first and the third.
    const std::vector<std::string> headers = {
        "content-length:" + std::to_string(body.size()),
        "content-type:application/octet-stream",
        "host:" + access.getHost(),
        "x-amz-acl:public-read",
        "x-amz-content-sha256:" + bodyDigest,
        "x-amz-date:" + moment,
        "x-amz-storage-class:" + storageClass(objectKey),
    };
    std::string canonicalHeaders;
    std::string names;
    for (const std::string& header : headers) {
        canonicalHeaders += header + '\n';
        names += (names.empty() ? "" : ";") + header.substr(0, header.find(':'));
    }
    const std::string request =
        "PUT\n" + toS3Path(objectKey) + "\n\n" + canonicalHeaders + '\n' + names + '\n' + bodyDigest;

    std::string key = "AWS4" + access.secretAccessKey;
    for (const std::string& part : splitString(scope, "/"))
        key = hmacSha256(key, part);
    const std::string text = "AWS4-HMAC-SHA256\n" + moment + '\n' + scope + '\n' + sha256Hex(request);
    const std::string authorization = "Authorization: AWS4-HMAC-SHA256 Credential=" + access.accessKeyId + '/' + scope +
                                      ", SignedHeaders=" + names + ", Signature=" + bytesToHex(hmacSha256(key, text));
    return {headers[1], headers[3], headers[4], headers[5], headers[6], authorization};
}
