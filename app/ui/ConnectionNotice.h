#pragma once

#include <string>

namespace engine {
class Node;
}

/// The server's NET_ERROR: the session has ended, or the connection must be made anew. What the user
/// has to know is shown on `page`, or on the running scene. Main thread only.
void followConnectionNotice(const std::string& body, engine::Node* page = nullptr);
