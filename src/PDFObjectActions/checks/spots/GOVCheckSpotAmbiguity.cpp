/*
 * Finds spot colours whose names and looks don't match one to one within a document. CheckElement
 * feeds the colour spaces of strokes and fills into one GOSpotColorList, which stays in work_
 * until EndVisitDocument takes it out and reports. Depending on the options that is one name with
 * several looks, one look under several names or, with both of these off, names that are merely
 * equivalent. Options equal to StandardOptions() give the check a second ID, which then stands for
 * them when fields are read or written.
 */
#include "PDFObjectActions/checks/spots/GOVCheckSpotAmbiguity.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

const GText kAmbiguityName{410528, "Check for spot color ambiguity"};
const GText kDifferentLooks{4300507, "Spot color %[]SpotColorName% has different alternate color values"};
const GText kDifferentLooksOfNames{4300556,
                                   "The following spot colors have different alternate color values: "
                                   "%[]SpotColorName%"};
const GText kSameLook{4300508, "Spot colors %[]SpotColorName% have the same alternate color values"};
const GText kEquivalentNames{4300557, "Spot colors %[]SpotColorName% have equivalent names"};
const GText kSpotReadout{301095, "Spot color %1"};
const GText kDifferentReadout{300507, "has different CMYK values"};
const GText kSameReadout{300508, "and spot color %1 have the same CMYK values"};

constexpr std::int32_t kAmbiguityID = 1146, kStandardAmbiguityID = 4377;

// Keeps the order of first appearance and drops repeats, so that a finding lists each spelling
// once.
void AddNames(GTable<GBuffer>& names, const GOSpotColorEntry& color) {
  for (const GBuffer& name : color.rawNames) {
    if (std::ranges::count(names, name) == 0) names.Append(name);
  }
}

// Whether a Default space may stand in this one for a device space. Inline images don't tell.
bool MayHoldDefault(const GOVPaints& paints, GOVSide side) {
  if (paints.HasColor(side)) {
    const GOColor& color = paints.GetColor(side);
    return color.GetOrigin() == GOColor::kInherited || GOStandsForDeviceSpace(color);
  }
  GOElement& element = paints.GetElement();
  if (element.IsKind(GOObjectKind::kShading)) return static_cast<GOShading&>(element).StandsForDeviceSpace();
  return !element.IsKind(GOObjectKind::kImage) || static_cast<GOImage&>(element).GetColorSpaceOverride();
}

}  // namespace

GOVCheckSpotAmbiguity::GOVCheckSpotAmbiguity(bool ignoreSuffixes)
    : GOVCheckSpotAmbiguity(Options{.ignoreSuffixes = ignoreSuffixes}) {}

GOVCheckSpotAmbiguity::GOVCheckSpotAmbiguity(const Options& options)
    : GOVClass({.id = kAmbiguityID,
                .name = kAmbiguityName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}),
      options_(options) {
  Ready();
}

std::int32_t GOVCheckSpotAmbiguity::VariantID() const {
  // The comparison takes in all options, so changing a single one brings back the ordinary ID.
  return options_ == StandardOptions() ? kStandardAmbiguityID : kAmbiguityID;
}

void GOVCheckSpotAmbiguity::Fields(GOVFields& f) {
  // The ID already says which options these are, so no fields are read or written for it, and
  // reading restores them from StandardOptions().
  if (GetVisitorID() == kStandardAmbiguityID && (f.IsReading() || f.IsWriting())) {
    options_ = StandardOptions();
    return;
  }
  f("IgnoreSuffixes", 1, options_.ignoreSuffixes, 2, false);
  f("AlternateColorValuesMustBeIdentical", 2, options_.oneLookForAName, 3, true);
  f("SpotColorNameMustBeIdentical", 3, options_.oneNameForALook, 3, true);
  f("CheckDeviceN", 4, options_.withDeviceN, 4, false);
  f.Choice("EvaluationMethod", 5, options_.method, GOSpotColorList::kByValues, GOSpotColorList::kByDefinition, 4,
           GOSpotColorList::kByValues);
  f("IgnoreCase", 6, options_.ignoreCase, 4, true);
}

void GOVCheckSpotAmbiguity::CreateMessages() {
  for (const GText* text : {&kDifferentLooks, &kDifferentLooksOfNames, &kSameLook, &kEquivalentNames}) Message(*text);
}

void GOVCheckSpotAmbiguity::CheckElement(GOElement& element) {
  // Made at the first element of a document, since EndVisitDocument has moved the previous list
  // away.
  if (!work_->colors) {
    work_->colors = std::make_unique<GOSpotColorList>(options_.ignoreSuffixes, options_.ignoreCase, options_.method);
  }
  const GOVPaints paints(element);
  for (const GOVSide side : {kGOVStroke, kGOVFill}) {
    const GOColorSpaceRef space = paints.GetSpace(side);
    if (!space || space->GetFamily() == GOColorSpaceResource::kTilingPattern) continue;
    const GOColorSpaceRef base = space->GetUltimateBaseSpace();
    if (!base || GOColorantNames::AreAllSpecial(*base)) continue;  // no device uses the alternate of "All"
    if (!work_->spaces.insert(space).second) continue;
    const GOContent* const content = GOContextStack::GetCurrentContent();
    // The third argument is true when neither conflict check is on and just the names matter. The
    // owner of the content goes along only where a Default space may replace a device space;
    // otherwise it is null.
    work_->colors->AddColorSpace(*space, options_.withDeviceN, !options_.oneLookForAName && !options_.oneNameForALook,
                                 content && MayHoldDefault(paints, side) ? content->GetOwner() : nullptr);
  }
}

