#pragma once

#include "app/net/HttpKeepLiveClient.h"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

/// Fetches parts of recordings from storage hosts, and from the folder where this device keeps its own. Several hosts
/// at once don't delay each other; their connections stay open for what comes next. Main thread only.
class RangeDownloads {
public:
    using Callback = std::function<void(const RangeResponse& response)>;

    /// Transfers that stay without a byte for so many seconds fail.
    explicit RangeDownloads(int longestSilence = 8);
    ~RangeDownloads();
    RangeDownloads(const RangeDownloads&) = delete;
    RangeDownloads& operator=(const RangeDownloads&) = delete;

    /// Gives the request's id, never 0. Bytes from `begin` up to `end`, which is not included.
    std::int64_t fetch(const std::string& baseUrl, const std::string& path, std::uint64_t begin, std::uint64_t end,
                       Callback onResponse);
    /// The same from a file of the folder for this device's own recordings.
    std::int64_t readOwnFile(const std::string& name, std::uint64_t begin, std::uint64_t end, Callback onResponse);
    /// Nothing comes of it any more. Does nothing for other ids.
    void cancel(std::int64_t id);

    /// Calls back for all that have finished.
    void dispatch();

private:
    class Host;

    Host& findHost(const std::string& baseUrl);

    const int m_longestSilence;
    std::int64_t m_lastId = 0;
    std::unordered_map<std::int64_t, Callback> m_callbacks; // of the requests that are wanted
    std::vector<RangeResponse> m_ownFiles;                  // what was read and not yet delivered
    std::deque<std::unique_ptr<Host>> m_hosts;              // the one that was used last comes first
};
