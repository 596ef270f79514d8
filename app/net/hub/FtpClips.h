#pragma once

#include "engine/platform/WholeFile.h"

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

/// A clip that a camera has uploaded to this hub.
struct FtpClip {
    std::string path;
    int cameraId = 0;
    std::int64_t endTime = 0; // milliseconds since 1970; cameras upload a clip when it is complete
    int session = 0;          // in which the camera signed in, see SessionData::getSessionNumber
};

/// Stores what the account's cameras upload by FTP. Any thread; the server names each control connection by an id.
class FtpClips {
public:
    /// `directory` ends with "/".
    explicit FtpClips(std::string directory);

    /// Cameras sign in as "account id-camera id" with the account's FTP password. Uploads of others are ignored.
    void onLogin(int client, const std::string& user, const std::string& password);
    /// Whatever name a camera gives its clip, it gets one of its own: cameras use theirs again.
    void onStoreBegin(int client);
    void onData(int client, const std::string& bytes, int count);
    void onStoreEnd(int client);
    /// The upload has broken off: its clip becomes an event. The camera may send another one.
    void onStoreError(int client);
    /// Likewise for an upload that runs, and for a camera that has sent none.
    void onClosed(int client);

    /// Complete clips, once each; the caller removes the files.
    std::vector<FtpClip> takeComplete();

    /// Has an event in place of the clip, and removes its file.
    static void reportBroken(const FtpClip& clip);

private:
    struct Client {
        FtpClip clip;
        engine::FileHandle file; // null when no upload runs
        bool isSettled = false;  // the last upload has become a clip or an event
    };

    const std::string m_directory;
    std::mutex m_mutex;
    std::map<int, Client> m_clients; // guarded by m_mutex, as are the next two
    std::vector<FtpClip> m_complete;
    int m_lastNumber = 0; // of a clip
};
