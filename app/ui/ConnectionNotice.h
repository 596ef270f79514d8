#pragma once

#include <string>

/// The server's NET_ERROR: the session has ended, or the connection must be made anew. Main thread only.
void followConnectionNotice(const std::string& body);
