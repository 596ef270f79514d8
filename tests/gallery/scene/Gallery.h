#pragma once

#include "engine/core/Geometry.h"

#include <span>

namespace engine {
class Node;
class Scene;
} // namespace engine

/// One thing that the engine can draw, on a plain panel of its own.
struct Exhibit {
    static constexpr engine::Size PANEL{200, 126};

    const char* name;
    /// Hangs its nodes into the panel, which is `PANEL` large.
    void (*hang)(engine::Node& panel);
};

/// Everything that the engine draws, in one scene, to be looked at.
namespace gallery {

// A new kind of drawable brings a source with its exhibits, and its list here and in Gallery.cpp.
std::span<const Exhibit> layers();
std::span<const Exhibit> shapes();

/// For a design resolution of 640 x 1138, as the program has it. Each panel is tagged with its place in the row,
/// counted from 0.
engine::Scene* createScene();

} // namespace gallery
