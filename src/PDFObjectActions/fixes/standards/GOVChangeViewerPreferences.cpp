/*
 * Replaces page box names in a document's viewer preferences where they are neither BleedBox nor
 * MediaBox. Fields brings the choices into boxes_, and ChangeDocument pairs each with the entry of
 * kGOVAreaPreferences at the same index, so both must keep one order.
 */
#include "PDFObjectActions/fixes/standards/GOVChangeViewerPreferences.h"

#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/standards/GOVAreaPreferences.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOVChangeViewerPreferences::GOVChangeViewerPreferences(const Boxes& boxes)
    : GOVClass({.id = 4318,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument}),
      boxes_(boxes) {
  Ready();
}

void GOVChangeViewerPreferences::Fields(GOVFields& f) {
  GTable<std::int32_t> list;
  for (const Box box : boxes_) list.Append(box);
  f("ViewerPreferences", list);
  for (std::int32_t i = 0; i < kPreferenceCount; ++i) {
    // An item that the list lacks starts as kKeep; a value other than kKeep or kMediaBox ends as
    // kBleedBox.
    std::int32_t box = i < list.GetCount() ? list[i] : kKeep;
    f(i, box);
    boxes_[static_cast<std::size_t>(i)] = box == kKeep || box == kMediaBox ? static_cast<Box>(box) : kBleedBox;
  }
}

GOVChange::Result GOVChangeViewerPreferences::ChangeDocument(GODocument& document) {
  const GAObject entry = document.GetGADocRef().GetRoot().Get("ViewerPreferences"_name);
  // The bleed box test covers the whole document, so without one even choices of kMediaBox change
  // nothing.
  if (!entry.Is(kGADict) || !GOVHasAnyBleedBox(document)) return kUnchanged;
  const GADict preferences = GADict::FromObject(entry);
  Result result = kUnchanged;
  for (std::size_t i = 0; i < boxes_.size(); ++i) {
    const GInternedName key(kGOVAreaPreferences[i].GetEnglish());
    const GAObject present = preferences.Get(key);
    // Absent entries are not added. With kMediaBox chosen, TrimBox becomes MediaBox, but BleedBox
    // stays.
    if (boxes_[i] == kKeep || !present.Is(kGAName) || GAIsName(present, "BleedBox"_name) ||
        GAIsName(present, "MediaBox"_name))
      continue;
    const GOPage::PageBoxType box = boxes_[i] == kMediaBox ? GOPage::kMediaBox : GOPage::kBleedBox;
    preferences.Put(key, GAName(preferences.GetDoc(), GOPage::GetBoxKey(box)));
    // Two replaced entries give two findings, though the result is a single kChanged.
    SeparateFinding().Value("Preference", kGOVAreaPreferences[i]).Value("PageBox", GOVBoxTexts::Word(box));
    result = kChanged;
  }
  return result;
}

const GOVRegistration<GOVChangeViewerPreferences> kRegisterChangeViewerPreferences;
