#pragma once

#include "engine/core/RefPtr.h"
#include "engine/ui/Layout.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

namespace engine {
class Sprite;
class Texture2D;
} // namespace engine

struct PlayerPicture;

/// Shows the pictures of what the player plays, stretched to its size, or a dark one before the first. Where it is
/// less wide than a phone on its side, wide pictures leave room above and below. Main thread only.
class VideoPlayer : public engine::ui::Layout {
public:
    /// Runs with each new picture; its time is in seconds of the stream.
    using PictureCallback = std::function<void(double time)>;

    static VideoPlayer* create(const engine::Size& size, PictureCallback onPicture);
    ~VideoPlayer() override;

    /// The first picture goes to this file of the writable folder, for the home page.
    void setSnapshot(const std::string& fileName) {
        m_snapshot = fileName;
        m_shownRows = 0;
    }
    /// The camera hangs upside down.
    void setOverturned(bool overturned) { m_isOverturned = overturned; }

    /// To be called before the player is started.
    void start();
    /// Before the player is ended. The last picture stays.
    void stop();
    /// The picture goes, lest it passes for a live one.
    void clear();
    void show(const PlayerPicture& picture);

    bool isShowingPicture() const;

    void onExit() override;
    void update(float seconds) override;

private:
    bool init(const engine::Size& size);
    using Layout::init;
    void pollFrames();
    std::shared_ptr<const PlayerPicture> takePicture();
    /// How many rows of the screen lie under the picture.
    int countShownRows() const;
    void saveSnapshot();
    /// The shape is height to width.
    void setTexture(engine::Texture2D* texture, float shape, float rotation);

    PictureCallback m_onPicture;
    engine::Sprite* m_sprite = nullptr; // a child
    engine::RefPtr<engine::Texture2D> m_placeholder;
    engine::RefPtr<engine::Texture2D> m_texture; // for pictures of one size
    bool m_isOverturned = false;
    std::string m_snapshot; // empty when it has been taken

    std::thread m_poller;
    std::atomic<bool> m_isRunning = false;
    std::atomic<int> m_shownRows = 0; // 0 before the snapshot is taken, which wants all
    std::mutex m_mutex;
    std::condition_variable m_taken;
    std::deque<std::shared_ptr<const PlayerPicture>> m_pictures; // guarded by m_mutex
};
