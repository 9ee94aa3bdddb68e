#pragma once

#include <cstdint>
#include <iterator>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "colour/GCICCProfile.h"

class GmProfile;
class GpetProfileItem;

// What items need to compare their conditions. "A" and "own" are the item that is asked.

enum class GpetComparison : std::int32_t { kLess, kAtMost, kEqual, kNotEqual, kMore, kAtLeast };
constexpr const char* kGpetComparisonWords = "less atMost equal notEqual more atLeast";

// The whole numbers that meet a condition; none for an unknown comparison.
GRangeSet GpetMakeConditionSet(std::int32_t value, GpetComparison comparison);
// Whether the first set has all of the second.
bool GpetRangesCover(const GRangeSet& ranges, const GRangeSet& others);
bool GpetConditionsEqual(std::int32_t valueA, std::int32_t valueB, GpetComparison a, GpetComparison b);
bool GpetConditionCovers(std::int32_t valueA, std::int32_t valueB, GpetComparison a, GpetComparison b);

// Conditions on a text, with a list of entries between commas.
enum class GpetTextRule : std::int32_t { kContains, kDoesNotContain };
constexpr const char* kGpetTextRuleWords = "contains doesNotContain";
bool GpetListContainsEntryOf(const GTable<GString>& list, const GString& text);
bool GpetTextConditionsEqual(const GString& own, const GString& other, GpetTextRule ownRule, GpetTextRule otherRule);
bool GpetTextConditionCovers(const GString& own, const GString& other, GpetTextRule ownRule, GpetTextRule otherRule);

// Whether both indexes stand for the same entry of their lists. What is no index stands for itself.
template <class List>
bool GpetChooseSame(const List& own, std::int32_t index, const List& other, std::int32_t otherIndex) {
  const bool isEntry = index >= 0 && index < std::ssize(own);
  const bool isOtherEntry = otherIndex >= 0 && otherIndex < std::ssize(other);
  return isEntry && isOtherEntry ? own[index] == other[otherIndex] : isEntry == isOtherEntry && index == otherIndex;
}

// Whether the items for annotations and form fields report every annotation, and so all in the printable area; and
// whether none of them only warns.
bool GpetHasAnnotationEquivalent(const GmProfile& profile);
bool GpetLegacyAnnotationState(const GmProfile& profile);

// The colour management has one set of parameters for all objects and one for images, each with pairs of a source and a
// target profile; switches say that one is as another. Old keys have the same numbers.
namespace GpetColorTags {
constexpr std::int32_t kImagesAsOthers = 9295;
constexpr std::int32_t kEnabled = 9298;
constexpr std::int32_t kTargetsAsSources = 9299;
constexpr std::int32_t kFirstProfile = 9300;
constexpr std::int32_t kProfileCount = 8;
constexpr std::int32_t kIntent = 9310;
constexpr std::int32_t kForImages = 100;  // to add to all but the first
}  // namespace GpetColorTags

struct GpetColorSwitches {
  bool imagesAsOthers, targetsAsSources, imageTargetsAsSources;
  static GpetColorSwitches Of(const GpetProfileItem& colorManagement);
  // The tag whose value stands for this one.
  std::int32_t Resolve(std::int32_t tag) const;
};
// What tells one ICC profile from another: who measures a press anew often keeps the name.
GString GpetIdentifyICCProfile(const GString& name, const GCICCProfileRef& icc);
std::int32_t GpetResolveColorManagementParameter(const GmProfile& profile, std::int32_t tag);
// Whether both profiles use the same ICC profiles.
bool GpetCompareColorManagement(bool forImages, const GmProfile& a, const GmProfile& b);
