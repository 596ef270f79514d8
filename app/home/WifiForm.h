#pragma once

#include <functional>
#include <string>

namespace engine::ui {
class Layout;
}

/// Asks for the network that a camera is to join. `onNext` gets name and password, neither of them empty. Main thread
/// only.
engine::ui::Layout*
createWifiForm(float width, const std::function<void(const std::string& name, const std::string& password)>& onNext);
