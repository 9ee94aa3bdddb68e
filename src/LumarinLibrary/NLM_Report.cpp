/*
 * Opens, creates, saves and exports reports for the host, recognizes report templates and renews
 * the links of a report. Documents are reached by the key in their handle, through the document
 * manager. Saving and exporting gather checked paths and the key in a structure that the manager
 * then carries out, while single line reports and links go through the interface. Output paths
 * must be absolute; the extra paths may be left out, but must be absolute if given.
 */
#include <optional>

#include "BasicFrameworkCoreLayer/text/GLanguageScope.h"
#include "LibraryCommon/GPrProcessInfo.h"
#include "LibraryCommon/GPrSupportedLanguages.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "ReportDatabaseLayer/records/GrCategory.h"
#include "ReportDatabaseLayer/records/GrWarningLevel.h"
#include "ReportGenerationLayer/layout/GrReportTemplates.h"

namespace {

// Gives the path back as the host wrote it; normalizing is left to the caller.
GPathName ReadAbsolutePath(const NLM_FilePath* block) {
  const GPathName path = GLCFilePath::Read(block);
  if (path.IsRelative()) GLCThrow(NLM_E_ARGUMENT);
  return path;
}

GPathName ReadReportOutputPath(const NLM_FilePath* block) { return GLCFilePath::Normalize(ReadAbsolutePath(block)); }

// A null block and an empty path both mean that nothing was given. A relative path is still an
// error, and the result isn't normalized.
GPathName ReadOptionalAbsolutePath(const NLM_FilePath* block) {
  return block && !GLCFilePath::Read(block).IsEmpty() ? ReadAbsolutePath(block) : GPathName();
}

GrCategory GetLineCategory(std::int32_t kind) {
  switch (kind) {
    case NLM_LINE_FIX:
      return GrCategory::kFix;
    case NLM_LINE_FAILURE:
      return GrCategory::kFailure;
    case NLM_LINE_ANTICIPATED_FAILURE:
      return GrCategory::kAnticipatedFailure;
    case NLM_LINE_SIGN_OFF:
      return GrCategory::kSignOff;
    // Errors and warnings both end up here and are told apart by their level alone. An unknown
    // number is taken as a check too and not refused.
    default:
      return GrCategory::kCheck;
  }
}

// Hands the base what it needs to renew the links: the report's own path as the output, the PDF's
// model document, and the location as the base path.
struct GVLReportResetLinks : GPrReportResetLinks {
  GVLReportResetLinks(const GVLDocumentReport& report, const GVLDocumentPdf& pdf, const GPathName& location) {
    outputPath_ = report.GetPath();
    document_ = pdf.GetModelDocument();
    basePath_ = location;
  }
};

}  // namespace

std::int32_t NLM_CreateReportHandle(const NLM_CreateReportBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    // Comes before opening, as a report without a place for its handle could not be released by
    // the host.
    GLCCheckHandleField(block->report);
    const GPathName path = GLCFilePath::Normalize(GLCFilePath::Read(block->path));
    GLCFilePath::CheckFileExists(path);
    GLCNewDocHandle(GVLGetDocumentManager()->OpenReport(path), block->report);
  });
}

std::int32_t NLM_DeleteReportHandle(NLM_ReportHandle* report) {
  return NLM_Call([=] {
    // The key is taken from the handle, so the handle may go only after the manager has released
    // the report.
    GVLGetDocumentManager()->ReleaseReport(GLCGetDocHandleKey(report));
    GLCReleaseDocHandle(report);
  });
}

std::int32_t NLM_GetReportTemplateInfo(NLM_ReportTemplateBlock* block) {
  return NLM_Call([=] {
    using Block = NLM_ReportTemplateBlock;
    const std::int32_t version =
        GLCCheckBlockSize(block, {offsetof(Block, language), offsetof(Block, type), sizeof(Block)});
    const GPathName path = GLCFilePath::Read(block->path);
    // Lives to the end of the call, so that both template tests run in the chosen language. If
    // none is given it stays empty and the current language applies.
    std::optional<GLanguageScope> scope;
    if (version > 1 && block->language) {
      // The language is read as ASCII whatever the block's encoding says; that encoding is for the
      // name.
      const GString language = GLCStringFromCharPtr(block->language, NLM_ENCODING_ASCII);
      GPrCheckLanguage(language);
      scope.emplace(language);
    }
    GString name;
    const bool isPDFReport = GrIsPDFReportTemplate(path, name);
    // The second test runs only if the first one says no, and both use the same name variable.
    block->isTemplate = isPDFReport || GrIsAnnotatedReportTemplate(path, name);
    // For a file that is no template the call succeeds, and the name and type keep what the host
    // had there.
    if (!block->isTemplate) return;
    if (block->name) GLCBufferToBlock(GLCStringToBytes(name, block->encoding), block->name);
    if (version > 2) block->type = isPDFReport ? NLM_TEMPLATE_PDF_REPORT : NLM_TEMPLATE_ANNOTATED_REPORT;
  });
}

