#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

struct GvVariable;

// Tells an editor what its user should know of a variable.
class GvVariableChecker {
 public:
  virtual ~GvVariableChecker() = default;
  // Empty when all is well.
  virtual GString Check(const GvVariable& variable) const = 0;
};

// Warns of operators with data that this version does not understand.
class GvOperatorDataChecker final : public GvVariableChecker {
 public:
  GString Check(const GvVariable& variable) const override;
};

// Owns the checkers, while the module runs.
class GvVariableCheckerRegistry {
 public:
  // For variables of that source type; with an empty one, for all.
  static void Register(const GInternedName& sourceType, std::unique_ptr<GvVariableChecker> checker);
  static void Clear();
  // What they have to say, in the order in which they were registered.
  static std::vector<GString> Check(const GvVariable& variable);
};
