#include "app/phonecam/CameraPlayer.h"

#include "app/media/capture/CameraPicture.h"
#include "app/ui/PictureTexture.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"

#include <algorithm>

using namespace engine;

CameraPlayer* CameraPlayer::create(const Size& size) {
    auto player = makeRef<CameraPlayer>();
    return player->init(size) ? player.autorelease() : nullptr;
}

bool CameraPlayer::init(const Size& size) {
    if (!Layout::init())
        return false;
    setContentSize(size);
    m_sprite = Sprite::create("video_placeholder.png");
    if (!m_sprite)
        return false;
    m_placeholder = m_sprite->getTexture();
    m_darkness = Sprite::create("video-play-bg-icon.png")->getTexture();
    m_sprite->setPosition(Vec2(size.width / 2, size.height / 2));
    addChild(m_sprite);
    setTexture(m_placeholder);
    m_lastPicture = CameraSnapshot::getInstance()->get();
    return true;
}

void CameraPlayer::onEnter() {
    Layout::onEnter();
    scheduleUpdate(); // each time: settings take the page from the stage for a while
}

void CameraPlayer::setState(State state) {
    if (state == m_state)
        return;
    m_state = state;
    if (state == State::AWAKE)
        m_lastPicture = CameraSnapshot::getInstance()->get();
    else
        setTexture(state == State::ASLEEP ? m_darkness : m_placeholder);
}

void CameraPlayer::update(float /*seconds*/) {
    if (m_state != State::AWAKE)
        return;
    const std::shared_ptr<const CameraPicture> picture = CameraSnapshot::getInstance()->get();
    if (picture == m_lastPicture)
        return;
    m_lastPicture = picture;
    if (picture && fillTexture(m_texture, picture->pixels, picture->width, picture->height))
        setTexture(m_texture);
}

void CameraPlayer::setTexture(Texture2D* texture) {
    const Size& picture = texture->getContentSize();
    if (m_sprite->getTexture() != texture) {
        m_sprite->setTexture(texture);
        m_sprite->setTextureRect({0, 0, picture.width, picture.height});
    }
    m_sprite->setScale(std::max(m_contentSize.width / picture.width, m_contentSize.height / picture.height));
}
