/*
 * Reads the blocks of the C interface for color management and ICC profiles into the library's own
 * objects. Profiles are loaded to prove them, and a bad one throws, while an unknown intent or
 * engine only brings a warning and a default. Fields that an older, shorter block lacks keep their
 * values.
 */
#include "LumarinLibrary/GLCColorManagement.h"

#include <exception>

#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/GLCHelperFunctions.h"

namespace {

void Warn(std::int32_t code) { GDCErrorContext::Instance().PushWarning(code); }

GDCICCProfiles ReadProfiles(const NLM_ICCProfiles* block) {
  GLCICCProfiles profiles;
  profiles.SetFromBlock(block);
  return profiles;
}

std::int32_t ReadIntent(std::int32_t intent) {
  // Indexed by the distance from NLM_INTENT_OBJECT: distance 1 gives 3, distance 4 gives 1.
  constexpr std::int32_t kIntents[] = {0, 3, 4, 2, 1};  // from NLM_INTENT_OBJECT on
  if (intent >= NLM_INTENT_OBJECT && intent <= NLM_INTENT_PERCEPTUAL) return kIntents[intent - NLM_INTENT_OBJECT];
  Warn(NLM_W_RENDERING_INTENT);
  return 0;
}

std::int32_t ReadEngine(std::int32_t engine) {
  if (engine >= -1 && engine <= GCConverterFactory::kUnavailable) return GLCSwapEngineNumber(engine);
  Warn(NLM_W_COLOR_ENGINE);
  return -1;
}

}  // namespace

void GLCICCProfiles::SetFromBlock(const NLM_ICCProfiles* block) {
  GLCCheckBlock(block);
  const NLM_FilePath* const files[] = {block->gray, block->rgb, block->cmyk, block->lab};
  std::exception_ptr failure;
  for (std::size_t i = 0; i < std::size(files); ++i) {
    paths[i] = GLCFilePath::Read(files[i]);
    if (paths[i].IsEmpty()) continue;
    try {
      GLCLoadICCProfile(paths[i], kFamilies[i]);
    } catch (const GLCException& exception) {
      GDCErrorContext::Instance().PushError(exception.GetErrorCode());
      // The loop goes on, so that each bad file is pushed as an error; if gray and cmyk fail, the
      // exception for cmyk is the one thrown.
      failure = std::current_exception();
    }
  }
  if (failure) std::rethrow_exception(failure);
}

void GLCColorManagement::SetFromBlock(const NLM_ColorManagementBlock* block) {
  using Block = NLM_ColorManagementBlock;
  // Version 1 ends before `engine` and version 2 before `blackPointCompensation`; nothing beyond
  // the given size may be read, hence the early returns below.
  const std::int32_t version =
      GLCCheckBlockSize(block, {offsetof(Block, engine), offsetof(Block, blackPointCompensation), sizeof(Block)});
  enabled = block->enabled != 0;
  // The other fields of a disabled block are not looked at, so wrong values there do no harm.
  if (!enabled) return;
  if (block->objects < NLM_COLOR_IMAGES || block->objects > NLM_COLOR_ALL) GLCThrow(NLM_E_ENUM_VALUE);
  firstProfiles = ReadProfiles(block->sourceProfiles);
  secondEqualsFirst = block->sameProfiles != 0;
  if (!secondEqualsFirst) secondProfiles = ReadProfiles(block->targetProfiles);
  renderingIntent = ReadIntent(block->intent);
  if (version < 2) return;
  // The engine and the last flag stand for all objects, and come with the images.
  const bool withImages = block->objects != NLM_COLOR_OTHERS;
  if (withImages) {
    engine = ReadEngine(block->engine);
  } else if (block->engine != 0) {
    Warn(NLM_W_PARAMETERS_IGNORED);
  }
  firstFlag = block->overrideSource == 1;
  secondFlag = block->overrideTarget == 1;
  if (version < 3 || block->blackPointCompensation != 1) return;
  if (withImages) {
    thirdFlag = true;
  } else {
    Warn(NLM_W_PARAMETERS_IGNORED);
  }
}