std::int32_t NLM_SaveReport(const NLM_SaveReportBlock* block) {
  return NLM_Call([=] {
    const std::int32_t version = GLCCheckBlockSize(block, {offsetof(NLM_SaveReportBlock, documentPath), sizeof *block});
    GVLReportSaveInfo info;
    info.outputPath = ReadReportOutputPath(block->path);
    // The two optional paths came together with version 2; for an older block they stay empty.
    if (version > 1) {
      info.sourcePath = ReadOptionalAbsolutePath(block->documentPath);
      info.reportLocation = ReadOptionalAbsolutePath(block->reportLocation);
    }
    info.key = GLCGetDocHandleKey(block->report);
    GVLGetDocumentManager()->SaveReport(info);
  });
}

std::int32_t NLM_ExportXMLReport(const NLM_ExportXMLBlock* block) {
  return NLM_Call([=] {
    using Block = NLM_ExportXMLBlock;
    const std::int32_t version =
        GLCCheckBlockSize(block, {offsetof(Block, xmlVersion), offsetof(Block, documentPath), sizeof(Block)});
    GVLReportXMLExportInfo info;
    info.outputPath = ReadReportOutputPath(block->path);
    info.key = GLCGetDocHandleKey(block->report);
    // With 0, or a block of version 1, the structure's initial values stay. The two limits are
    // then ignored as well, even if the host has set them.
    if (version > 1 && block->xmlVersion != 0) {
      // Only 1 and 2 are accepted, so 3 is an error and not silently replaced by the newest.
      if (block->xmlVersion != 1 && block->xmlVersion != 2) GLCThrow(NLM_E_ENUM_VALUE);
      info.xmlVersion = block->xmlVersion;
      info.itemLimit = block->itemLimit;
      info.locationLimit = block->locationLimit;
    }
    if (version > 2) info.sourcePath = ReadOptionalAbsolutePath(block->documentPath);
    GVLGetDocumentManager()->ExportXMLReport(info);
  });
}

std::int32_t NLM_CreateSingleLineReport(const NLM_SingleLineReportBlock* block) {
  return NLM_Call([=] {
    const std::int32_t version = GLCCheckBlockSize(block, {offsetof(NLM_SingleLineReportBlock, kind), sizeof *block});
    // Checked before the report is made, since nobody could release it without a handle.
    GLCCheckHandleField(block->report);
    const GPathName path = GLCFilePath::Read(block->documentPath);
    // Version 1 ends before the kind, and its lines count as errors.
    const std::int32_t kind = version > 1 ? block->kind : NLM_LINE_ERROR;
    // Only a warning gets the milder level. A fix or a sign-off, for instance, is entered with
    // kEnforce and differs from an error by its category.
    const GrWarningLevel level = kind == NLM_LINE_WARNING ? GrWarningLevel::kCaution : GrWarningLevel::kEnforce;
    auto databases = GVLGetInterface()->CreateSingleLineReport(path, block->code, GetLineCategory(kind), level);
    GLCNewDocHandle(GVLGetDocumentManager()->AddReportFromDatabase(std::move(databases), path), block->report);
  });
}

std::int32_t NLM_ResetReportLinksForReport(const NLM_ResetLinksBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GSharedObject<GVLDocumentReport> report =
        GVLGetDocumentManager()->GetReport(GLCGetDocHandleKey(block->report));
    const GSharedObject<GVLDocumentPdf> pdf = GVLGetDocumentManager()->AcquirePdf(GLCGetDocHandleKey(block->pdf));
    // Both documents are at work until the call ends, which covers FileChanged too. The scopes end
    // in reverse order, the PDF's first.
    const GLCDocument::WorkScope workOnReport(*report), workOnPdf(*pdf);
    const GPathName location = GLCFilePath::Normalize(GLCFilePath::Read(block->location));
    GVLGetInterface()->ResetReportLinks(GVLReportResetLinks(*report, *pdf, location));
    // Reached only if renewing the links didn't throw.
    report->FileChanged();
  });
}
