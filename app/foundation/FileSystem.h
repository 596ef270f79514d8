#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <sys/stat.h>
#include <vector>

/// One regular file of a listing.
struct DirectoryEntry {
    std::string path; // directory and name
    std::string name;
    struct stat status = {};
};

struct DirectoryListing {
    std::string path; // ends with "/"
    bool exists = false;
    std::int64_t totalSize = 0; // bytes
    std::vector<DirectoryEntry> entries;
};

/// Makes one directory for the user alone. 0, or -1 when it fails, also when the parent is missing.
int makeDirectory(const std::string& path);
int makeDirectoryTree(const std::string& path);

bool fileExists(const std::string& path);
bool pathExists(const std::string& path);
/// Whether the program's writable directory holds the name.
bool writableFileExists(const std::string& name);

bool removeFile(const char* path);
bool deletePath(const std::string& path);
void renamePath(const std::string& oldPath, const std::string& newPath);

/// The whole file as text; a relative name is looked for among the resources. Empty when it can't be read.
std::string readBundleFile(const std::string& path);
/// The whole file, to be released with delete[]. Null when it can't be opened. `mode` is that of fopen.
unsigned char* readFileData(const char* name, const char* mode, std::size_t* length);

/// The regular files of a directory. `sortMode` is 1 for the modification time, 2 for the size, anything else for no
/// order.
DirectoryListing listDirectoryFiles(const std::string& path, int sortMode, int ascending);
