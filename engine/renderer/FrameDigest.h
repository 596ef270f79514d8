#pragma once

#include "engine/core/Mat4.h"
#include "engine/core/Types.h"

#include <GLES2/gl2.h>

#include <cstddef>
#include <cstdint>
#include <limits>
#include <type_traits>

namespace engine {

struct Viewport;

/// Pixels of the picture, counted from the lower left.
struct PixelBox {
    int left = 0;
    int bottom = 0;
    int right = 0;
    int top = 0;

    bool isEmpty() const { return left >= right || bottom >= top; }
    /// Grows until the other box lies within.
    void include(const PixelBox& other);

    bool operator==(const PixelBox&) const = default;
};

/// Finds the part of the picture that differs from the last frame's, so that no more than that is drawn and shown anew.
///
/// Before a frame is drawn, each command notes all that decides about its pixels, and where these lie. Nobody has to
/// remember to report a change to a node. What the commands only refer to by name, such as a texture's pixels, is noted
/// by whoever changes it; what can't be compared makes the whole picture count as changed. Main thread only.
class FrameDigest {
public:
    static constexpr PixelBox WHOLE_PICTURE{0, 0, std::numeric_limits<int>::max(), std::numeric_limits<int>::max()};

    /// The whole picture counts as changed, now and in the next frame.
    static void noteChange();
    /// A texture got other pixels, or shows them in another way.
    static void noteTextureChange(GLuint texture);

    /// Whether the last frame gave the same picture as the one before it.
    static bool isUnchanged() { return s_changedArea.isEmpty(); }
    /// Where it didn't.
    static const PixelBox& getChangedArea() { return s_changedArea; }

    /// @name For the renderer
    /// @{
    /// `toClipSpace` leads there from eye space.
    static void beginFrame(const Mat4& toClipSpace, const Viewport& viewport);
    /// Ends what was noted for one command.
    static void endCommand();
    /// Compares the frame with the last one.
    static void endFrame();
    /// @}

    // For commands

    static void note(std::uint64_t value);
    static void note(const void* data, std::size_t bytes);
    static void noteTexture(GLuint texture);
    /// The corners of what is drawn, which `modelView` moves to eye space. `Corner` begins with its position.
    template <typename Corner>
    static void notePlace(const Mat4& modelView, const Corner* corners, std::size_t count) {
        constexpr int DIMENSIONS = std::is_same_v<Corner, V2F_C4B_T2F> ? 2 : 3;
        notePlace(modelView, corners, count, sizeof(Corner), DIMENSIONS);
    }
    /// For what may lie anywhere.
    static void notePlaceUnknown();

    /// What was noted since the last command limits those that follow, until the end.
    static void beginClipping();
    static void endClipping();

private:
    static void notePlace(const Mat4& modelView, const void* corners, std::size_t count, std::size_t stride,
                          int dimensions);

    static inline PixelBox s_changedArea = WHOLE_PICTURE;
};

} // namespace engine
