#pragma once

/// Simple pictures for the gallery's widgets, drawn at run time. They are frames of the `SpriteFrameCache`.
namespace gallery::pictures {

inline constexpr const char* CARD = "gallery card";
inline constexpr const char* HOUSE = "gallery house";
inline constexpr const char* FRAME = "gallery frame";
inline constexpr const char* BELL = "gallery bell";
inline constexpr const char* BUTTON = "gallery button";
inline constexpr const char* BUTTON_PRESSED = "gallery button, pressed";
inline constexpr const char* BUTTON_DISABLED = "gallery button, disabled";
inline constexpr const char* TRACK = "gallery track";
inline constexpr const char* PROGRESS = "gallery progress";
inline constexpr const char* THUMB = "gallery thumb";
inline constexpr const char* THUMB_HELD = "gallery thumb, held";
inline constexpr const char* THUMB_DISABLED = "gallery thumb, disabled";

/// Makes all of them.
void draw();

} // namespace gallery::pictures
