#include "app/net/account/StoredSecrets.h"
#include "app/shell/platform/AppController.h"

#include <fcntl.h>
#include <gtk/gtk.h>
#include <unistd.h>

#include <clocale>
#include <string>

namespace {

/// The GL driver keeps its shaders in a cache with a mapped index. Were the disk full when a page's shader is new,
/// perhaps after months, that would end the program: so the index takes its room now, or there is no cache.
void makeRoomForShaders() {
    constexpr off_t INDEX_SIZE = 8 + 65536 * 20; // bytes, as Mesa has it
    const std::string folder = g_get_user_cache_dir() + std::string("/mesa_shader_cache");
    g_mkdir_with_parents(folder.c_str(), 0700);
    const int index = ::open((folder + "/index").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    if (::posix_fallocate(index, 0, INDEX_SIZE) != 0)
        g_setenv("MESA_SHADER_CACHE_DISABLE", "true", false);
    ::close(index);
}

} // namespace

int main(int argc, char** argv) {
    // The user's language, but numbers in files and messages keep their decimal point.
    std::setlocale(LC_ALL, "");
    std::setlocale(LC_NUMERIC, "C");
    gtk_disable_setlocale();
    makeRoomForShaders();
    protectStoredSecrets();
    return AppController().run(argc, argv);
}
