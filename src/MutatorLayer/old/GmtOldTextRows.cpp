/*
 * Turns the settings for text and line art into checks and fixes. The tables tie old keys to small
 * functions that read limits from GmtOldKeys, select the objects beyond them and add a visitor
 * with the same limit. The fixes are split over three tables because GmtGetOldRows runs them at
 * different times, and ConvertVersion2 uses one of them twice.
 */
#include <optional>

#include "MutatorLayer/itemcore/GpetTextSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/geometry/GOVCheckInvisible.h"
#include "PDFObjectActions/checks/paths/GOVCheckLineWidth.h"
#include "PDFObjectActions/checks/paths/GOVCheckPathLength.h"
#include "PDFObjectActions/checks/text/GOVCheckTextPointSize.h"
#include "PDFObjectActions/fixes/paths/GOVChangeLineWidth.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRenderPrecision.h"
#include "PDFObjectActions/removals/GOVRemoveInvisible.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectNumOfColorPlates.h"
#include "PDFObjectActions/selectors/paths/GOVSelectFlatness.h"
#include "PDFObjectActions/selectors/paths/GOVSelectLineWidth.h"

// Text and line art.
namespace {

enum OldTextSection : std::int32_t { kTexts = 1019, kLineArt = 1020 };

std::optional<double> GetLargestBlackText(const GmtOldKeys& keys) {
  // No value means no limit on the size, which differs from a limit of 0. Check and fix both ask
  // here, so they agree on which black text is meant.
  return keys.On(22006) ? std::optional(keys.Real(22007)) : std::nullopt;
}

void SelectManyPlates(GpetList& list, std::int32_t plates) {
  // The given number is included: with 2, objects on two plates are selected as well as those on
  // three.
  list.Select<GOVSelectNumOfColorPlates>(GComparatorBase::GreaterOrEqual, plates);
}

// A line that has exactly the wanted width is not thin. With 0.25 as the limit, 0.2 is selected
// and 0.25 is not, so a line already at the limit is left alone.
void SelectThinLines(GpetList& list, double width) { list.Select<GOVSelectLineWidth>(GComparatorBase::Less, width); }

// Too coarse, or too fine.
template <bool kTooMuch, std::int32_t kLimit>
void CheckFlatness(GmtOldKeys& keys, GpetList& list) {
  // Selector and check must point the same way: above the limit goes with a maximum, below it with
  // a minimum.
  list.Select<GOVSelectFlatness>(keys.Real(kLimit), kTooMuch ? GOVSelectFlatness::kMore : GOVSelectFlatness::kLess);
  list.Check<GOVCheckFlatness>(keys.Real(kLimit), kTooMuch ? GOVCheckFlatness::kMaximum : GOVCheckFlatness::kMinimum);
}
template <bool kTooMuch, std::int32_t kLimit>
void FixFlatness(GmtOldKeys& keys, GpetList& list) {
  // The limit is also the value handed to the fix. With 3 in 23008 and 1 in 23010, a flatness of 5
  // is selected by the first row and 0.5 by the second, while 2 is touched by neither.
  list.Select<GOVSelectFlatness>(keys.Real(kLimit), kTooMuch ? GOVSelectFlatness::kMore : GOVSelectFlatness::kLess);
  GpetFixInside<GOVChangeFlatness>(list, keys.Real(kLimit));
}

using enum GmtOldRow::Shape;
using enum GpetScope;

// Line art needs a selector of its own; for text the scope kText already narrows the row. These
// fixes run early, so that later ones need not deal with objects that are removed.
constexpr GmtOldRow kInvisibleFixRows[] = {
    {kFix, kLineArt, 23011, 23204, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       list.Select<GOVSelectType>(GOVSelectType::kLineArt);
       list.Fix<GOVRemoveInvisible>();
     }},
    {kFix, kTexts, 22009, 22202, kText, GmtFix<GOVRemoveInvisible>},
};

