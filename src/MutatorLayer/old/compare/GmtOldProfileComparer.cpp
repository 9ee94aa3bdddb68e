/*
 * Compares two old profiles for being the same and for covering. Those of version 1 are equal or
 * unrelated; others are compared as upgraded copies, so the originals keep their keys.
 */
#include "MutatorLayer/old/compare/GmtOldProfileComparer.h"

#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/old/compare/GmtOldProfilePair.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"

GpetProfileComparison GmtCompareOldProfiles(GmProfile& first, GmProfile& second) {
  constexpr GpetProfileComparison kUnrelated{false, false};
  if (first.GetMajorVersion() != second.GetMajorVersion()) return kUnrelated;
  if (first.GetMajorVersion() == 1) {
    const bool same = GmtAreVersion1ProfilesEqual(first, second);
    return {same, same};
  }
  const GmAcquiredProfile a, b;
  for (const auto& [copy, original] : {std::pair(&a, &first), std::pair(&b, &second)}) {
    // A copy that can't be made or upgraded counts as unrelated, not as an error.
    if (!copy->IsValid() || !copy->GetProfile()->CopyFrom(*original) || !GmtUpgradeOldKeys(*copy->GetProfile())) {
      return kUnrelated;
    }
    GmtDropOverruledKeys(*copy->GetProfile());  // what never runs covers nothing
  }
  const GmtRelation relation = GmtCompareVersion2Profiles(*a.GetProfile(), *b.GetProfile());
  // kSame sets both answers, kNotCovering neither, and any other relation the second alone.
  return {relation == GmtRelation::kSame, relation != GmtRelation::kNotCovering};
}
