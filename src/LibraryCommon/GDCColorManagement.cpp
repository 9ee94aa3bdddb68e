/*
 * Loads and checks the ICC profiles of a configuration and enters them in the single shared
 * GCColorManipulation. Applying a group goes through two phases: all files are loaded first, and
 * only then are mode, intent, flags and profiles set.
 */
#include "LibraryCommon/GDCColorManagement.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCICCProfileCache.h"

GCICCProfileRef GLCLoadICCProfile(const GPathName& path, std::int32_t family) {
  const GExceptionLocation location(path);
  // A relative path is refused like a missing file, even if it would lead to one.
  if (path.IsRelative() || !GFileSystem::FileExistsNoThrow(path)) throw GDCException(NLM_E_NO_FILE);
  const GCICCProfileRef profile = GCICCProfileCache::Instance()->GetProfile(path);
  if (!profile->IsValid()) throw GDCException(NLM_E_NO_ICC_PROFILE);
  if (profile->GetColorSpace() != family) throw GDCException(NLM_E_ICC_COLOR_TYPE);
  return profile;
}

void GPrApplyColorManagementGroup(const GDCColorManagement* settings, std::int32_t group) {
  GCColorManipulation& color = *GCColorManipulation::Instance();
  const bool first = group != GDCColorManagement::kImages;
  if (!settings || !settings->enabled) return color.SetTopMode(GCColorManipulation::kOff, first);

  constexpr std::size_t kCount = std::size(GDCICCProfiles::kFamilies);
  // Filled completely before the first setter runs, so an exception from any file leaves the
  // shared state as it was.
  GCICCProfileRef profiles[2][kCount];
  for (const bool source : {false, true}) {
    const GDCICCProfiles& files = source ? settings->GetFirstProfiles() : settings->GetSecondProfiles();
    for (std::size_t i = 0; i < kCount; ++i) {
      if (files.paths[i].IsEmpty()) continue;
      profiles[source][i] = GLCLoadICCProfile(files.paths[i], GDCICCProfiles::kFamilies[i]);
    }
  }
  color.SetTopMode(GCColorManipulation::kUse, first);
  color.SetTopRenderingIntent(settings->renderingIntent, first);
  color.SetTopOverrideSource(settings->firstFlag ? 1 : 2, first);
  // When the second set equals the first, its flag has to follow as well, as GetSecondProfiles
  // does for the files.
  const bool secondFlag = settings->secondEqualsFirst ? settings->firstFlag : settings->secondFlag;
  color.SetTopOverrideTarget(secondFlag ? 1 : 2, first);
  for (const bool source : {false, true}) {
    for (std::size_t i = 0; i < kCount; ++i) {
      const std::int32_t family = GDCICCProfiles::kFamilies[i];
      const GCICCProfileRef& profile = profiles[source][i];
      // An empty path leaves a null profile. It is set too, with the mode kInherit, rather than
      // skipped.
      color.SetTopProfile(family, profile, source, first);
      color.SetTopProfileMode(family, source, profile ? GCColorManipulation::kUse : GCColorManipulation::kInherit,
                              first);
    }
  }
}
