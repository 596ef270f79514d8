#pragma once

namespace engine::ui {

/// From now on the widgets under the pointer follow the wheel and the touchpad.
void followWheel();

} // namespace engine::ui
