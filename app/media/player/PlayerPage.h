#pragma once

#include "app/media/format/StreamFrame.h"

#include <memory>
#include <optional>
#include <stop_token>

extern "C" {
#include <libavutil/rational.h>
}

struct AVCodecParameters;
struct AVPacket;
struct StreamHeader;

/// One stream of what plays, for a recording.
struct PlayedStream {
    int index = 0; // `AVPacket::stream_index` of its packets
    AVRational timeBase = {1, 1000};
    const AVCodecParameters* codec = nullptr; // valid during the call: copy them
};

/// The page that the player plays for: the source of its own stream, and the one that is told how playing goes.
///
/// All calls come from one thread of the player, never after `playerDetachView` has returned. They must not call the
/// player, nor wait for a thread that does.
class PlayerPage {
public:
    // For PAGE_STREAM

    /// Asked once, at the player's start. Null when the page has none: playing ends at once then.
    virtual std::shared_ptr<const StreamHeader> getStreamHeader() = 0;
    /// The oldest waiting unit. Waits until there is one; gives none only when `stop` is requested, which must end the
    /// wait at once (std::condition_variable_any does that by itself).
    virtual std::optional<StreamFrame> popStreamFrame(const std::stop_token& stop) = 0;

    // For every stream

    /// Without it no sound is decoded. Asked for each packet.
    virtual bool isSoundOn() = 0;
    /// Nothing more will be read: the address could not be opened, or the stream broke off. What has been read plays to
    /// its end. Comes at most once, and not for a stop.
    virtual void onPlayerReadEnded() = 0;

    // For recordings: all that is read, whether it is shown or not

    /// Comes before the first packet, and only when there are pictures. `audio` is null without sound.
    virtual void onPlayerStreams(const PlayedStream& video, const PlayedStream* audio) = 0;
    /// The packet stays the player's.
    virtual void onPlayerPacket(const AVPacket& packet) = 0;

protected:
    ~PlayerPage() = default;
};
