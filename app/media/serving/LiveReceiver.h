#pragma once

struct StreamFrame;
struct StreamHeader;
class StreamReader;

/// Somebody who gets this device's own live stream. Each operation ends the stream by returning false.
class LiveReceiver {
public:
    /// Asked before each unit, and many times a second while there is none.
    virtual bool isWanted() = 0;
    virtual bool takeHeader(const StreamHeader& header) = 0;
    virtual bool takeFrame(const StreamFrame& frame) = 0;

protected:
    ~LiveReceiver() = default;
};

/// Returns when the receiver wants no more or the reader has lost its slot. False when there was no header within five
/// seconds: the camera gives no pictures.
bool feedLiveStream(StreamReader& reader, LiveReceiver& receiver);
