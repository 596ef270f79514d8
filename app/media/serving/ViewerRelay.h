#pragma once

#include "app/media/serving/UnitEncryption.h"

class FeedThread;
struct StreamFrame;
struct StreamHeader;

/// The way of a camera's stream to one viewer, through the service. While it is slow only key frames travel, so that
/// the viewer sees something new. The stream's thread calls it, unless noted.
class ViewerRelay {
public:
    ViewerRelay(int viewerAddrId, int cameraId) : m_viewerAddrId(viewerAddrId), m_cameraId(cameraId) {}

    /// Until the media connection, which somebody else opens, can take a stream. Gives up after a while, and when the
    /// thread's work isn't wanted any more.
    static void waitForConnection(const FeedThread& thread);
    bool sendHeader(const StreamHeader& header) const;
    /// False when the connection has gone.
    bool sendFrame(const StreamFrame& frame, bool isAlone);

    /// Tells the viewer that no more will come. Any thread.
    void sendEnd() const;

private:
    bool send(const EncryptedPiece& piece);

    const int m_viewerAddrId;
    const int m_cameraId;
    UnitEncryption m_encryption;
    bool m_isSlow = false; // until a key frame gets through quickly
};
