#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <string>
#include <vector>

namespace engine {

class FontAtlas;

/// A font at one size: makes the atlas that labels draw from.
class Font : public Ref {
public:
    /// A new atlas, which holds this font. Null when the font has nothing to draw.
    virtual RefPtr<FontAtlas> createFontAtlas() = 0;

    /// For each UTF-16 unit the pixels to add between it and the one before, mostly negative; the first has 0. Empty
    /// for an empty text and for fonts that never kern.
    virtual std::vector<int> getHorizontalKerningForTextUTF16(const std::u16string& text) const = 0;

    /// Line height in pixels; 0 when only the atlas knows it.
    virtual int getFontMaxHeight() const { return 0; }
};

} // namespace engine
