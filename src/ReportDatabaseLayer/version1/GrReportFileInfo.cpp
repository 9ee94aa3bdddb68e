/*
 * Gathers the facts about a checked file, either from the document itself or from the "FileInfo"
 * dictionary of a report, and writes them in the layout that it reads. ReadFrom and WriteTo mirror
 * each other, so a key changed in one has to change in the other. Dates go under two keys, and
 * reading prefers the raw form because it can still be formatted later.
 */
#include "ReportDatabaseLayer/version1/GrReportFileInfo.h"

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/values/GrReportText.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// A date stands twice: as the document had it, and as people read it.
GString ReadReportDate(const GADict& dict, const GInternedName& rawKey, const GInternedName& shownKey) {
  const GString raw = GrFileFacts::ReadTextEntry(dict, rawKey);
  return raw.IsEmpty() ? GrFileFacts::ReadTextEntry(dict, shownKey) : raw;
}

// A text that can't be formatted goes under the shown key alone, and ReadReportDate finds it there
// through its fallback.
void WriteReportDate(const GADict& dict, const GInternedName& rawKey, const GInternedName& shownKey,
                     const GString& date) {
  GString shown = date;
  if (GrFormatPDFDateTime(shown, true)) GrFileFacts::WriteTextEntry(dict, rawKey, date);
  GrFileFacts::WriteTextEntry(dict, shownKey, shown);
}

}  // namespace

GrReportFileInfo::GrReportFileInfo(const GODocument& document, bool fromReport) {
  const GADoc& doc = document.GetGADocRefConst();
  if (!fromReport) {
    // The relative path and the profile stay empty on this way; they come in through the setters.
    facts_ = GrFileFacts::Collect(doc, GRangeSet());
    return;
  }
  // ReadFrom fills member by member, so an exception halfway keeps what was read before it.
  try {
    ReadFrom(doc.GetRoot().GetDict("NVRL:Norvane"_name).GetDict("FileInfo"_name));
  } catch (const GAException&) {
    // A report without it tells nothing.
  }
}

void GrReportFileInfo::ReadFrom(const GADict& stored) {
  facts_.ReadInfoEntries(stored);
  facts_.ReadIdentity(stored);
  relativePath_ = GrFileFacts::ReadTextEntry(stored, "Relative DIPath"_name);
  facts_.creationDate = ReadReportDate(stored, "Creation Date2"_name, "Creation Date"_name);
  facts_.modificationDate = ReadReportDate(stored, "Modification Date2"_name, "Modification Date"_name);
  profile_ = {GrFileFacts::ReadTextEntry(stored, "PDF Profile Name"_name),
              GrFileFacts::ReadTextEntry(stored, "PDF Profile Author"_name),
              GrFileFacts::ReadTextEntry(stored, "PDF Profile Company"_name)};
}

// Fills a new dictionary before putting it in, so no key of an older "FileInfo" stays behind.
void GrReportFileInfo::WriteTo(const GADoc& doc, const GADict& target) const {
  const GADict dict(doc, kGAIndirect);
  facts_.WriteIdentity(dict);
  WriteReportDate(dict, "Creation Date2"_name, "Creation Date"_name, facts_.creationDate);
  WriteReportDate(dict, "Modification Date2"_name, "Modification Date"_name, facts_.modificationDate);
  facts_.WriteInfoEntries(dict);
  GrFileFacts::WriteTextEntry(dict, "PDF Profile Name"_name, profile_.name);
  GrFileFacts::WriteTextEntry(dict, "PDF Profile Author"_name, profile_.author);
  GrFileFacts::WriteTextEntry(dict, "PDF Profile Company"_name, profile_.company);
  GrFileFacts::WriteTextEntry(dict, "Relative DIPath"_name, relativePath_);
  target.Put("FileInfo"_name, dict);
}

GString GrReportFileInfo::FormatDateText(const GString& date, bool keepZone) {
  GString text = date;
  GrFormatPDFDateTime(text, keepZone);
  return text;
}

// Without formatting, keepZone has no effect and the stored text comes back.
GString GrReportFileInfo::GetCreationDateText(bool formatted, bool keepZone) const {
  return formatted ? FormatDateText(facts_.creationDate, keepZone) : facts_.creationDate;
}

GString GrReportFileInfo::GetModificationDateText(bool formatted, bool keepZone) const {
  return formatted ? FormatDateText(facts_.modificationDate, keepZone) : facts_.modificationDate;
}
