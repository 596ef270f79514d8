#pragma once

#include "app/media/player/MediaPointers.h"

struct StreamHeader;

// What decoders must know of a camera's stream. Null when it has no such part, or none that can be decoded.

CodecParametersPointer describeVideo(const StreamHeader& header);
CodecParametersPointer describeAudio(const StreamHeader& header);
