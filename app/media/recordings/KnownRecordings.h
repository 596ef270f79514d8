#pragma once

#include "app/media/format/RecordingLayout.h"

#include <deque>
#include <memory>
#include <string>

/// The headers of the recordings that were read last: who looks for a moment comes back to the same files over and
/// over, and then needs no second request for each picture.
class KnownRecordings {
public:
    struct Recording {
        std::string url;
        std::shared_ptr<const StreamHeader> header;
        RecordingLayout layout;
    };

    /// Null for one that isn't known.
    std::shared_ptr<const Recording> find(const std::string& url) const;
    void add(std::shared_ptr<const Recording> recording);

private:
    std::deque<std::shared_ptr<const Recording>> m_recordings; // the newest first
};
