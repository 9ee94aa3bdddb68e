/*
 * Fills in creation and modification dates that the Info dictionary or XMP lacks. ChangeDocument
 * first asks whether a date is missing in the places given by readFrom_. If so, FindDateToAdd
 * looks at both places for each date, and what it returns is written through SetInfoEntry.
 * InterpretRecord turns older report entries into readable text.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentDates.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

namespace {

// Empty when it is not missing. A packet that can't be read is never written, so it misses nothing.
GString FindDateToAdd(GODocument& document, const GInternedName& key, const GBuffer& now) {
  const GString info = document.GetInfoEntry(key), xmp = document.GetXMPInfoEntry(key);
  // Without an Info date the one in XMP is taken over, and the present is used if there is none
  // either.
  if (info.IsEmpty()) return xmp.IsEmpty() ? GString::FromUTF8(now.View()) : xmp;
  const GOXMPMetadata* packet = document.GetXMPMetadata(false);
  // A document without a packet counts as lacking the date, so its Info date is used below.
  if (!xmp.IsEmpty() || (packet && !packet->IsWellFormed())) return GString();
  // An Info entry that can't be read as a date is not passed on; the present replaces it.
  const bool isDate = GDateTime().FromPDFString(GBuffer::FromStdString(info.ToUTF8())) != 0;
  return isDate ? info : GString::FromUTF8(now.View());
}

}  // namespace

GOVChangeDocumentDates::GOVChangeDocumentDates(GOVMetadataSource::Location readFrom)
    : GOVClass({.id = 3111,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kDocumentInfo | GOVCertify::kXMP,
                .kinds = GOVKinds::kDocument}),
      readFrom_(readFrom) {}

GOVEdit::Result GOVChangeDocumentDates::ChangeDocument(GODocument& document) {
  const auto missing = GOVMetadataSource::FindMissingDates(document, readFrom_);
  if (!missing.creation && !missing.modification) return kUnchanged;
  GBuffer now;
  // Taken once, so that two dates filled from the clock are equal.
  GDateTime::Now().ToPDFString(now);
  // Both are read first: writing one fills in the other.
  const GString creation = FindDateToAdd(document, "CreationDate"_name, now);
  const GString modification = FindDateToAdd(document, "ModDate"_name, now);
  if (creation.IsEmpty() && modification.IsEmpty()) return kUnchanged;
  if (!creation.IsEmpty()) document.SetInfoEntry("CreationDate"_name, creation);
  if (!modification.IsEmpty()) document.SetInfoEntry("ModDate"_name, modification);
  GTable<GString> dates;
  if (!creation.IsEmpty()) dates.Append(creation);
  // Equal dates are listed once. The list has at least one entry here, since two empty dates
  // returned above.
  if (!modification.IsEmpty() && modification != creation) dates.Append(modification);
  Finding()
      .Value("DateType", GOVMetadataTexts::NameDates(!creation.IsEmpty(), !modification.IsEmpty()))
      .Value("ChangedDate", dates.GetCount() > 1 ? GOVValue(dates) : GOVValue(dates[0]));
  return kChanged;
}

bool GOVChangeDocumentDates::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kModificationTag = 20, kCreationTag = 23;
  GOVOldEntry entry(data);
  const bool creation = entry.GetBool(kCreationTag), modification = entry.GetBool(kModificationTag);
  const GText& line = !modification ? kCreationReadout : creation ? kBothReadout : kModificationReadout;
  // With neither flag set, `line` is the creation text, but an empty string is put instead.
  entry.AsFixed().Put(creation || modification ? line.ToString() : GString());
  return true;
}

const GOVRegistration<GOVChangeDocumentDates> kRegisterChangeDocumentDates;
