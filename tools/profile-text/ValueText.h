#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GValue.h"

// The values of parameters as words of a text.

// In the type of the model. Throws std::runtime_error, which says what would do.
GValue ParseValue(const std::string& word, const GValue& model);
// Nothing for a type that no word can give.
std::optional<std::string> ShowValue(const GValue& value);

std::string JoinWords(const std::vector<std::string>& words, const std::string& between);
