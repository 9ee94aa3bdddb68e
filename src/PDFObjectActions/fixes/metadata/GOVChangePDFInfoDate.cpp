/*
 * Rewrites creation and modification dates whose year was written with five digits. MendYear gives
 * a new text only for such a date, so an empty text means that there is nothing to do.
 * ChangeDocument reads both dates, writes the mended ones and names them in a single finding,
 * whereas InterpretRecord may put two readouts for one older record.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangePDFInfoDate.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

// Empty when the date has no such year.
GString MendYear(const GString& text) {
  constexpr std::int32_t kReadFiveDigits = 2;
  GDateTime date = GDateTime::Now();  // its zone stays where the text names none
  GBuffer mended;
  // A date that is read in any other way, or not at all, leaves the text empty.
  if (date.FromPDFString(GBuffer::FromStdString(text.ToUTF8())) == kReadFiveDigits) date.ToPDFString(mended);
  return GString::FromUTF8(mended.View());
}

}  // namespace

GOVChangePDFInfoDate::GOVChangePDFInfoDate()
    : GOVClass({.id = 2072,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentInfo | GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument}) {}

GOVEdit::Result GOVChangePDFInfoDate::ChangeDocument(GODocument& document) {
  // Both are read first: writing one brings the other into step.
  const GString creation = MendYear(document.GetMergedInfoEntry("CreationDate"_name));
  const GString modification = MendYear(document.GetMergedInfoEntry("ModDate"_name));
  // Dates that are in order are not written again.
  if (creation.IsEmpty() && modification.IsEmpty()) return kUnchanged;
  if (!creation.IsEmpty()) document.SetInfoEntry("CreationDate"_name, creation);
  if (!modification.IsEmpty()) document.SetInfoEntry("ModDate"_name, modification);
  const GText both[] = {kModification, kCreation};
  // If only the creation date was mended, the finding names that one; if both were, it takes the
  // two names from the array.
  Finding().Value("DateType", creation.IsEmpty()       ? GOVValue(kModification)
                              : modification.IsEmpty() ? GOVValue(kCreation)
                                                       : GOVValue(both));
  return kChanged;
}

bool GOVChangePDFInfoDate::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kCreationTag = 17, kModificationTag = 20;
  GOVOldEntry entry(data);
  // The two flags are independent of each other, so a record can give both readouts or none.
  if (entry.GetBool(kCreationTag)) entry.AsFixed().Put(kCreationReadout.ToString());
  if (entry.GetBool(kModificationTag)) entry.AsFixed().Put(kModificationReadout.ToString());
  return true;
}

const GOVRegistration<GOVChangePDFInfoDate> kRegisterChangePDFInfoDate;
