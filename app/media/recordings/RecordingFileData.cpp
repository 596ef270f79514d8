#include "app/media/recordings/RecordingFileData.h"

#include "app/foundation/SGTime.h"

#include <algorithm>
#include <iterator>
#include <utility>

bool isExpiring(const RecordingFileData& recording, std::int64_t now) {
    constexpr std::int64_t SHORTEST_USE = 10'000; // milliseconds
    return recording.expiry > 0 && recording.expiry - now <= SHORTEST_USE;
}

void addToPlayList(RecordingList& list, const RecordingFileData& next) {
    constexpr std::int64_t LONGEST_GAP = 2000; // milliseconds between recordings of one stream
    if (!list.empty() && next.end <= list.back().end)
        return;
    if (list.size() > 1 && !next.isPicture()) { // the last one may only reach from the one before it into the next
        const std::int64_t end = list.end()[-2].end;
        if (list.back().start < end && next.start < end + LONGEST_GAP)
            list.pop_back();
    }
    list.push_back(next);
}

const RecordingFileData* findRecording(const RecordingList& recordings, std::int64_t second, Reach reach) {
    constexpr std::int64_t LONGEST = 180; // seconds that one lasts
    const auto toSecond = [](const RecordingFileData& recording) { return recording.start / 1000; };
    const auto next = std::ranges::upper_bound(recordings, second, {}, toSecond);
    if (next == recordings.begin())
        return reach == Reach::PLAYING && next != recordings.end() ? &*next : nullptr;
    const std::int64_t now = nowMillis();
    const auto getRank = [second, now](const RecordingFileData& recording) {
        return std::pair(recording.getShownEnd() / 1000 > second && !isExpiring(recording, now), recording.end);
    };
    const auto first = std::ranges::lower_bound(recordings, second - LONGEST, {}, toSecond);
    const auto last = std::ranges::max_element(std::min(first, std::prev(next)), next, {}, getRank);
    const std::int64_t sinceLast = second - last->getShownEnd() / 1000;
    if (next == recordings.end())
        return sinceLast <= 0 ? &*last : nullptr;
    const std::int64_t untilNext = next->start / 1000 - second;
    const bool isNextNear = untilNext <= static_cast<std::int64_t>(reach);
    if (sinceLast <= 0) // an expired one gives way to what overlaps with it
        return &*(isNextNear && next->start < last->end && isExpiring(*last, now) ? next : last);
    if (sinceLast > static_cast<std::int64_t>(reach) && !isNextNear)
        return nullptr;
    return &*(untilNext < sinceLast ? next : last);
}
