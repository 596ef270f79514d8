#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/Vec3.h"

#include <cstddef>
#include <cstdint>

namespace engine {

/// A pair of OpenGL blend factors.
struct BlendFunc {
    std::uint32_t src = 0;
    std::uint32_t dst = 0;

    static const BlendFunc DISABLE;
    static const BlendFunc ALPHA_PREMULTIPLIED;
    static const BlendFunc ALPHA_NON_PREMULTIPLIED;

    constexpr bool operator==(const BlendFunc& other) const = default;
};

/// A texture coordinate: (0, 0) is the left end of the first uploaded row.
struct Tex2F {
    float u = 0;
    float v = 0;
};

// The vertex records go to OpenGL as they are in memory.

struct V2F_C4B_T2F {
    Vec2 vertices;
    Color4B colors;
    Tex2F texCoords;
};

struct V3F_C4B_T2F {
    Vec3 vertices;
    Color4B colors;
    Tex2F texCoords;
};

/// The renderer's indices 0, 1, 2 and 3, 2, 1 count the corners in this order.
struct V3F_C4B_T2F_Quad {
    V3F_C4B_T2F tl;
    V3F_C4B_T2F bl;
    V3F_C4B_T2F tr;
    V3F_C4B_T2F br;
};

static_assert(sizeof(V2F_C4B_T2F) == 20 && offsetof(V2F_C4B_T2F, vertices) == 0 && offsetof(V2F_C4B_T2F, colors) == 8 &&
              offsetof(V2F_C4B_T2F, texCoords) == 12);
static_assert(sizeof(V3F_C4B_T2F) == 24 && offsetof(V3F_C4B_T2F, vertices) == 0 &&
              offsetof(V3F_C4B_T2F, colors) == 12 && offsetof(V3F_C4B_T2F, texCoords) == 16);
static_assert(sizeof(V3F_C4B_T2F_Quad) == 96 && offsetof(V3F_C4B_T2F_Quad, tl) == 0 &&
              offsetof(V3F_C4B_T2F_Quad, bl) == 24 && offsetof(V3F_C4B_T2F_Quad, tr) == 48 &&
              offsetof(V3F_C4B_T2F_Quad, br) == 72);

} // namespace engine
