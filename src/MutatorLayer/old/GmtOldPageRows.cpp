/*
 * Turns the settings for page boxes, page sizes, page counts and page edges of an old profile into
 * visitors, with a small table for the scaling fix, one for the other fixes and one for the
 * checks. Helpers read the keys once for the fix and the check of an item, so that both use the
 * same boxes, sizes and counts. Several size fixes could work on the same page; SetsEachPageSize
 * makes the others stand back when each page gets a given size, and columns and rows are merged
 * into one fix.
 */
#include <utility>

#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/geometry/GOVCheckScalingFactor.h"
#include "PDFObjectActions/checks/pages/GOVCheckCloseToPageEdge.h"
#include "PDFObjectActions/checks/pages/GOVCheckEmptyPages.h"
#include "PDFObjectActions/checks/pages/GOVCheckMediaBoxOrigin.h"
#include "PDFObjectActions/checks/pages/GOVCheckNumPages.h"
#include "PDFObjectActions/checks/pages/GOVCheckObjectOutsideBox.h"
#include "PDFObjectActions/checks/pages/GOVCheckPageBoxLayout.h"
#include "PDFObjectActions/checks/pages/GOVCheckPageFormat.h"
#include "PDFObjectActions/checks/pages/GOVCheckPageOrientation.h"
#include "PDFObjectActions/checks/pages/GOVCheckPagesSameSize.h"
#include "PDFObjectActions/checks/text/GOVCheckSafeTypeZone.h"
#include "PDFObjectActions/fixes/geometry/GOVChangeCloseToPageEdge.h"
#include "PDFObjectActions/fixes/pages/GOVChangeFitPageToRowsCols.h"
#include "PDFObjectActions/fixes/pages/GOVChangeMoveBoxToOrigin.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageBoxLayout.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageOrientation.h"
#include "PDFObjectActions/fixes/pages/GOVRemoveScalingFactor.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/removals/pages/GOVRemoveEmptyPages.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"

