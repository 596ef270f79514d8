#include "engine/network/HttpTransfer.h"

#include "engine/network/HttpRequest.h"

#include <curl/curl.h>
#include <linux/tcp.h>
#include <netinet/in.h>
#include <openssl/crypto.h>

#include <cstdint>
#include <memory>
#include <string_view>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace engine::network {

namespace {

constexpr long MAX_REDIRECTIONS = 20;
constexpr int STOP_CHECK_TIME = 100; // milliseconds

// The process may end in the middle of a transfer, whose thread still needs what OpenSSL would clean up. This has to
// be said before anyone else uses OpenSSL.
[[maybe_unused]] const int S_OPEN_SSL_STAYS = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

struct EasyDeleter {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
};
struct ListDeleter {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};
struct MultiDeleter {
    void operator()(CURLM* multi) const { curl_multi_cleanup(multi); }
};
using EasyHandle = std::unique_ptr<CURL, EasyDeleter>;
using HeaderList = std::unique_ptr<curl_slist, ListDeleter>;

struct HeaderField {
    std::string name;
    std::string value; // as it follows the colon, blanks included
};

class HeaderFields {
public:
    /// A name that is there already gets the new value.
    void set(const std::string& name, const std::string& value) {
        for (HeaderField& field : m_fields) {
            if (strcasecmp(field.name.c_str(), name.c_str()) == 0) {
                field.value = value;
                return;
            }
        }
        m_fields.push_back({name, value});
    }

    HeaderList toList() const {
        // Some servers never answer the question whether a long body may come.
        HeaderList list(curl_slist_append(nullptr, "Expect:"));
        for (const auto& [name, value] : m_fields) {
            // After a colon, libcurl takes a blank value for the wish to leave the field out.
            const bool isBlank = value.find_first_not_of(" \t") == std::string::npos;
            curl_slist_append(list.get(), (isBlank ? name + ';' : name + ':' + value).c_str());
        }
        return list;
    }

private:
    std::vector<HeaderField> m_fields;
};

std::size_t appendBody(const char* bytes, std::size_t size, std::size_t count, void* body) {
    auto& target = *static_cast<std::vector<char>*>(body);
    target.insert(target.end(), bytes, bytes + size * count);
    return size * count;
}

std::string_view statusText(long code) {
    if (code == 200)
        return "OK";
    constexpr std::string_view TEXTS[] = {"Informational", "Success", "Redirection", "Client Error", "Server Error"};
    return code >= 100 && code < 600 ? TEXTS[code / 100 - 1] : "Unknown";
}

/// Of the last answer, when there were redirections.
std::vector<char> headerText(CURL* easy, long statusCode) {
    std::string text = "HTTP/1.1 " + std::to_string(statusCode) + ' ';
    text += statusText(statusCode);
    curl_header* field = nullptr;
    while ((field = curl_easy_nextheader(easy, CURLH_HEADER, -1, field)))
        text += std::string("\n") + field->name + ": " + field->value;
    return {text.begin(), text.end()};
}

/// What the system alone calls it: another connection may get its descriptor's number.
std::uint64_t getCookie(curl_socket_t socket) {
    std::uint64_t cookie = 0;
    socklen_t length = sizeof cookie;
    getsockopt(socket, SOL_SOCKET, SO_COOKIE, &cookie, &length);
    return cookie;
}

/// Ends a transfer when nothing has moved for too long. libcurl's own limit takes for sent what the system has taken,
/// and a slow line can need longer than any time-out to deliver that.
class SilenceLimit {
public:
    explicit SilenceLimit(std::chrono::seconds limit) : m_limit(limit) {}

    /// Must outlive the handle, whose connections it knows.
    void watch(CURL* easy) {
        m_easy = easy;
        curl_easy_setopt(easy, CURLOPT_SOCKOPTFUNCTION, onOpened);
        curl_easy_setopt(easy, CURLOPT_SOCKOPTDATA, this);
        curl_easy_setopt(easy, CURLOPT_CLOSESOCKETFUNCTION, onClosed);
        curl_easy_setopt(easy, CURLOPT_CLOSESOCKETDATA, this);
        curl_easy_setopt(easy, CURLOPT_XFERINFOFUNCTION, onProgress);
        curl_easy_setopt(easy, CURLOPT_XFERINFODATA, this);
        curl_easy_setopt(easy, CURLOPT_NOPROGRESS, 0L);
    }

    bool isReached() const { return Clock::now() - m_lastMove >= m_limit; }

private:
    using Clock = std::chrono::steady_clock;

    struct Socket {
        curl_socket_t descriptor;
        std::uint64_t cookie;
    };

    static int onOpened(void* self, curl_socket_t socket, curlsocktype /*purpose*/) {
        static_cast<SilenceLimit*>(self)->m_sockets.push_back({socket, getCookie(socket)});
        return CURL_SOCKOPT_OK;
    }

    static int onClosed(void* self, curl_socket_t socket) {
        std::erase_if(static_cast<SilenceLimit*>(self)->m_sockets,
                      [socket](const Socket& opened) { return opened.descriptor == socket; });
        return close(socket);
    }

    static int onProgress(void* self, curl_off_t /*toReceive*/, curl_off_t received, curl_off_t /*toSend*/,
                          curl_off_t sent) {
        auto& limit = *static_cast<SilenceLimit*>(self);
        limit.follow(received + sent);
        return limit.isReached() ? 1 : 0;
    }

