/*
 * Checks whether fonts are subsets or complete, as mustBeSubsetted_ demands. Texts come in through
 * CheckFontOfText, which judges most fonts at once but collects marked ones in deferred_;
 * CheckDeferredFonts judges those later. Both use test_, which FieldsChanged builds.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontComplSubset.h"

#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckFontComplSubset::GOVCheckFontComplSubset(bool mustBeSubsetted, bool composite)
    : GOVClass({.id = mustBeSubsetted ? kMustBeSubsetID : kMustBeCompleteID, .needs = GOVFacts::kDocumentEnd}),
      mustBeSubsetted_(mustBeSubsetted),
      composite_(composite) {
  Ready();
}

void GOVCheckFontComplSubset::Fields(GOVFields& f) {
  // Cleared before reading, so that stored settings without field 2 don't keep an earlier value.
  if (f.IsReading()) composite_ = false;
  f("MustBeSubsetted", 1, mustBeSubsetted_);
  f(2, composite_);
}

void GOVCheckFontComplSubset::FieldsChanged() {
  SetName(composite_ ? kCompositeName : kName);
  if (mustBeSubsetted_) {
    SetFinding(composite_ ? kCompositeNotSubset : kNotSubset);
  } else {
    SetFinding(composite_ ? kCompositeNotComplete : kNotComplete);
  }
  test_ = std::make_unique<GOVSelectFontComplSubset>(mustBeSubsetted_);
}

GString GOVCheckFontComplSubset::GetDescription() const {
  const GString word = mustBeSubsetted_ ? GString() : (composite_ ? kCompositeNot : kNot).ToString();
  return (composite_ ? kCompositeDescription : kDescription).Format(word);
}

void GOVCheckFontComplSubset::CheckFontOfText(GOTextBase& text, GOFontResource& font) {
  if (font.IsMarked()) {
    // AddUnique keeps a font used by many texts from being judged more than once later.
    deferred_->AddUnique(text.GetFont());
  } else if (test_->SelectTextBase(text)) {
    Report(font);
  }
}

void GOVCheckFontComplSubset::CheckDeferredFonts() {
  GTable<GString> names;
  for (const GSharedObject<GOFontResource>& font : *deferred_) {
    if (test_->Judge(*font)) names.AddUnique(NameOf(*font));
  }
  // The deferred fonts share one finding that lists each name once, unlike the fonts reported from
  // their texts.
  if (!names.IsEmpty()) Finding().Value("FontName", names);
}

void GOVCheckFontComplSubset::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kCompositeCountTag = 20;
  const GString name = GOVGetOldFontName(entry);
  if (GetVisitorID() == kMustBeCompleteID) return entry.PutAtObject(kOldNotComplete.Format(name));
  const std::int64_t count = entry.GetCount(), composites = entry.GetInteger(kCompositeCountTag, 0);
  const std::int64_t others = count == composites ? 0 : count - 2 * composites;
  // Each readout is put with its own count and left out at zero. With a count of 7 and no
  // composites, others is 7 and just the plain readout appears.
  if (composites != 0) entry.PutAtObject(kOldCompositeNotSubset.Format(name), static_cast<std::int32_t>(composites));
  if (others != 0) entry.PutAtObject(kOldNotSubset.Format(name), static_cast<std::int32_t>(others));
}

const GOVRegistration<GOVCheckFontComplSubset> kRegisterCheckFontComplSubset([](auto add) {
  add(true);
  add(false);
});
