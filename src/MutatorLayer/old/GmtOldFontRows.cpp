/*
 * Turns the font settings of an old profile into visitors, by way of two constant tables of rows,
 * one for fixes and one for checks. A row names the keys that have to be on and a body;
 * GmtOldRow::Append runs the body only then, with a list that already carries the logging of the
 * item. The body reads further keys for its parameters and puts its selectors before the fix or
 * check that they narrow. GetUnembeddedFonts and WantsSubsets serve a fix and a check alike, so
 * that both read the same keys in the same way.
 */
#include <optional>

#include "MutatorLayer/itemcore/GpetTextSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/fonts/GOVCheckByFontName.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontArtificial.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontComplSubset.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontEmbedded.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontType.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontVendor.h"
#include "PDFObjectActions/fixes/fonts/GOVUnEmbedFont.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontType.h"

namespace {

enum OldFontSection : std::int32_t { kFontTypes = 1015, kFontNames = 1016, kFontStyles = 1017, kEmbedding = 1018 };

// Eight names, each with a substitute.
constexpr std::int32_t kFirstFontName = 19000, kFontNameEnd = 19016, kToSubstitute = 200;

// The keys go in pairs: the even one is the switch and the next one holds the name, so 19000
// belongs to 19001 and the last pair is 19014 and 19015. The row names no item, hence With gives
// every name the logging of its own switch.
void CheckFontNames(GmtOldKeys& keys, GpetList& list) {
  for (std::int32_t item = kFirstFontName; item < kFontNameEnd; item += 2) {
    if (keys.On(item)) list.With(keys.GetLogging(item)).Check<GOVCheckByFontName>(keys.Text(item + 1));
  }
}

// Collects all pairs into one table for a single fix. A name counts only if its own switch and the
// one 200 higher are both on: with 19002 and 19202 on, the text of 19003 is mapped to the text of
// 19203.
void SubstituteFonts(GmtOldKeys& keys, GpetList& list) {
  GOVChangeSubstituteFont::RemapTable table;
  for (std::int32_t item = kFirstFontName; item < kFontNameEnd; item += 2) {
    if (!keys.On(item) || !keys.On(item + kToSubstitute)) continue;
    table.Put(GBuffer(keys.Text(item + 1).ToUTF8()), GBuffer(keys.Text(item + 1 + kToSubstitute).ToUTF8()));
  }
  // Without a complete pair no fix is appended and the list of the row stays empty.
  if (table.GetCount() > 0) GpetSubstituteFonts(list, table);
}

// The box is read only when 21004 is on. Box can make the conversion lossy, and an unknown value
// in 21005 must not do so while its switch is off.
GpetUnembeddedFonts GetUnembeddedFonts(GmtOldKeys& keys) {
  return {keys.On(21002), keys.On(21003), keys.On(21004) ? std::optional(keys.Box(21005)) : std::nullopt};
}

// The key is stored the other way round: on means no subsets. As an absent key is off, a profile
// without it wants subsets.
bool WantsSubsets(const GmtOldKeys& keys) { return !keys.On(21007); }

void CheckCompositeFonts(GmtOldKeys& keys, GpetList& list) {
  using S = GOVSelectFontType;
  enum Kind : std::int32_t { kTrueType, kType1 };
  const std::int32_t kind = keys.Long(34008);
  // 0 is TrueType and 1 is Type 1; another value stands for composite fonts of either kind. It is
  // read with Long and not with Map, so such a value does not make the conversion lossy.
  list.Check<GOVCheckFontType>(kind == kTrueType ? S::kCompositeTrueType
                               : kind == kType1  ? S::kCompositeType1
                                                 : S::kComposite);
}

using enum GmtOldRow::Shape;
using enum GpetScope;

// The first row names neither item nor fix, so IsOn asks only for the section and for a profile
// that wants fixes; SubstituteFonts looks at the switches itself. The other rows need item and fix
// to be on.
constexpr GmtOldRow kFontFixRows[] = {
    {kFreeFix, kFontNames, kNoOldKey, kNoOldKey, kOwn, SubstituteFonts},
    {kFix, kEmbedding, 34009, 34203, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       list.Select<GOVSelectOpenTypeEmbedded>(true);
       GpetFixInside<GOVUnEmbedFont>(list);
     }},
    {kFix, kEmbedding, 21000, 21200, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       // The check of 21000 starts from the same selector, so change the two together.
       list.Select<GOVSelectFontCanBeEmulated>();
       GpetFixInside<GOVUnEmbedFont>(list, /*emulatable=*/true);
     }},
    {kFix, kEmbedding, 21001, 21201, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // Whether to embed subsets comes from 21202 here, read straight, and not from the inverted
       // 21007 that WantsSubsets reads for item 21006.
       GpetEmbedFonts(list, GetUnembeddedFonts(keys), /*asSubsets=*/keys.On(21202));
     }},
    {kFix, kEmbedding, 21006, 21203, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GpetChangeSubsets(list, WantsSubsets(keys)); }},
};

