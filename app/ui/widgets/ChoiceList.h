#pragma once

#include <functional>
#include <string>
#include <vector>

namespace engine {
class Node;
}

class PopListView;

/// Opens a list to choose from over the running scene, with the present choice marked. `onClosed` gets the list when
/// the user closes it, whether or not one was picked. The list goes with its owner. Main thread only.
void showChoices(engine::Node& owner, const std::vector<std::string>& choices, int selected,
                 const std::function<void(const PopListView&)>& onClosed);
