#include "app/foundation/FileSystem.h"

#include "engine/platform/FileUtils.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <memory>
#include <unistd.h>

using engine::FileUtils;

namespace {

enum SortMode { BY_TIME = 1, BY_SIZE = 2 };

std::vector<DirectoryEntry> readRegularFiles(const std::string& directoryPath) {
    std::vector<DirectoryEntry> entries;
    const std::unique_ptr<DIR, int (*)(DIR*)> directory(::opendir(directoryPath.c_str()), ::closedir);
    if (!directory)
        return entries;
    while (const dirent* found = ::readdir(directory.get())) {
        DirectoryEntry entry{directoryPath + found->d_name, found->d_name};
        // The kind that readdir gives may be unknown on some file systems; the status always tells it.
        if (::lstat(entry.path.c_str(), &entry.status) == 0 && S_ISREG(entry.status.st_mode))
            entries.push_back(std::move(entry));
    }
    return entries;
}

} // namespace

int makeDirectory(const std::string& path) {
    return ::mkdir(path.c_str(), 0700);
}

int makeDirectoryTree(const std::string& path) {
    return makeDirectory(path);
}

bool fileExists(const std::string& path) {
    return ::access(path.c_str(), F_OK) == 0;
}

bool pathExists(const std::string& path) {
    return fileExists(path);
}

bool writableFileExists(const std::string& name) {
    return fileExists(FileUtils::getInstance()->getWritablePath() + name);
}

bool removeFile(const char* path) {
    return std::remove(path) == 0;
}

bool deletePath(const std::string& path) {
    return removeFile(path.c_str());
}

void renamePath(const std::string& oldPath, const std::string& newPath) {
    std::rename(oldPath.c_str(), newPath.c_str());
}

std::string readBundleFile(const std::string& path) {
    return FileUtils::getInstance()->readTextFile(path);
}

unsigned char* readFileData(const char* name, const char* mode, std::size_t* length) {
    *length = 0;
    ssize_t size = 0;
    const std::unique_ptr<unsigned char, void (*)(void*)> bytes(
        FileUtils::getInstance()->readFileBytes(name, mode, &size), std::free);
    if (!bytes)
        return nullptr;
    *length = static_cast<std::size_t>(size);
    auto* buffer = new unsigned char[*length];
    std::memcpy(buffer, bytes.get(), *length);
    return buffer;
}

DirectoryListing listDirectoryFiles(const std::string& path, int sortMode, int ascending) {
    DirectoryListing listing;
    listing.path = path.ends_with('/') ? path : path + '/';
    listing.exists = fileExists(listing.path);
    listing.entries = readRegularFiles(listing.path);
    for (const DirectoryEntry& entry : listing.entries)
        listing.totalSize += entry.status.st_size;
    if (sortMode == BY_TIME || sortMode == BY_SIZE) {
        const auto rank = [sortMode](const DirectoryEntry& entry) {
            return sortMode == BY_TIME ? entry.status.st_mtime : entry.status.st_size;
        };
        std::stable_sort(listing.entries.begin(), listing.entries.end(),
                         [&](const DirectoryEntry& left, const DirectoryEntry& right) {
                             return ascending ? rank(left) < rank(right) : rank(left) > rank(right);
                         });
    }
    return listing;
}
