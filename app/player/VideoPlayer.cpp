#include "app/player/VideoPlayer.h"

#include "app/media/player/Player.h"
#include "app/ui/PictureTexture.h"
#include "app/ui/widgets/CircularImage.h"
#include "engine/core/Director.h"
#include "engine/platform/GLView.h"
#include "engine/platform/Host.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace engine;

namespace {

/// More would only be memory: the player leaves out what comes too late.
constexpr std::size_t MOST_PICTURES = 4;
/// The home page shows it smaller.
constexpr float SNAPSHOT_RADIUS = 150;
constexpr float UPSIDE_DOWN = 180;
/// Height to width, of a phone on its side and of most cameras' pictures.
constexpr float USUAL_SHAPE = 9.0f / 16;

} // namespace

VideoPlayer* VideoPlayer::create(const Size& size, PictureCallback onPicture) {
    auto player = makeRef<VideoPlayer>();
    if (!player->init(size))
        return nullptr;
    player->m_onPicture = std::move(onPicture);
    return player.autorelease();
}

VideoPlayer::~VideoPlayer() {
    stop();
}

bool VideoPlayer::init(const Size& size) {
    if (!Layout::init())
        return false;
    setContentSize(size);
    m_sprite = Sprite::create("video-play-bg-icon.png");
    if (!m_sprite)
        return false;
    m_placeholder = m_sprite->getTexture();
    const Size& picture = m_sprite->getContentSize();
    m_sprite->setPosition(Vec2(size.width / 2, size.height / 2));
    m_sprite->setScaleX(size.width / picture.width);
    clear();
    addChild(m_sprite);
    scheduleUpdate();
    return true;
}

void VideoPlayer::onExit() {
    Layout::onExit();
    stop();
}

// ---- The player's pictures

void VideoPlayer::start() {
    if (m_isRunning.exchange(true))
        return;
    m_poller = std::thread([this] { pollFrames(); });
}

void VideoPlayer::stop() {
    if (!m_poller.joinable())
        return;
    {
        const std::lock_guard lock(m_mutex);
        m_isRunning = false;
    }
    m_taken.notify_one();
    mediaQuit();
    m_poller.join();
    m_pictures.clear();
}

void VideoPlayer::pollFrames() {
    while (m_isRunning) {
        std::shared_ptr<const PlayerPicture> picture = getVideoFrame(m_shownRows);
        if (!picture)
            continue;
        std::unique_lock lock(m_mutex);
        m_taken.wait(lock, [this] { return m_pictures.size() < MOST_PICTURES || !m_isRunning; });
        m_pictures.push_back(std::move(picture));
        Host::wake();
    }
}

std::shared_ptr<const PlayerPicture> VideoPlayer::takePicture() {
    const std::lock_guard lock(m_mutex);
    if (m_pictures.empty())
        return nullptr;
    std::shared_ptr<const PlayerPicture> picture = std::move(m_pictures.front());
    m_pictures.pop_front();
    m_taken.notify_one();
    return picture;
}

// ---- The screen

void VideoPlayer::update(float /*seconds*/) {
    const std::shared_ptr<const PlayerPicture> picture = takePicture();
    if (!picture)
        return;
    if (Director::getInstance()->getOpenGLView()->isShown())
        show(*picture);
    m_onPicture(picture->time);
}

void VideoPlayer::show(const PlayerPicture& picture) {
    if (!fillTexture(m_texture, picture.pixels, picture.width, picture.height))
        return;
    const float pixelsShape = static_cast<float>(picture.height) / static_cast<float>(picture.width);
    setTexture(m_texture, picture.shape > 0 ? picture.shape : pixelsShape, m_isOverturned ? UPSIDE_DOWN : 0);
    if (!m_snapshot.empty())
        saveSnapshot();
    m_shownRows = countShownRows();
}

int VideoPlayer::countShownRows() const {
    Vec3 side; // in design points, whichever way it lies
    getNodeToWorldTransform().transformVector(0, getContentSize().height, 0, 0, &side);
    const GLView* view = Director::getInstance()->getOpenGLView();
    return static_cast<int>(std::ceil(std::hypot(side.x * view->getScaleX(), side.y * view->getScaleY())));
}

void VideoPlayer::saveSnapshot() {
    Sprite* picture = Sprite::createWithTexture(m_texture);
    const Size& size = picture->getContentSize();
    const float shorterSide = std::min(size.width, size.height);
    const float radius = std::min(shorterSide / 2, SNAPSHOT_RADIUS);
    picture->setPosition(Vec2(radius, radius));
    picture->setScale(2 * radius / shorterSide);
    picture->setRotation(m_sprite->getRotation());
    saveCircularImage(picture, std::exchange(m_snapshot, {}), radius);
}

bool VideoPlayer::isShowingPicture() const {
    return m_sprite->getTexture() != m_placeholder;
}

void VideoPlayer::clear() {
    setTexture(m_placeholder, USUAL_SHAPE, 0);
}

void VideoPlayer::setTexture(Texture2D* texture, float shape, float rotation) {
    m_sprite->setTexture(texture); // which keeps the sprite's size
    m_sprite->setRotation(rotation);
    const float height = std::min(m_contentSize.width * std::max(shape, USUAL_SHAPE), m_contentSize.height);
    m_sprite->setScaleY(height / m_sprite->getContentSize().height);
}
