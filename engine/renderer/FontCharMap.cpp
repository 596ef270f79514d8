#include "engine/renderer/FontCharMap.h"

#include "engine/core/Director.h"
#include "engine/platform/FileUtils.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"

namespace engine {

RefPtr<FontCharMap> FontCharMap::create(const std::string& plistFile) {
    FileUtils* files = FileUtils::getInstance();
    ValueMap map = files->readValueMapFile(plistFile);
    const std::string texture = map["textureFilename"].asString();
    return create(files->resolvePathRelativeTo(texture, files->resolvePath(plistFile)), map["itemWidth"].asInt(),
                  map["itemHeight"].asInt(), map["firstChar"].asInt());
}

RefPtr<FontCharMap> FontCharMap::create(const std::string& charMapFile, int itemWidth, int itemHeight,
                                        int startCharMap) {
    Texture2D* texture = Director::getInstance()->getTextureCache()->addImage(charMapFile);
    return texture ? create(texture, itemWidth, itemHeight, startCharMap) : nullptr;
}

RefPtr<FontCharMap> FontCharMap::create(Texture2D* texture, int itemWidth, int itemHeight, int startCharMap) {
    if (itemWidth < 1 || itemHeight < 1)
        return nullptr;
    return makeRef<FontCharMap>(texture, itemWidth, itemHeight, startCharMap);
}

FontCharMap::FontCharMap(Texture2D* texture, int itemWidth, int itemHeight, int startCharMap)
    : m_texture(texture),
      m_mapStartChar(startCharMap),
      m_itemWidth(itemWidth),
      m_itemHeight(itemHeight) {}

FontCharMap::~FontCharMap() = default;

RefPtr<FontAtlas> FontCharMap::createFontAtlas() {
    auto atlas = makeRef<FontAtlas>(*this);
    atlas->setLineHeight(static_cast<float>(m_itemHeight));
    atlas->addTexture(m_texture, 0);

    const float scale = Director::getInstance()->getContentScaleFactor();
    const Size& size = m_texture->getContentSizeInPixels();
    const int columns = static_cast<int>(size.width) / m_itemWidth;
    const int rows = static_cast<int>(size.height) / m_itemHeight;
    LetterDefinition letter;
    letter.width = m_itemWidth / scale;
    letter.height = m_itemHeight / scale;
    letter.valid = true;
    letter.xAdvance = m_itemWidth;
    int code = m_mapStartChar;
    for (int row = 0; row < rows; ++row) {
        letter.v = static_cast<float>(row) * m_itemHeight / scale;
        for (int column = 0; column < columns && code <= 0xffff; ++column, ++code) {
            letter.u = static_cast<float>(column) * m_itemWidth / scale;
            atlas->addLetterDefinition(static_cast<char16_t>(code), letter);
        }
    }
    return atlas;
}

} // namespace engine
