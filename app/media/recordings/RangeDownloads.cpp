#include "app/media/recordings/RangeDownloads.h"

#include "app/media/upload/GoogleDriveStorage.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <utility>

namespace {

constexpr std::size_t WORKERS = 3;
/// The recordings of an account lie in one or two places; others may be left over from the account before.
constexpr std::size_t MOST_HOSTS = 4;

constexpr int PARTIAL_CONTENT = 206;
constexpr int NOT_FOUND = 404;

} // namespace

/// The requests to one host, between the main thread and the workers.
class RangeDownloads::Host final : public RangeRequestQueue {
public:
    explicit Host(const std::string& baseUrl) : m_baseUrl(baseUrl) {
        for (auto& worker : m_workers)
            worker = std::make_unique<HttpKeepLiveClient>(baseUrl, *this);
    }

    const std::string& getBaseUrl() const { return m_baseUrl; }

    void add(RangeRequest request) {
        {
            const std::lock_guard lock(m_mutex);
            m_wanted.push_back(request.id);
            m_waiting.push_back(std::move(request));
        }
        wake();
    }

    void cancel(std::int64_t id) {
        {
            const std::lock_guard lock(m_mutex);
            if (std::erase(m_wanted, id) == 0)
                return;
            std::erase_if(m_waiting, [id](const RangeRequest& request) { return request.id == id; });
        }
        wake();
    }

    std::vector<RangeResponse> takeFinished() {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_finished, {});
    }

    bool isIdle() {
        const std::lock_guard lock(m_mutex);
        return m_wanted.empty() && m_finished.empty();
    }

private:
    void wake() {
        for (auto& worker : m_workers)
            worker->wake();
    }

    RangeRequest takeNextRangeRequest() override {
        const std::lock_guard lock(m_mutex);
        if (m_waiting.empty())
            return {};
        RangeRequest request = std::move(m_waiting.front());
        m_waiting.pop_front();
        return request;
    }

    void finishRangeRequest(RangeResponse& response) override {
        const std::lock_guard lock(m_mutex);
        if (std::erase(m_wanted, response.id) > 0)
            m_finished.push_back(std::move(response));
    }

    bool isWanted(std::int64_t id) override {
        const std::lock_guard lock(m_mutex);
        return std::ranges::find(m_wanted, id) != m_wanted.end();
    }

    const std::string m_baseUrl;

    std::mutex m_mutex; // guards the next three
    std::deque<RangeRequest> m_waiting;
    std::vector<std::int64_t> m_wanted; // waiting or on their way
    std::vector<RangeResponse> m_finished;

    std::array<std::unique_ptr<HttpKeepLiveClient>, WORKERS> m_workers; // go first
};

RangeDownloads::RangeDownloads(int longestSilence) : m_longestSilence(longestSilence) {}

RangeDownloads::~RangeDownloads() = default;

RangeDownloads::Host& RangeDownloads::findHost(const std::string& baseUrl) {
    const auto found =
        std::ranges::find_if(m_hosts, [&baseUrl](const auto& host) { return host->getBaseUrl() == baseUrl; });
    if (found != m_hosts.end()) {
        std::rotate(m_hosts.begin(), found, found + 1);
    } else {
        m_hosts.push_front(std::make_unique<Host>(baseUrl));
        if (m_hosts.size() > MOST_HOSTS && m_hosts.back()->isIdle())
            m_hosts.pop_back();
    }
    return *m_hosts.front();
}

std::int64_t RangeDownloads::fetch(const std::string& baseUrl, const std::string& path, std::uint64_t begin,
                                   std::uint64_t end, Callback onResponse, std::chrono::milliseconds pause) {
    RangeRequest request;
    request.path = path;
    request.id = ++m_lastId;
    request.firstByte = static_cast<std::int64_t>(begin);
    request.lastByte = static_cast<std::int64_t>(end) - 1;
    request.longestSilence = m_longestSilence;
    m_callbacks[request.id] = std::move(onResponse);
    if (pause.count() > 0)
        m_pausing.push_back({std::chrono::steady_clock::now() + pause, baseUrl, std::move(request)});
    else
        findHost(baseUrl).add(std::move(request));
    return m_lastId;
}

std::int64_t RangeDownloads::readOwnFile(const std::string& name, std::uint64_t begin, std::uint64_t end,
                                         Callback onResponse) {
    RangeResponse response;
    response.id = ++m_lastId;
    auto file = GoogleDriveStorage::getInstance()->readCacheFile(name, begin, end - begin);
    if (!file.data.empty()) {
        response.status = PARTIAL_CONTENT;
        response.header = "Content-Range: bytes " + std::to_string(begin) + '-' +
                          std::to_string(begin + file.data.size() - 1) + '/' + std::to_string(file.fileSize) + "\r\n";
        response.body = std::move(file.data);
    } else {
        response.status = NOT_FOUND;
    }
    m_callbacks[response.id] = std::move(onResponse);
    m_ownFiles.push_back(std::move(response));
    return m_lastId;
}

void RangeDownloads::cancel(std::int64_t id) {
    if (m_callbacks.erase(id) == 0)
        return;
    std::erase_if(m_pausing, [id](const PausingRequest& pausing) { return pausing.request.id == id; });
    for (const auto& host : m_hosts)
        host->cancel(id);
}

void RangeDownloads::dispatch() {
    const auto now = std::chrono::steady_clock::now();
    const auto firstDue = std::partition(m_pausing.begin(), m_pausing.end(),
                                         [now](const PausingRequest& pausing) { return pausing.end > now; });
    for (auto pausing = firstDue; pausing != m_pausing.end(); ++pausing)
        findHost(pausing->baseUrl).add(std::move(pausing->request));
    m_pausing.erase(firstDue, m_pausing.end());

    std::vector<RangeResponse> finished = std::exchange(m_ownFiles, {});
    for (const auto& host : m_hosts)
        std::ranges::move(host->takeFinished(), std::back_inserter(finished));
    for (const RangeResponse& response : finished)
        // A callback may cancel others.
        if (auto callback = m_callbacks.extract(response.id))
            callback.mapped()(response);
}
