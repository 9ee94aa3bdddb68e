/*
 * Checks how file revisions and the session lists of two record formats are merged into one list
 * of triples, and how change masks turn into zone paths and back. Each merger case gives the three
 * lists and the expected result as text; the mask cases run both conversions in turn. Nothing is
 * shared between the two tests.
 */
#include "VeltracePDFCoreLayer/manager/GvwSessionListMerger.h"

#include <gtest/gtest.h>

#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"

namespace {

using Part1 = GvwSessionListMerger::Part1;
using Part2 = GvwSessionListMerger::Part2;

struct MergerCase {
  const char* name;
  std::vector<std::int64_t> revisions;
  std::vector<Part1> parts1;
  std::vector<Part2> parts2;
  // "211" is revision 2 with item 1 of both lists. Indexes have to stay below 10 to be readable
  // this way.
  const char* triples;  // indexes of revision and parts, "-" for none
};

std::string Merge(const MergerCase& given) {
  std::string text;
  for (const GvwSessionTriple& triple : GvwSessionListMerger(given.revisions, given.parts1, given.parts2).Build()) {
    if (!text.empty()) text += ' ';
    for (const std::int32_t index : {triple.revision, triple.part1, triple.part2}) {
      text += index < 0 ? "-" : std::to_string(index);
    }
  }
  return text;
}

}  // namespace

TEST(SessionListMerger, PairsWhatBelongsTogether) {
  // The first number of a part is a position, the others are dates. In "updates" the first list
  // gives 200, where the session's revision ends, and the second gives 100, where it began; equal
  // dates join them. The tolerances are sharp: 1006 still belongs to revision 1000 and 1007
  // doesn't, and without dates 993 matches 1000 but 992 doesn't.
  const MergerCase kCases[] = {
      {"revisions alone", {100, 200, 300}, {}, {}, "0-- 1-- 2--"},
      {"updates", {100, 200, 300}, {{200, 5, 6}, {300, 7, 8}}, {{100, 5, 6}, {200, 7, 8}}, "0-- 100 211"},
      {"files written anew",
       {900},
       {{700, 1, 2}, {800, 3, 4}, {900, 5, 6}},
       {{0, 1, 2}, {0, 3, 4}, {0, 5, 6}},
       "-00 -11 022"},
      {"another program's new file", {500}, {{700, 1, 2}, {800, 3, 4}}, {{0, 1, 2}, {0, 3, 4}}, "-00 -11 0--"},
      {"one second for all",
       {900},
       {{700, 5, 5}, {800, 5, 5}, {900, 5, 5}},
       {{0, 5, 5}, {0, 5, 5}, {0, 5, 5}},
       "-00 -11 022"},
      {"another program's update", {900, 950}, {{900, 5, 6}}, {{0, 5, 6}}, "000 1--"},
      {"a few stray bytes", {900, 904}, {{900, 5, 6}}, {{0, 5, 6}}, "000 1--"},
      {"line ends between revisions", {1000}, {{1006, {}, {}}}, {}, "00-"},
      {"but not more", {1000}, {{1007, {}, {}}}, {}, "-0- 0--"},
      {"other dates", {900}, {{900, 5, 6}}, {{0, 4, 6}}, "--0 00-"},
      {"positions decide last", {}, {{1000, {}, {}}}, {{993, 8, 9}}, "-0- --0"},
      {"by a narrow window", {}, {{1000, {}, {}}}, {{992, 8, 9}}, "--0 -0-"},
  };
  for (const MergerCase& given : kCases) EXPECT_EQ(Merge(given), given.triples) << given.name;
}

TEST(CoreLayer, KindsOfChangeAreTheFewestPaths) {
  struct {
    std::uint32_t mask;
    VT2::Zones zones;
    // Differs from the mask where a path covers more than was asked for: 0x800 has no path of its
    // own, becomes the annotations path and comes back as 0xC00.
    std::uint32_t back;
  } const kCases[] = {
      {0, {}, 0},
      {GOVCertify::kAll, {"/All"}, GOVCertify::kAll},
      {0x0C01FFE1, {"/All/PDF/DigitalSignatures", "/All/PDF/PageProperties"}, 0x0C01FFE1},
      {0x1F080,
       {"/All/PDF/PageProperties/PageContent/NonRenderingContent",
        "/All/PDF/PageProperties/PageContent/RenderingContent"},
       0x1F080},
      {0x800, {"/All/PDF/PageProperties/Annotations"}, 0xC00},
      {0x400, {"/All/PDF/PageProperties/Annotations/AnnotationBoundingBoxes"}, 0x400},
      {0x100, {"/All/PDF/PageProperties"}, 0x0C01FFE0},
      {0x20000000, {"/All/PDF/Metadata"}, 0xE3FE0000},
      {8, {"/All"}, GOVCertify::kAll},
  };
  for (const auto& given : kCases) {
    EXPECT_EQ(GvwCoreLayer::MaskToZones(given.mask), given.zones) << given.mask;
    EXPECT_EQ(GvwCoreLayer::ZonesToMask(given.zones), given.back) << given.mask;
  }
  EXPECT_EQ(GvwCoreLayer::ZonesToMask({"/All/PDF"}), GOVCertify::kAll);
}
