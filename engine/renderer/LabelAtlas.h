#pragma once

#include "engine/core/LabelProtocol.h"
#include "engine/renderer/AtlasNode.h"

#include <string>

namespace engine {

/// A line of text in a font whose characters are equal cells of a texture, one byte for each.
class LabelAtlas : public AtlasNode, public LabelProtocol {
public:
    /// Shows nothing before `initWithString`.
    static LabelAtlas* create();

    /// Cells are in points; `startChar` is the character of the first one.
    bool initWithString(const std::string& text, Texture2D* texture, int itemWidth, int itemHeight, int startChar);
    std::string getDescription() const override;

    void setString(const std::string& text) override;
    const std::string& getString() const override { return m_string; }

    void updateAtlasValues() override;

protected:
    void updateColor() override;

private:
    std::string m_string;
    int m_mapStartChar = 0;
};

} // namespace engine
