/*
 * Decides whether two profiles check the same and whether the first covers the second, and derives
 * a status for each editing session from that. Both answers start as true and fall with the
 * differences found, first in the items of each category and then in the embedded checks. Profiles
 * of a major version below 3 take another path, once both majors have proved equal. Session
 * statuses need two passes, because the answer for one session depends on the results of others
 * with the same profile name.
 */
#include "MutatorLayer/compile/GpetProfileComparison.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "pdf-core/objects/GAStream.h"

namespace {

constexpr GpetProfileComparison kUnrelated{false, false};

// Whether A covers B. Both answers only ever fall.
class ProfileComparer {
 public:
  ProfileComparer(GmProfile& a, GmProfile& b) : a_(a), b_(b) {}

  GpetProfileComparison Run() {
    // Stopping when coverage is lost leaves no wrong answer behind: each path that clears covers
    // has same cleared as well.
    for (std::int32_t category = kGmStandards; category < kGmNoCategory && result_.covers; ++category) {
      CompareCategory(category);
    }
    if (result_.covers) CompareEmbeddedChecks();
    return result_;
  }

 private:
  static bool HasItems(const GmProfile& profile, std::int32_t category) {
    const GAObject items = profile.GetCategoryItems(category);
    return GpetIsCategoryRun(profile, category) && items.Is(kGAArray) && GAArray::FromObject(items).GetCount() > 0;
  }

  void CompareCategory(std::int32_t category) {
    // When one side does not run the category, items on the other side decide. Items of A alone
    // are extra checks, so A still covers B; items of B alone are checks that A lacks.
    if (!GpetIsCategoryRun(a_, category) || !GpetIsCategoryRun(b_, category)) {
      if (HasItems(a_, category)) result_.same = false;
      if (HasItems(b_, category)) result_ = kUnrelated;
      return;
    }
    auto itemsOfA = GpetIndexCategoryItems(category, a_), itemsOfB = GpetIndexCategoryItems(category, b_);
    for (const std::int32_t id : GpetGetCategoryItemIDs(category)) {
      // The index operator makes an empty list for an ID that a profile lacks, so a missing item
      // and an empty list are compared alike.
      GpetItemList &listA = itemsOfA[id], &listB = itemsOfB[id];
      if (id == kGpetAnnotationInPrintableArea && listA.IsEmpty() != listB.IsEmpty()) {
        CompareWithAnnotationItems(listA, listB);
      } else {
        CompareItems(listA, listB);
      }
    }
  }

  // The profile without the item may report the same by its items for annotations.
  void CompareWithAnnotationItems(const GpetItemList& listA, const GpetItemList& listB) {
    if (listB.IsEmpty()) {
      const bool isError = listA[0]->GetState() == GpetState::kError;
      result_.same &= GpetHasAnnotationEquivalent(b_) && (!isError || GpetLegacyAnnotationState(b_));
      return;
    }
    // Only B has the item here. A must have the equivalent, and its legacy state must hold if B's
    // item is an error. If that state holds although B's item is no error, A still covers B but is
    // not the same.
    const bool isError = listB[0]->GetState() == GpetState::kError;
    if (!GpetHasAnnotationEquivalent(a_) || (isError && !GpetLegacyAnnotationState(a_))) result_ = kUnrelated;
    if (!isError && GpetLegacyAnnotationState(a_)) result_.same = false;
  }

  void CompareItems(const GpetItemList& listA, GpetItemList& listB) {
    if (listB.GetCount() > listA.GetCount()) result_ = kUnrelated;
    if (listB.GetCount() < listA.GetCount()) result_.same = false;
    // Each item of A uses up its twin in B, so duplicates have to pair off. With A {x, x} and B
    // {x, y}, the first x takes the x of B, the second finds none, and same falls; y stays in B
    // for the coverage test below.
    for (std::int32_t i = 0; i < listA.GetCount() && result_.same; ++i) {
      const std::int32_t twin = GpetItemListFindMatch(*listA[i], listB, a_, b_);
      result_.same = twin >= 0;
      if (twin >= 0) listB.RemoveAt(twin);
    }
    // What has found a twin is covered already, so the rest of B is enough. Nothing is taken from
    // A here, and several items of B may be covered by the same item of A.
    for (const auto& item : listB) result_.covers = result_.covers && GpetItemListMatches(*item, listA, b_, a_);
  }

  static std::vector<std::int32_t> GetActiveChecks(GmProfile& profile) {
    std::vector<std::int32_t> active;
    if (!profile.IsCategoryOn(kGmActionLists)) return active;
    for (std::int32_t i = 0; i < profile.GetEmbeddedActionListCount(GmProfile::kChecks); ++i) {
      // At minor version 0 the switches have no meaning, so each list counts as active.
      if (profile.GetMinorVersion() == 0 || profile.IsEmbeddedActionListEnabled(GmProfile::kChecks, i))
        active.push_back(i);
    }
    return active;
  }

  void CompareEmbeddedChecks() {
    const std::vector<std::int32_t> ofA = GetActiveChecks(a_), ofB = GetActiveChecks(b_);
    if (ofB.size() > ofA.size()) result_ = kUnrelated;
    if (ofB.size() < ofA.size()) result_.same = false;
    // Lists are compared by position among the active ones, and B's must be the first ones of A. A
    // with lists p, q covers B with p alone, but not B with q alone. If B has more lists than A,
    // covers is already false, which keeps ofA[i] in range.
    for (std::size_t i = 0; i < ofB.size() && result_.covers; ++i) {
      if (!GpetAreEmbeddedListsEqual(GmProfile::kChecks, a_, ofA[i], b_, ofB[i])) result_ = kUnrelated;
    }
  }

