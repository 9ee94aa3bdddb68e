/*
 * Looks up the area preferences in the catalog and reports those that name a box other than
 * BleedBox or MediaBox, provided that the document has a bleed box. A preference that is absent or
 * isn't a name passes.
 */
#include "PDFObjectActions/checks/standards/GOVCheckViewerPreferences.h"

#include "PDFObjectActions/support/standards/GOVAreaPreferences.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

const GText kPreferredCropBox{4308606, "crop box"}, kPreferredArtBox{4308607, "art box"};
const GText kPreferredTrimBox{4308608, "trim box"};

GOVValue NamePreferredBox(const GInternedName& box) {
  if (box == "CropBox"_name) return kPreferredCropBox;
  if (box == "ArtBox"_name) return kPreferredArtBox;
  if (box == "TrimBox"_name) return kPreferredTrimBox;
  // An unknown name is shown as it stands in the document.
  return box;
}

}  // namespace

GOVCheckViewerPreferences::GOVCheckViewerPreferences()
    : GOVClass({.id = 4317,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckViewerPreferences::CheckDocument(GODocument& document) {
  const GAObject preferences = document.GetGADocRef().GetRoot().Get("ViewerPreferences"_name);
  if (!preferences.Is(kGADict)) return;
  for (const GText& preference : kGOVAreaPreferences) {
    // The English text of the preference doubles as its dictionary key, so changing its wording
    // would make the lookup miss.
    const GAObject box = GADict::FromObject(preferences).Get(GInternedName(preference.GetEnglish()));
    if (!box.Is(kGAName) || GAIsName(box, "BleedBox"_name) || GAIsName(box, "MediaBox"_name)) continue;
    // Asked only once a preference has failed. The answer concerns the document and not the
    // preference, so the loop can end here.
    if (!GOVHasAnyBleedBox(document)) return;
    SeparateFinding()
        .Value("Preference", preference)
        .Value("PageBox", NamePreferredBox(GAName::FromObject(box).GetName()));
  }
}

const GOVRegistration<GOVCheckViewerPreferences> kRegisterCheckViewerPreferences;
