#pragma once

#include "LibraryCommon/GDCColorManagement.h"
#include "LumarinLibrary/include/NLM.h"
#include "colour/GCConverterFactory.h"

// A set of profiles that the host names.
struct GLCICCProfiles : GDCICCProfiles {
  // Looks at all four files: each that is no good leaves its code in the error context, and the last is thrown.
  void SetFromBlock(const NLM_ICCProfiles* block);
};

// Colour management as the host asks for it, with the two settings that stand for all groups of objects.
struct GLCColorManagement : GDCColorManagement {
  std::int32_t engine = GCConverterFactory::kPlatform;
  bool thirdFlag = false;  // black-point compensation

  // An unknown intent or engine, and settings that do not count for the objects named, only give warnings.
  void SetFromBlock(const NLM_ColorManagementBlock* block);
};

// The host's number of an engine from the library's, and back.
inline std::int32_t GLCSwapEngineNumber(std::int32_t engine) {
  return engine == 0 || engine == 1 ? 1 - engine : engine;
}
