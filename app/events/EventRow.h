#pragma once

#include "app/media/recordings/RecordingReplies.h"
#include "engine/ui/Layout.h"

#include <string>

/// One thing that a camera has noticed: what, when, and perhaps which camera it was. Main thread only.
class EventRow : public engine::ui::Layout {
public:
    static EventRow* create(float width, const EventListReply::Event& event, const std::string& cameraName);

private:
    bool init(float width, const EventListReply::Event& event, const std::string& cameraName);
    using Layout::init;
};