namespace {

enum OldPageSection : std::int32_t { kBoxes = 1003, kSizes = 1004, kPages = 1005, kEdges = 1033 };

using Transform = GOVChangeTransformPage;

// The reference box of all size settings. An unknown number gives the media box and makes the
// conversion lossy, as Box reads it.
GOPage::PageBoxType GetReferenceBox(GmtOldKeys& keys) { return keys.Box(7000); }

GOVPageEdgeZones GetEdgeZones(GmtOldKeys& keys) {
  // Each set of margins takes five keys in a row, four numbers and a switch: 38021 to 38024 with
  // 38025, and 38027 to 38030 with 38031. The key 38026 between them chooses the box.
  const auto getMargins = [&](std::int32_t key) {
    return GOVPageEdgeZones::Margins{keys.Real(key), keys.Real(key + 1), keys.Real(key + 2), keys.Real(key + 3),
                                     keys.On(key + 4)};
  };
  return {getMargins(38021), keys.Long(38026) == 1 ? GOPage::kBleedBox : GOPage::kTrimBox, getMargins(38027),
          keys.On(38034)};
}

// Holds the condition to be reported, which is the opposite of what the profile wants. With a
// parity the number has no use and is 0.
struct OldPageCount {
  GOVSelectPages::Condition reported;
  std::int32_t number;
};

// The keys tell how many pages are wanted.
OldPageCount GetPageCount(GmtOldKeys& keys) {
  using S = GOVSelectPages;
  enum Kind { kCompared, kByParity, kByDivisor };
  switch (keys.Map(8004, {kCompared, kByParity, kByDivisor})) {
    case kCompared:
      // The places of 8005 stand for what is wanted, from at least to less, and each answers its
      // opposite. With 8005 at 3 and 8006 at 16 exactly 16 pages are wanted, so kNotEqual and 16
      // are reported.
      return {keys.Map(8005, {S::kLess, S::kLessOrEqual, S::kEqual, S::kNotEqual, S::kMore, S::kMoreOrEqual}),
              keys.Long(8006)};
    case kByParity:
      // Place 0 wants an even number of pages and so reports an odd one; place 1 is the other way
      // round.
      return {keys.Map(8007, {S::kOdd, S::kEven}), 0};
    // Only kByDivisor gets here, as Map answers one of the three values even for an unknown
    // number.
    default:
      return {S::kNoMultiple, keys.Long(8008)};
  }
}

void CheckPageCount(GmtOldKeys& keys, GpetList& list) {
  using C = GOVCheckNumPages;
  // By GOVSelectPages::Condition.
  constexpr C::Requirement kWanted[] = {C::kAtLeast, C::kMore, C::kNotEqual, C::kEqual,   C::kAtMost,
                                        C::kLess,    C::kEven, C::kOdd,      C::kMultiple};
  const OldPageCount pages = GetPageCount(keys);
  // Turns the reported condition back into the demand. The index works only while the conditions
  // from kLess on are consecutive and in the order of the table, so change both together. For
  // example, kNotEqual is three after kLess and gives kEqual.
  list.Check<C>(kWanted[pages.reported - GOVSelectPages::kLess], pages.number);
}

void AddPages(GmtOldKeys& keys, GpetList& list) {
  const OldPageCount pages = GetPageCount(keys);
  // 8202 tells whether to add a number of pages or to fill up to a multiple, and so which key
  // holds the number: 8203 for place 0, 8204 for place 1.
  const bool toMultiple = keys.Map(8202, {false, true});
  GpetAddPages(list, pages.reported, pages.number, toMultiple, keys.Long(toMultiple ? 8204 : 8203));
}

// Whether and in which box, for the check and the removal of empty pages.
std::pair<bool, GOPage::PageBoxType> GetEmptyPages(GmtOldKeys& keys) {
  // 8002 is read only when 8001 is on. Otherwise the media box fills the place, and an unknown
  // number in 8002 does not make the conversion lossy.
  return {keys.On(8001), keys.On(8001) ? keys.Box(8002) : GOPage::kMediaBox};
}

void FixOrientation(GmtOldKeys& keys, GpetList& list) {
  using Fix = GOVChangePageOrientation;
  enum Target : std::int32_t { kMostFound, kGiven };
  const std::int32_t target = keys.Long(7307);
  // Only a given orientation looks at 7308, where off means landscape. A 7307 other than 0 and 1
  // ends up as portrait.
  const bool isPortrait = target != kGiven || keys.On(7308);
  GpetSetPageOrientation(list, target == kMostFound ? Fix::kMostFound : isPortrait ? Fix::kPortrait : Fix::kLandscape);
}

// Leaves the row part at 0 and switched off, as GetRows does with the columns, so that the two
// halves can be joined by WithRowsOf.
GOVPageGrid GetColumns(GmtOldKeys& keys) {
  return {keys.Real(7007), keys.Real(7008), 0, 0, true, false, GetReferenceBox(keys)};
}
GOVPageGrid GetRows(GmtOldKeys& keys) {
  return {0, 0, keys.Real(7010), keys.Real(7011), false, true, GetReferenceBox(keys)};
}

// That fix leaves no work to the others that change the size.
bool SetsEachPageSize(const GmtOldKeys& keys) {
  // The switches alone do not count: an absent width or height reads as 0, and then the other size
  // fixes have to do their work. Section and wish for fixes are not asked here, as the callers are
  // fix rows of the same section.
  return keys.On(7003) && keys.On(7309) && keys.Real(7004) > 0 && keys.Real(7005) > 0;
}

Transform::Operation GetPlacing(GmtOldKeys& keys, std::int32_t key) {
  using T = Transform;
  return keys.Map(key,
                  {T::kToLowerLeft, T::kToLowerRight, T::kToUpperLeft, T::kToUpperRight, T::kCentre, T::kShrinkToFit});
}

GpetPageSizeRule GetPageSize(GmtOldKeys& keys) {
  // The check and the fix share this tolerance because both get their rule here. If they differed,
  // the check could report pages that the fix leaves alone.
  constexpr double kTolerance = 5;
  return {GetReferenceBox(keys), keys.Real(7004), keys.Real(7005), kTolerance};
}

void MakePagesOneSize(GmtOldKeys& keys, GpetList& list) {
  using Fix = GOVChangePageBox;
  // Stands before the reading of the other keys, so that unknown values there do not make the
  // conversion lossy when this fix is not used.
  if (SetsEachPageSize(keys)) return;
  const GOPage::PageBoxType box = GetReferenceBox(keys);
  const Transform::Operation placing = GetPlacing(keys, 7305);
  // Place 0 takes the size from the pages, the largest or the smallest by 7302; place 1 takes 7303
  // by 7304. A given size that is not positive in both directions appends no fix.
  const bool isGiven = keys.Map(7301, {false, true});
  if (!isGiven) {
    GpetSetCommonPageSize(list, box, keys.Map(7302, {Fix::kToLargest, Fix::kToSmallest}), placing);
  } else if (keys.Real(7303) > 0 && keys.Real(7304) > 0) {
    GpetSetCommonPageSize(list, box, GSize{keys.Real(7303), keys.Real(7304)}, placing);
  }
}

GOVPageBoxLayout GetBoxLayout(GmtOldKeys& keys) {
  using Layout = GOVPageBoxLayout;
  // The screen layout takes no measures, so the other keys are left unread. For press, 6003 goes
  // before 6002; the order of the arguments is not that of the keys.
  if (keys.Map(6001, {Layout::kScreen, Layout::kPress}) == Layout::kScreen) return {Layout::kScreen};
  return {Layout::kPress, keys.Real(6003), keys.Real(6002),
          keys.Map(6004, {Layout::kCropIsTrimBox, Layout::kCropIsMediaBox})};
}

void FixBoxLayout(GmtOldKeys& keys, GpetList& list) {
  constexpr std::int32_t kFirst = 6201, kLast = 6205;
  GOVChangePageBoxLayout::BoxOrder boxes;
  // The five keys 6201 to 6205 give the boxes in order. BoxOrMedia is used and not Box, so an
  // unknown entry becomes the media box without making the conversion lossy.
  for (std::int32_t key = kFirst; key <= kLast; ++key) boxes.Append(keys.BoxOrMedia(key));
  list.Fix<GOVChangePageBoxLayout>(GetBoxLayout(keys), GOVChangePageBoxLayout::MissingTrimBox{}, &boxes);
}

void CheckSafeTypeZone(GmtOldKeys& keys, GpetList& list) {
  // 8013 switches all four margins together: when it is off they are 0, whatever 8014 to 8017
  // hold.
  const auto getMargin = [&](std::int32_t key) { return keys.On(8013) ? keys.Real(key) : 0; };
  list.Check<GOVCheckSafeTypeZone>(GOVSafeTypeZone{keys.Box(8012), getMargin(8014), getMargin(8015), getMargin(8016),
                                                   getMargin(8017), keys.On(8018), keys.On(8019)});
}

using enum GmtOldRow::Shape;
using enum GpetScope;

// An absent 34202 reads as 0 and so applies the scaling factor; any other number passes false.
constexpr GmtOldRow kScalingFixRows[] = {
    {kFix, kEdges, 34003, 34201, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Fix<GOVRemoveScalingFactor>(/*apply=*/keys.Long(34202) == 0); }},
};

