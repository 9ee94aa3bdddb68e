/*
 * Checks sets of object kinds, held as bits in three 32-bit words. A preset number gives either a
 * single kind or a ready-made group, and Union joins presets so that groups can be compared with
 * their members. The last test builds the set of one object from its class and the classes above
 * it, and asks which groups it meets.
 */
#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

// constexpr, so that the static_asserts below can call it.
constexpr GOObjectTypeSet Union(std::initializer_list<std::int32_t> kinds) {
  GOObjectTypeSet result;
  for (const std::int32_t kind : kinds) result |= GOObjectTypeSet::FromPreset(kind);
  return result;
}

TEST(GOObjectTypeSet, KindsAreBits) {
  const struct {
    std::int32_t kind;
    // Kind n is bit n - 1: 32 is the top bit of the first word, and 33 the lowest of the second.
    // 81 stands for everything, and numbers outside 1 to 96 give an empty set.
    std::uint32_t words[3];
  } cases[] = {
      {0, {0, 0, 0}},        {1, {1, 0, 0}},        {32, {0x80000000u, 0, 0}}, {33, {0, 1, 0}}, {65, {0, 0, 1}},
      {80, {0, 0, 1 << 15}}, {81, {~0u, ~0u, ~0u}}, {96, {0, 0, 0x80000000u}}, {-1, {0, 0, 0}}, {97, {0, 0, 0}},
  };
  for (const auto& c : cases) {
    const GOObjectTypeSet set = GOObjectTypeSet::FromPreset(c.kind);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(set.GetWord(i), c.words[i]) << c.kind;
  }
}

// Sets are made when the program is compiled.
static_assert(Union({80, 10, 9, 8, 7, 6, 5}) == GOObjectTypeSet::FromPreset(82));
static_assert(Union({12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 47, 54}) ==
              GOObjectTypeSet::FromPreset(87));
// The kinds may be listed in any order, since joining only sets bits.
static_assert(Union({30, 29, 28, 27, 25, 23, 21, 19, 18, 15, 17}) == GOObjectTypeSet::FromPreset(88));
static_assert(GOObjectTypeSet::FromPreset(88) == GOObjectTypeSet::FromPreset(89));
static_assert(Union({49, 26, 22, 48, 47}) == GOObjectTypeSet::FromPreset(90));

TEST(GOObjectTypeSet, ObjectsMeetTheGroupsOfTheirClasses) {
  using enum GOObjectKind;
  GOObjectTypeSet rgb;
  for (const GOObjectKind kind :
       {kObject, kResource, kColorSpaceResource, kUniformColorSpace, kDeviceColorSpace, kDeviceRGBSpace}) {
    rgb |= GOObjectTypeSet::Of(kind);
  }
  // Meets asks for at least one shared kind, so an object belongs to a group through any of its
  // classes.
  EXPECT_TRUE(rgb.Meets(GOObjectTypeSet::FromPreset(66)));
  EXPECT_TRUE(rgb.Meets(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kResources)));
  EXPECT_TRUE(rgb.Meets(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kColorSpaces)));
  EXPECT_FALSE(rgb.Meets(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents)));
  // Contains asks about one kind, so a group can cover some resource kinds and leave out others.
  EXPECT_FALSE(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kResources).Contains(kPatternResource));
  EXPECT_TRUE(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kResources).Contains(kUncoloredTilingColorSpace));

  GTable<std::int32_t> kinds;
  rgb.ToKindList(kinds);
  // The list comes out in rising order, as the numbers of the kinds joined above.
  EXPECT_EQ(kinds, (GTable<std::int32_t>{1, 31, 32, 55, 63, 66}));
}

}  // namespace
