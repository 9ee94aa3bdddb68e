#pragma once

#include <string>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace GraphicsTools {

// A shading, a function or a path that can't be painted. The text says what is wrong with it.
class Exception : public GCustomException {
 public:
  explicit Exception(const std::string& message) : GCustomException(kGeneral, GString::FromUTF8(message)) {}
};

}  // namespace GraphicsTools
