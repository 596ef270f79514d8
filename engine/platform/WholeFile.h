#pragma once

#include <cstddef>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>
#include <sys/types.h>

namespace engine {

struct FileCloser {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using FileHandle = std::unique_ptr<std::FILE, FileCloser>;

/// Opens a file that is to be read whole, and gives its size in bytes. Null for anything but a regular file: a
/// directory would report an absurd size, and a pipe would block.
FileHandle openRegularFile(const std::string& path, const char* mode, std::size_t& size);

/// The new contents of a file, written beside it and safe on the disk, but not yet in its place: for files that must
/// change together. What isn't put in place vanishes with this object.
class FileReplacement {
public:
    /// `mode` holds from the first moment; the process's mask limits it further.
    FileReplacement(const std::string& path, std::string_view bytes, mode_t mode = 0666);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    /// Whether all bytes have been written.
    bool isReady() const { return m_ready; }
    /// Replaces the file. False, with the old file as it was, when that fails or the contents aren't ready.
    bool putInPlace();

private:
    std::string m_path;
    std::string m_temporary;
    bool m_ready = false;
};

/// Replaces the file by one that holds `bytes`. When that fails or is cut short, the old file stays as it was.
bool writeFileAtomically(const std::string& path, std::string_view bytes, mode_t mode = 0666);

} // namespace engine