  GmProfile &a_, &b_;
  GpetProfileComparison result_;
};

struct ComparedSession {
  GpetSessionProfile::Comparison comparison;
  GString name;
  GpetProfileStatuses statuses;
};

GpetProfileStatus JudgeSession(const ComparedSession& session, const std::vector<ComparedSession>& all) {
  using enum GpetProfileStatus;
  if (session.comparison == GpetSessionProfile::kNone) return kNotCompared;
  // Profiles of one name are judged alike.
  bool wantsCoverage = false, identityDiffers = false, coverageDiffers = false;
  // The session meets itself in this loop. It cannot differ from itself, but its own wish for
  // coverage has to count.
  for (const ComparedSession& other : all) {
    if (other.comparison == GpetSessionProfile::kNone || other.name != session.name) continue;
    wantsCoverage |= other.comparison == GpetSessionProfile::kCoverage;
    identityDiffers |= other.statuses.identity != session.statuses.identity;
    coverageDiffers |= other.statuses.coverage != session.statuses.coverage;
  }
  // Identity goes before coverage. Of two sessions with one name, one identical and one different
  // but covered, the first becomes kIdenticalAmongOthers. If either asks for coverage, the second
  // becomes kCovered, because an identical profile is covered too and the two do not differ in
  // that.
  if (session.statuses.identity == kIdentical) return identityDiffers ? kIdenticalAmongOthers : kIdentical;
  if (!wantsCoverage) return session.statuses.identity;
  return session.statuses.coverage == kCovered && coverageDiffers ? kCoveredAmongOthers : session.statuses.coverage;
}

}  // namespace

bool GpetAreEmbeddedListsEqual(std::int32_t section, GmProfile& a, std::int32_t indexOfA, GmProfile& b,
                               std::int32_t indexOfB) {
  const auto read = [&](GmProfile& profile, std::int32_t index, GBuffer& bytes) {
    GAStream stream;
    return profile.GetEmbeddedActionListStream(section, index, stream) && GTry([&] { stream.GetDecodedData(bytes); });
  };
  GBuffer first, second;
  if (!read(a, indexOfA, first) || !read(b, indexOfB, second)) return false;
  // Equal bytes settle it without a look at the parsed lists.
  if (first == second) return true;
  // Each writing of a file makes another ID.
  const GmActionList* const one = a.GetEmbeddedActionList(section, indexOfA);
  const GmActionList* const other = b.GetEmbeddedActionList(section, indexOfB);
  // A PDF file's ID stands in its trailer, outside the root, so comparing from the roots leaves it
  // out.
  const auto getRoot = [](const GmActionList& list) { return list.GetDictionary().GetDoc().GetRoot(); };
  return one && other && one->IsValid() && other->IsValid() && getRoot(*one).IsEquivalent(getRoot(*other));
}

GpetProfileComparison GpetCompareProfiles(GmProfile& first, GmProfile& second) {
  const std::int32_t major = first.GetMajorVersion();
  // This comes before the choice by version, so both the old comparison and ProfileComparer get
  // two profiles of one major version.
  if (major < 1 || major != second.GetMajorVersion()) return kUnrelated;
  if (major < 3) return GmtCompareOldProfiles(first, second);
  for (GmProfile* profile : {&first, &second}) {
    // The values of the variables are not known here, so what such a profile would check cannot be
    // compared.
    if (!GpetCanReadProfile(*profile, false) || GpetProfileUsesVariables(*profile)) return kUnrelated;
  }
  return ProfileComparer(first, second).Run();
}

GpetProfileStatuses GpetCompareWithProfile(GmProfile& current, GmProfile& other) {
  using enum GpetProfileStatus;
  const GpetProfileComparison result = GpetCompareProfiles(current, other);
  return {result.same ? kIdentical : kDifferent, result.covers ? kCovered : kDifferent};
}

std::vector<GpetSessionProfileStatus> GpetComputeSessionProfileStatuses(const std::vector<GpetSessionProfile>& sessions,
                                                                        GmProfile* current) {
  std::vector<ComparedSession> compared;
  for (const GpetSessionProfile& session : sessions) {
    const GProgressScope progress(1.0 / static_cast<double>(sessions.size()));
    const bool takesPart =
        session.comparison == GpetSessionProfile::kIdentity || session.comparison == GpetSessionProfile::kCoverage;
    // Added before anything can fail, so that each session keeps one entry and the answers come in
    // the order of the sessions.
    compared.push_back({takesPart ? session.comparison : GpetSessionProfile::kNone, {}, {}});
    if (!current || !current->IsValid()) {
      compared.back().statuses = {GpetProfileStatus::kNoValidProfile, GpetProfileStatus::kNoValidProfile};
    } else if (takesPart) {
      const GmAcquiredProfile file(session.path);
      // The entry stays with an empty name and kNotCompared as both statuses.
      if (!file.IsValid()) continue;
      compared.back().name = file.GetProfile()->GetName();
      compared.back().statuses = GpetCompareWithProfile(*current, *file.GetProfile());
    }
  }
  std::vector<GpetSessionProfileStatus> statuses;
  // Judging has to wait until all sessions are compared, as a later one can change the answer for
  // an earlier one of the same name.
  for (const ComparedSession& session : compared) statuses.push_back({session.name, JudgeSession(session, compared)});
  return statuses;
}
