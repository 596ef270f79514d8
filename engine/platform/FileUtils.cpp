#include "engine/platform/FileUtils.h"

#include "engine/core/Log.h"
#include "engine/platform/FileUtilsLinux.h"
#include "engine/platform/PropertyList.h"
#include "engine/platform/WholeFile.h"
#include "engine/platform/image/PixelBuffer.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <ftw.h>
#include <minizip/unzip.h>
#include <sys/stat.h>

namespace engine {

namespace {

FileUtils* s_instance = nullptr;

struct FreeBuffer {
    void operator()(void* buffer) const { std::free(buffer); }
};
using Buffer = std::unique_ptr<unsigned char, FreeBuffer>;

/// Never null for lack of contents, so that callers can tell an empty file from a missing one.
Buffer allocate(std::size_t size) {
    return Buffer(static_cast<unsigned char*>(std::malloc(std::max<std::size_t>(size, 1))));
}

struct ZipCloser {
    void operator()(void* archive) const { unzClose(archive); }
};

std::string asDirectory(std::string path) {
    if (!path.empty() && path.back() != '/')
        path += '/';
    return path;
}

bool isDirectory(const std::string& path) {
    struct stat status = {};
    return ::stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

int removeEntry(const char* path, const struct stat*, int, struct FTW*) {
    const int result = std::remove(path);
    if (result != 0)
        log("Fail to remove: %s ", path);
    return result;
}

} // namespace

FileUtils* FileUtils::getInstance() {
    if (!s_instance)
        s_instance = new FileUtilsLinux;
    return s_instance;
}

void FileUtils::destroyInstance() {
    delete std::exchange(s_instance, nullptr);
}

// Finding files

std::string FileUtils::resolvePath(const std::string& name) {
    if (name.empty() || isAbsolutePath(name))
        return name;
    if (std::string known = cachedPath(name); !known.empty())
        return known;
    const std::string searchedName = lookupFilename(name);
    for (const std::string& searchPath : m_searchPaths) {
        for (const std::string& directory : m_resolutionOrder) {
            if (std::string path = composePath(searchedName, directory, searchPath); !path.empty()) {
                cachePath(name, path);
                return path;
            }
        }
    }
    return {};
}

std::string FileUtils::composePath(const std::string& name, const std::string& resolutionDirectory,
                                   const std::string& searchPath) const {
    const std::size_t fileStart = name.rfind('/') + 1; // 0 without a "/"
    return fullPathInDirectory(searchPath + name.substr(0, fileStart) + resolutionDirectory, name.substr(fileStart));
}

std::string FileUtils::resolvePathRelativeTo(const std::string& name, const std::string& relativeFile) const {
    return relativeFile.substr(0, relativeFile.rfind('/') + 1) + lookupFilename(name);
}

std::string FileUtils::lookupFilename(const std::string& name) const {
    const auto found = m_filenameLookup.find(name);
    return found == m_filenameLookup.end() ? name : found->second.asString();
}

std::string FileUtils::cachedPath(const std::string& name) const {
    const std::lock_guard lock(m_cacheMutex);
    const auto found = m_fullPathCache.find(name);
    return found == m_fullPathCache.end() ? std::string() : found->second;
}

void FileUtils::cachePath(const std::string& name, const std::string& fullPath) {
    const std::lock_guard lock(m_cacheMutex);
    m_fullPathCache.emplace(name, fullPath);
}

void FileUtils::clearPathCache() {
    const std::lock_guard lock(m_cacheMutex);
    m_fullPathCache.clear();
}

std::unordered_map<std::string, std::string> FileUtils::getFullPathCache() const {
    const std::lock_guard lock(m_cacheMutex);
    return m_fullPathCache;
}

void FileUtils::setSearchPaths(const std::vector<std::string>& paths) {
    std::vector<std::string> searchPaths;
    std::transform(paths.begin(), paths.end(), std::back_inserter(searchPaths), asDirectory);
    if (std::find(searchPaths.begin(), searchPaths.end(), "") == searchPaths.end())
        searchPaths.emplace_back();
    m_searchPaths = std::move(searchPaths);
    clearPathCache();
}

void FileUtils::setResolutionOrder(const std::vector<std::string>& directories) {
    std::vector<std::string> order;
    std::transform(directories.begin(), directories.end(), std::back_inserter(order), asDirectory);
    if (std::find(order.begin(), order.end(), "") == order.end())
        order.emplace_back();
    m_resolutionOrder = std::move(order);
    clearPathCache();
}

void FileUtils::addResolutionDirectory(const std::string& directory, bool front) {
    m_resolutionOrder.insert(front ? m_resolutionOrder.begin() : m_resolutionOrder.end(), asDirectory(directory));
}

void FileUtils::setFilenameLookup(const ValueMap& lookup) {
    m_filenameLookup = lookup;
    clearPathCache();
}

void FileUtils::loadFilenameLookupFile(const std::string& name) {
    const ValueMap file = readValueMapFile(name);
    const auto metadata = file.find("metadata");
    const auto filenames = file.find("filenames");
    if (metadata == file.end() || filenames == file.end())
        return;
    const ValueMap& properties = metadata->second.asValueMap();
    const auto version = properties.find("version");
    if (version != properties.end() && version->second.asInt() == 1)
        setFilenameLookup(filenames->second.asValueMap());
}

// Reading

unsigned char* FileUtils::readFileBytes(const std::string& name, const char* mode, ssize_t* size) {
    *size = 0;
    std::size_t fileSize = 0;
    const FileHandle file = openRegularFile(resolvePath(name), mode, fileSize);
    if (!file)
        return nullptr;
    Buffer buffer = allocate(fileSize);
    if (buffer)
        *size = static_cast<ssize_t>(std::fread(buffer.get(), 1, fileSize, file.get()));
    return buffer.release();
}

Data FileUtils::readDataFile(const std::string& name) {
    ssize_t size = 0;
    Buffer buffer(readFileBytes(name, "rb", &size));
    Data data;
    if (size > 0)
        data.adoptBuffer(buffer.release(), size);
    return data;
}

std::string FileUtils::readTextFile(const std::string& name) {
    const Data data = readDataFile(name);
    if (data.isNull())
        return {};
    const char* text = reinterpret_cast<const char*>(data.getBytes());
    return std::string(text, ::strnlen(text, static_cast<std::size_t>(data.getSize())));
}

unsigned char* FileUtils::readFileFromZip(const std::string& archivePath, const std::string& member, ssize_t* size) {
    *size = 0;
    const std::unique_ptr<void, ZipCloser> archive(archivePath.empty() ? nullptr : unzOpen64(archivePath.c_str()));
    unz_file_info64 information = {};
    constexpr int CASE_SENSITIVE = 1;
    if (!archive || unzLocateFile(archive.get(), member.c_str(), CASE_SENSITIVE) != UNZ_OK ||
        unzGetCurrentFileInfo64(archive.get(), &information, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK ||
        information.uncompressed_size > PixelBuffer::K_MAX_BYTES || unzOpenCurrentFile(archive.get()) != UNZ_OK)
        return nullptr;
    const auto length = static_cast<unsigned>(information.uncompressed_size);
    Buffer buffer = allocate(length);
    const bool whole = buffer && unzReadCurrentFile(archive.get(), buffer.get(), length) == static_cast<int>(length);
    const bool intact = unzCloseCurrentFile(archive.get()) == UNZ_OK; // compares the checksum
    if (!whole || !intact)
        return nullptr;
    *size = length;
    return buffer.release();
}

// Writing

bool FileUtils::writeTextFile(const std::string& text, const std::string& path) {
    Data data;
    data.copy(reinterpret_cast<const unsigned char*>(text.data()), static_cast<ssize_t>(text.size()));
    return writeDataFile(data, path);
}

bool FileUtils::writeDataFile(const Data& data, const std::string& path) {
    std::FILE* file = std::fopen(path.c_str(), "wb");
    if (!file)
        return false;
    const auto size = static_cast<std::size_t>(data.getSize());
    const bool written = std::fwrite(data.getBytes(), 1, size, file) == size;
    const bool closed = std::fclose(file) == 0; // reports what the last buffered bytes met
    return written && closed;
}

// Property lists

ValueMap FileUtils::readValueMapFile(const std::string& name) {
    const Data data = readDataFile(name);
    return readValueMapData(reinterpret_cast<const char*>(data.getBytes()), static_cast<int>(data.getSize()));
}

ValueMap FileUtils::readValueMapData(const char* bytes, int size) {
    if (!bytes || size <= 0)
        return {};
    Value list = PropertyList::parse({bytes, static_cast<std::size_t>(size)});
    return list.getType() == Value::Type::MAP ? std::move(list.asValueMap()) : ValueMap();
}

ValueVector FileUtils::readValueVectorFile(const std::string& name) {
    const Data data = readDataFile(name);
    return PropertyList::parse(
               {reinterpret_cast<const char*>(data.getBytes()), static_cast<std::size_t>(data.getSize())})
        .asValueVector();
}

bool FileUtils::writeValueMapFile(const ValueMap& map, const std::string& path) {
    return writeFileAtomically(path, PropertyList::serialize(map));
}

bool FileUtils::writeValueVectorFile(const ValueVector& vector, const std::string& path) {
    return writeFileAtomically(path, PropertyList::serialize(vector));
}

// Files and directories

bool FileUtils::fileExists(const std::string& name) {
    return isAbsolutePath(name) ? fileExistsOnDisk(name) : !resolvePath(name).empty();
}

std::string FileUtils::getFileExtension(const std::string& path) const {
    const std::size_t dot = path.rfind('.');
    std::string extension = dot == std::string::npos ? std::string() : path.substr(dot);
    std::transform(extension.begin(), extension.end(), extension.begin(),
                   [](unsigned char character) { return static_cast<char>(std::tolower(character)); });
    return extension;
}

long FileUtils::getFileSize(const std::string& name) {
    const std::string path = resolvePath(name);
    if (path.empty())
        return 0;
    struct stat status = {};
    return ::stat(path.c_str(), &status) == 0 ? status.st_size : -1;
}

bool FileUtils::removeFile(const std::string& path) {
    return std::remove(path.c_str()) == 0;
}

bool FileUtils::renameFile(const std::string& oldPath, const std::string& newPath) {
    return std::rename(oldPath.c_str(), newPath.c_str()) == 0;
}

bool FileUtils::renameFile(const std::string& directory, const std::string& oldName, const std::string& newName) {
    return renameFile(directory + oldName, directory + newName);
}

bool FileUtils::directoryExists(const std::string& path) {
    if (isAbsolutePath(path))
        return isDirectory(path);
    if (const std::string known = cachedPath(path); !known.empty())
        return isDirectory(known);
    for (const std::string& searchPath : m_searchPaths) {
        for (const std::string& directory : m_resolutionOrder) {
            if (const std::string candidate = searchPath + path + directory; isDirectory(candidate)) {
                cachePath(path, candidate);
                return true;
            }
        }
    }
    return false;
}

bool FileUtils::createDirectory(const std::string& path) {
    if (directoryExists(path))
        return true;
    for (std::size_t end = 0; end < path.size();) {
        end = std::min(path.find_first_of("/\\", end), path.size() - 1) + 1;
        const std::string prefix = path.substr(0, end);
        if (::mkdir(prefix.c_str(), 0777) != 0 && !isDirectory(prefix))
            return false;
    }
    return true;
}

bool FileUtils::removeDirectory(const std::string& path) {
    constexpr int OPEN_DIRECTORIES = 64;
    return path.ends_with('/') && ::nftw(path.c_str(), removeEntry, OPEN_DIRECTORIES, FTW_DEPTH | FTW_PHYS) == 0;
}

} // namespace engine
