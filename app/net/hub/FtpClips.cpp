#include "app/net/hub/FtpClips.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/platform/Clock.h"

#include <charconv>
#include <chrono>
#include <cstdio>
#include <fcntl.h>
#include <unistd.h>
#include <utility>

namespace {

/// Only a number and nothing else: "12x" isn't 12.
bool readId(const std::string& text, int& id) {
    const char* end = text.data() + text.size();
    const auto [last, error] = std::from_chars(text.data(), end, id);
    return error == std::errc() && last == end;
}

/// Null for anything but a file of its own: a link would lead out of the directory.
engine::FileHandle createFile(const std::string& path) {
    const int descriptor = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW | O_CLOEXEC, 0600);
    return engine::FileHandle(descriptor < 0 ? nullptr : fdopen(descriptor, "wb"));
}

bool append(std::FILE* file, const std::string& bytes) {
    return std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size() && std::fflush(file) == 0;
}

} // namespace

FtpClips::FtpClips(std::string directory) : m_directory(std::move(directory)) {}

void FtpClips::onLogin(int client, const std::string& user, const std::string& password) {
    const AccountData* account = AccountData::getInstance();
    const int session = account->getSessionNumber();
    const std::vector<std::string> parts = splitString(user, "-");
    int accountId = 0;
    int cameraId = 0;
    if (parts.size() < 2 || !readId(parts[0], accountId) || !readId(parts[1], cameraId))
        return;
    // Signed out, there is no password; then an empty one opens nothing.
    const std::string expected = account->getFtpPassword();
    if (expected.empty() || accountId != account->getAccountId() || password != expected)
        return;

    ClientDelegate::getInstance()->onCameraMotion(cameraId);
    Client record;
    record.clip.cameraId = cameraId;
    record.clip.session = session;
    const std::lock_guard lock(m_mutex);
    m_clients.insert_or_assign(client, std::move(record));
}

void FtpClips::onStoreBegin(int client) {
    const std::lock_guard lock(m_mutex);
    const auto record = m_clients.find(client);
    if (record == m_clients.end())
        return;
    Client& uploader = record->second;
    uploader.clip.path = m_directory + "clip-" + std::to_string(++m_lastNumber);
    const auto now = engine::Clock::getInstance().now().time_since_epoch();
    uploader.clip.endTime = std::chrono::floor<std::chrono::milliseconds>(now).count();
    uploader.file = createFile(uploader.clip.path);
    uploader.isSettled = false;
}

void FtpClips::onData(int client, const std::string& bytes, int count) {
    if (static_cast<std::size_t>(count) != bytes.size())
        return;
    const std::lock_guard lock(m_mutex);
    const auto record = m_clients.find(client);
    if (record == m_clients.end() || !record->second.file)
        return;
    // A clip with a hole, as on a full disk, counts as broken off. It leaves its room to the others at once.
    if (!append(record->second.file.get(), bytes)) {
        record->second.file = nullptr;
        std::remove(record->second.clip.path.c_str());
    }
}

void FtpClips::onStoreEnd(int client) {
    {
        const std::lock_guard lock(m_mutex);
        const auto record = m_clients.find(client);
        if (record == m_clients.end())
            return;
        Client& uploader = record->second;
        if (uploader.file) {
            uploader.file = nullptr;
            uploader.isSettled = true;
            m_complete.push_back(uploader.clip);
            return;
        }
    }
    onStoreError(client);
}

void FtpClips::onStoreError(int client) {
    FtpClip clip;
    {
        const std::lock_guard lock(m_mutex);
        const auto record = m_clients.find(client);
        if (record == m_clients.end())
            return;
        record->second.file = nullptr;
        record->second.isSettled = true;
        clip = record->second.clip;
    }
    reportBroken(clip);
}

void FtpClips::onClosed(int client) {
    decltype(m_clients)::node_type record;
    {
        const std::lock_guard lock(m_mutex);
        record = m_clients.extract(client);
    }
    if (record && !record.mapped().isSettled)
        reportBroken(record.mapped().clip);
}

void FtpClips::reportBroken(const FtpClip& clip) {
    MYJson::Value event;
    event["cameraId"] = clip.cameraId;
    event["type"] = 1;
    LinuxNetMgr::getInstance()->getNotices().add(
        {FrameCommand::EVENT_PRODUCE, jsonToString(event), FRAME_PLAIN, clip.session});
    if (!clip.path.empty())
        std::remove(clip.path.c_str());
}

std::vector<FtpClip> FtpClips::takeComplete() {
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_complete, {});
}
