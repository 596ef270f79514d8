#include "engine/platform/UserDirectories.h"

#include <glib.h>

namespace engine {

namespace {

std::string makeProgramDirectory(const char* parent) {
    std::string directory = std::string(parent) + "/brindlemar/";
    g_mkdir_with_parents(directory.c_str(), 0700);
    return directory;
}

} // namespace

std::string userDataDirectory() {
    return makeProgramDirectory(g_get_user_data_dir());
}

std::string userCacheDirectory() {
    return makeProgramDirectory(g_get_user_cache_dir());
}

} // namespace engine
