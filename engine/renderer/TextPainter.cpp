#include "engine/renderer/TextPainter.h"

#include "engine/renderer/Renderer.h"
#include "engine/renderer/TextCommand.h"
#include "engine/renderer/TextureAtlas.h"

namespace engine {

TextPainter::TextPainter() = default;

TextPainter::~TextPainter() = default;

void TextPainter::begin(Renderer& renderer, float globalZOrder, std::uint32_t flags) {
    m_renderer = &renderer;
    m_globalZOrder = globalZOrder;
    m_flags = flags;
    m_commandsInUse = 0;
}

void TextPainter::draw(const std::vector<RefPtr<TextureAtlas>>& pages, const TextMaterial& material,
                       const Mat4& transform) {
    for (const RefPtr<TextureAtlas>& page : pages) {
        if (m_commandsInUse == m_commands.size())
            m_commands.push_back(std::make_unique<TextCommand>());
        TextCommand& command = *m_commands[m_commandsInUse++];
        command.init(m_globalZOrder, page, material, transform, m_flags);
        m_renderer->addCommand(&command);
    }
}

} // namespace engine
