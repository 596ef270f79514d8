#include "engine/platform/WholeFile.h"

#include <atomic>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace engine {

namespace {

bool writeAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = ::write(file, bytes.data(), bytes.size());
        if (written > 0)
            bytes.remove_prefix(static_cast<std::size_t>(written));
        else if (written == 0 || errno != EINTR)
            return false;
    }
    return true;
}

int createBeside(const std::string& path, mode_t mode, std::string& temporary) {
    static std::atomic<unsigned> counter = 0;
    int file = -1;
    do {
        temporary = path + '.' + std::to_string(::getpid()) + '-' + std::to_string(counter++);
        file = ::open(temporary.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    } while (file < 0 && errno == EEXIST);
    return file;
}

/// Makes a rename in the directory of `path` outlast a power failure.
void syncDirectory(const std::string& path) {
    const std::string directory = path.substr(0, path.rfind('/') + 1);
    const int file = ::open(directory.empty() ? "." : directory.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file >= 0) {
        ::fsync(file);
        ::close(file);
    }
}

} // namespace

FileHandle openRegularFile(const std::string& path, const char* mode, std::size_t& size) {
    size = 0;
    struct stat status = {};
    // Looked at before opening too, since opening a pipe would wait for its other end.
    if (::stat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode))
        return nullptr;
    FileHandle file(std::fopen(path.c_str(), mode));
    if (!file || ::fstat(::fileno(file.get()), &status) != 0 || !S_ISREG(status.st_mode))
        return nullptr;
    size = static_cast<std::size_t>(status.st_size);
    return file;
}

FileReplacement::FileReplacement(const std::string& path, std::string_view bytes, mode_t mode) : m_path(path) {
    const int file = createBeside(path, mode, m_temporary);
    if (file < 0)
        return;
    const bool written = writeAll(file, bytes) && ::fsync(file) == 0;
    const bool closed = ::close(file) == 0;
    m_ready = written && closed;
    if (!m_ready)
        ::unlink(m_temporary.c_str());
}

FileReplacement::~FileReplacement() {
    if (m_ready)
        ::unlink(m_temporary.c_str());
}

bool FileReplacement::putInPlace() {
    if (!m_ready || std::rename(m_temporary.c_str(), m_path.c_str()) != 0)
        return false;
    m_ready = false;
    syncDirectory(m_path);
    return true;
}

bool writeFileAtomically(const std::string& path, std::string_view bytes, mode_t mode) {
    return FileReplacement(path, bytes, mode).putInPlace();
}

} // namespace engine
