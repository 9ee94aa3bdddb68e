/*
 * Compares a document's PDF version with a reference version and words the result by the relation
 * that was broken, not by the one that was required. CheckDocument() decides with the negated
 * operator, and CreateMessages() takes the same negated operator for the text, so both agree. The
 * reference is either a PDF version or an Acrobat version, and its number is picked from a table
 * by its distance from kAcrobat21. InterpretEntry() words old entries from separate tables.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFVersion.h"

#include <iterator>

namespace {
namespace PDFVersion {

const GText kName{400175, "Check PDF/Acrobat compatibility"};
const GText kDescriptionForViewer{400176, "Check compatibility with Acrobat %1"};
const GText kDescription{400177, "Check compatibility with PDF version %1"};
const GText kFinding{4301011, "%VersionType% version is %Comparator% %ReferenceVersion%"};
const GText kViewer{4300532, "Acrobat"}, kPDF{4300536, "PDF"};
// Indexed by version minus kAcrobat21, so the order has to follow the Version enumeration.
const GText kNumbers[] = {{4300533, "2.1"}, {4300534, "3.0"}, {4300535, "4.0"}, {4300547, "5.0"}, {4300537, "1.1"},
                          {4300538, "1.2"}, {4300539, "1.3"}, {4300548, "1.4"}, {4300551, "1.5"}, {4300550, "6.0"},
                          {4300553, "1.6"}, {4300552, "7.0"}, {4300555, "1.7"}, {4300554, "8.0"}};

const GText kReadout{301011, "%1 version is %2 %3"};
const GText kOldViewer{300532, "Acrobat"}, kOldPDF{300536, "PDF"};
// Ends at 7.0, earlier than kNumbers, which is why InterpretEntry() has to turn away versions
// after kAcrobat7.
const GText kOldNumbers[] = {{300533, "2.1"}, {300534, "3.0"}, {300535, "4.0"}, {300547, "5.0"},
                             {300537, "1.1"}, {300538, "1.2"}, {300539, "1.3"}, {300548, "1.4"},
                             {300551, "1.5"}, {300550, "6.0"}, {300553, "1.6"}, {300552, "7.0"}};
// By the relation that was required.
const GText kOldOffences[] = {{300544, "more than or equal to"},
                              {300545, "more than"},
                              {300543, "not equal to"},
                              {300542, "equal to"},
                              {300540, "less than"},
                              {300541, "less than or equal to"}};
enum OldTag : std::int32_t { kOldVersionTag = 16, kOldOperatorTag };

}  // namespace PDFVersion
}  // namespace

GOVCheckPDFVersion::GOVCheckPDFVersion(Version version, GComparatorBase::Operator required)
    : GOVClass({.id = 1120,
                .name = PDFVersion::kName,
                .finding = PDFVersion::kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = 5}),
      version_(version),
      required_(required) {
  Ready();
}

GString GOVCheckPDFVersion::GetDescription() const {
  if (!GOVSelectByPDFVersion::IsKnown(version_)) return GetName();
  const GText& sentence =
      GOVSelectByPDFVersion::IsOfViewer(version_) ? PDFVersion::kDescriptionForViewer : PDFVersion::kDescription;
  return sentence.Format(PDFVersion::kNumbers[version_ - GOVSelectByPDFVersion::kAcrobat21]);
}

void GOVCheckPDFVersion::CreateMessages() {
  // IsKnown() guards the index into kNumbers: for an unknown version the texts speak of PDF 1.3,
  // while the comparison in CheckDocument() still gets version_ as it is.
  const Version tested = GOVSelectByPDFVersion::IsKnown(version_) ? version_ : GOVSelectByPDFVersion::kPDF13;
  Constant("Comparator", GOVValue::Comparator(GetOffence()));
  Constant("VersionType", GOVSelectByPDFVersion::IsOfViewer(tested) ? PDFVersion::kViewer : PDFVersion::kPDF);
  Constant("ReferenceVersion", PDFVersion::kNumbers[tested - GOVSelectByPDFVersion::kAcrobat21]);
}

void GOVCheckPDFVersion::InterpretEntry(GOVOldEntry& entry) {
  const auto version = static_cast<Version>(entry.GetInteger(PDFVersion::kOldVersionTag));
  // Returns without putting a text, since such a version has no place in kOldNumbers.
  if (version < GOVSelectByPDFVersion::kAcrobat21 || version > GOVSelectByPDFVersion::kAcrobat7) return;
  const std::int32_t required = entry.GetInteger(PDFVersion::kOldOperatorTag, GComparatorBase::LessOrEqual);
  // The operator is read from the entry, so its range is tested before it indexes kOldOffences.
  // Less gives index 0, "more than or equal to"; a number out of range leaves that place in the
  // sentence empty.
  const bool isKnown = required >= GComparatorBase::Less && required <= GComparatorBase::Greater;
  entry.Put(PDFVersion::kReadout.Format(
      GOVSelectByPDFVersion::IsOfViewer(version) ? PDFVersion::kOldViewer : PDFVersion::kOldPDF,
      isKnown ? PDFVersion::kOldOffences[required - GComparatorBase::Less].ToString() : GString(),
      PDFVersion::kOldNumbers[version - GOVSelectByPDFVersion::kAcrobat21]));
}

const GOVRegistration<GOVCheckPDFVersion> kRegisterCheckPDFVersion;
