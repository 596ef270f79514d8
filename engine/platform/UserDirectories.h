#pragma once

#include <string>

namespace engine {

/// The program's directory for files that must last ($XDG_DATA_HOME/brindlemar/). Made, for the user alone, when it is
/// missing. Ends with "/".
std::string userDataDirectory();

/// The same for files that may be deleted at any time ($XDG_CACHE_HOME/brindlemar/).
std::string userCacheDirectory();

} // namespace engine
