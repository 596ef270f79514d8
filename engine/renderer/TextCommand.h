#pragma once

#include "engine/core/Color.h"
#include "engine/core/RefPtr.h"
#include "engine/renderer/QuadCommand.h"

namespace engine {

class TextureAtlas;

/// How a text's program is used: the colours only reach programs that know them.
struct TextMaterial {
    GLProgramState* programState = nullptr;
    BlendFunc blendFunc;
    GLint textColorLocation = -1;
    GLint effectColorLocation = -1;
    Color4B textColor;
    Color4B effectColor;
};

/// Draws the letters on a page. Texts with colours of their own take a draw call each, but share the upload.
class TextCommand : public QuadCommand {
public:
    TextCommand();
    ~TextCommand() override;

    /// The quads are read when the frame is drawn: a text may change after its node was visited.
    void init(float globalOrder, TextureAtlas* page, const TextMaterial& material, const Mat4& modelView,
              std::uint32_t flags);

    const V3F_C4B_T2F_Quad* getQuads() const override;
    std::ptrdiff_t getQuadCount() const override;
    void useMaterial() const override;

protected:
    void describeMaterial() const override;

private:
    RefPtr<TextureAtlas> m_page;
    TextMaterial m_material;
};

} // namespace engine
