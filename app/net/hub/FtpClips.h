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
};

/// Stores what the account's cameras upload by FTP. Any thread; the server names each control connection by an id.
class FtpClips {
public:
    /// `directory` ends with "/".
    explicit FtpClips(std::string directory);

    /// Cameras sign in as "account id-camera id" with the account's FTP password. Uploads of others are ignored.
    void onLogin(int client, const std::string& user, const std::string& password);
    void onStoreBegin(int client, const std::string& fileName);
    void onData(int client, const std::string& bytes, int count);
    void onStoreEnd(int client);
    /// Reports a clip that isn't complete as an event.
    void onClosed(int client);

    /// Complete clips, once each; the caller removes the files.
    std::vector<FtpClip> takeComplete();

private:
    struct Client {
        std::string user;
        FtpClip clip;
        engine::FileHandle file; // null when no upload runs
        bool complete = false;   // the last upload ended well
    };

    static void reportBroken(const FtpClip& clip);

    const std::string m_directory;
    std::mutex m_mutex;
    std::map<int, Client> m_clients; // guarded by m_mutex, as is the next
    std::vector<FtpClip> m_complete;
};
