/*
 * Turns a name or pattern into a selector for spot colours and leaves the search to the base
 * class. The name is held as bytes and converted with GOVSpotNameText wherever it is shown or
 * matched.
 */
#include "PDFObjectActions/checks/spots/GOVCheckSpotByName.h"

#include "PDFObjectActions/selectors/spots/GOVSelectSpotColor.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckSpotByName::GOVCheckSpotByName(const GString& name, bool isPattern)
    : GOVClass({.id = 3156,
                .name = kName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}),
      spotName_(name.ToUTF8()),
      isPattern_(isPattern) {
  Ready();
}

void GOVCheckSpotByName::Fields(GOVFields& f) {
  GOVSpotNameParameter(f, "SpotName", spotName_);
  f(1, spotName_);
  f("RegularExpression", 2, isPattern_, 2, false);
}

void GOVCheckSpotByName::FieldsChanged() {
  // Text and selector both follow from the fields and must be renewed together, or the finding
  // would describe another kind of match.
  SetFinding(isPattern_ ? kMatchUsed : kUsed);
  SetSelector(std::make_unique<GOVSelectSpotColor>(GOVSpotNameText(spotName_), isPattern_));
}

GString GOVCheckSpotByName::GetDescription() const {
  // An empty name would leave a gap in the sentence, so the general name is used.
  return spotName_.IsEmpty() ? GetName() : kDescription.Format(GOVSpotNameText(spotName_));
}

void GOVCheckSpotByName::CreateMessages() { Constant("SpotColorName", GOVSpotNameText(spotName_)); }

void GOVCheckSpotByName::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kNameTag = 17;
  entry.PutAtObject(kReadout.Format(entry.GetSystemText(kNameTag)));
}

const GOVRegistration<GOVCheckSpotByName> kRegisterCheckSpotByName;
