#include "engine/renderer/FontFNT.h"

#include "engine/core/Director.h"
#include "engine/renderer/BMFontConfiguration.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"

#include <unordered_map>

namespace engine {

namespace {

std::unordered_map<std::string, RefPtr<BMFontConfiguration>> s_configurations; // by the name asked for

} // namespace

RefPtr<BMFontConfiguration> FNTConfigLoadFile(const std::string& fntFile) {
    if (const auto found = s_configurations.find(fntFile); found != s_configurations.end())
        return found->second;
    auto configuration = BMFontConfiguration::create(fntFile);
    if (configuration)
        s_configurations.emplace(fntFile, configuration);
    return configuration;
}

RefPtr<FontFNT> FontFNT::create(const std::string& fntFile, const Vec2& imageOffset) {
    auto configuration = FNTConfigLoadFile(fntFile);
    if (!configuration || !Director::getInstance()->getTextureCache()->addImage(configuration->getAtlasName()))
        return nullptr;
    return makeRef<FontFNT>(std::move(configuration), imageOffset / Director::getInstance()->getContentScaleFactor());
}

void FontFNT::purgeCachedData() {
    s_configurations.clear();
}

FontFNT::FontFNT(RefPtr<BMFontConfiguration> configuration, const Vec2& imageOffset)
    : m_configuration(std::move(configuration)),
      m_imageOffset(imageOffset) {}

FontFNT::~FontFNT() = default;

RefPtr<FontAtlas> FontFNT::createFontAtlas() {
    Texture2D* page = Director::getInstance()->getTextureCache()->addImage(m_configuration->getAtlasName());
    if (m_configuration->getCharacters().empty() || m_configuration->getCommonHeight() == 0 || !page)
        return nullptr;
    auto atlas = makeRef<FontAtlas>(*this);
    atlas->setLineHeight(static_cast<float>(m_configuration->getCommonHeight()));
    atlas->addTexture(page, 0);
    const float scale = Director::getInstance()->getContentScaleFactor();
    for (const BMFontDef& character : m_configuration->getCharacters()) {
        LetterDefinition letter;
        letter.u = character.rect.origin.x / scale + m_imageOffset.x;
        letter.v = character.rect.origin.y / scale + m_imageOffset.y;
        letter.width = character.rect.size.width / scale;
        letter.height = character.rect.size.height / scale;
        letter.offsetX = character.xOffset;
        letter.offsetY = character.yOffset;
        letter.valid = true;
        letter.xAdvance = character.xAdvance;
        atlas->addLetterDefinition(static_cast<char16_t>(character.charID), letter);
    }
    return atlas;
}

std::vector<int> FontFNT::getHorizontalKerningForTextUTF16(const std::u16string& text) const {
    std::vector<int> kerning(text.size());
    for (std::size_t i = 1; i < text.size(); ++i)
        kerning[i] = m_configuration->getKerning(text[i - 1], text[i]);
    return kerning;
}

} // namespace engine
