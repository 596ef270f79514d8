#pragma once

#include "app/media/recordings/KnownRecordings.h"
#include "app/media/recordings/NetCameraFileV3.h"
#include "app/media/recordings/RecordingAddress.h"
#include "engine/platform/Clock.h"

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

struct RangeResponse;

/// Reads a recording from a storage in the web, or out of this device's own folder, as fast as it comes: first the
/// header, then range after range.
class NetCameraFileService final : public NetCameraFileV3 {
public:
    NetCameraFileService(const std::string& baseUrl, const std::string& filePath, const RecordingAddress& address,
                         const RecordingSources& sources, Reading reading);
    ~NetCameraFileService() override;

private:
    using Answer = void (NetCameraFileService::*)(const RangeResponse& response);

    void fetch(const RecordingLayout::Range& range, Answer answer, std::chrono::milliseconds pause = {});
    /// After a failure. False when it was one too many.
    bool tryAgain(const RecordingLayout::Range& range, Answer answer, const RangeResponse& response, int tries);

    void takeHeader(const RangeResponse& response);
    void begin();
    void requestRange();
    void takeRange(const RangeResponse& response);
    /// Of the next range, in seconds, as is that of the one that has just come.
    int chooseLength(int lastLength) const;

    const std::string m_baseUrl;
    const std::string m_filePath;
    const RecordingAddress m_address;
    const RecordingSources m_sources;

    std::shared_ptr<const KnownRecordings::Recording> m_recording; // null until the header has come
    std::int64_t m_request = 0;
    int m_failures = 0;                    // of the present request
    engine::Clock::SteadyPoint m_firstTry; // likewise

    std::optional<int> m_second; // at which the present range begins; nothing at the end
    RecordingLayout::Range m_range;
    int m_rangeSeconds = 1; // the first one is short, for a quick start
};
