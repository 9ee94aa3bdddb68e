/*
 * Selects objects by their type and gives the usual sets of types their own ID and name. The table
 * kNamedKinds serves three ends: each row is registered as a selector, Fields asks it whether the
 * ID alone describes the set, and FieldsChanged takes ID and name from it.
 */
#include "PDFObjectActions/selectors/GOVSelectType.h"

#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"

namespace {

struct NamedKinds {
  std::int32_t id;
  GOObjectTypeSet kinds;
  GText name;
};

const NamedKinds kPostScriptKinds{1225, GOVSelectType::kPostScript, {400010, "Select embedded PostScript fragments"}};
const NamedKinds kOtherKinds{4740, GOVKinds::kNone, {433421, "Select objects by type"}};
const NamedKinds kNamedKinds[] = {
    {1220, GOVKinds::kText, {400015, "Select text segments"}},
    {1221, GOVSelectType::kLineArt, {400000, "Select line art"}},
    {1222, GOVKinds::kImageInterface, {400025, "Select images"}},
    {1223, GOVKinds::kForm, {400020, "Select forms"}},
    {1224, GOVKinds::kXObject, {400030, "Select XObjects"}},
    {4209, GOVKinds::kPage, {}},
    {4233, GOVKinds::kDrawableElements, {400034, "Select rendering objects"}},
    {4234, GOVKinds::kTextBase, {400016, "Select clipping and non-clipping text"}},
    {4310, GOVKinds::kSubPath, {400031, "Select subpaths"}},
    {4311, GOVKinds::kShading, {400029, "Select shading objects"}},
    {4710, GOVKinds::kClippingObjects, {433420, "Select clipping objects"}},
    {4783, GOVKinds::kDocument, {433422, "Select document"}},
    {4827, GOVKinds::kOCGroup, {433423, "Select layers"}},
    kPostScriptKinds,
    kOtherKinds,
};

// An exact match wins. Otherwise a set with any PostScript kind gets the PostScript row and the
// rest get the general one, so the row's kinds may differ from those asked for: kInlinePS alone
// yields ID 1225, whose row also has kPSXObject.
const NamedKinds& FindNamedKinds(const GOObjectTypeSet& kinds) {
  for (const NamedKinds& named : kNamedKinds) {
    if (named.kinds == kinds) return named;
  }
  return kinds.Meets(GOVSelectType::kPostScript) ? kPostScriptKinds : kOtherKinds;
}

// Reads the table during static initialization, which goes from top to bottom within a file, so it
// must stay below kNamedKinds.
const GOVRegistration<GOVSelectType> kRegisterSelectType([](auto add) {
  for (const NamedKinds& named : kNamedKinds) add(named.kinds);
});

}  // namespace

GOVSelectType::GOVSelectType(const GOObjectTypeSet& kinds)
    : GOVClass({.certify = GOVCertify::kNothing, .barrier = GOVBarrier::kShares}), kinds_(kinds) {
  Ready();
}

// The kinds are stored only when the ID does not tell them.
void GOVSelectType::Fields(GOVFields& f) {
  const NamedKinds& named = FindNamedKinds(kinds_);
  // For kText alone ID 1220 says it all. For kInlinePS alone the ID is 1225 but the kinds differ,
  // so they are stored.
  if (!f.Since(2, named.id == kOtherKinds.id || named.kinds != kinds_)) return;
  GTable<std::int32_t> numbers;
  if (!f.IsReading()) kinds_.ToKindList(numbers);
  f(1, numbers);
  if (!f.IsReading()) return;
  // Starts from nothing, so that kinds set before the reading do not mix with the stored ones.
  kinds_ = {};
  for (const std::int32_t number : numbers) {
    // Numbers outside 1 to kClippingObjects are skipped, and the others still count.
    if (number <= GOObjectTypeSet::kClippingObjects && number > 0) kinds_ |= GOObjectTypeSet::FromPreset(number);
  }
}

void GOVSelectType::FieldsChanged() {
  const NamedKinds& named = FindNamedKinds(kinds_);
  SetVisitorID(named.id);
  SetName(named.name);
}

bool GOVSelectType::SelectObject(GOObject& object) { return kinds_.Meets(object.GetTypeMask()); }

bool GOVSelectType::SelectSubPath(GOSubPath& path) {
  // Without kPath and kClipPath every sub-path fits. With one of them the owner must fit too, so
  // kLineArt refuses a sub-path that has no owner or whose owner is only a clip path.
  if (!kinds_.Meets(GOVKinds::kSubPath)) return false;
  const GOPathBase* owner = path.GetOwner();
  return !kinds_.Meets(GOVKinds::kPath | GOVKinds::kClipPath) || (owner && kinds_.Meets(owner->GetTypeMask()));
}