    void follow(curl_off_t bytes) {
        curl_off_t connectTime = 0; // until it is known, the limit for connecting counts
        curl_easy_getinfo(m_easy, CURLINFO_PRETRANSFER_TIME_T, &connectTime);
        // This comes with each chunk; the system need be asked only when there is none.
        if (std::exchange(m_bytes, bytes) != bytes || connectTime == 0 || hasDelivered())
            m_lastMove = Clock::now();
    }

    /// Whether the peer has confirmed anything since the last question.
    bool hasDelivered() {
        std::uint64_t packets = 0;
        for (const Socket& socket : m_sockets) {
            if (getCookie(socket.descriptor) != socket.cookie)
                continue;
            tcp_info info = {};
            socklen_t length = sizeof info;
            getsockopt(socket.descriptor, IPPROTO_TCP, TCP_INFO, &info, &length);
            packets += info.tcpi_delivered;
        }
        return std::exchange(m_delivered, packets) != packets;
    }

    const std::chrono::seconds m_limit;
    CURL* m_easy = nullptr;
    std::vector<Socket> m_sockets; // also those of a host's other addresses, which libcurl closes without a word
    curl_off_t m_bytes = 0;        // received, and taken by the system
    std::uint64_t m_delivered = 0; // packets
    Clock::time_point m_lastMove = Clock::now();
};

CURLcode performUntilStopped(CURL* easy, const std::function<bool()>& isStopped) {
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L); // a stopped search for the host's address ends by itself
    const std::unique_ptr<CURLM, MultiDeleter> multi(curl_multi_init());
    curl_multi_add_handle(multi.get(), easy);
    int running = 1;
    while (running > 0 && !isStopped())
        if (curl_multi_perform(multi.get(), &running) != CURLM_OK ||
            (running > 0 && curl_multi_poll(multi.get(), nullptr, 0, STOP_CHECK_TIME, nullptr) != CURLM_OK))
            break;
    int left = 0;
    const CURLMsg* end = curl_multi_info_read(multi.get(), &left);
    const CURLcode code = end ? end->data.result : CURLE_ABORTED_BY_CALLBACK;
    curl_multi_remove_handle(multi.get(), easy);
    return code;
}

HttpResult failure(const std::string& text) {
    HttpResult result;
    result.errorText = text;
    return result;
}

} // namespace

HttpResult HttpTransfer::perform(const HttpRequest& request) const {
    HeaderFields fields;
    for (const std::string& line : request.getHeaders()) {
        if (line.find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos)
            return failure("A header line holds a line end");
        const auto colon = line.find(':');
        fields.set(line.substr(0, colon), colon == std::string::npos ? line : line.substr(colon + 1));
    }

    static const CURLcode initialised = curl_global_init(CURL_GLOBAL_DEFAULT);
    SilenceLimit silence(m_timeout);
    const EasyHandle handle(initialised == CURLE_OK ? curl_easy_init() : nullptr);
    CURL* easy = handle.get();
    if (!easy)
        return failure("No transfer can be made");

    curl_easy_setopt(easy, CURLOPT_URL, request.getUrl().c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_DEFAULT_PROTOCOL, "none"); // an address without one is refused, not guessed
    // Field names of later versions come in small letters, and callers look for the usual ones.
    curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(easy, CURLOPT_HTTPAUTH, CURLAUTH_NONE);

    const std::vector<char>& body = request.getBody();
    bool followsRedirections = true;
    switch (request.getType()) {
    case HttpRequest::Type::PUT:
        if (!m_keepsRequests)
            fields.set("Content-Type", " application/x-www-form-urlencoded");
        curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, "PUT");
        followsRedirections = false; // libcurl would repeat the method even where the server asks for a GET
        [[fallthrough]];
    case HttpRequest::Type::POST:
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, body.empty() ? "" : body.data());
        break;
    case HttpRequest::Type::DELETE:
        curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, "DELETE");
        followsRedirections = false;
        break;
    case HttpRequest::Type::GET:
    case HttpRequest::Type::UNKNOWN:
        break;
    }
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, followsRedirections && !m_keepsRequests ? 1L : 0L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, MAX_REDIRECTIONS);
    const HeaderList headers = fields.toList();
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers.get());

    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, static_cast<long>(m_timeout.count()));
    silence.watch(easy);
    if (!m_sslFile.empty())
        curl_easy_setopt(easy, CURLOPT_CAINFO, m_sslFile.c_str());

    HttpResult result;
    char errorText[CURL_ERROR_SIZE] = "";
    curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, errorText);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, appendBody);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &result.body);
    const CURLcode code = m_isStopped ? performUntilStopped(easy, m_isStopped) : curl_easy_perform(easy);
    if (code == CURLE_ABORTED_BY_CALLBACK && silence.isReached())
        return failure("The connection is too slow");
    if (code != CURLE_OK) {
        HttpResult failed = failure(*errorText ? errorText : curl_easy_strerror(code));
        failed.hostIsUnknown = code == CURLE_COULDNT_RESOLVE_HOST;
        return failed;
    }

    long statusCode = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &statusCode);
    result.succeeded = true;
    result.statusCode = statusCode;
    result.header = headerText(easy, statusCode);
    return result;
}

} // namespace engine::network
