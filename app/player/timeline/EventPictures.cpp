#include "app/player/timeline/EventPictures.h"

#include "app/media/player/KeyFrameDecoder.h"
#include "app/media/player/StreamCodecs.h"
#include "app/media/recordings/RecordingFileData.h"
#include "engine/renderer/Texture2D.h"

#include <algorithm>
#include <utility>

using namespace engine;

namespace {
/// Some 70 KB each; a user who scrolls back finds the last days' pictures at once.
constexpr std::size_t MOST_PICTURES = 200;

// In seconds
constexpr float LONGEST_LOADING = 15;
constexpr float FAILURE_PAUSE = 30; // others get their turn meanwhile
} // namespace

EventPictures::EventPictures(Load load)
    : m_load(std::move(load)),
      m_decoder([this](const std::stop_token& stop) { decode(stop); }) {}

EventPictures::~EventPictures() = default;

Texture2D* EventPictures::find(const RecordingFileData& recording) {
    const Key key(recording.filePath, recording.eventTime);
    Entry& entry = m_entries[key];
    entry.lastUse = ++m_uses;
    if (entry.state == State::WANTED) {
        entry.state = State::LOADING; // the answer may come within the call
        entry.patience = LONGEST_LOADING;
        const auto onPicture = [this, key](std::shared_ptr<const RecordedPicture> picture) {
            onLoaded(key, std::move(picture));
        };
        if (!m_load(recording, recording.eventTime, onPicture))
            entry.state = State::WANTED;
    }
    return entry.texture;
}

void EventPictures::onLoaded(const Key& key, std::shared_ptr<const RecordedPicture> picture) {
    if (!picture) {
        m_entries[key].patience = FAILURE_PAUSE;
        return;
    }
    const std::lock_guard lock(m_mutex);
    m_encoded.push_back({key, std::move(picture)});
    m_arrived.notify_one();
}

void EventPictures::update(float seconds) {
    for (auto& [key, entry] : m_entries)
        if (entry.state == State::LOADING && (entry.patience -= seconds) < 0)
            entry.state = State::WANTED;

    Decoded decoded;
    {
        const std::lock_guard lock(m_mutex);
        if (m_decoded.empty())
            return;
        // One upload in a frame is enough while the user scrolls.
        decoded = std::move(m_decoded.front());
        m_decoded.pop_front();
    }
    Entry& entry = m_entries[decoded.key];
    entry.state = State::DONE;
    if (!decoded.picture)
        return;
    const auto& pixels = decoded.picture->pixels;
    const auto texture = makeRef<Texture2D>();
    if (texture->initWithData(pixels.data(), static_cast<ssize_t>(pixels.size()), PixelFormat::RGBA8888, WIDTH, HEIGHT,
                              {WIDTH, HEIGHT}))
        entry.texture = texture;
    dropOldest();
}

void EventPictures::dropOldest() {
    if (m_entries.size() <= MOST_PICTURES)
        return;
    const auto byUse = [](const auto& a, const auto& b) { return a.second.lastUse < b.second.lastUse; };
    m_entries.erase(std::min_element(m_entries.begin(), m_entries.end(), byUse));
}

void EventPictures::decode(const std::stop_token& stop) {
    KeyFrameDecoder decoder;
    std::unique_lock lock(m_mutex);
    while (m_arrived.wait(lock, stop, [this] { return !m_encoded.empty(); }) && !stop.stop_requested()) {
        const Encoded encoded = std::move(m_encoded.front());
        m_encoded.pop_front();
        lock.unlock();
        const PacketPointer packet(av_packet_alloc());
        std::shared_ptr<const PlayerPicture> decoded;
        if (fillPacket(*packet, encoded.picture->frame))
            decoded = decoder.decode(encoded.picture->header, *packet, WIDTH, HEIGHT);
        lock.lock();
        m_decoded.push_back({encoded.key, std::move(decoded)});
    }
}
