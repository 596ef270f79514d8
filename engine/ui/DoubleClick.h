#pragma once

namespace engine::ui {

/// Many people press everything twice. From now on the second click of a double click is lost when the first one has
/// brought something else under the mouse, where it would do what nobody meant. Main thread only.
void dropStrayDoubleClicks();

} // namespace engine::ui
