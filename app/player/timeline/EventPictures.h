#pragma once

#include "app/media/recordings/RecordedPicture.h"
#include "engine/core/RefPtr.h"

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <thread>

namespace engine {
class Texture2D;
}

struct PlayerPicture;
struct RecordingFileData;

/// The small pictures beside the events of a time line: fetches them one by one, decodes them on a thread of its own,
/// and keeps those that were seen last. Main thread only.
class EventPictures {
public:
    static constexpr int WIDTH = 178;
    static constexpr int HEIGHT = 100;

    /// Like `NetCameraEventsV3::loadThumbnail`. Must not call back once this is gone.
    using Load = std::function<bool(const RecordingFileData&, std::int64_t moment, RecordedPictureCallback)>;

    explicit EventPictures(Load load);
    ~EventPictures();

    /// The picture of the recording's event. Null while there is none; asking for it brings it, in time.
    engine::Texture2D* find(const RecordingFileData& recording);
    /// Once in each frame.
    void update(float seconds);

private:
    using Key = std::pair<std::string, std::int64_t>; // file and moment
    enum class State { WANTED, LOADING, DONE };       // loading again, when it failed
    struct Entry {
        State state = State::WANTED;
        float patience = 0;                        // seconds until it is loaded anew
        engine::RefPtr<engine::Texture2D> texture; // null when there is no picture
        std::uint64_t lastUse = 0;
    };
    struct Encoded {
        Key key;
        std::shared_ptr<const RecordedPicture> picture;
    };
    struct Decoded {
        Key key;
        std::shared_ptr<const PlayerPicture> picture; // null when it can't be decoded
    };

    void onLoaded(const Key& key, std::shared_ptr<const RecordedPicture> picture);
    void dropOldest();
    void decode(const std::stop_token& stop);

    Load m_load;
    std::map<Key, Entry> m_entries;
    std::uint64_t m_uses = 0;

    std::mutex m_mutex;
    std::condition_variable_any m_arrived;
    std::deque<Encoded> m_encoded; // guarded by m_mutex, as the next
    std::deque<Decoded> m_decoded;
    std::jthread m_decoder; // ends first
};