constexpr GmtOldRow kPageFixRows[] = {
    {kFix, kPages, 8000, 8200, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       const auto [onlyInBox, box] = GetEmptyPages(keys);
       list.Fix<GOVRemoveEmptyPages>(onlyInBox, box);
     }},
    {kFix, kPages, 8003, 8201, kOwn, AddPages},
    {kFix, kSizes, 7002, 7306, kAll, FixOrientation},
    {kFix, kSizes, 7006, 7311, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       if (SetsEachPageSize(keys)) return;
       const GOVPageGrid columns = GetColumns(keys);
       // With both fixes on, this row does columns and rows in one step, and the row for 7009
       // below then appends nothing. Two separate fixes would fit the pages twice.
       list.Fix<GOVChangeFitPageToRowsCols>(keys.On(7009) && keys.On(7312) ? columns.WithRowsOf(GetRows(keys))
                                                                           : columns);
     }},
    {kFix, kSizes, 7009, 7312, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       // Has to mirror the condition under which the row above takes the rows along. If only one
       // of the two is changed, the rows are fitted twice or not at all.
       const bool isDone = keys.On(7006) && keys.On(7311);  // with the columns
       if (!isDone && !SetsEachPageSize(keys)) list.Fix<GOVChangeFitPageToRowsCols>(GetRows(keys));
     }},
    {kFix, kSizes, 7001, 7300, kAll, MakePagesOneSize},
    {kFix, kSizes, 7003, 7309, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       // Read before the test of the size, so an unknown place in 7310 makes the conversion lossy
       // even if no fix follows.
       const Transform::Operation placing = GetPlacing(keys, 7310);
       if (!SetsEachPageSize(keys)) return;  // there is no such page
       GetPageSize(keys).AppendFix(list, placing);
     }},
    {kFix, kBoxes, 6000, 6200, kAll, FixBoxLayout},
    {kFix, kBoxes, 38050, 38052, kAll, GmtFix<GOVChangeMoveBoxToOrigin>},
    {kFix, kPages, 8009, 8205, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // Selects what does not lie inside the box, and the removal then applies to that selection.
       // The check of 8009 reads the same box from 8010.
       list.Select<GOVSelectInRegion>(keys.Box(8010), /*inside=*/false, /*lenient=*/false);
       list.Fix<GOVDefaultRemove>();
     }},
    // The edge is that of the page's new size.
    {kFix, kEdges, 38020, 38033, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Fix<GOVChangeCloseToPageEdge>(GetEdgeZones(keys)).SetTellsWhyNot(); }},
};

