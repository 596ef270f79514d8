#pragma once

#include "engine/ui/Text.h"

/// A text that can keep its box as high as its wrapped lines need. Main thread only.
///
/// The box follows changes of the font and of the box itself, made through this class. A new string doesn't move it.
class CustomText : public engine::ui::Text {
public:
    static CustomText* create(const std::string& text, const std::string& fontFile, int fontSize);

    /// With the automatic height on, the given height is replaced.
    void setLabelDimensions(const engine::Size& dimensions);
    void setFontName(const std::string& name);
    void setFontSize(int size);

    /// Has an effect once the box has a width.
    void setAutoHeight(bool autoHeight);
    void fitHeight();
    /// In points, for the present text wrapped at the width.
    float measureHeight(float width) const;

private:
    bool m_autoHeight = false;
};
