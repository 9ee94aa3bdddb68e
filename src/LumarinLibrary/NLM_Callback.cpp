/*
 * Lets the host register and remove its functions by passing each request to the notification
 * centre within NLM_Call, and offers a trial run with nested progress.
 */
#include <cstdio>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLNotificationCentre.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

// Work that takes a moment and leaves nothing behind.
void RunSteps(double share, std::int32_t count) {
  const GProgressScope part(share);
  // The share scales the work: a count of 100 with a share of 0.2 makes 20 rounds.
  for (std::int32_t i = 0; i < count * share; ++i) std::fputs("", stdout);
}

}  // namespace

std::int32_t NLM_RegisterCallback(NLM_CallbackBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    // The host's block gets its number only when the registration succeeds; otherwise the id stays
    // as it was.
    block->id = GVLNotificationCentre::Instance()->RegisterCallback(*block);
  });
}

std::int32_t NLM_RemoveCallback(std::uint32_t id) {
  return NLM_Call([=] { GVLNotificationCentre::Instance()->RemoveCallback(id); });
}

std::int32_t NLM_RegisterProgressCallback(NLM_ProgressBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    block->id = GVLNotificationCentre::Instance()->RegisterProgress(*block);
  });
}

std::int32_t NLM_RemoveProgressCallback(std::uint32_t id) {
  return NLM_Call([=] { GVLNotificationCentre::Instance()->RemoveProgress(id); });
}

std::int32_t NLM_TestProgress(std::int32_t count) {
  return NLM_Call([=] {
    // The shares add up to 1 on both levels: 0.2, 0.5 and 0.3 outside, 0.2 and 0.8 within the
    // half.
    const GProgressScope all(1);
    RunSteps(0.2, count);
    {
      const GProgressScope part(0.5);
      RunSteps(0.2, count);
      RunSteps(0.8, count);
    }
    RunSteps(0.3, count);
  });
}
