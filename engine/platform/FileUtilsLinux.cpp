#include "engine/platform/FileUtilsLinux.h"

#include "engine/platform/UserDirectories.h"

#include <cstdlib>
#include <filesystem>
#include <unistd.h>

namespace engine {

namespace {

std::string findResourceDirectory() {
    std::error_code error;
    if (const char* chosen = std::getenv("BRINDLEMAR_RESOURCES"); chosen && *chosen)
        return std::filesystem::absolute(chosen, error).string() + '/';
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    return (program.parent_path().parent_path() / "share/brindlemar/").string();
}

bool exists(const std::string& path) {
    return ::access(path.c_str(), F_OK) == 0;
}

} // namespace

FileUtilsLinux::FileUtilsLinux() : m_resourceDirectory(findResourceDirectory()) {}

std::string FileUtilsLinux::getWritablePath() const {
    return m_writablePath.empty() ? userDataDirectory() : m_writablePath;
}

bool FileUtilsLinux::fileExistsOnDisk(const std::string& path) const {
    return !path.empty() && exists(isAbsolutePath(path) ? path : m_resourceDirectory + path);
}

std::string FileUtilsLinux::fullPathInDirectory(const std::string& directory, const std::string& file) const {
    const std::string path = (isAbsolutePath(directory) ? directory : m_resourceDirectory + directory) + file;
    return !file.empty() && exists(path) ? path : std::string();
}

} // namespace engine
