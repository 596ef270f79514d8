#pragma once

#include "app/media/format/StreamHeader.h"
#include "app/media/serving/UnitEncryption.h"

#include <atomic>

class FeedThread;
struct StreamFrame;

/// The way of a camera's stream to one viewer, through the service. While it is slow only key frames travel, so that
/// the viewer sees something new. The stream's thread calls it, unless noted.
class ViewerRelay {
public:
    ViewerRelay(int viewerAddrId, int cameraId) : m_viewerAddrId(viewerAddrId), m_cameraId(cameraId) {}

    int getViewer() const { return m_viewerAddrId; }
    int getCameraId() const { return m_cameraId; }

    /// Opens the media connection, again when it is closed meanwhile, until it can take a stream. Gives up after a
    /// while, and when the thread's work isn't wanted any more.
    static void waitForConnection(const FeedThread& thread);
    /// The stream begins.
    bool sendHeader(const StreamHeader& header);
    /// False when the connection has gone.
    bool sendFrame(const StreamFrame& frame, bool isAlone);

    /// The viewer has asked again, perhaps with a page that knows nothing of the stream yet. Any thread.
    void repeatHeader() { m_needsHeader = true; }
    /// Tells the viewer that no more will come. Any thread.
    void sendEnd() const;

private:
    bool sendHeader() const;
    bool send(const EncryptedPiece& piece);

    const int m_viewerAddrId;
    const int m_cameraId;
    std::atomic<bool> m_needsHeader = false;
    StreamHeader m_header;
    UnitEncryption m_encryption;
    bool m_isSlow = false; // until a key frame gets through quickly
};
