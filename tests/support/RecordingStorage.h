#pragma once

#include "app/foundation/Crypto.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/format/StreamFrame.h"
#include "app/media/format/StreamHeader.h"
#include "tests/support/HttpServer.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

inline constexpr char RECORDING_SERVER_KEY[] = "key of accounts!";
inline constexpr char RECORDING_FRAME_KEY[] = "0123456789abcdef";

/// A recording as cameras write it: each second's first key frame stands in the index and is encrypted alone, all
/// between two of them in one chain.
inline std::string writeRecording(StreamHeader header, const std::vector<StreamFrame>& frames,
                                  const std::string& serverKey = RECORDING_SERVER_KEY,
                                  const std::string& frameKey = RECORDING_FRAME_KEY) {
    std::string area;
    std::string run;
    const auto encrypt = [&area, &frameKey](const std::string& bytes) {
        unsigned char chain[16] = {};
        const std::string encrypted = EncodeAESBuffer(frameKey, bytes, chain);
        area += encrypted;
        return encrypted.size();
    };
    for (const StreamFrame& frame : frames) {
        const std::string unit = static_cast<char>(frame.type) + int32ToBigEndian(static_cast<int>(frame.timestamp)) +
                                 int32ToBigEndian(static_cast<int>(frame.payload.size())) + frame.payload;
        const std::size_t second = (frame.timestamp - frames[0].timestamp) / 1000;
        if (!frame.isKeyFrame() || second >= StreamHeader::INDEX_SIZE || header.keyFrames[second].size > 0) {
            run += unit;
            continue;
        }
        if (!run.empty())
            encrypt(run);
        run.clear();
        header.keyFrames[second].offset = static_cast<std::uint32_t>(area.size());
        header.keyFrames[second].size = static_cast<std::uint32_t>(encrypt(unit));
        header.length = static_cast<std::uint16_t>(second);
    }
    if (!run.empty())
        encrypt(run);
    return header.encryptFileBlock(serverKey) + area;
}

/// Serves files by HTTP, in parts.
class RecordingStorage {
public:
    /// In place of the usual answer; an empty one stands for that.
    using Fault = std::function<std::string(int request)>;

    std::string url() const { return m_server.url(""); }
    void add(const std::string& path, std::string bytes) {
        const std::lock_guard lock(m_mutex);
        m_files[path] = std::move(bytes);
    }
    /// `fault` gets the number of the request for this file, from 0 on.
    void setFault(const std::string& path, Fault fault) {
        const std::lock_guard lock(m_mutex);
        m_faults[path] = std::move(fault);
    }
    void setDelay(std::chrono::milliseconds delay) { m_delay = delay; }

    /// The paths that were asked for, in order.
    std::vector<std::string> requests() const {
        std::vector<std::string> paths;
        for (const std::string& request : m_server.requests())
            paths.push_back(request.substr(4, request.find(' ', 4) - 4));
        return paths;
    }

private:
    std::string answer(const std::string& request) {
        std::this_thread::sleep_for(m_delay);
        const std::string path = request.substr(4, request.find(' ', 4) - 4);
        std::string file;
        Fault fault;
        int count = 0;
        {
            const std::lock_guard lock(m_mutex);
            file = m_files[path];
            fault = m_faults[path];
            count = m_counts[path]++;
        }
        if (const std::string odd = fault ? fault(count) : ""; !odd.empty())
            return odd;
        std::size_t first = 0;
        std::size_t last = 0;
        const std::size_t range = request.find("Range: bytes=");
        if (range == std::string::npos ||
            std::sscanf(request.c_str() + range, "Range: bytes=%zu-%zu", &first, &last) != 2 || first >= file.size())
            return "HTTP/1.1 416 Range Not Satisfiable\r\nContent-Length: 0\r\n\r\n";
        last = std::min(last, file.size() - 1);
        return "HTTP/1.1 206 Partial Content\r\ncontent-range: bytes " + std::to_string(first) + '-' +
               std::to_string(last) + '/' + std::to_string(file.size()) +
               "\r\nContent-Length: " + std::to_string(last - first + 1) + "\r\n\r\n" +
               file.substr(first, last - first + 1);
    }

    std::mutex m_mutex;
    std::map<std::string, std::string> m_files;
    std::map<std::string, Fault> m_faults;
    std::map<std::string, int> m_counts;
    std::chrono::milliseconds m_delay{};
    HttpServer m_server{[this](const std::string& request, const auto&) { return answer(request); }};
};