constexpr GmtOldRow kFontCheckRows[] = {
    {kFreeCheck, kFontNames, kNoOldKey, kNoOldKey, kTextAndClips, CheckFontNames},
    {kCheck, kEmbedding, 34009, kNoOldKey, kAll, GmtCheck<GOVCheckOpenTypeEmbedded, /*mustBeOpenType=*/false>},
    {kCheck, kEmbedding, 21000, kNoOldKey, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       list.Select<GOVSelectFontCanBeEmulated>();
       list.Check<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/false);
     }},
    {kCheck, kEmbedding, 21001, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // The selection has to come first, as it narrows the check that follows to the fonts that
       // the fix of 21001 would embed.
       GetUnembeddedFonts(keys).Select(list);
       list.Check<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/true);
     }},
    {kCheck, kEmbedding, 21006, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       list.Select<GOVSelectFontEmbedded>(true);
       list.Check<GOVCheckFontComplSubset>(WantsSubsets(keys));
     }},
    {kCheck, kEmbedding, 32000, kNoOldKey, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       list.Select<GOVSelectFontEmbedded>(true);
       // And adds a second condition to the selection before it: the font has to be embedded and
       // composite.
       list.And<GOVSelectFontType>(GOVSelectFontType::kComposite);
       list.Check<GOVCheckFontComplSubset>(/*mustBeSubsetted=*/true, /*composite=*/true);
     }},
    {kCheck, kFontStyles, 20000, kNoOldKey, kText, GmtCheck<GOVCheckFontArtificial, GOVSelectFontArtificial::kBold>},
    {kCheck, kFontStyles, 20001, kNoOldKey, kText, GmtCheck<GOVCheckFontArtificial, GOVSelectFontArtificial::kItalic>},
    {kCheck, kFontStyles, 20002, kNoOldKey, kText, GmtCheck<GOVCheckFontArtificial, GOVSelectFontArtificial::kOutline>},
    {kCheck, kFontTypes, 18000, kNoOldKey, kTextAndClips,
     [](GmtOldKeys& keys, GpetList& list) {
       list.Check<GOVCheckFontType>(GOVSelectFontType::kTrueType, keys.On(34004), keys.On(34005));
     }},
    {kCheck, kFontTypes, 18001, kNoOldKey, kTextAndClips,
     [](GmtOldKeys& keys, GpetList& list) {
       list.Check<GOVCheckFontType>(GOVSelectFontType::kType1, keys.On(34006), keys.On(34007));
     }},
    {kCheck, kFontTypes, 18002, kNoOldKey, kTextAndClips, GmtCheck<GOVCheckFontType, GOVSelectFontType::kType3>},
    {kCheck, kFontTypes, 18003, kNoOldKey, kTextAndClips,
     GmtCheck<GOVCheckFontType, GOVSelectFontType::kMultipleMaster>},
    {kCheck, kFontTypes, 18004, kNoOldKey, kTextAndClips, CheckCompositeFonts},
    {kCheck, kFontTypes, 18005, kNoOldKey, kTextAndClips,
     [](GmtOldKeys& keys, GpetList& list) {
       // 18006 sets the direction of the check and 18007 holds the vendor. With 18006 off or
       // absent the flag is false.
       list.Check<GOVCheckFontVendor>(keys.Text(18007), /*mustBeFromVendor=*/keys.On(18006));
     }},
    {kCheck, kFontTypes, 18008, kNoOldKey, kTextAndClips, GmtCheck<GOVCheckCityFonts>},
};

}  // namespace

// Constant initialisation makes the tables ready before any dynamic initialiser runs, so other
// static objects may read them.
constinit const GmtOldRows kGmtFontFixes = kFontFixRows;
constinit const GmtOldRows kGmtFontChecks = kFontCheckRows;
