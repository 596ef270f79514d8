#pragma once

namespace engine::ui {

/// Many people press everything twice. From now on the second click of a double click, or tap of a double tap, is lost
/// when the first one has brought something else there, where it would do what nobody meant. Main thread only.
void dropStrayDoubleClicks();

} // namespace engine::ui
