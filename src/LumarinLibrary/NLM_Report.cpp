#include <optional>

#include "BasicFrameworkCoreLayer/text/GLanguageScope.h"
#include "LibraryCommon/GPrSupportedLanguages.h"
#include "LibraryCommon/GrReportTemplates.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/NLM_Frame.h"

std::int32_t NLM_CreateReportHandle(const NLM_CreateReportBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    GLCCheckHandleField(block->report);
    const GPathName path = GLCFilePath::Normalize(GLCFilePath::Read(block->path));
    GLCFilePath::CheckFileExists(path);
    GLCNewDocHandle(GVLGetDocumentManager()->OpenReport(path), block->report);
  });
}

std::int32_t NLM_DeleteReportHandle(NLM_ReportHandle* report) {
  return NLM_Call([=] {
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
    std::optional<GLanguageScope> scope;
    if (version > 1 && block->language) {
      const GString language = GLCStringFromCharPtr(block->language, NLM_ENCODING_ASCII);
      GPrCheckLanguage(language);
      scope.emplace(language);
    }
    GString name;
    const bool isPDFReport = GrIsPDFReportTemplate(path, name);
    block->isTemplate = isPDFReport || GrIsAnnotatedReportTemplate(path, name);
    if (!block->isTemplate) return;
    if (block->name) GLCBufferToBlock(GLCStringToBytes(name, block->encoding), block->name);
    if (version > 2) block->type = isPDFReport ? NLM_TEMPLATE_PDF_REPORT : NLM_TEMPLATE_ANNOTATED_REPORT;
  });
}
