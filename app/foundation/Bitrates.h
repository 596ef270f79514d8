#pragma once

#include <string>
#include <vector>

// Bit rates that a camera offers for a resolution such as "1280:720", smallest first.
// A text without ':' has none.

/// As shown to the user, e.g. "512k".
std::vector<std::string> bitrateLabelsForResolution(const std::string& resolution);

/// In kbit/s.
std::vector<int> bitratesForResolution(const std::string& resolution);
