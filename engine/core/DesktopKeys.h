#pragma once

#include "engine/core/EventKeyboard.h"

/// Keys that only a desktop's keyboard has. Like the other keys of the screen, they come when no text wants them.
namespace engine::desktop_keys {

constexpr EventKeyboard::KeyCode HOME{36};
constexpr EventKeyboard::KeyCode PAGE_UP{38};
constexpr EventKeyboard::KeyCode END{23};
constexpr EventKeyboard::KeyCode PAGE_DOWN{44};
/// Comes only when it is let go. Whoever doesn't stop the event leaves it to the window.
constexpr EventKeyboard::KeyCode FULL_SCREEN{57};

} // namespace engine::desktop_keys
