#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/NLM_Frame.h"

// The answer is the same in every state; the frame only leaves the description behind.
std::int32_t NLM_FlattenTransparency() {
  NLM_Call([] { GLCThrow(NLM_E_NOT_IMPLEMENTED); });
  return NLM_E_NOT_IMPLEMENTED;
}
