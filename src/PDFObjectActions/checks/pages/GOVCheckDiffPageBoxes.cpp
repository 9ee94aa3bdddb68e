/*
 * Compares two boxes of a page through a selector and turns stored entries of old reports into
 * messages. The two box types and the wanted difference are the whole state; FieldsChanged builds
 * a new selector from them, and CreateMessages puts the box names into the finding text.
 * InterpretRecord works on the old entries alone and picks its text by the ID of the check.
 */
#include "PDFObjectActions/checks/pages/GOVCheckDiffPageBoxes.h"

#include "PDFObjectActions/selectors/pages/GOVSelectDiffPageBoxes.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectActions/support/pages/GOVOldPagePlace.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace DiffBoxes {

const GText kName{410415, "Check for differences in page boxes"};
const GText kFinding{4301049, "Difference between %FirstCurrentBoxType% and %SecondCurrentBoxType% is incorrect"};
const GOVBoxTexts::Five kShortWords = {
    {4308107, "media"}, {4308108, "crop"}, {4308109, "art"}, {4308110, "trim"}, {4308111, "bleed"}};
const GText kReadout{301049, "Difference between %1 and %2 on page %3 is incorrect"};
const GText kBleedReadout{301048, "Difference between bleed and trim box on page %1 is incorrect"};
constexpr std::int32_t kOldRectTag = 19, kOldFirstTag = 20, kOldSecondTag = 23, kOldPageTag = 24;

}  // namespace DiffBoxes
}  // namespace

GOVCheckDiffPageBoxes::GOVCheckDiffPageBoxes(GOPage::PageBoxType first, GOPage::PageBoxType second,
                                             const GSize& difference)
    : GOVClass({.name = DiffBoxes::kName,
                .finding = DiffBoxes::kFinding,
                .certify = GOVCertify::kPageBoxes,
                .kinds = GOVKinds::kPage,
                .barrier = GOVBarrier::kShares}),
      first_(first),
      second_(second),
      difference_(difference) {
  // Has to come after the members are initialized, because FieldsChanged and VariantID both read
  // them.
  Ready();
}

void GOVCheckDiffPageBoxes::FieldsChanged() {
  SetSelector(std::make_unique<GOVSelectDiffPageBoxes>(static_cast<GOPage::PageBoxType>(first_),
                                                       static_cast<GOPage::PageBoxType>(second_), difference_));
}

void GOVCheckDiffPageBoxes::CreateMessages() {
  // The first name comes from the short words above, so a crop box reads just "crop"; the second
  // comes from the shared box words.
  Constant("FirstCurrentBoxType", GOVBoxTexts::Pick(DiffBoxes::kShortWords, first_));
  Constant("SecondCurrentBoxType", GOVBoxTexts::Word(second_));
}

bool GOVCheckDiffPageBoxes::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldPageEntry(data, GetVisitorID(), [&](GOVOldEntry& entry, GODBKind kind) {
    const GODBPlace place = GOVGetOldPagePlace(entry, DiffBoxes::kOldPageTag, DiffBoxes::kOldRectTag);
    // The text for kBleedID already names both boxes and needs only the page number. Under the
    // other ID the pair can vary, so both box types are read from the entry.
    if (GetVisitorID() == kBleedID)
      return GODBInterpreter::Current()->PutObjectMessage(kind, DiffBoxes::kBleedReadout.Format(place.page), 1, place,
                                                          GODBCountMode::kAddCount);
    GODBInterpreter::Current()->PutPlacedMessage(
        kind,
        DiffBoxes::kReadout.Format(GOVBoxTexts::OldWord(entry.GetInteger(DiffBoxes::kOldFirstTag)),
                                   GOVBoxTexts::OldWord(entry.GetInteger(DiffBoxes::kOldSecondTag)), place.page),
        place, GODBCountMode::kAddCount);
  });
}

// One instance for each ID: crop and art give kAnyBoxesID, bleed and trim give kBleedID.
const GOVRegistration<GOVCheckDiffPageBoxes> kRegisterCheckDiffPageBoxes([](auto add) {
  add(GOPage::kCropBox, GOPage::kArtBox);
  add(GOPage::kBleedBox, GOPage::kTrimBox);
});
