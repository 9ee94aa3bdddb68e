/*
 * Makes the PDF of an old report and embeds the findings, the profile and the file facts it was
 * made from. The findings are first interpreted into chapters, which are then written as pages;
 * the data is embedded and the document saved only after the pages have succeeded. The profile
 * also decides which empty chapters are left out.
 */
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/version1/GrReportDatabaseV1.h"
#include "ReportDatabaseLayer/version1/GrReportFileInfo.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoPDFReport.h"
#include "ReportGenerationLayer/version1/InterpreterReportPages.h"
#include "ReportGenerationLayer/version1/Texts.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

const GText kAlphaLabel{4523, "Alpha Version"}, kBetaLabel{4520, "Beta Version"};
const GText kCandidateLabel{4521, "Release Candidate"};

GString GetReleaseLabel() {
  const std::int32_t kind = GflFlavorData::Get() ? GflFlavorData::Get()->GetReleaseKind() : 0;
  if (kind == GflFlavorData::kAlpha) return kAlphaLabel.ToString();
  if (kind == GflFlavorData::kBeta) return kBetaLabel.ToString();
  if (kind == GflFlavorData::kReleaseCandidate) return kCandidateLabel.ToString();
  return kind == GflFlavorData::kFinal ? GrOldTexts::GetNeutral(GrOldTexts::kReleaseLabel) : GString();
}

// Without a name and a version this gives "UnknownApp 0.0".
GString GetProductAndVersion() {
  const GString& name = GrOldTexts::GetNeutral(GrOldTexts::kProductName);
  const GString& version = GrOldTexts::GetNeutral(GrOldTexts::kProductVersion);
  return (name.IsEmpty() ? GString("UnknownApp") : name) + GString(" ") +
         (version.IsEmpty() ? GString("0.0") : version);
}

// The chapters whose information the profile does not gather.
std::uint32_t GetChapterMask(const GmProfile* profile) {
  using Report = GOInterpreteDBtoPDFReport;
  constexpr std::pair<std::int32_t, std::uint32_t> kOldKeys[] = {
      {2002, Report::kDropFonts}, {2003, Report::kDropImages}, {2004, Report::kDropColors}, {2005, Report::kDropOPI}};
  // A profile of major version 1 drops nothing, so its empty chapters appear with their "No ..."
  // line.
  if (profile && profile->GetMajorVersion() == 1) return 0;
  std::uint32_t mask = 0;
  for (const auto& [key, bit] : kOldKeys) {
    GString text;
    // A missing key counts like a zero. If just key 2002 holds "1", the mask is 4 + 2 + 1 = 7, and
    // empty image, color and OPI chapters are dropped; without a profile it is 15.
    if (!profile || !profile->GetOldKeyText(key, text) || text.ToLong() == 0) mask |= bit;
  }
  return mask;
}

void EmbedInOldReport(const GADoc& doc, const GrReportDatabaseV1& database, const GmProfile* profile,
                      const GrReportFileInfo& fileInfo) {
  GrReportDatabaseV1(doc, false).CopyInto(database);
  const GADict data = GetReportPrivateDict(doc);
  // An empty dictionary goes in first. A profile of major version 1 then replaces it, while any
  // other is stored beside it as JobProfile2, so this line must stay ahead of the Put below.
  data.Put("JobProfile"_name, GADict(doc, kGAIndirect));
  if (profile) {
    GmProfile copy(doc);
    copy.CopyFrom(*profile);
    data.Put(profile->GetMajorVersion() == 1 ? "JobProfile"_name : "JobProfile2"_name, copy.GetDictionary());
  }
  fileInfo.WriteTo(doc, data);
}

}  // namespace

bool GrCreatePDFReportDocument(const GPathName& path, GrReportDatabaseV1& database, const GmProfile* profile,
                               GrReportFileInfo fileInfo) {
  const GProgressScope all(1);
  const InterpreterReportInfo info{fileInfo.GetDocumentPath(), path.GetParent(), GetReleaseLabel(),
                                   GetProductAndVersion(), GrOldTexts::GetNeutral(GrOldTexts::kProductText)};
  // A relative path can be worked out only between two absolute ones; otherwise the document path
  // is used as it is.
  const bool isAbsolute = !info.documentPath.IsRelative() && !path.IsRelative();
  fileInfo.SetRelativePath(
      (isAbsolute ? GPathName::MakeRelative(info.documentPath, info.reportFolder) : info.documentPath).GetColonPath());
  // The passed flag is dropped here: errors found in the checked document do not make writing its
  // report a failure.
  const auto chapters =
      GOInterpreteDBtoPDFReport().MakeReport(database, fileInfo, GetChapterMask(profile), nullptr).chapters;
  GODocument report;
  const bool isWritten = GTry([&] {
    const GProgressScope pages(0.5);
    WriteInterpreterReportPages(report, chapters, info);
  });
  // Leaves before Save, so nothing has been written to the path yet.
  if (!isWritten) return true;
  const GProgressScope saving(0.5);
  EmbedInOldReport(report.GetGADocRefConst(), database, profile, fileInfo);
  report.Save(GADocSaveParams(GADocSaveParams::kMerge, path));
  return false;
}
