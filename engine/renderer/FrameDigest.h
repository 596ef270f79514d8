#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <utility>

namespace engine {

/// Tells whether a frame gives the same picture as the one before, so that a screen at rest needn't be drawn and shown
/// anew sixty times a second. All that reaches the GL and can change is noted here, by whoever hands it over. Main
/// thread only.
class FrameDigest {
public:
    /// GL names, counts and the like.
    static void note(std::uint64_t value);
    static void note(const void* data, std::size_t bytes);
    /// What isn't worth comparing: this frame counts as changed.
    static void noteChange();

    /// Runs a frame's drawing without touching the picture. True when that would stay the same: the frame has ended
    /// then. Otherwise it has to be drawn.
    static bool rehearse(const std::function<void()>& draw);
    /// While this holds, calls that would change the picture are left out. What they would draw is noted all the same.
    static bool isRehearsal() { return s_isRehearsal; }

    /// Drawing into textures, which may happen only once, is never left out.
    class RealDrawing {
    public:
        RealDrawing() : m_wasRehearsal(std::exchange(s_isRehearsal, false)) {}
        ~RealDrawing() { s_isRehearsal = m_wasRehearsal; }
        RealDrawing(const RealDrawing&) = delete;
        RealDrawing& operator=(const RealDrawing&) = delete;

    private:
        bool m_wasRehearsal;
    };

    /// Ends a frame that was drawn.
    static void endFrame();
    /// Whether the last frame gave the same picture as the one before it.
    static bool isUnchanged();

private:
    static inline bool s_isRehearsal = false;
};

} // namespace engine
