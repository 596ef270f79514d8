#include "app/ui/widgets/MainIconImage.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/Director.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"
#include "engine/ui/ImageView.h"

#include <filesystem>
#include <unordered_map>
#include <utility>

using namespace engine;

namespace {
constexpr int CAPTION_SIZE = 24;
constexpr float PICTURE_WIDTH = 108;

/// Takes the file's texture out of the cache if the file has changed. False when there is no file.
bool forgetOldTexture(const std::string& path) {
    using Version = std::pair<std::filesystem::file_time_type, std::uintmax_t>;
    static std::unordered_map<std::string, Version> loadedVersions;
    std::error_code error;
    const Version version(std::filesystem::last_write_time(path, error), std::filesystem::file_size(path, error));
    if (error)
        return false;
    Version& loaded = loadedVersions[path];
    if (loaded != version)
        Director::getInstance()->getTextureCache()->removeTextureForKey(path);
    loaded = version;
    return true;
}

} // namespace

MainIconImage* MainIconImage::create(const std::string& caption, const std::string& defaultImage,
                                     const std::string& image) {
    auto icon = makeRef<MainIconImage>();
    if (!icon->init())
        return nullptr;
    icon->loadLayout(caption, defaultImage);
    if (!image.empty())
        icon->loadPicture(image);
    return icon.autorelease();
}

void MainIconImage::loadLayout(const std::string& caption, const std::string& image) {
    const float width = getContentSize().width;
    addLabel(*this, ellipsizeText(caption, CAPTION_SIZE, width), CAPTION_SIZE, {width / 2, 36});

    m_picture = ui::ImageView::create();
    m_picture->setPosition(Vec2(width / 2, 117));
    addChild(m_picture);
    showPicture(image);
}

void MainIconImage::showPicture(const std::string& image) {
    m_picture->loadImage(image);
    if (m_picture->getContentSize().width > 0)
        m_picture->setScale(PICTURE_WIDTH / m_picture->getContentSize().width);
}

void MainIconImage::loadPicture(const std::string& path) {
    if (!forgetOldTexture(path))
        return;
    m_self = std::make_shared<MainIconImage*>(this);
    Director::getInstance()->getTextureCache()->addImageAsync(
        path, [path, self = std::weak_ptr(m_self)](Texture2D* texture) {
            const auto tile = self.lock();
            if (!tile || !texture)
                return;
            texture->generateMipmaps(); // the picture has several times the tile's size
            (*tile)->showPicture(path);
        });
}
