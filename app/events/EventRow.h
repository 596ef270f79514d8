#pragma once

#include "app/media/recordings/RecordingReplies.h"
#include "app/ui/widgets/SettingsRow.h"

#include <string>

/// One thing that a camera has noticed: what, when, and perhaps which camera it was. Main thread only.
class EventRow : public SettingsRow {
public:
    static EventRow* create(const EventListReply::Event& event, const std::string& cameraName);

private:
    bool init(const EventListReply::Event& event, const std::string& cameraName);
    using SettingsRow::init;
};
