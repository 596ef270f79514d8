#include "app/media/upload/GoogleDriveCalls.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/upload/StorageTransfer.h"
#include "engine/core/Log.h"
#include "engine/platform/WholeFile.h"

#include <json/writer.h>

#include <charconv>
#include <chrono>
#include <cstdio>
#include <limits>
#include <utility>
#include <vector>

using engine::network::HttpRequest;
using engine::network::HttpResult;
using Type = engine::network::HttpRequest::Type;

namespace {

constexpr std::chrono::seconds CALL_TIME(30);
constexpr int EXPIRED = 401;

/// Nothing without an answer.
std::optional<std::string> call(Type type, const std::string& accessToken, const std::string& path,
                                const std::function<bool()>& isStopped, const std::string& contentType = "",
                                std::vector<char> body = {}) {
    std::vector<std::string> headers = {"Authorization: Bearer " + accessToken};
    if (!contentType.empty())
        headers.push_back("Content-Type: " + contentType);
    const auto request = makeStorageRequest(type, "https://" + GoogleDriveHost + path, headers, std::move(body));
    const HttpResult result = makeStorageTransfer(isStopped).perform(*request);
    if (!result.succeeded) {
        engine::log("Google Drive: %s", result.errorText.c_str());
        return std::nullopt;
    }
    return std::string(result.body.begin(), result.body.end());
}

/// For all but uploads, which take as long as they need.
std::function<bool()> withinCallTime(const std::function<bool()>& isStopped) {
    const auto end = std::chrono::steady_clock::now() + CALL_TIME;
    return [isStopped, end] { return isStopped() || std::chrono::steady_clock::now() > end; };
}

/// 0 for anything but a reported error.
int readError(const MYJson::Value& answer) {
    return jsonInt(jsonMember(answer, "error"), "code");
}

bool isSuccess(const MYJson::Value& answer) {
    return answer.isObject() && !answer.isMember("error");
}

/// Of what Drive has made, or its error.
std::string readId(const std::optional<std::string>& reply) {
    if (!reply)
        return {};
    const MYJson::Value answer = stringToJson(*reply);
    return isSuccess(answer) ? jsonText(answer, "id") : int32ToString(readError(answer));
}

std::uint64_t readSize(const MYJson::Value& answer, const char* member) {
    const std::string text = jsonText(answer, member);
    std::uint64_t size = 0;
    std::from_chars(text.data(), text.data() + text.size(), size);
    return size;
}

std::string quote(const std::string& text) {
    return MYJson::valueToQuotedString(text.c_str());
}

} // namespace

std::string googleDriveUploadFile(const std::string& accessToken, const std::string& path, const std::string& folderId,
                                  const std::function<bool()>& isStopped) {
    std::size_t size = 0;
    const engine::FileHandle file = engine::openRegularFile(path, "rb", size);
    if (!file)
        return {};
    const std::string name = path.substr(path.rfind('/') + 1);
    const std::string head =
        "--foo_bar_baz\r\nContent-Type: application/json; charset=UTF-8\r\n\r\n{\"title\": " + quote(name) +
        ",\"parents\":[{\"id\": " + quote(folderId) +
        "}]} \r\n\r\n--foo_bar_baz\r\nContent-Type: application/octet-stream\r\n\r\n";
    constexpr std::string_view TAIL = "\r\n--foo_bar_baz--";
    std::vector<char> body(head.begin(), head.end());
    body.reserve(head.size() + size + TAIL.size());
    body.resize(head.size() + size);
    if (std::fread(body.data() + head.size(), 1, size, file.get()) != size)
        return {};
    body.insert(body.end(), TAIL.begin(), TAIL.end());

    return readId(call(Type::POST, accessToken, "/upload/drive/v2/files?uploadType=multipart", isStopped,
                       "multipart/related; boundary=foo_bar_baz", std::move(body)));
}

std::string googleDriveCreateFolder(const std::string& accessToken, const std::string& name,
                                    const std::function<bool()>& isStopped) {
    const std::string body = "{\"name\": " + quote(name) + ",\"mimeType\": \"application/vnd.google-apps.folder\"} ";
    return readId(call(Type::POST, accessToken, "/drive/v3/files", withinCallTime(isStopped),
                       "application/json; charset=UTF-8", {body.begin(), body.end()}));
}

std::string googleDriveListChildren(const std::string& accessToken, const std::string& folderId,
                                    const std::function<bool()>& isStopped) {
    const std::string path =
        "/drive/v2/files/" + percentEncode(folderId) + "/children?orderBy=createdDate&maxResults=20";
    const auto reply = call(Type::GET, accessToken, path, withinCallTime(isStopped));
    const MYJson::Value answer = stringToJson(reply.value_or(""));
    if (readError(answer) == EXPIRED)
        return int32ToString(EXPIRED);
    return isSuccess(answer) ? *reply : "";
}

std::optional<std::uint64_t> googleDriveGetFreeSpace(const std::string& accessToken,
                                                     const std::function<bool()>& isStopped) {
    const auto reply = call(Type::GET, accessToken, "/drive/v2/about", withinCallTime(isStopped));
    const MYJson::Value answer = stringToJson(reply.value_or(""));
    if (jsonText(answer, "quotaBytesTotal").empty() || jsonText(answer, "quotaBytesUsed").empty())
        return std::nullopt;
    const std::uint64_t total = readSize(answer, "quotaBytesTotal");
    const std::uint64_t used = readSize(answer, "quotaBytesUsed");
    if (total == 0) // an account without a limit
        return std::numeric_limits<std::uint64_t>::max();
    return used < total ? (total - used) >> 20 : 0;
}

int googleDriveDeleteFile(const std::string& accessToken, const std::string& fileId,
                          const std::function<bool()>& isStopped) {
    const auto reply =
        call(Type::DELETE, accessToken, "/drive/v3/files/" + percentEncode(fileId), withinCallTime(isStopped));
    if (!reply)
        return -1;
    const MYJson::Value answer = stringToJson(*reply);
    if (!answer.isObject())
        return 0;
    return isSuccess(answer) ? 200 : readError(answer);
}
