#include "engine/renderer/FontAtlasCache.h"

#include "engine/core/StringUtils.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/FontCharMap.h"
#include "engine/renderer/FontFNT.h"
#include "engine/renderer/FontFreeType.h"
#include "engine/renderer/TTFConfig.h"
#include "engine/renderer/Texture2D.h"

#include <unordered_map>

namespace engine {

namespace {

using AtlasMap = std::unordered_map<std::string, FontAtlas*>;

AtlasMap& getAtlasMap() {
    static AtlasMap& atlases = *new AtlasMap; // never deleted: atlases may end after the program's static objects
    return atlases;
}

std::string makeAtlasKey(const std::string& name, int size, bool distanceField) {
    return name + (distanceField ? "df" : "") + std::to_string(size);
}

template <typename CreateFont>
RefPtr<FontAtlas> getOrCreateAtlas(const std::string& key, CreateFont createFont) {
    AtlasMap& atlases = getAtlasMap();
    if (const auto found = atlases.find(key); found != atlases.end())
        return found->second;
    const auto font = createFont();
    RefPtr<FontAtlas> atlas = font ? font->createFontAtlas() : nullptr;
    if (atlas)
        atlases.emplace(key, atlas.get());
    return atlas;
}

} // namespace

RefPtr<FontAtlas> FontAtlasCache::getFontAtlasTTF(const TTFConfig& config) {
    const bool distanceField = config.distanceFieldEnabled && config.outlineSize <= 0;
    const std::string key = makeAtlasKey(config.fontFilePath, config.fontSize, distanceField) + "_outline_" +
                            std::to_string(config.outlineSize);
    return getOrCreateAtlas(key, [&] {
        return FontFreeType::create(config.fontFilePath, config.fontSize, config.glyphs, config.customGlyphs,
                                    distanceField, config.outlineSize);
    });
}

RefPtr<FontAtlas> FontAtlasCache::getFontAtlasFNT(const std::string& fontFileName, const Vec2& imageOffset) {
    return getOrCreateAtlas(makeAtlasKey(fontFileName, 0, false),
                            [&] { return FontFNT::create(fontFileName, imageOffset); });
}

RefPtr<FontAtlas> FontAtlasCache::getFontAtlasCharMap(const std::string& plistFile) {
    return getOrCreateAtlas(makeAtlasKey(plistFile, 0, false), [&] { return FontCharMap::create(plistFile); });
}

RefPtr<FontAtlas> FontAtlasCache::getFontAtlasCharMap(Texture2D* texture, int itemWidth, int itemHeight,
                                                      int startCharMap) {
    const std::string name =
        StringUtils::format("name:%u_%d_%d_%d", texture->getName(), itemWidth, itemHeight, startCharMap);
    return getOrCreateAtlas(makeAtlasKey(name, 0, false),
                            [&] { return FontCharMap::create(texture, itemWidth, itemHeight, startCharMap); });
}

RefPtr<FontAtlas> FontAtlasCache::getFontAtlasCharMap(const std::string& charMapFile, int itemWidth, int itemHeight,
                                                      int startCharMap) {
    const std::string name =
        StringUtils::format("name:%s_%d_%d_%d", charMapFile.c_str(), itemWidth, itemHeight, startCharMap);
    return getOrCreateAtlas(makeAtlasKey(name, 0, false),
                            [&] { return FontCharMap::create(charMapFile, itemWidth, itemHeight, startCharMap); });
}

void FontAtlasCache::forget(const FontAtlas* atlas) {
    std::erase_if(getAtlasMap(), [atlas](const auto& entry) { return entry.second == atlas; });
}

} // namespace engine
