#pragma once

#include "engine/core/Geometry.h"

#include <gtk/gtk.h>

#include <optional>

namespace engine {

/// The content of a window whose picture has one size for good: scales it to fit, in its shape, centred and on whole
/// pixels, and slides it up and down.
class SlidingFrame {
public:
    /// Asks the window for a size in points, and takes any.
    SlidingFrame(GtkWindow* window, const Size& wantedSize);
    ~SlidingFrame();
    SlidingFrame(const SlidingFrame&) = delete;
    SlidingFrame& operator=(const SlidingFrame&) = delete;

    /// Empty until the window has been laid out. A child is to be upright: before there is one, a window that is wider
    /// than high counts as one of the wanted size.
    Size getSize() const;

    /// In the window's points.
    struct Area {
        int x;
        int y;
        int width;
        int height;
    };
    /// Where the child rests in the window, and its own width and height there, before it is turned.
    Area getShownArea() const;

    /// The child fills the frame as it is now and keeps that size.
    void setChild(GtkWidget* child);

    /// Takes the whole screen, and turns the child a quarter counter-clockwise where that is wider than high.
    /// Afterwards the window is as it was.
    void setSideways(bool sideways);
    /// For the user. Sideways the child stays turned in the window that comes back, whatever its shape.
    void toggleFullScreen();

    /// Slides the child, from where it is, to `offset` of its own points above its resting place. In seconds.
    void slideUp(float offset, float duration);
    /// Where the child is at this moment.
    float getOffset() const;

private:
    static void measure(GtkWidget* widget, GtkOrientation orientation, int, int* minimum, int* natural,
                        int* minimumBaseline, int* naturalBaseline);
    static void allocate(GtkWidget* widget, int width, int height, int);
    static gboolean onFrame(GtkWidget* widget, GdkFrameClock*, gpointer self);

    bool isFullScreen() const;
    void setFullScreen(bool fullScreen);
    bool isTurned() const;
    void layOut() const;

    GtkWindow* m_window;
    GtkWidget* m_widget;
    GtkWidget* m_child = nullptr;
    Size m_size; // asked for at first, then the child's

    bool m_isSideways = false;
    bool m_hasLeftFullScreen = false;   // by the user's wish, since it went sideways
    bool m_wasFullScreen = false;       // before it went sideways
    std::optional<Size> m_windowedSize; // while it fills a screen that nobody manages

    float m_startOffset = 0;
    float m_endOffset = 0;
    gint64 m_start = 0;    // monotonic microseconds
    gint64 m_duration = 0; // microseconds
    guint m_frameCallback = 0;
};

} // namespace engine
