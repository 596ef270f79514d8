#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct RecordedPicture;

/// What the service knows about one recording: a file with about a minute of what a camera saw and heard. Times are in
/// milliseconds since 1970.
struct RecordingFileData {
    std::int64_t start = 0;
    std::int64_t end = 0;
    std::int64_t expiry = 0;    // when the storage removes the file; 0 where it doesn't say
    std::int64_t eventTime = 0; // when something moved or was heard; 0 when nothing was
    bool isExpired = false;     // or so soon that it isn't worth a start

    /// With an alarm, cameras of a hub send single pictures. Each stays on the screen for a while.
    bool isPicture() const { return end - start < 1000; }
    static constexpr std::int64_t PICTURE_TIME = 5000;
    std::int64_t getShownEnd() const { return isPicture() ? start + PICTURE_TIME : end; }

    // The file's address is `baseUrl` + `filePath`.
    std::string baseUrl;
    std::string filePath;

    std::string storageType;
    /// By the device that made it.
    bool isKeptByDevice() const { return storageType == "localStrage"; }
    std::string protocol;
    int cameraType = 0;
    unsigned cameraId = 0;

    /// Of `eventTime`. Whoever has loaded it leaves it here for the next who shows it.
    std::shared_ptr<const RecordedPicture> eventPicture;
};

/// By start time, the earliest first. What a hub's camera sends with an alarm, its stream's recordings may show as
/// well.
using RecordingList = std::vector<RecordingFileData>;

/// Whether a file is removed so soon that playing isn't worth a start.
bool isExpiring(const RecordingFileData& recording, std::int64_t now);

/// Adds the next recording to those that are to be played one after the other, unless they show the same already.
void addToPlayList(RecordingList& list, const RecordingFileData& next);

// Looking up, in seconds since 1970

/// How far from a recording a moment between two of them may lie to count for it.
enum class Reach { EXACT = 0, TIME_LINE = 30, PLAYING = 60 };

/// The recording of a moment, of several the one that goes on for longest; between two, the nearer one within reach.
/// For PLAYING the first recording also counts for all moments before it. Null for none; points into the list.
const RecordingFileData* findRecording(const RecordingList& recordings, std::int64_t second, Reach reach);
