#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"
#include "engine/network/HttpRequest.h"
#include "engine/network/HttpResult.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace engine::network {

/// What came back for a request.
class HttpResponse : public Ref {
public:
    explicit HttpResponse(HttpRequest* request) : m_request(request) {}

    HttpRequest* getRequest() const { return m_request; }

    /// True for every whole answer; callers judge its status themselves.
    bool hasSucceeded() const { return m_result.succeeded; }
    /// -1 when the transfer failed.
    std::int64_t getStatusCode() const { return m_result.statusCode; }
    /// The status line and one "Name: value" line for each field.
    const std::vector<char>& getHeader() const { return m_result.header; }
    const std::vector<char>& getBody() const { return m_result.body; }
    /// Why the transfer failed, else empty.
    const std::string& getErrorText() const { return m_result.errorText; }

    void setResult(HttpResult result) { m_result = std::move(result); }

private:
    RefPtr<HttpRequest> m_request;
    HttpResult m_result;
};

} // namespace engine::network
