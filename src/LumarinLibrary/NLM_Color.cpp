/*
 * Takes the host's colour management settings into a configuration and lists the colour engines it
 * can choose from.
 */
#include <algorithm>

#include "LumarinLibrary/GLCColorManagement.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLConfig.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "colour/GCColorManipulation.h"

namespace {

void GVLConfigureColorManagement(GPrConfig& config, std::int32_t objects, const GLCColorManagement& settings) {
  // Engine and third flag are not set per group of objects, so settings for the other objects
  // leave them alone. Any value besides others and images applies to both groups.
  if (objects == NLM_COLOR_OTHERS) return config.SetColorManagement(GDCColorManagement::kOtherObjects, settings);
  config.SetColorManagement(objects == NLM_COLOR_IMAGES ? GDCColorManagement::kImages : GDCColorManagement::kBothGroups,
                            settings);
  config.SetColorEngine(settings.engine);
  config.SetColorManagementFlag(settings.thirdFlag);
}

}  // namespace

std::int32_t NLM_ConfigureColorManagement(const NLM_ConfigHandle* configuration,
                                          const NLM_ColorManagementBlock* block) {
  return NLM_Call([=] {
    GLCColorManagement settings;
    settings.SetFromBlock(block);
    GVLConfigureColorManagement(GVLGetConfig(configuration), block->objects, settings);
  });
}

std::int32_t NLM_GetAvailableCMMs(NLM_ColorEnginesBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GTable<std::int32_t> engines;
    GCColorManipulation::Instance()->GetAvailableEngines(engines);
    // The callback engine is taken out before counting, so it shows neither in the list nor in the
    // number.
    const std::int32_t callback = engines.Find(GCConverterFactory::kCallback);
    if (callback >= 0) engines.RemoveAt(callback);
    if (block->engines) {
      // Thrown before anything is written, so count keeps the host's value. A host that passes no
      // array gets just the number and can call again with enough room.
      if (block->count < engines.GetCount()) GLCThrow(NLM_E_ARRAY_TOO_SMALL);
      std::transform(engines.begin(), engines.end(), static_cast<std::int32_t*>(block->engines), GLCSwapEngineNumber);
    }
    block->count = engines.GetCount();
  });
}