void GOVCheckSpotAmbiguity::ReportConflicts(const GOSpotColorList& colors) {
  std::unordered_set<GBuffer> reported;
  GTable<GBuffer> single, groups;
  for (const GBuffer& conflict : colors.GetConflictingNames()) {
    if (!reported.insert(conflict).second) continue;
    GTable<GBuffer> names;
    for (const std::int32_t i : colors.GetNamesakes(conflict)) AddNames(names, colors.GetEntries()[i]);
    // A press prints its own inks as they are; only the standards want one definition of them.
    const auto isSpot = [](const GBuffer& name) { return GOColorantKind(name) == kGOSpotColorant; };
    if (GetVisitorID() != kStandardAmbiguityID && std::ranges::none_of(names, isSpot)) continue;
    // One spelling with several looks, such as "Gold" alone, goes into the first finding. Several
    // spellings, such as "Gold" and "GOLD", become the one text "Gold, GOLD" for the second.
    if (names.GetCount() < 2) {
      single.AppendTable(names);
      continue;
    }
    std::string group;
    for (const GBuffer& name : names) group += (group.empty() ? "" : ", ") + GOVSpotNameText(name).ToUTF8();
    groups.Append(GBuffer(group));
  }
  if (!single.IsEmpty()) Finding(kDifferentLooks).Value("SpotColorName", single);
  if (!groups.IsEmpty()) Finding(kDifferentLooksOfNames).Value("SpotColorName", groups);
}

void GOVCheckSpotAmbiguity::ReportSameLooks(GOSpotColorList& colors) {
  // All entries go in before the first search, or later ones would be missed.
  GOSpotLooks looks;
  for (std::int32_t i = 0; i < colors.GetCount(); ++i) looks.Add(colors.GetEntry(i), i);
  for (std::int32_t i = 0; i < colors.GetCount(); ++i) {
    // Marking the entry before the search keeps it from being matched with itself, since the index
    // holds it too. With entries 0 and 2 alike, 0 takes 2 along and reports both, 1 finds nothing,
    // and 2 is skipped.
    if (std::exchange(colors.GetEntry(i).handled, true)) continue;
    GTable<GBuffer> names;
    AddNames(names, colors.GetEntry(i));
    bool hasOther = false;
    for (const std::int32_t j : looks.FindSimilar(colors.GetEntry(i))) {
      GOSpotColorEntry& other = colors.GetEntry(j);
      // FindSimilar gives candidates and Compare decides. Each is compared with entry i, not with
      // the others of its group.
      if (other.handled || GOSpotColorEntry::Compare(colors.GetEntry(i), other) != GOSpotColorEntry::kEquivalent) {
        continue;
      }
      other.handled = hasOther = true;
      AddNames(names, other);
    }
    if (hasOther) SeparateFinding(kSameLook).Value("SpotColorName", names);
  }
}

void GOVCheckSpotAmbiguity::EndVisitDocument(GODocument&) {
  // The list is taken out before work_ is cleared, so the next document starts empty whatever the
  // reports below do.
  const std::unique_ptr<GOSpotColorList> colors = std::move(work_->colors);
  work_.Reset();
  if (!colors) return;
  if (options_.oneLookForAName) ReportConflicts(*colors);
  if (options_.oneNameForALook) ReportSameLooks(*colors);
  // Equivalent names are told on their own only when neither check above has run.
  if (options_.oneLookForAName || options_.oneNameForALook) return;
  for (const GOSpotColorEntry& color : colors->GetEntries()) {
    if (color.rawNames.GetCount() > 1) SeparateFinding(kEquivalentNames).Value("SpotColorName", color.rawNames);
  }
}

void GOVCheckSpotAmbiguity::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kNameTag = 17, kOtherNameTag = 20;
  // Without a second name the entry means one colour with differing values; with names A and B it
  // reads "Spot color A and spot color B have the same CMYK values".
  const GString other = entry.GetText(kOtherNameTag);
  entry.Put(kSpotReadout.Format(entry.GetText(kNameTag)) + GString(" ") +
            (other.IsEmpty() ? kDifferentReadout.ToString() : kSameReadout.Format(other)));
}

const GOVRegistration<GOVCheckSpotAmbiguity> kRegisterCheckSpotAmbiguity([](auto add) {
  using Check = GOVCheckSpotAmbiguity;
  // Differs from the standard options in ignoring case and in asking for one name per look, so it
  // keeps the ordinary ID.
  add(Check::Options{.withDeviceN = true, .method = GOSpotColorList::kByDefinition});
  add(Check::StandardOptions());
});
