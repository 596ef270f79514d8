#pragma once

#include "app/media/recordings/RecordedPicture.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class KnownRecordings;
class RangeDownloads;

/// Reads one recording from wherever it lies, beginning with its construction; the destructor ends that. Main thread
/// only.
class NetCameraFileV3 {
public:
    /// What is wanted of a file.
    struct Reading {
        int second = 0;   // to begin with
        int fastStep = 0; // with one, only a key frame for each so many seconds
        /// With it, only the picture of the second is read. It comes at most once, and may destroy the reader.
        RecordedPictureCallback onPicture;
    };

    virtual ~NetCameraFileV3() = default;
    NetCameraFileV3(const NetCameraFileV3&) = delete;
    NetCameraFileV3& operator=(const NetCameraFileV3&) = delete;

    /// The next unit that has arrived; the first one is a key frame.
    std::optional<StreamFrame> popFrame();
    /// Whether more may come than has arrived.
    bool isReading() const { return m_isReading; }
    /// Whether nothing comes of it any more.
    bool isExhausted() const { return !m_isReading && m_frames.empty(); }

    /// Known when the first unit is.
    const std::shared_ptr<const StreamHeader>& getHeader() const { return m_header; }
    /// The second of the file in which the first unit was recorded.
    int getPosition() const { return m_position; }

protected:
    explicit NetCameraFileV3(Reading reading) : m_reading(std::move(reading)) {}

    /// `second` is that of the first one.
    void addFrames(std::vector<StreamFrame> frames, int second);
    /// The answer for who wants only a picture; null for none. Nothing may follow it.
    void finishPicture(std::vector<StreamFrame> frames);
    void finish() { m_isReading = false; }
    /// Of what has arrived and wasn't taken yet; one that has begun counts.
    int getWaitingSeconds() const;

    Reading m_reading;
    std::shared_ptr<const StreamHeader> m_header;

private:
    bool m_isReading = true;
    bool m_hasBegun = false;
    int m_position = 0;
    std::deque<StreamFrame> m_frames;
};

/// What readers of recordings share.
struct RecordingSources {
    RangeDownloads& downloads;
    KnownRecordings& known;
    std::string frameKey;
};

/// Null for an address that is none.
std::unique_ptr<NetCameraFileV3> createNetCameraFile(const std::string& baseUrl, const std::string& filePath,
                                                     const RecordingSources& sources, NetCameraFileV3::Reading reading);
