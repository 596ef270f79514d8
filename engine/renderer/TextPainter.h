#pragma once

#include "engine/core/RefPtr.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

struct Mat4;
class Renderer;
class TextCommand;
struct TextMaterial;
class TextureAtlas;

/// Queues a text for drawing, once or several times for its effects, and keeps the commands for the renderer.
class TextPainter {
public:
    TextPainter();
    ~TextPainter();

    /// Starts the text anew, as its node is drawn.
    void begin(Renderer& renderer, float globalZOrder, std::uint32_t flags);
    void draw(const std::vector<RefPtr<TextureAtlas>>& pages, const TextMaterial& material, const Mat4& transform);

private:
    std::vector<std::unique_ptr<TextCommand>> m_commands; // the renderer knows their addresses
    std::size_t m_commandsInUse = 0;

    Renderer* m_renderer = nullptr;
    float m_globalZOrder = 0;
    std::uint32_t m_flags = 0;
};

} // namespace engine
