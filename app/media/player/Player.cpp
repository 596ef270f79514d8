#include "app/media/player/Player.h"

#include "app/media/player/MediaLog.h"
#include "app/media/player/StreamPlayer.h"
#include "engine/core/Log.h"

#include <condition_variable>
#include <future>
#include <mutex>
#include <utility>

namespace {

constexpr std::chrono::milliseconds LONGEST_WAIT(100); // for a picture

struct CurrentPlayer {
    std::mutex mutex;
    std::condition_variable_any started;
    std::shared_ptr<StreamPlayer> player;
    std::stop_source watching;        // until `mediaQuit`
    std::shared_future<void> playing; // ends after the player has let go of everything

    ~CurrentPlayer() {
        if (player)
            player->detach();
    }
};

CurrentPlayer& getCurrent() {
    static CurrentPlayer current;
    return current;
}

} // namespace

void startPlayer(const std::string& url, PlayerPage& page, const PlayerOptions& options) {
    CurrentPlayer& current = getCurrent();
    {
        const std::lock_guard lock(current.mutex);
        current.watching = std::stop_source();
        if (current.player)
            return;
        logMediaErrors();
        current.player = std::make_shared<StreamPlayer>(page, options);
        // The last to let go of such a future waits for its end: that is the next player, not the main thread.
        auto play = [url, player = current.player, predecessor = current.playing]() mutable {
            std::exchange(player, nullptr)->play(url, std::exchange(predecessor, {}));
        };
        current.playing = std::async(std::launch::async, std::move(play));
    }
    current.started.notify_all();
}

std::shared_ptr<const PlayerPicture> getVideoFrame(int shownRows) {
    CurrentPlayer& current = getCurrent();
    std::unique_lock lock(current.mutex);
    const std::stop_token stop = current.watching.get_token();
    if (!current.started.wait_for(lock, stop, LONGEST_WAIT, [&current] { return current.player != nullptr; }))
        return nullptr;
    const std::shared_ptr<StreamPlayer> player = current.player;
    lock.unlock();
    player->setShownRows(shownRows);
    return player->takePicture(playerNow() + LONGEST_WAIT, stop);
}

void playerDetachView() {
    CurrentPlayer& current = getCurrent();
    std::unique_lock lock(current.mutex);
    const std::shared_ptr<StreamPlayer> player = current.player;
    lock.unlock();
    if (player)
        player->detach();
}

void mediaQuit() {
    CurrentPlayer& current = getCurrent();
    const std::lock_guard lock(current.mutex);
    current.watching.request_stop();
}

void playerExit() {
    mediaQuit();
    CurrentPlayer& current = getCurrent();
    std::unique_lock lock(current.mutex);
    const std::shared_ptr<StreamPlayer> player = std::move(current.player);
    lock.unlock();
    if (!player)
        return;
    player->detach();
    engine::log("closePlayer ");
}
