#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/presets/GfmLocalizedText.h"
#include "VariablesCoreLayer/graph/GvOperatorGraph.h"
#include "VariablesCoreLayer/values/GvVariableTypes.h"

// One variable of a set, which owns it.
struct GvVariable {
  static constexpr const char* kPoints = "pt";

  GString name;
  GfmLocalizedText userReadableName;
  GfmLocalizedText description;
  GvVariableTypes::Source sourceType{GvVariableTypes::kInlineSource};
  std::int32_t sourceVersion = 1;
  GvVariableTypes::Result resultType = GvVariableTypes::kNumber;
  GString defaultUnit{kPoints};  // of a length that is a plain number
  GvOperatorGraph graph;
};
