#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Vector.h"

namespace engine {
class Node;
}

namespace engine::ui {

class LayoutManager;

/// A container as its layout manager sees it.
class LayoutProtocol {
public:
    virtual ~LayoutProtocol() = default;

    /// Null for a container that leaves its elements where they are.
    virtual LayoutManager* createLayoutManager() = 0;
    virtual Size getLayoutContentSize() const = 0;
    /// In the order in which they are to be placed.
    virtual Vector<Node*> getLayoutElements() const = 0;
    /// Has the elements placed, if anything changed since the last time.
    virtual void applyLayout() = 0;
};

} // namespace engine::ui
