#include <algorithm>
#include <exception>

#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/GVLConfigHandle.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"

namespace {

void Warn(std::int32_t code) { GDCErrorContext::Instance().PushWarning(code); }

// The last profile that is no good fails the call.
GLCICCProfiles ReadProfiles(const NLM_ICCProfiles* block) {
  GLCCheckBlock(block);
  const NLM_FilePath* const files[] = {block->gray, block->rgb, block->cmyk, block->lab};
  GLCICCProfiles profiles;
  std::exception_ptr failure;
  for (std::size_t i = 0; i < std::size(files); ++i) {
    profiles.paths[i] = GLCFilePath::Read(files[i]);
    if (profiles.paths[i].IsEmpty()) continue;
    try {
      GLCLoadICCProfile(profiles.paths[i], GLCICCProfiles::kFamilies[i]);
    } catch (const GLCException&) {
      failure = std::current_exception();
    }
  }
  if (failure) std::rethrow_exception(failure);
  return profiles;
}

std::int32_t ReadIntent(std::int32_t intent) {
  constexpr std::int32_t kIntents[] = {0, 3, 4, 2, 1};  // from NLM_INTENT_OBJECT on
  if (intent >= NLM_INTENT_OBJECT && intent <= NLM_INTENT_PERCEPTUAL) return kIntents[intent - NLM_INTENT_OBJECT];
  Warn(NLM_W_RENDERING_INTENT);
  return 0;
}

// The host's numbers for the first two engines are the other way round.
std::int32_t SwapEngine(std::int32_t engine) { return engine == 0 || engine == 1 ? 1 - engine : engine; }

std::int32_t ReadEngine(std::int32_t engine) {
  if (engine >= -1 && engine <= GCConverterFactory::kUnavailable) return SwapEngine(engine);
  Warn(NLM_W_COLOR_ENGINE);
  return -1;
}

struct ColorSettings {
  GLCColorManagement management;
  std::int32_t engine = GCConverterFactory::kPlatform;
  bool blackPointCompensation = false;
};

ColorSettings ReadBlock(const NLM_ColorManagementBlock* block) {
  using Block = NLM_ColorManagementBlock;
  const std::int32_t version =
      GLCCheckBlockSize(block, {offsetof(Block, engine), offsetof(Block, blackPointCompensation), sizeof(Block)});
  ColorSettings settings;
  GLCColorManagement& management = settings.management;
  management.enabled = block->enabled != 0;
  if (!management.enabled) return settings;
  if (block->objects < NLM_COLOR_IMAGES || block->objects > NLM_COLOR_ALL) GLCThrow(NLM_E_ENUM_VALUE);
  management.sourceProfiles = ReadProfiles(block->sourceProfiles);
  management.targetProfiles = block->sameProfiles ? management.sourceProfiles : ReadProfiles(block->targetProfiles);
  management.renderingIntent = ReadIntent(block->intent);
  if (version < 2) return settings;
  // The engine and the last setting stand for all objects, and come with the images.
  const bool withImages = block->objects != NLM_COLOR_OTHERS;
  if (withImages) {
    settings.engine = ReadEngine(block->engine);
  } else if (block->engine != 0) {
    Warn(NLM_W_PARAMETERS_IGNORED);
  }
  management.overrideSource = block->overrideSource == 1;
  management.overrideTarget = block->sameProfiles ? management.overrideSource : block->overrideTarget == 1;
  if (version < 3 || block->blackPointCompensation != 1) return settings;
  if (withImages) {
    settings.blackPointCompensation = true;
  } else {
    Warn(NLM_W_PARAMETERS_IGNORED);
  }
  return settings;
}

}  // namespace

std::int32_t NLM_ConfigureColorManagement(const NLM_ConfigHandle* configuration,
                                          const NLM_ColorManagementBlock* block) {
  return NLM_Call([=] {
    const ColorSettings settings = ReadBlock(block);
    GPrConfig& config = GVLGetConfig(configuration);
    const std::int32_t objects = block->objects;
    if (objects != NLM_COLOR_OTHERS) config.SetColorManagement(settings.management, true);
    if (objects != NLM_COLOR_IMAGES) config.SetColorManagement(settings.management, false);
    if (objects != NLM_COLOR_OTHERS) config.SetColorEngine(settings.engine, settings.blackPointCompensation);
  });
}

std::int32_t NLM_GetAvailableCMMs(NLM_ColorEnginesBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GTable<std::int32_t> engines;
    GCColorManipulation::Instance()->GetAvailableEngines(engines);
    const std::int32_t callback = engines.Find(GCConverterFactory::kCallback);
    if (callback >= 0) engines.RemoveAt(callback);
    if (block->engines) {
      if (block->count < engines.GetCount()) GLCThrow(NLM_E_ARRAY_TOO_SMALL);
      std::transform(engines.begin(), engines.end(), static_cast<std::int32_t*>(block->engines), SwapEngine);
    }
    block->count = engines.GetCount();
  });
}
