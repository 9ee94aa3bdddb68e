#pragma once

#include <string>

// The absolute path of a file of the checkout, given from its root.
std::string GetSourcePath(const std::string& path);

// The absolute path of a file of the build tree, such as "Resources".
std::string GetBuildPath(const std::string& path);
