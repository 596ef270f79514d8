#pragma once

#include "engine/core/Geometry.h"

namespace engine {
class Node;
}

/// Enlarges the picture on its stage, up to three times, and moves it about. It always covers the stage. Points are the
/// stage's own. Main thread only.
class PictureZoom {
public:
    /// The picture is as large as the stage, with its anchor in the middle.
    explicit PictureZoom(engine::Node& picture) : m_picture(picture) {}

    bool isZoomed() const;
    /// To twice its size, or back.
    void toggleAt(const engine::Vec2& point);
    /// What lies at the point stays there, as far as the edges allow.
    void zoomBy(float factor, const engine::Vec2& point);
    void moveBy(const engine::Vec2& way);
    void reset();

private:
    void place(const engine::Vec2& position);

    engine::Node& m_picture;
};
