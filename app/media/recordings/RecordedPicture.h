#pragma once

#include "app/media/format/StreamFrame.h"
#include "app/media/format/StreamHeader.h"

#include <functional>
#include <memory>

/// A key frame out of a recording, with all that a decoder needs to show it.
struct RecordedPicture {
    std::shared_ptr<const StreamHeader> header;
    StreamFrame frame;
};

/// Gets null when there is no picture for the moment.
using RecordedPictureCallback = std::function<void(std::shared_ptr<const RecordedPicture>)>;
