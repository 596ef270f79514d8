#pragma once

#include <string>

/// 1 when the network stream at `url` opens, else 0. Blocks for up to about five seconds: not for the main thread.
int openStreamProbe(const std::string& url);
