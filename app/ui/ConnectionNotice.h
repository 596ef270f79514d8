#pragma once

#include <string>

/// The server's command 0: the session has ended, or the connection must be made anew. Main thread only.
void followConnectionNotice(const std::string& body);
