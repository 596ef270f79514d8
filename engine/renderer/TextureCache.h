#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>

namespace engine {

class Image;
class Texture2D;

/// Keeps each texture made from a picture file, by the file's full path, so that the file is decoded once for all who
/// show it. Files can be decoded on a loading thread of the cache's own; all operations belong to the main thread.
class TextureCache : public Ref {
public:
    TextureCache();
    ~TextureCache() override;

    /// The file's texture, loaded now if need be. Null when it can't be; that is tried again next time.
    Texture2D* addImage(const std::string& path);
    /// The texture under `key`, else a new one made of `image`. A texture that can't be made comes back without content
    /// and is not kept.
    Texture2D* addImage(Image* image, const std::string& key);
    /// Calls back with the file's texture, or null: at once for a texture that is there or a file that isn't, else in a
    /// later frame.
    virtual void addImageAsync(const std::string& path, const std::function<void(Texture2D*)>& callback);
    /// The file is still loaded, but nobody is called.
    virtual void unbindImageAsync(const std::string& path);
    virtual void unbindAllImageAsync();

    /// `key` may also be a path to be resolved. Null when there is no such texture.
    Texture2D* getTextureForKey(const std::string& key) const;
    void removeAllTextures();
    /// Removes the textures that only the cache holds.
    void removeUnusedTextures();
    void removeTextureForKey(const std::string& key);

    /// Ends the loading thread after the file it is reading, and drops the requests that are left without a call.
    void waitForQuit();

    /// A line for each texture and one with their total size, for debugging.
    std::string getCachedTextureInfo() const;
    virtual std::string getDescription() const;

private:
    struct AsyncStruct;
    using TextureMap = std::unordered_map<std::string, RefPtr<Texture2D>>;

    TextureMap::const_iterator findTexture(const std::string& key) const;
    /// Null when the image can't be uploaded; such a texture isn't kept.
    Texture2D* keepTexture(Image* image, const std::string& key, const std::string& path);
    static void parseNinePatchImage(Image* image, Texture2D* texture, const std::string& path);

    /// Body of the loading thread.
    void loadImage();
    void addImageAsyncCallBack(float dt);
    std::unique_ptr<AsyncStruct> takeDecodedRequest();

    TextureMap m_textures;

    // One thread decodes the requests in order, so the first ones here are the decoded ones.
    std::deque<std::unique_ptr<AsyncStruct>> m_asyncStructQueue;
    std::thread m_loadingThread; // from the first request on

    std::mutex m_mutex; // guards what follows
    std::condition_variable m_sleepCondition;
    std::deque<AsyncStruct*> m_requestQueue;
    std::size_t m_decodedCount = 0; // decoded, not yet taken by the main thread
    bool m_needQuit = false;
};

} // namespace engine
