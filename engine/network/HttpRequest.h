#pragma once

#include "engine/core/Ref.h"

#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace engine::network {

class HttpClient;
class HttpResponse;

/// What to send and whom to tell. Main thread only; it must not change between sending and its answer, for another
/// thread reads it meanwhile.
class HttpRequest : public Ref {
public:
    /// A request of no type is sent as GET.
    enum class Type { GET, POST, PUT, DELETE, UNKNOWN };

    /// The response lives until the callback returns, unless a reference is taken.
    using Callback = std::function<void(HttpClient* client, HttpResponse* response)>;

    void setType(Type type) { m_type = type; }
    Type getType() const { return m_type; }

    /// An absolute http or https address.
    void setUrl(const std::string& url) { m_url = url; }
    const std::string& getUrl() const { return m_url; }

    /// Sent with POST and PUT only.
    void setBody(std::vector<char> body) { m_body = std::move(body); }
    const std::vector<char>& getBody() const { return m_body; }
    std::vector<char> takeBody() { return std::move(m_body); }

    /// Free text by which the callback tells requests apart.
    void setTag(const std::string& tag) { m_tag = tag; }
    const std::string& getTag() const { return m_tag; }

    /// Lines such as "Range: bytes=0-707". Of lines with the same name the last one counts.
    void setHeaders(const std::vector<std::string>& headers) { m_headers = headers; }
    const std::vector<std::string>& getHeaders() const { return m_headers; }

    /// Called on the main thread, once.
    void setCallback(const Callback& callback) { m_callback = callback; }
    const Callback& getCallback() const { return m_callback; }

private:
    Type m_type = Type::UNKNOWN;
    std::string m_url;
    std::vector<char> m_body;
    std::string m_tag;
    Callback m_callback;
    std::vector<std::string> m_headers;
};

} // namespace engine::network
