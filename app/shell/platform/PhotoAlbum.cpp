#include "app/shell/platform/PhotoAlbum.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/Director.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"

#include <gio/gio.h>

#include <ctime>
#include <filesystem>
#include <memory>
#include <system_error>

namespace fs = std::filesystem;

namespace {

enum class Age { NEW, LEFT_BEHIND }; // the user waits to hear of a new one

/// A file on its way. It leaves the program's own folder only when the album has all of it.
struct Move {
    fs::path from;
    fs::path part; // the copy, while it grows
    fs::path to;
    Age age;
};

fs::path waitingFolder() {
    return WritablePath + "album/";
}

fs::path albumFolder(const fs::path& file) {
    const bool isVideo = file.extension() == ".mp4";
    const char* folder = g_get_user_special_dir(isVideo ? G_USER_DIRECTORY_VIDEOS : G_USER_DIRECTORY_PICTURES);
    return folder ? fs::path(folder) : fs::path(g_get_home_dir()) / (isVideo ? "Videos" : "Pictures");
}

/// "Brindlemar 2017-07-20 14.30.05"
std::string nameByTime() {
    const std::time_t now = std::time(nullptr);
    std::tm time = {};
    localtime_r(&now, &time);
    char name[64] = "";
    std::strftime(name, sizeof name, "Brindlemar %Y-%m-%d %H.%M.%S", &time);
    return name;
}

/// With a number when there is one of that name already.
fs::path findFreePath(const fs::path& folder, const std::string& name, const std::string& extension) {
    fs::path path = folder / (name + extension);
    for (int number = 2; pathExists(path); ++number)
        path = folder / (name + " (" + std::to_string(number) + ')' + extension);
    return path;
}

void reportFailure(const std::string& reason, bool isDiskFull) {
    engine::log("Not saved to the album: %s", reason.c_str());
    PopListView::showMessage(getLangText(isDiskFull ? TextId::DISK_FULL : TextId::NO_RECORDING));
}

void reportSuccess() {
    PopListView::showMessage(getLangText(TextId::VIDEO_SAVED));
}

/// Whether the user has something to answer. A newer box would take its place.
bool isBoxOpen() {
    const engine::Director* director = engine::Director::getInstanceIfExists();
    const engine::Scene* scene = director ? director->getRunningScene() : nullptr;
    return scene && scene->getChildByName(PopListView::NAME);
}

void finishCopy(GObject* original, GAsyncResult* result, gpointer data) {
    const std::unique_ptr<Move> move(static_cast<Move*>(data));
    std::error_code ignored;
    std::error_code error;
    GError* copyError = nullptr;
    if (g_file_copy_finish(G_FILE(original), result, &copyError))
        fs::rename(move->part, findFreePath(move->to.parent_path(), move->to.stem(), move->to.extension()), error);
    if (!copyError && !error) {
        fs::remove(move->from, ignored);
        if (move->age == Age::NEW && !isBoxOpen())
            reportSuccess();
        return;
    }
    fs::remove(move->part, ignored);
    reportFailure(copyError ? copyError->message : error.message(),
                  g_error_matches(copyError, G_IO_ERROR, G_IO_ERROR_NO_SPACE));
    g_clear_error(&copyError);
}

void copyToOtherDisk(const Move& move) {
    GFile* original = g_file_new_for_path(move.from.c_str());
    GFile* part = g_file_new_for_path(move.part.c_str());
    g_file_copy_async(original, part, G_FILE_COPY_OVERWRITE, G_PRIORITY_DEFAULT, nullptr, nullptr, nullptr, finishCopy,
                      new Move(move));
    g_object_unref(part);
    g_object_unref(original);
}

/// Gives why it can't.
std::error_code bring(const fs::path& waiting, Age age) {
    const fs::path folder = albumFolder(waiting);
    g_mkdir_with_parents(folder.c_str(), 0755);
    const fs::path to = findFreePath(folder, waiting.stem(), waiting.extension());
    std::error_code error;
    fs::rename(waiting, to, error);
    if (error == std::errc::cross_device_link) {
        copyToOtherDisk({waiting, folder / ('.' + waiting.filename().string()), to, age});
        return {};
    }
    if (!error && age == Age::NEW)
        reportSuccess();
    return error;
}

} // namespace

void moveToPhotoAlbum(const std::string& path) {
    // Out of the way of the next recording, which has the same name.
    makeDirectory(waitingFolder());
    const fs::path waiting = findFreePath(waitingFolder(), nameByTime(), fs::path(path).extension());
    std::error_code error;
    fs::rename(path, waiting, error);
    if (!error)
        error = bring(waiting, Age::NEW);
    if (error)
        reportFailure(error.message(), error == std::errc::no_space_on_device);
}

void finishPhotoAlbum() {
    for (const DirectoryEntry& file : listDirectoryFiles(waitingFolder(), 0, 0).entries)
        if (const std::error_code error = bring(file.path, Age::LEFT_BEHIND))
            engine::log("Still not in the album: %s", error.message().c_str());
}
