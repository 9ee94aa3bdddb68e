/*
 * Keeps the notes of an annotated report in a dictionary of their own in its private data, made on
 * first use. The functions fetch it anew and don't depend on each other's order, but
 * GrSaveReplacedEntries has to run before the report writes its own entries.
 */
#include "ReportGenerationLayer/annotated/GrAnnotatedReportData.h"

#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"

namespace {

GADict GetOrMakeIndirectDict(const GADict& parent, const GInternedName& key) {
  if (!parent.Get(key).Is(kGADict)) parent.Put(key, GADict(parent.GetDoc(), kGAIndirect));
  return parent.GetDict(key);
}

void CopyEntry(const GADict& source, const GADict& target, const GInternedName& key) {
  GAObject value = source.Get(key);
  // Removing the key clears a note from an earlier run, so that its absence tells that the
  // document had no such entry.
  if (value.IsNull()) return target.Remove(key);
  GADeepCloneStrategy strategy;
  // An indirect value is shared by reference, which needs both dictionaries in one document; a
  // direct one gets its own copy.
  if (!value.IsIndirect()) value.ReplaceWithCopy(strategy, target.GetDoc());
  target.Put(key, value);
}

}  // namespace

GADict GrGetAnnotatedReportDict(const GADoc& report) {
  return GetOrMakeIndirectDict(GetReportPrivateDict(report), "AnnotatedReport"_name);
}

void GrSetAnnotatedReportVersion(const GADoc& report) {
  GrGetAnnotatedReportDict(report).Put("AnnotatedReportVersion"_name, GANumber(report, 1));
}

void GrSetAnnotatedReportSecurity(const GADoc& report, GrAnnotatedReportSettings::Security security) {
  const bool mayPrint = security == GrAnnotatedReportSettings::Security::kLowResolutionPrinting;
  GrGetAnnotatedReportDict(report).Put(
      "ReportSecurity"_name, GAName(report, mayPrint ? "LowResolutionPrintingAllowed"_name : "EditingNotAllowed"_name));
}

void GrSaveReplacedEntries(const GADoc& report) {
  const GADict saved = GetOrMakeIndirectDict(GrGetAnnotatedReportDict(report), "RestoreEditDocumentKeys"_name);
  const GADict data = GetReportPrivateDict(report);
  for (const GInternedName& key :
       {"ReportDatabase"_name, "FileInfo"_name, "PreflightEngine"_name, "ReportingApplication"_name}) {
    CopyEntry(data, saved, key);
  }
  // This one lies in the catalog and not in the private data.
  CopyEntry(report.GetRoot(), saved, "PageMode"_name);
}
