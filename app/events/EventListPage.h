#pragma once

#include "app/media/recordings/RecordingReplies.h"
#include "app/net/AccountData.h"
#include "app/ui/FormPage.h"

#include <cstdint>
#include <deque>
#include <vector>

/// What cameras have noticed, the newest first and more while the user scrolls. A tap leads to the recording. Main
/// thread only.
class EventListPage : public FormPage {
public:
    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;
    void refresh() override;

protected:
    bool init(const engine::Size& size, const std::string& title, const std::vector<CameraRecord>& cameras);
    using FormPage::init;

    bool expectsReply(FrameCommand command) const override;
    void onReply(FrameCommand command, const Json::Value& reply) override;

private:
    using Event = EventListReply::Event;

    /// The events of one camera that have no row yet.
    struct Source {
        CameraRecord camera;
        std::deque<Event> events;
        std::int64_t to = 0; // the service has older ones until then
        bool isExhausted = false;
        float patience = 0; // seconds until it's asked again
    };

    bool isEndNear() const;
    void askForOlder(Source& source);
    /// Null while one of the cameras may have a newer one.
    Source* findNext();
    void addEvent(const CameraRecord& camera, const Event& event);

    std::vector<Source> m_sources;
    bool m_isOutdated = false; // its rows stay until there are new ones
};