// Checks and fixes of an item share their readers, so a new key in GetEmptyPages, GetPageSize,
// GetBoxLayout or GetEdgeZones takes effect in both tables.
constexpr GmtOldRow kPageCheckRows[] = {
    {kCheck, kPages, 8000, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       const auto [onlyInBox, box] = GetEmptyPages(keys);
       list.Check<GOVCheckEmptyPages>(onlyInBox, box);
     }},
    {kCheck, kPages, 8003, kNoOldKey, kAll, CheckPageCount},
    {kCheck, kSizes, 7002, kNoOldKey, kAll,
     GmtCheck<GOVCheckPageOrientation, GOVCheckPageOrientation::kAllSame, GOPage::kTrimBox>},
    {kCheck, kSizes, 7006, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckPageFormat>(GetColumns(keys)); }},
    {kCheck, kSizes, 7009, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckPageFormat>(GetRows(keys)); }},
    {kCheck, kSizes, 7001, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckPagesSameSize>(GetReferenceBox(keys)); }},
    {kCheck, kSizes, 7003, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { GetPageSize(keys).AppendCheck(list); }},
    {kCheck, kBoxes, 6000, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckPageBoxLayout>(GetBoxLayout(keys)); }},
    {kCheck, kBoxes, 38050, kNoOldKey, kAll, GmtCheck<GOVCheckMediaBoxOrigin>},
    {kCheck, kPages, 8009, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckObjectOutsideBox>(keys.Box(8010)); }},
    {kCheck, kPages, 8011, kNoOldKey, kAll, CheckSafeTypeZone},
    {kCheck, kEdges, 34003, kNoOldKey, kAll, GmtCheck<GOVCheckScalingFactor>},
    {kCheck, kEdges, 38020, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckCloseToPageEdge>(GetEdgeZones(keys)); }},
};

}  // namespace

constinit const GmtOldRows kGmtScalingFixes = kScalingFixRows;
constinit const GmtOldRows kGmtPageFixes = kPageFixRows;
constinit const GmtOldRows kGmtPageChecks = kPageCheckRows;
