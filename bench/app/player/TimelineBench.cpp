#include "app/player/timeline/RecordingScrollView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/SGTime.h"
#include "app/player/timeline/SegmentWindow.h"
#include "bench/support/HeadlessScreen.h"
#include "engine/platform/headless/ManualClock.h"
#include "tests/support/CameraStream.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

// A frame while a week with 1,000 events is scrolled, and their pictures arrive.
// Run with GALLIUM_NOOP=1 in the environment to leave the software rasteriser out.

using namespace engine;

namespace {

constexpr std::int64_t WEEK = 7LL * 24 * 3600;
constexpr std::int64_t EVENT_DISTANCE = WEEK / 1000;

/// A page whose service answers at once. The camera records all the time.
class Page : public RecordingScrollView::Page {
public:
    const RecordingFileData* findRecordingAt(std::int64_t second) override { return window.findRecordingAt(second); }
    bool isOfflineAt(std::int64_t second) override { return window.isOfflineAt(second); }
    bool onTimelineDragStarted() override { return true; }
    void onTimelineDragEnded() override {}
    void seekRecordingTo(std::int64_t) override {}

    void answer() {
        for (const MYJson::Value& body : std::exchange(m_requests, {})) {
            if (jsonInt(body, "Limit") == 1) // asks for the first recording of all
                continue;
            RecordingListReply reply;
            reply.tag = jsonText(body, "tag");
            reply.start = jsonInt64(body, "start");
            reply.end = jsonInt64(body, "end");
            reply.isAscending = true;
            for (std::int64_t start = reply.start / 60'000 * 60'000; start < reply.end; start += 60'000) {
                RecordingFileData recording;
                recording.start = start;
                recording.end = start + 59'000;
                const std::int64_t event = (start / 1000 + 59) / EVENT_DISTANCE * EVENT_DISTANCE * 1000;
                recording.eventTime = event >= start ? event : 0;
                recording.baseUrl = "https://recordings.example";
                recording.filePath = "/household/57_" + std::to_string(start) + ".fm";
                reply.recordings.push_back(recording);
            }
            window.take(reply);
        }
    }

    SegmentWindow window{57, [this](FrameCommand, const MYJson::Value& body) { m_requests.push_back(body); }};

private:
    std::vector<MYJson::Value> m_requests;
};

void scrollWeek(benchmark::State& state) {
    static auto* screen = new HeadlessScreen;
    static_cast<ManualClock&>(Clock::getInstance()).set(Clock::TimePoint(std::chrono::seconds(1'782'000'000)));
    VisibleSize = {640, 1138};
    const CameraStream stream({.width = 1920, .height = 1080, .pictures = 1, .sampleRate = 0, .noisy = true});
    const auto picture =
        std::make_shared<const RecordedPicture>(std::make_shared<StreamHeader>(stream.header), stream.frames.at(0));
    Page page;
    int pictures = 0;
    const RefPtr<RecordingScrollView> timeline = RecordingScrollView::create(
        {640, 598}, page, [&](const RecordingFileData&, std::int64_t, const RecordedPictureCallback& done) {
            ++pictures;
            done(picture);
            return true;
        });
    screen->scene().addChild(timeline);

    std::int64_t way = 0;
    for ([[maybe_unused]] auto pass : state) {
        way = (way + 300) % WEEK; // 45 points
        const std::int64_t moment = nowMillis() / 1000 - way;
        page.window.lookAt(moment * 1000);
        page.window.update(1.0F / 60);
        page.answer();
        timeline->scrollToTime(moment);
        screen->refresh();
    }
    state.counters["pictures"] = pictures;
    timeline->removeFromParent();
}

BENCHMARK(scrollWeek)->Unit(benchmark::kMicrosecond)->Iterations(2000);

} // namespace
