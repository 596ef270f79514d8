#include "app/recordings/GoogleDriveStorage.h"

GoogleDriveStorage* GoogleDriveStorage::getInstance() {
    static auto* const instance = new GoogleDriveStorage;
    return instance;
}

void GoogleDriveStorage::setAccessToken(const std::string& /*token*/) {}

void GoogleDriveStorage::setFolderId(const std::string& id) {
    if (m_folderId.empty())
        m_folderId = id;
}
