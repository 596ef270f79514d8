#include "app/media/recordings/RecordingFileData.h"

#include <algorithm>
#include <iterator>

bool isExpiring(const RecordingFileData& recording, std::int64_t now) {
    constexpr std::int64_t SHORTEST_USE = 10'000; // milliseconds
    return recording.expiry > 0 && recording.expiry - now <= SHORTEST_USE;
}

const RecordingFileData* findRecording(const RecordingList& recordings, std::int64_t second, Reach reach) {
    const auto next = std::ranges::upper_bound(
        recordings, second, {}, [](const RecordingFileData& recording) { return recording.start / 1000; });
    if (next == recordings.begin())
        return reach == Reach::PLAYING && next != recordings.end() ? &*next : nullptr;
    const auto last = std::prev(next);
    const std::int64_t sinceLast = second - last->end / 1000;
    if (sinceLast <= 0)
        return &*last;
    if (next == recordings.end())
        return nullptr;
    const std::int64_t untilNext = next->start / 1000 - second;
    if (std::min(sinceLast, untilNext) > static_cast<std::int64_t>(reach))
        return nullptr;
    return &*(untilNext < sinceLast ? next : last);
}
