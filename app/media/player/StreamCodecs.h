#pragma once

#include "app/media/player/MediaPointers.h"

struct StreamFrame;
struct StreamHeader;

// What decoders must know of a camera's stream. Null when it has no such part, or none that can be decoded.

CodecParametersPointer describeVideo(const StreamHeader& header);
CodecParametersPointer describeAudio(const StreamHeader& header);

/// Not open yet. Null when FFmpeg has none.
CodecPointer createDecoder(const AVCodecParameters& parameters);

/// Puts a camera's unit into the empty packet: pictures as stream 0, sound as stream 1. False without memory.
bool fillPacket(AVPacket& packet, const StreamFrame& frame);
