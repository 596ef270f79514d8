#include "app/media/upload/StorageUploads.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/upload/S3Signature.h"
#include "app/media/upload/StorageTransfer.h"

#include <openssl/evp.h>

#include <chrono>
#include <string_view>
#include <strings.h>
#include <utility>

using engine::network::HttpRequest;
using engine::network::HttpResult;

namespace {

constexpr char UNKNOWN_HOST[] = "000";
constexpr std::size_t S3_TAG_SIZE = 32;

std::string sha1Hex(std::string_view data) {
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned length = 0;
    EVP_Digest(data.data(), data.size(), reinterpret_cast<unsigned char*>(digest.data()), &length, EVP_sha1(), nullptr);
    digest.resize(length);
    return bytesToHex(digest);
}

/// Names are sometimes found at the second try.
HttpResult performTwice(const engine::network::HttpTransfer& transfer, const HttpRequest& request) {
    const HttpResult result = transfer.perform(request);
    return result.hostIsUnknown ? transfer.perform(request) : result;
}

/// Of the answer's header with that name.
std::string findHeader(const HttpResult& result, const std::string& name) {
    for (const std::string& line : splitString({result.header.begin(), result.header.end()}, "\n")) {
        const std::size_t colon = line.find(':');
        if (colon != std::string::npos && strcasecmp(line.substr(0, colon).c_str(), name.c_str()) == 0)
            return trimSpaces(line.substr(colon + 1));
    }
    return {};
}

} // namespace

std::string B2fileUpload(const std::string& token, const std::string& fileName, std::vector<char>& bytes,
                         const std::string& uploadUrl, const std::function<bool()>& isStopped) {
    const std::string digest = sha1Hex({bytes.data(), bytes.size()});
    const auto request = makeStorageRequest(HttpRequest::Type::POST, uploadUrl,
                                            {"Authorization:" + token, "X-Bz-File-Name:" + fileName,
                                             "Content-Type: application/octet-stream", "X-Bz-Content-Sha1:" + digest},
                                            std::move(bytes));
    const HttpResult result = performTwice(makeStorageTransfer(isStopped), *request);
    bytes = request->takeBody();
    if (!result.succeeded)
        return result.hostIsUnknown ? UNKNOWN_HOST : "";
    const MYJson::Value answer = stringToJson({result.body.begin(), result.body.end()});
    return jsonText(answer, jsonMember(answer, "status").isNull() ? "fileId" : "status");
}

std::string S3FileUpload(const S3Access& access, const std::string& objectKey, std::vector<char>& bytes,
                         const std::function<bool()>& isStopped) {
    if (!access.isComplete() || objectKey.empty())
        return {};
    const auto now = std::chrono::system_clock::to_time_t(std::chrono::system_clock::now());
    const std::vector<std::string> headers = signS3Upload(access, objectKey, {bytes.data(), bytes.size()}, now);
    const auto request = makeStorageRequest(HttpRequest::Type::PUT, "https://" + access.getHost() + toS3Path(objectKey),
                                            headers, std::move(bytes));
    const HttpResult result = performTwice(makeStorageTransfer(isStopped), *request);
    bytes = request->takeBody();
    if (!result.succeeded)
        return result.hostIsUnknown ? UNKNOWN_HOST : "";
    if (result.statusCode != 200)
        return std::to_string(result.statusCode);
    // In quotation marks
    const std::string tag = findHeader(result, "ETag");
    return tag.size() > S3_TAG_SIZE ? tag.substr(1, S3_TAG_SIZE) : "";
}
