#pragma once

#include <string>

/// The account's storage on Google Drive, as far as the servers tell of it. Main thread only.
class GoogleDriveStorage {
public:
    static GoogleDriveStorage* getInstance();

    /// Ignored: access tokens are made from the refresh token when they are needed.
    void setAccessToken(const std::string& token);
    void setRefreshToken(const std::string& token) { m_refreshToken = token; }
    /// The first folder stays.
    void setFolderId(const std::string& id);

private:
    std::string m_refreshToken;
    std::string m_folderId;
};
