#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/RefPtr.h"

#include <string>

namespace engine {

struct FontDefinition;
class Sprite;
class Texture2D;

/// A text that the system has drawn into a texture, with its shadow.
class SystemFontText {
public:
    SystemFontText();
    ~SystemFontText();

    /// Leaves nothing to show for an empty text.
    void draw(const std::string& text, const FontDefinition& definition);
    /// For the text that was drawn last, with the same definition.
    void drawShadow(const std::string& text, const FontDefinition& definition, const Color4B& color);
    void moveShadow(const Size& offset);
    void clear();
    void clearShadow();

    bool isEmpty() const { return !m_text; }
    bool hasShadow() const { return static_cast<bool>(m_shadow); }
    Size getSize() const;

    /// Calls back with the sprites, in drawing order.
    template <typename Operation>
    void forEachSprite(Operation operation) const {
        for (const RefPtr<Sprite>& sprite : {m_shadow, m_text})
            if (sprite)
                operation(*sprite);
    }

private:
    RefPtr<Sprite> m_text;
    RefPtr<Sprite> m_shadow;
};

} // namespace engine
