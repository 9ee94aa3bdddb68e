/*
 * Tells the flattening library, once loaded, about changed personal data and machine identity, and
 * finds the configuration behind a handle.
 */
#include "LumarinLibrary/GVLConfig.h"

#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLFlattener.h"

void GVLConfig::PersonalInfoChanged() {
  if (!GVLFlattenerIsLoaded()) return;
  if (const std::int32_t result = GVLFlattenerSetPersonalInfo(GetSettings().personalInfo)) GLCThrow(result);
}

void GVLConfig::MachineIdentityChanged() {
  if (!GVLFlattenerIsLoaded()) return;
  if (const std::int32_t result = GVLFlattenerSetSystemInfo(GetSettings().machineIdentity)) GLCThrow(result);
}

GVLConfig& GVLGetConfig(const NLM_ConfigHandle* field) {
  // The cast relies on kGLCConfiguration, the class code that GVLConfig returns.
  return static_cast<GVLConfig&>(GVLGetObjectHandle(field, kGLCConfiguration));
}
