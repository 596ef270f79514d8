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

/// Replaces the file by one that holds `bytes`. When that fails or is cut short, the old file stays as it was.
/// `mode` holds from the first moment; the process's mask limits it further.
bool writeFileAtomically(const std::string& path, std::string_view bytes, mode_t mode = 0666);

} // namespace engine