// A row added here runs twice, as ConvertVersion2 appends this table once more to the last fixes.
// It must therefore bear being applied to its own result.
constexpr GmtOldRow kBlackTextFixRows[] = {
    {kFix, kTexts, 22005, 22200, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GpetOverprintBlackText(list, GetLargestBlackText(keys)); }},
};

constexpr GmtOldRow kTextFixRows[] = {
    {kFix, kTexts, 22008, 22201, kOwn, [](GmtOldKeys&, GpetList& list) { GpetKnockOutWhiteText(list); }},
    {kFix, kLineArt, 23000, 23200, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       SelectThinLines(list, keys.Real(23001));
       GpetFixInside<GOVChangeLineWidth>(list, keys.Real(23001));
     }},
    {kFix, kLineArt, 23002, 23201, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       SelectManyPlates(list, keys.Long(23004));
       SelectThinLines(list, keys.Real(23003));
       // Joins the two selections before it, so an object must meet both. With 2 in 23004 and 0.5
       // in 23003, a line of 0.3 on three plates is widened, but the same line on one plate is
       // not.
       list.And();
       GpetFixInside<GOVChangeLineWidth>(list, keys.Real(23003));
     }},
    {kFix, kLineArt, 23007, 23202, kOwn, FixFlatness<true, 23008>},
    {kFix, kLineArt, 23009, 23203, kOwn, FixFlatness<false, 23010>},
};

constexpr GmtOldRow kTextCheckRows[] = {
    {kCheck, kTexts, 22000, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       list.Check<GOVCheckTextPointSize>(keys.Real(22001), GOVCheckTextPointSize::kMinimum);
     }},
    {kCheck, kTexts, 22002, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       SelectManyPlates(list, keys.Long(22004));
       // The number of plates goes to the selector and to the check, and both must read 22004. The
       // smallest size allowed for such text is in 22003.
       list.Check<GOVCheckTextPointSize>(keys.Real(22003), GOVCheckTextPointSize::kMinimumForPlates, keys.Long(22004));
     }},
    {kCheck, kTexts, 22005, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GpetCheckBlackText(list, GetLargestBlackText(keys)); }},
    {kCheck, kTexts, 22008, kNoOldKey, kOwn, [](GmtOldKeys&, GpetList& list) { GpetCheckWhiteText(list); }},
    {kCheck, kTexts, 22009, kNoOldKey, kText, GmtCheck<GOVCheckInvisible>},
    {kCheck, kLineArt, 23000, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       SelectThinLines(list, keys.Real(23001));
       list.Check<GOVCheckLineWidth>(keys.Real(23001));
     }},
    {kCheck, kLineArt, 23002, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // Only the plates are selected here; the check compares the width itself. The fix for 23002
       // has to select thin lines too, or it would also get those that are wide enough.
       SelectManyPlates(list, keys.Long(23004));
       list.Check<GOVCheckLineWidth>(keys.Real(23003));
     }},
    {kCheck, kLineArt, 23005, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckPathLength>(keys.Long(23006)); }},
    {kCheck, kLineArt, 23007, kNoOldKey, kOwn, CheckFlatness<true, 23008>},
    {kCheck, kLineArt, 23009, kNoOldKey, kOwn, CheckFlatness<false, 23010>},
    {kCheck, kLineArt, 23011, kNoOldKey, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       list.Select<GOVSelectType>(GOVSelectType::kLineArt);
       list.Check<GOVCheckInvisible>();
     }},
};

}  // namespace

// Separate spans let GmtGetOldRows place each table on its own: invisible objects near the start,
// black text before the conversion of colours, the other text fixes after transparency.
constinit const GmtOldRows kGmtInvisibleFixes = kInvisibleFixRows;
constinit const GmtOldRows kGmtBlackTextFixes = kBlackTextFixRows;
constinit const GmtOldRows kGmtTextFixes = kTextFixRows;
constinit const GmtOldRows kGmtTextChecks = kTextCheckRows;
