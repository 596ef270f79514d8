#pragma once

#include "app/media/serving/UnitEncryption.h"
#include "app/media/upload/LocalStorageB2Cache.h"

#include <atomic>

/// Where the recordings of a camera go: to the account's own storage, or to the user's Google Drive. The stream's
/// thread calls it, unless noted.
class RecordingTarget {
public:
    enum class Place { CLOUD_STORAGE, GOOGLE_DRIVE };

    RecordingTarget(int cameraId, Place place);

    /// Whether the account can keep recordings there. Main thread.
    static bool isAvailable(Place place);

    Place getPlace() const { return m_place; }

    void start(const StreamHeader& header);
    /// What is complete still goes its way: it may show why the stream has ended.
    void endStream();
    void push(const EncryptedPiece& piece);

    /// Something moves. Lowered when the recording of the event is complete. Any thread.
    void setMotionStatus(bool isMoving) { m_isMoving = isMoving; }
    bool getMotionStatus() const { return m_isMoving; }

    /// Whether the camera records at this time. Any thread.
    bool isScheduled() const;
    /// Does nothing for Google Drive. Any thread may call what the cache allows it to.
    LocalStorageB2Cache& getCache() { return m_cache; }
    const LocalStorageB2Cache& getCache() const { return m_cache; }

private:
    const int m_cameraId;
    const Place m_place;
    LocalStorageB2Cache m_cache;
    std::atomic<bool> m_hasDriveFile = false;
    std::atomic<bool> m_isMoving = false;
};
