#include "app/media/recordings/RecordingReplies.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/SGTime.h"
#include "app/media/upload/S3Signature.h"

#include <algorithm>

namespace {

// The buckets of the local test storage
constexpr char TEST_BUCKET_1[] = "s3bkt";
constexpr char TEST_BUCKET_2[] = "test-recordings";
/// In the names of all buckets that are reached as web sites of their own.
constexpr char SITE_BUCKET[] = "video0";

void setAddress(RecordingFileData& recording, const std::string& bucket, const std::string& fileName) {
    recording.baseUrl = recording.protocol + "://" + bucket;
    recording.filePath = recording.isKeptByDevice() ? '/' + fileName : toS3Path(fileName);
    if (bucket == TEST_BUCKET_1) {
        recording.baseUrl = LocalTestStorageUrl1;
    } else if (bucket == TEST_BUCKET_2) {
        recording.baseUrl = LocalTestStorageUrl2;
    } else if (bucket.find(SITE_BUCKET) != std::string::npos) {
        recording.baseUrl = "http://" + bucket + ChinaBucketSuffix;
    } else if (recording.storageType == "googleDrive") {
        recording.baseUrl = recording.protocol + "://" + GoogleDriveHost;
        recording.filePath = "/drive/v3/files/" + fileName + "?alt=media";
    } else if (recording.storageType == "B2") {
        recording.baseUrl = recording.protocol + "://" + B2DownloadHost;
        recording.filePath = "/b2api/v1/b2_download_file_by_id?fileId=" + fileName;
    }
}

RecordingFileData parseRecording(const MYJson::Value& item) {
    RecordingFileData recording;
    recording.start = jsonInt64(item, "start_time");
    recording.end = jsonInt64(item, "end_time");
    recording.expiry = jsonInt64(item, "expired_time");
    recording.eventTime = jsonInt64(item, "event_time");
    recording.isExpired = isExpiring(recording, nowMillis());
    recording.storageType = jsonText(item, "storage_type");
    recording.protocol = jsonText(item, "protocol");
    if (recording.protocol.empty())
        recording.protocol = "http";
    recording.cameraType = jsonInt(item, "camera_type");
    recording.cameraId = jsonUint(item, "camera_id");
    setAddress(recording, jsonText(item, "bucket"), jsonText(item, "filename"));
    return recording;
}

} // namespace

RecordingListReply RecordingListReply::parse(const MYJson::Value& body) {
    RecordingListReply reply;
    const MYJson::Value& status = jsonMember(body, "status");
    reply.isWithoutStatus = status.isNull();
    reply.isRefused = jsonInt(status) != 1;
    reply.cameraId = jsonUint(body, "cameraId");
    reply.tag = jsonText(body, "tag");
    reply.start = jsonInt64(body, "start");
    reply.end = jsonInt64(body, "end");
    reply.isAscending = jsonInt(body, "ScanIndexForward") != 0;
    const MYJson::Value& items = jsonMember(jsonMember(body, "data"), "Items");
    for (unsigned i = 0; items.isArray() && i < items.size(); ++i)
        reply.recordings.push_back(parseRecording(jsonElement(items, i)));
    return reply;
}

bool EventListReply::Event::isOffline() const {
    return name.size() > std::string_view("offline").size() && name.ends_with("offline");
}

EventListReply EventListReply::parse(const MYJson::Value& body) {
    EventListReply reply;
    reply.isRefused = jsonInt(body, "status") != 1;
    reply.cameraId = jsonUint(body, "cameraId");
    reply.tag = jsonText(body, "tag");
    reply.from = jsonInt64(body, "from");
    reply.to = jsonInt64(body, "to");
    reply.limit = jsonInt(body, "Limit");
    const MYJson::Value& events = jsonMember(body, "eventList");
    for (unsigned i = 0; events.isArray() && i < events.size(); ++i) {
        const MYJson::Value& event = jsonElement(events, i);
        reply.events.push_back({jsonInt64(event, "id"), jsonInt64(event, "unixTimeStamp"), jsonText(event, "name")});
    }
    return reply;
}

void markEvents(RecordingList& recordings, const std::vector<EventListReply::Event>& events) {
    constexpr std::int64_t REACH = 2000; // milliseconds
    for (const EventListReply::Event& event : events) {
        const std::int64_t time = event.time * 1000;
        const auto isFree = [time](const RecordingFileData& recording) {
            return recording.eventTime == 0 && recording.start <= time + REACH && recording.end >= time - REACH;
        };
        const auto first = std::ranges::find_if(recordings, isFree);
        if (first == recordings.end())
            continue;
        first->eventTime = time;
        if (const auto second = first + 1; second != recordings.end() && isFree(*second))
            second->eventTime = time;
    }
}
