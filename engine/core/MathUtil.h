#pragma once

#include <cstring>

namespace engine {

/// Matrix arithmetic on arrays of 16 floats in column-major order. Inline and branch-free: every
/// node's transform and every vertex of a quad pass through here in each frame.
/// Any output may be the same array as an input.
class MathUtil {
public:
    /// dst = m1 x m2
    static void multiplyMatrix(const float* m1, const float* m2, float* dst) {
        const Float4 c0 = load(m1), c1 = load(m1 + 4), c2 = load(m1 + 8), c3 = load(m1 + 12);
        const Float4 columns[4] = {load(m2), load(m2 + 4), load(m2 + 8), load(m2 + 12)};
        for (int i = 0; i < 4; ++i) {
            const Float4 c = columns[i];
            store(c0 * c[0] + c1 * c[1] + c2 * c[2] + c3 * c[3], dst + 4 * i);
        }
    }

    static void multiplyMatrix(const float* m, float scalar, float* dst) {
        for (int i = 0; i < 16; i += 4)
            store(load(m + i) * scalar, dst + i);
    }

    /// In one piece: a matrix that is written number by number makes the multiplication that reads it next wait.
    static void setColumn(float* m, int column, float x, float y, float z, float w) {
        store(Float4{x, y, z, w}, m + 4 * column);
    }

    static void transposeMatrix(const float* m, float* dst) {
        const float transposed[16] = {m[0], m[4], m[8],  m[12], m[1], m[5], m[9],  m[13],
                                      m[2], m[6], m[10], m[14], m[3], m[7], m[11], m[15]};
        std::memcpy(dst, transposed, sizeof transposed);
    }

    /// Writes three components; the fourth is dropped.
    static void transformVec4(const float* m, float x, float y, float z, float w, float* dst) {
        const Float4 product = transform(m, x, y, z, w);
        std::memcpy(dst, &product, 3 * sizeof(float));
    }

    /// Writes all four components.
    static void transformVec4(const float* m, const float* v, float* dst) {
        store(transform(m, v[0], v[1], v[2], v[3]), dst);
    }

    static void crossVec3(const float* v1, const float* v2, float* dst) {
        const float x = v1[1] * v2[2] - v1[2] * v2[1];
        const float y = v1[2] * v2[0] - v1[0] * v2[2];
        const float z = v1[0] * v2[1] - v1[1] * v2[0];
        dst[0] = x;
        dst[1] = y;
        dst[2] = z;
    }

private:
    // The compilers' own vector type becomes SSE or NEON, whichever the machine has.
    typedef float Float4 __attribute__((vector_size(16)));

    static Float4 load(const float* from) {
        Float4 value;
        std::memcpy(&value, from, sizeof value);
        return value;
    }
    static void store(Float4 value, float* to) { std::memcpy(to, &value, sizeof value); }

    static Float4 transform(const float* m, float x, float y, float z, float w) {
        return load(m) * x + load(m + 4) * y + load(m + 8) * z + load(m + 12) * w;
    }
};

/// The smallest power of two that is not below `x` (0 for 0). For x up to 2^30.
constexpr int nextPowerOfTwo(int x) {
    unsigned bits = static_cast<unsigned>(x) - 1;
    for (int shift = 1; shift <= 16; shift *= 2)
        bits |= bits >> shift;
    return static_cast<int>(bits + 1);
}

} // namespace engine
