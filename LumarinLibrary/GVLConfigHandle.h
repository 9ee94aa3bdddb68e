#pragma once

#include "LibraryCommon/GPrConfig.h"
#include "LumarinLibrary/GLCHelperFunctions.h"

inline GPrConfig& GVLGetConfig(const NLM_ConfigHandle* field) {
  return static_cast<GPrConfig&>(GVLGetObjectHandle(field, kGLCConfiguration));
}
