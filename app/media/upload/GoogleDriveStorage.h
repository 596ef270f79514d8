#pragma once

#include "app/media/format/StreamHeader.h"
#include "app/media/upload/DriveUploads.h"

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

class RecordingFile;

/// Makes the recordings of a hub's cameras, not only those for Google Drive: a minute each, out of the encrypted
/// streams. Those of cameras whose plan is Google Drive go there; the others stay in the storage folder of this device,
/// from which viewers get them. Any thread.
class GoogleDriveStorage {
public:
    /// What was read of a recording in the storage folder.
    struct CacheFileData {
        bool isFound = false;
        std::uint64_t fileSize = 0;
        std::string data;
    };

    /// Never destroyed.
    static GoogleDriveStorage* getInstance();

    GoogleDriveStorage();
    ~GoogleDriveStorage();

    /// The account's server key and its stream key. Discards all unfinished recordings.
    void setStreamKeys(const std::string& headerKey, const std::string& frameKey);
    /// Of the storage folder, in MiB; 0 for none. The oldest recordings make room for new ones.
    void setStorageLimit(int limit) { m_storageLimit = limit; }

    // For each camera, by the thread of its stream

    /// False without keys, and for a camera that has an unfinished recording.
    bool openRecordFile(int cameraId, const StreamHeader& header);
    /// The next unit as it travels: a key frame alone, or a piece of what lies between two. `time` counts for key
    /// frames only, in milliseconds. False when it isn't recorded and the camera has no file.
    bool writeFrame(int cameraId, bool isKeyFrame, std::uint32_t time, std::string_view unit);
    /// The stream has ended. What it leaves still goes to Google Drive, unless it is short. False when there was no
    /// recording.
    bool discardRecordFile(int cameraId);

    /// With a length of 0 up to the file's end.
    CacheFileData readCacheFile(const std::string& fileName, std::uint64_t offset, std::uint64_t length) const;

    // The account's access to Google Drive, as the service tells it

    void setAccessToken(const std::string& token) { m_uploads.setAccessToken(token); }
    void setRefreshToken(const std::string& token) { m_uploads.setRefreshToken(token); }
    /// The first folder stays.
    void setFolderId(const std::string& id) { m_uploads.setFolderId(id); }

private:
    struct Recording {
        StreamHeader header;
        int session = 0;                     // see SessionData::getSessionNumber
        std::unique_ptr<RecordingFile> file; // null until the next key frame when the disk didn't take the last one
        bool isFirst = true;                 // of its stream
    };

    std::unique_ptr<RecordingFile> createCacheFile(int cameraId) const;
    void finishRecordFile(int cameraId, Recording& recording, std::int64_t end);
    void sendToDrive(DriveFile file);
    void keepInStorage(const DriveFile& file);
    void trimLocalStorage() const;

    const std::string m_cachePath; // all end with "/"
    const std::string m_storagePath;
    const std::string m_drivePath;
    std::atomic<int> m_storageLimit = 0;

    std::mutex m_mutex;
    std::string m_headerKey; // guarded by m_mutex, as are the next
    std::string m_frameKey;
    std::map<int, Recording> m_recordings; // by camera id

    DriveUploads m_uploads;
};
