#pragma once

#include "engine/platform/FileUtils.h"

namespace engine {

/// Resources lie in one directory tree, named by BRINDLEMAR_RESOURCES or else installed beside the program. The
/// program's own files lie in the user's data directory.
class FileUtilsLinux : public FileUtils {
public:
    FileUtilsLinux();

    std::string getWritablePath() const override;
    const std::string& getResourcePath() const override { return m_resourceDirectory; }

protected:
    bool fileExistsOnDisk(const std::string& path) const override;
    std::string fullPathInDirectory(const std::string& directory, const std::string& file) const override;

private:
    std::string m_resourceDirectory; // ends with "/"
};

} // namespace engine
