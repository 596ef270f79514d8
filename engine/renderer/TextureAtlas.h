#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"
#include "engine/core/Types.h"
#include "engine/renderer/VertexArray.h"

#include <cstddef>
#include <cstdlib>
#include <memory>
#include <string>

namespace engine {

struct Mat4;
class Texture2D;

/// A texture with quads that show parts of it, drawn in one call. Main thread only.
class TextureAtlas : public Ref {
public:
    TextureAtlas();
    ~TextureAtlas() override;

    /// `capacity` counts quads. False, with an empty atlas, when there is no memory for them.
    bool initWithTexture(Texture2D* texture, std::ptrdiff_t capacity);
    /// Drops the quads that no longer fit. False, without any quads, when there is no memory.
    bool resizeCapacity(std::ptrdiff_t capacity);

    std::ptrdiff_t getTotalQuads() const { return m_totalQuads; }
    std::ptrdiff_t getCapacity() const { return m_capacity; }
    Texture2D* getTexture() const { return m_texture.get(); }
    void setTexture(Texture2D* texture);

    /// The quads, for writing.
    V3F_C4B_T2F_Quad* getQuads();

    // The caller makes room first.

    void updateQuad(const V3F_C4B_T2F_Quad* quad, std::ptrdiff_t index);
    /// Moves the quads from `index` on up by one.
    void insertQuad(const V3F_C4B_T2F_Quad* quad, std::ptrdiff_t index);
    /// Counts quads in that were written through `getQuads`.
    void increaseTotalQuadsWith(std::ptrdiff_t amount) { m_totalQuads += amount; }

    void removeQuadAtIndex(std::ptrdiff_t index);
    void removeAllQuads() { m_totalQuads = 0; }

    void drawQuads() { drawNumberOfQuads(m_totalQuads, 0); }
    /// Draws with the program and blending that are current.
    void drawNumberOfQuads(std::ptrdiff_t quadCount, std::ptrdiff_t start);

    /// Notes what `drawQuads` would draw, see `FrameDigest`.
    void describe(const Mat4& modelView) const;

    virtual std::string getDescription() const;

private:
    struct Free {
        void operator()(void* memory) const { std::free(memory); }
    };

    void upload();

    RefPtr<Texture2D> m_texture;
    std::unique_ptr<V3F_C4B_T2F_Quad[], Free> m_quads; // from calloc, whose failure can be answered
    std::ptrdiff_t m_capacity = 0;
    std::ptrdiff_t m_totalQuads = 0;

    VertexArray m_vertexArray;      // made at the first drawing: batched quads have no need of it
    std::size_t m_indexedQuads = 0; // that it has indices for
    bool m_dirty = true;            // the quads changed since they were uploaded
};

} // namespace engine
