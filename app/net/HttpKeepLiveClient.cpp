#include "app/net/HttpKeepLiveClient.h"

#include <curl/curl.h>

#include <utility>

namespace {

std::size_t append(const char* bytes, std::size_t size, std::size_t count, void* text) {
    static_cast<std::string*>(text)->append(bytes, size * count);
    return size * count;
}

struct ListDeleter {
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
};

} // namespace

/// The connection lives in `multi`, which unlike a plain transfer can be woken up.
struct HttpKeepLiveClient::Handles {
    Handles() {
        static const CURLcode initialised = curl_global_init(CURL_GLOBAL_DEFAULT);
        if (initialised == CURLE_OK) {
            multi = curl_multi_init();
            easy = curl_easy_init();
        }
    }
    ~Handles() {
        curl_easy_cleanup(easy);
        curl_multi_cleanup(multi);
    }
    Handles(const Handles&) = delete;
    Handles& operator=(const Handles&) = delete;

    CURLM* multi = nullptr;
    CURL* easy = nullptr;
};

HttpKeepLiveClient::HttpKeepLiveClient(std::string baseAddress, RangeRequestQueue& queue)
    : m_baseAddress(std::move(baseAddress)),
      m_queue(queue),
      m_handles(std::make_unique<Handles>()),
      m_thread([this] { run(); }) {}

HttpKeepLiveClient::~HttpKeepLiveClient() {
    m_running = false;
    wake();
    m_thread.join();
}

void HttpKeepLiveClient::wake() {
    m_wake.set();
    curl_multi_wakeup(m_handles->multi);
}

void HttpKeepLiveClient::run() {
    constexpr int NO_LIMIT = -1;
    while (m_running) {
        const RangeRequest request = m_queue.takeNextRangeRequest();
        if (request.id != 0) {
            RangeResponse response = fetch(request);
            m_queue.finishRangeRequest(response);
        } else {
            m_wake.wait(NO_LIMIT);
            m_wake.clear();
        }
    }
}

RangeResponse HttpKeepLiveClient::fetch(const RangeRequest& request) {
    RangeResponse response;
    response.id = request.id;
    response.tag = request.tag;

    CURL* easy = m_handles->easy;
    const std::string range =
        "Range: bytes=" + std::to_string(request.firstByte) + '-' + std::to_string(request.lastByte);
    const std::unique_ptr<curl_slist, ListDeleter> fields(curl_slist_append(nullptr, "Connection: keep-alive"));
    curl_slist_append(fields.get(), range.c_str());
    curl_easy_setopt(easy, CURLOPT_URL, (m_baseAddress + request.path).c_str());
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, fields.get());
    curl_easy_setopt(easy, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_0);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, 15L); // seconds
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L); // bytes a second
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, long{request.longestSilence});
    curl_easy_setopt(easy, CURLOPT_TCP_KEEPALIVE, 1L);
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, append);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, &response.header);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &response.body);
    perform(response);

    long status = 0;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    response.status = static_cast<int>(status);
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, nullptr);
    return response;
}

void HttpKeepLiveClient::perform(RangeResponse& response) {
    constexpr int LIMIT = 1000; // milliseconds; libcurl waits less when it has something to do
    CURLM* multi = m_handles->multi;
    curl_multi_add_handle(multi, m_handles->easy);
    int transfers = 0;
    while (curl_multi_perform(multi, &transfers) == CURLM_OK && transfers > 0 && m_running &&
           m_queue.isWanted(response.id))
        curl_multi_poll(multi, nullptr, 0, LIMIT, nullptr);
    int left = 0;
    if (const CURLMsg* message = curl_multi_info_read(multi, &left))
        response.isSilent = message->data.result == CURLE_OPERATION_TIMEDOUT;
    curl_multi_remove_handle(multi, m_handles->easy);
}
