#pragma once

#include "app/media/player/PictureTiming.h"
#include "app/media/player/Player.h"

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <stop_token>

/// The pictures between the thread that decodes them and the one that shows them.
class PictureQueue {
public:
    /// `clock` follows the pictures that are shown. `arrivals` as in PictureTiming.
    PictureQueue(PlayerClock& clock, const PlayerClock& arrivals);

    /// Waits while enough pictures are there, or until `stop` is requested. `duration` as in PictureTiming.
    void put(std::shared_ptr<const PlayerPicture> picture, double duration, const std::stop_token& stop);

    /// The next picture, once it is due. Leaves out those whose time has passed already. Null when `stop` is requested
    /// or `end` has come.
    std::shared_ptr<const PlayerPicture> take(PlayerTime end, const std::stop_token& stop);

private:
    struct Entry {
        std::shared_ptr<const PlayerPicture> picture;
        PictureTiming::Picture timing;
    };

    std::mutex m_mutex;
    std::condition_variable_any m_changed;
    std::deque<Entry> m_entries;
    PictureTiming m_timing;
    PlayerClock& m_clock;
};
