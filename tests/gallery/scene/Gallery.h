#pragma once

#include "engine/core/Geometry.h"

#include <cstddef>
#include <span>

namespace engine {
class Node;
class Scene;
} // namespace engine

/// One thing that the engine can draw, on a card of its own.
struct Exhibit {
    static constexpr engine::Size CARD{200, 126};

    const char* name;
    /// Hangs its nodes into the card, which is `CARD` large.
    void (*hang)(engine::Node& card);
};

/// A pop-up of the program's, which opens over the running scene.
struct Popup {
    const char* name;
    void (*open)();
};

/// Everything that the engine draws, and the program's own widgets, to be looked at and tried out.
namespace gallery {

// A new kind of drawable brings a source with its exhibits. Its list stands here and in a room in Gallery.cpp.
std::span<const Exhibit> layers();
std::span<const Exhibit> shapes();
std::span<const Exhibit> texts();
std::span<const Exhibit> images();
std::span<const Exhibit> buttons();
std::span<const Exhibit> sliders();
std::span<const Exhibit> layouts();
std::span<const Exhibit> scrolling();
std::span<const Exhibit> nativeViews();

// The program's widgets are made for a whole screen, so they have pages of their own in place of cards. They need the
// values of the launch.
std::span<const Popup> popups();
std::span<const Popup> pickers();
void fillSettingsRoom(engine::Node& page);
void fillRowRoom(engine::Node& page);
void fillPopupRoom(engine::Node& page);
void fillBarRoom(engine::Node& page);

std::size_t getRoomCount();

/// For a design resolution of 640 x 1138, as the program has it. Each card is tagged with its place in the room,
/// counted from 0. A button leads to the next room.
engine::Scene* createRoom(std::size_t room);

} // namespace gallery
