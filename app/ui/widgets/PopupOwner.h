#pragma once

namespace engine {
class Node;
}

/// Ties a pop-up, which is on the stage, to the page or row that opened it: when that leaves the stage, in whatever
/// way, nobody is left to answer to, and the pop-up goes without calling anybody. Main thread only.
void tieToOwner(engine::Node& popup, engine::Node& owner);
