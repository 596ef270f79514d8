#pragma once

#include <string>

namespace engine::ui {

/// From now on whatever is pressed answers at once: a nine-slice picture lies on it, and fades out after the release.
void shadePressedWidgets(const std::string& picture);

} // namespace engine::ui
