#include "engine/renderer/TextureCache.h"

#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/Host.h"
#include "engine/platform/Image.h"
#include "engine/renderer/NinePatchImageParser.h"
#include "engine/renderer/Texture2D.h"

#include <algorithm>

namespace engine {

struct TextureCache::AsyncStruct {
    std::string filename; // full path
    std::function<void(Texture2D*)> callback;

    // The loading thread's until it has decoded the file.
    RefPtr<Image> image = makeRef<Image>();
    bool loadSuccess = false;
};

TextureCache::TextureCache() = default;

TextureCache::~TextureCache() {
    waitForQuit();
}

Texture2D* TextureCache::addImage(const std::string& path) {
    const std::string fullPath = FileUtils::getInstance()->resolvePath(path);
    if (fullPath.empty())
        return nullptr;
    if (const auto found = m_textures.find(fullPath); found != m_textures.end())
        return found->second.get();
    const auto image = makeRef<Image>();
    return image->initWithImageFile(fullPath) ? keepTexture(image, fullPath, path) : nullptr;
}

Texture2D* TextureCache::addImage(Image* image, const std::string& key) {
    if (const auto found = m_textures.find(key); found != m_textures.end())
        return found->second.get();
    auto texture = makeRef<Texture2D>();
    if (texture->initWithImage(image))
        m_textures.emplace(key, texture);
    return texture.autorelease();
}

Texture2D* TextureCache::keepTexture(Image* image, const std::string& key, const std::string& path) {
    const auto texture = makeRef<Texture2D>();
    if (!texture->initWithImage(image))
        return nullptr;
    parseNinePatchImage(image, texture, path);
    m_textures.emplace(key, texture);
    return texture;
}

void TextureCache::parseNinePatchImage(Image* image, Texture2D* texture, const std::string& path) {
    if (!NinePatchImageParser::isNinePatchImage(path))
        return;
    const Rect wholeImage(0, 0, static_cast<float>(image->getWidth()), static_cast<float>(image->getHeight()));
    texture->addSpriteFrameCapInset(nullptr, NinePatchImageParser(image, wholeImage, false).parseCapInset());
}

void TextureCache::addImageAsync(const std::string& path, const std::function<void(Texture2D*)>& callback) {
    const std::string fullPath = FileUtils::getInstance()->resolvePath(path);
    const auto found = m_textures.find(fullPath);
    if (found != m_textures.end() || fullPath.empty() || !FileUtils::getInstance()->fileExists(fullPath)) {
        if (callback)
            callback(found != m_textures.end() ? found->second.get() : nullptr);
        return;
    }

    if (!m_loadingThread.joinable()) {
        m_needQuit = false;
        m_loadingThread = std::thread(&TextureCache::loadImage, this);
    }
    if (m_asyncStructQueue.empty()) {
        Director::getInstance()->getScheduler()->schedule(
            static_cast<ScheduleSelector>(&TextureCache::addImageAsyncCallBack), this, 0, false);
    }
    auto request = std::make_unique<AsyncStruct>();
    request->filename = fullPath;
    request->callback = callback;
    {
        const std::lock_guard lock(m_mutex);
        m_requestQueue.push_back(request.get());
    }
    m_asyncStructQueue.push_back(std::move(request));
    m_sleepCondition.notify_one();
}

void TextureCache::loadImage() {
    std::unique_lock lock(m_mutex);
    while (true) {
        m_sleepCondition.wait(lock, [this] { return m_needQuit || !m_requestQueue.empty(); });
        if (m_needQuit)
            return;
        AsyncStruct* request = m_requestQueue.front();
        m_requestQueue.pop_front();
        lock.unlock();
        request->loadSuccess = request->image->initWithFullPath(request->filename);
        lock.lock();
        ++m_decodedCount;
        Host::wake();
    }
}

std::unique_ptr<TextureCache::AsyncStruct> TextureCache::takeDecodedRequest() {
    {
        const std::lock_guard lock(m_mutex);
        if (m_decodedCount == 0)
            return nullptr;
        --m_decodedCount;
    }
    auto request = std::move(m_asyncStructQueue.front());
    m_asyncStructQueue.pop_front();
    return request;
}

void TextureCache::addImageAsyncCallBack(float) {
    while (const auto request = takeDecodedRequest()) {
        const auto found = m_textures.find(request->filename);
        Texture2D* texture = nullptr;
        if (found != m_textures.end())
            texture = found->second.get();
        else if (request->loadSuccess)
            texture = keepTexture(request->image, request->filename, request->filename);
        if (request->callback) {
            // The callback may empty the cache and still use the texture in this frame.
            request->callback(RefPtr<Texture2D>(texture).autorelease());
        }
    }
    if (m_asyncStructQueue.empty()) {
        Director::getInstance()->getScheduler()->unschedule(
            static_cast<ScheduleSelector>(&TextureCache::addImageAsyncCallBack), this);
    }
}

void TextureCache::unbindImageAsync(const std::string& path) {
    if (m_asyncStructQueue.empty())
        return;
    const std::string fullPath = FileUtils::getInstance()->resolvePath(path);
    for (const auto& request : m_asyncStructQueue)
        if (request->filename == fullPath)
            request->callback = nullptr;
}

void TextureCache::unbindAllImageAsync() {
    for (const auto& request : m_asyncStructQueue)
        request->callback = nullptr;
}

void TextureCache::waitForQuit() {
    if (!m_loadingThread.joinable())
        return;
    {
        const std::lock_guard lock(m_mutex);
        m_needQuit = true;
    }
    m_sleepCondition.notify_one();
    m_loadingThread.join();

    m_requestQueue.clear();
    m_decodedCount = 0;
    m_asyncStructQueue.clear();
    Director* director = Director::getInstanceIfExists();
    if (Scheduler* scheduler = director ? director->getScheduler() : nullptr)
        scheduler->unscheduleAllForTarget(this);
}

TextureCache::TextureMap::const_iterator TextureCache::findTexture(const std::string& key) const {
    const auto found = m_textures.find(key);
    return found != m_textures.end() ? found : m_textures.find(FileUtils::getInstance()->resolvePath(key));
}

Texture2D* TextureCache::getTextureForKey(const std::string& key) const {
    const auto found = findTexture(key);
    return found != m_textures.end() ? found->second.get() : nullptr;
}

void TextureCache::removeAllTextures() {
    m_textures.clear();
}

void TextureCache::removeUnusedTextures() {
    std::erase_if(m_textures, [](const auto& entry) { return entry.second->getReferenceCount() == 1; });
}

void TextureCache::removeTextureForKey(const std::string& key) {
    if (const auto found = findTexture(key); found != m_textures.end())
        m_textures.erase(found);
}

std::string TextureCache::getCachedTextureInfo() const {
    std::string info;
    std::uint64_t totalBytes = 0;
    for (const auto& [key, texture] : m_textures) {
        const unsigned bitsPerPixel = texture->getBitsPerPixelForFormat();
        const std::uint64_t bytes =
            std::uint64_t{bitsPerPixel} * texture->getPixelsWide() * texture->getPixelsHigh() / 8;
        totalBytes += bytes;
        info += StringUtils::format("\"%s\" rc=%u id=%u %d x %d @ %u bpp => %lu KB\n", key.c_str(),
                                    texture->getReferenceCount(), texture->getName(), texture->getPixelsWide(),
                                    texture->getPixelsHigh(), bitsPerPixel, static_cast<unsigned long>(bytes / 1024));
    }
    return info + StringUtils::format("TextureCache dumpDebugInfo: %zu textures, for %lu KB (%.2f MB)\n",
                                      m_textures.size(), static_cast<unsigned long>(totalBytes / 1024),
                                      static_cast<double>(totalBytes) / (1024 * 1024));
}

std::string TextureCache::getDescription() const {
    return StringUtils::format("<TextureCache | Number of textures = %zu>", m_textures.size());
}

} // namespace engine
