#pragma once

#include <string>

namespace engine {

// What the console tells about the running engine. Main thread only.

/// Where files are searched, and which were found.
std::string fileUtilsReport();

/// Sizes of the window and of the design area in it. Empty without a GL view.
std::string resolutionReport();

/// A line for each node of the running scene, indented by its depth.
std::string sceneGraphReport();

} // namespace engine
