#pragma once

#include "app/media/recordings/RecordingFileData.h"

#include <json/forwards.h>

#include <cstdint>
#include <string>
#include <vector>

// What the service answers about a camera's past. Each reply repeats the request's range and tag, by which it is known
// again.

/// To RECORDING_LIST. The range is in milliseconds since 1970.
struct RecordingListReply {
    /// The service has no recordings to speak of: the camera can only be watched live.
    bool isWithoutStatus = false;
    bool isRefused = false;
    unsigned cameraId = 0;
    std::string tag;
    std::int64_t start = 0;
    std::int64_t end = 0;
    bool isAscending = false; // as the list must have been asked for
    RecordingList recordings;

    static RecordingListReply parse(const Json::Value& body);
};

/// To EVENT_GET_LIST. Times are in seconds since 1970.
struct EventListReply {
    struct Event {
        std::int64_t id = 0;
        std::int64_t time = 0;
        std::string name;

        bool isOffline() const; // the camera went offline
        bool operator==(const Event& other) const = default;
    };

    bool isRefused = false;
    unsigned cameraId = 0;
    std::string tag;
    std::int64_t from = 0;
    std::int64_t to = 0;
    int limit = 0;             // of `events`; 0 for none
    std::vector<Event> events; // the newest first

    static EventListReply parse(const Json::Value& body);
};

/// Gives the recordings in which something moved or was heard the time of it. An event may lie up to two seconds beside
/// its recording, and between two it counts for both.
void markEvents(RecordingList& recordings, const std::vector<EventListReply::Event>& events);
