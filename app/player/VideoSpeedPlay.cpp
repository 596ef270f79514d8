#include "app/player/VideoSpeedPlay.h"

#include "app/media/player/KeyFrameDecoder.h"
#include "app/player/StreamIntake.h"
#include "app/player/VideoPlayer.h"

#include <utility>

using namespace engine;

VideoSpeedPlay::~VideoSpeedPlay() {
    stop();
}

void VideoSpeedPlay::show(std::shared_ptr<const StreamHeader> header) {
    {
        const std::lock_guard lock(m_mutex);
        m_header = std::move(header);
    }
    if (m_decoder.joinable())
        return;
    // Pictures as large as the stage are enough, however large the camera's are.
    const Size size = m_screen.getContentSize();
    m_decoder = std::jthread([this, size](const std::stop_token& stop) {
        decode(static_cast<int>(size.width), static_cast<int>(size.height), stop);
    });
}

void VideoSpeedPlay::stop() {
    m_decoder = {};
    m_picture = nullptr;
}

void VideoSpeedPlay::update() {
    std::shared_ptr<const PlayerPicture> picture;
    {
        const std::lock_guard lock(m_mutex);
        picture = std::exchange(m_picture, nullptr);
    }
    if (picture)
        m_screen.show(*picture);
}

void VideoSpeedPlay::decode(int width, int height, const std::stop_token& stop) {
    KeyFrameDecoder decoder;
    while (const std::optional<StreamFrame> frame = m_intake.pop(stop)) {
        if (!frame->isKeyFrame())
            continue;
        std::shared_ptr<const StreamHeader> header;
        {
            const std::lock_guard lock(m_mutex);
            header = m_header;
        }
        std::shared_ptr<const PlayerPicture> picture = decoder.decode(header, frame->payload, width, height);
        if (!picture)
            continue;
        const std::lock_guard lock(m_mutex);
        m_picture = std::move(picture);
    }
}
