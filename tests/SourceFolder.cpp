/*
 * Prefixes paths with directory macros, which must expand to string literals.
 */
#include "tests/SourceFolder.h"

std::string GetSourcePath(const std::string& path) { return SOURCE_DIR "/" + path; }

std::string GetBuildPath(const std::string& path) { return BINARY_DIR "/" + path; }
