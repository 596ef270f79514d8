#pragma once

#include "engine/core/Data.h"
#include "engine/core/Value.h"

#include <atomic>
#include <mutex>
#include <string>
#include <sys/types.h>
#include <unordered_map>
#include <vector>

namespace engine {

/// The process's way to files: finds resources by relative name, reads and writes whole files and property lists.
///
/// A relative name is looked for in every search path, and there in every resolution sub-directory; names found are
/// remembered. Reading, writing and resolving may be done on any thread; the search settings belong to the main thread
/// and to the time before others read. Nothing here reports a missing file but by its empty result.
class FileUtils {
public:
    static FileUtils* getInstance();
    static void destroyInstance();

    FileUtils(const FileUtils&) = delete;
    FileUtils& operator=(const FileUtils&) = delete;
    virtual ~FileUtils() = default;

    // Finding files

    /// Full path of a resource; empty when there is none. An absolute path comes back as it is, whether it exists or
    /// not.
    std::string resolvePath(const std::string& name);
    /// The name in the directory of `relativeFile`, without looking whether it exists.
    std::string resolvePathRelativeTo(const std::string& name, const std::string& relativeFile) const;
    /// Forgets the full paths found so far. Needed after a file that was found has been deleted.
    void clearPathCache();
    /// Those full paths by the name asked for, for debugging.
    std::unordered_map<std::string, std::string> getFullPathCache() const;

    /// Directories to search, in order. The application's resources, the empty entry, are searched last unless named.
    void setSearchPaths(const std::vector<std::string>& paths);
    const std::vector<std::string>& getSearchPaths() const { return m_searchPaths; }
    /// Sub-directories to try inside each search path, in order. The directory itself, the empty entry, is tried last
    /// unless named.
    void setResolutionOrder(const std::vector<std::string>& directories);
    void addResolutionDirectory(const std::string& directory, bool front = false);
    const std::vector<std::string>& getResolutionOrder() const { return m_resolutionOrder; }

    /// Names to be searched under another name.
    void setFilenameLookup(const ValueMap& lookup);
    /// Takes the lookup table from a property list with "metadata" of "version" 1 and the table under "filenames".
    void loadFilenameLookupFile(const std::string& name);

    void setNotifyOnMissingFile(bool notify) { s_notifyOnMissingFile = notify; }
    bool isNotifyOnMissingFile() const { return s_notifyOnMissingFile; }

    /// Where the program keeps its own files. Ends with "/", unless it was set without one.
    virtual std::string getWritablePath() const = 0;
    void setWritablePath(const std::string& path) { m_writablePath = path; }

    /// Where the application's resources lie. Ends with "/".
    virtual const std::string& getResourcePath() const = 0;

    // Reading whole files, by resource name or absolute path. Only regular files are read.

    /// The text up to its first zero byte.
    std::string readTextFile(const std::string& name);
    Data readDataFile(const std::string& name);
    /// `mode` is that of fopen. The caller releases the buffer with free(); null when the file can't be opened.
    unsigned char* readFileBytes(const std::string& name, const char* mode, ssize_t* size);
    /// One member of a zip archive; the archive's path is not resolved. Released with free(); null when the member is
    /// missing, damaged or too large.
    unsigned char* readFileFromZip(const std::string& archivePath, const std::string& member, ssize_t* size);

    // Writing whole files. Paths are full paths; parent directories must exist.

    bool writeTextFile(const std::string& text, const std::string& path);
    bool writeDataFile(const Data& data, const std::string& path);

    // Property lists. Dates and data are left out when reading; so is what has no form in a property list (bytes,
    // integer-keyed maps) when writing. A list is written as a whole or not at all.

    ValueMap readValueMapFile(const std::string& name);
    ValueMap readValueMapData(const char* bytes, int size);
    ValueVector readValueVectorFile(const std::string& name);
    bool writeValueMapFile(const ValueMap& map, const std::string& path);
    bool writeValueVectorFile(const ValueVector& vector, const std::string& path);
    bool writeToFile(const ValueMap& map, const std::string& path) { return writeValueMapFile(map, path); }

    // Files and directories

    bool fileExists(const std::string& name);
    bool isAbsolutePath(const std::string& path) const { return path.starts_with('/'); }
    /// In lower case, with the dot; empty when there is no dot in the whole path.
    std::string getFileExtension(const std::string& path) const;
    /// In bytes. -1 when an absolute path doesn't exist, 0 when a relative name isn't found.
    long getFileSize(const std::string& name);
    bool removeFile(const std::string& path);
    bool renameFile(const std::string& oldPath, const std::string& newPath);
    /// Both names are appended to `directory` as they are, which therefore ends with "/".
    bool renameFile(const std::string& directory, const std::string& oldName, const std::string& newName);

    bool directoryExists(const std::string& path);
    /// Makes missing parents too. A relative path counts from the current directory.
    bool createDirectory(const std::string& path);
    /// Removes the directory with all it holds. Refuses a path that doesn't end with "/".
    bool removeDirectory(const std::string& path);

protected:
    FileUtils() = default;

    /// Whether a file or directory exists, on disk or, by relative name, among the application's resources.
    virtual bool fileExistsOnDisk(const std::string& path) const = 0;
    /// Full path of the file in a directory on disk or, when that is relative, among the application's resources.
    /// Empty when there is none. `directory` is empty or ends with "/".
    virtual std::string fullPathInDirectory(const std::string& directory, const std::string& file) const = 0;

    std::string m_writablePath; // chosen by the program; empty for the platform's

private:
    std::string lookupFilename(const std::string& name) const;
    std::string composePath(const std::string& name, const std::string& resolutionDirectory,
                            const std::string& searchPath) const;
    std::string cachedPath(const std::string& name) const;
    void cachePath(const std::string& name, const std::string& fullPath);

    inline static std::atomic<bool> s_notifyOnMissingFile = true;

    ValueMap m_filenameLookup;
    std::vector<std::string> m_searchPaths{""};
    std::vector<std::string> m_resolutionOrder{""};

    mutable std::mutex m_cacheMutex;
    std::unordered_map<std::string, std::string> m_fullPathCache; // by the name asked for
};

} // namespace engine
