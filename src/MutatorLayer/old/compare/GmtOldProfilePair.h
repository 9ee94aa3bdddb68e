#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GmProfile;

// How the first of two old profiles stands to the second, in one respect or in all. The worst answer decides.
enum class GmtRelation { kSame, kStricter, kNotCovering };
inline GmtRelation GmtWorse(GmtRelation a, GmtRelation b) { return a > b ? a : b; }
// Of what each demands.
GmtRelation GmtRelate(bool first, bool second);

// Two profiles with the keys of the last release of version 2.
struct GmtOldProfilePair {
  const GmProfile &first, &second;
};

// Compares the parameters of an item that both profiles have switched on. All are made from the numbers of keys.
using GmtOldCondition = std::function<GmtRelation(const GmtOldProfilePair&)>;

namespace GmtOldConditions {

GmtOldCondition All(std::initializer_list<GmtOldCondition> conditions);
GmtOldCondition Equal(std::int32_t key);
GmtOldCondition EqualText(std::int32_t key);
GmtOldCondition HigherIsStricter(std::int32_t key);
GmtOldCondition LowerIsStricter(std::int32_t key);
// Switches that make a check look for more, or for less.
GmtOldCondition Demands(std::initializer_list<std::int32_t> keys);
GmtOldCondition Relaxes(std::initializer_list<std::int32_t> keys);
// One that does so by a value, which has to be the same.
GmtOldCondition DemandsBy(std::int32_t key, std::int32_t value);
GmtOldCondition RelaxesBy(std::int32_t key, std::int32_t value);
// What a document property has to contain, or must not.
GmtOldCondition InfoText(std::int32_t rule, std::int32_t text);
// For text and line art, for images or for both.
GmtOldCondition ObjectKinds(std::int32_t key);
// One value that is demanded, or forbidden.
GmtOldCondition DemandedOrForbidden(std::int32_t isDemanded, std::int32_t value);
GmtOldCondition ICCProfiles(std::int32_t key);

// Those of one item each.
GmtRelation PDFVersions(const GmtOldProfilePair& pair);
GmtRelation Security(const GmtOldProfilePair& pair);
GmtRelation PageBoxLayout(const GmtOldProfilePair& pair);
GmtRelation NumberOfPages(const GmtOldProfilePair& pair);
GmtRelation TypeZone(const GmtOldProfilePair& pair);
GmtRelation CloseToPageEdge(const GmtOldProfilePair& pair);
GmtRelation InkCoverage(const GmtOldProfilePair& pair);
GmtRelation Separations(const GmtOldProfilePair& pair);
GmtRelation ColorRemap(const GmtOldProfilePair& pair);
GmtRelation CompositeFonts(const GmtOldProfilePair& pair);
GmtRelation RotatedImages(const GmtOldProfilePair& pair);
GmtRelation ScaledImages(const GmtOldProfilePair& pair);
GmtRelation OPIVersions(const GmtOldProfilePair& pair);
GmtRelation OutputIntent(const GmtOldProfilePair& pair);

}  // namespace GmtOldConditions
