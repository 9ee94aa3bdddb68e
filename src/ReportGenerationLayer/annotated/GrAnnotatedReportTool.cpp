/*
 * Turns a request for an annotated report into one run of the generator. It checks the input,
 * reads the settings, collects the passwords that are needed from the two callbacks, and
 * translates the generator's outcome into its own status. Whatever stops it ends in a null
 * document, in some cases with a reason kept for the caller.
 */
#include "ReportGenerationLayer/annotated/GrAnnotatedReportTool.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "ReportGenerationLayer/annotated/GrAnnotatedReportGenerator.h"

namespace {

// The comma expression registers the factory while static objects are initialised and then yields
// true to set the constant.
[[maybe_unused]] const bool kHasAnnotatedReportTool =
    (GrReportToolManager::Register(
         GrReportKind::kAnnotatedReport,
         []() -> std::unique_ptr<GrReportTool> { return std::make_unique<GrAnnotatedReportTool>(); }),
     true);

const GText kSettingsNotRead{10100004,
                             "The settings \"%1\" could not be read to their end. They may ask for a protected report, "
                             "so none was made."};
const GText kNoReportPassword{10100005, "The settings ask for a protected report, but name no password."};
const GText kProtected{10100006,
                       "The document is protected against changes. Open it with its owner password to get an annotated "
                       "report."};

}  // namespace

std::unique_ptr<GODocument> GrAnnotatedReportTool::Refuse(const GLngMessage& reason) {
  reason_ = reason;
  return nullptr;
}

std::unique_ptr<GODocument> GrAnnotatedReportTool::CreateReport(const GrCreateReportInfo& info, std::int32_t& status) {
  // Set first, so that the refusals before Generate report this status and no reason is left from
  // an earlier call.
  status = kNotMade;
  reason_ = GLngMessage();
  if (!info.document || info.outputPath.IsEmpty() || info.settingsPath.IsEmpty()) return nullptr;
  auto settings = std::make_unique<GrAnnotatedReportSettings>(info.settingsPath);
  if (!settings->AreUnderstood()) {
    return Refuse(GLngMessage(kSettingsNotRead).AddArgString(info.settingsPath.GetText()));
  }
  // Worked out before the settings are moved into the generator, after which the pointer here is
  // null.
  const bool needsReportPassword = settings->changeSecurity && settings->reportPassword.IsEmpty();
  GrAnnotatedReportGenerator generator(info, std::move(settings));
  generator.SetProfile(info.profile);
  generator.SetWorkflowStatus(info.workflowStatus);

  GBuffer password;
  if (needsReportPassword) {
    if (!reportPassword_ || !reportPassword_(password)) return Refuse(GLngMessage(kNoReportPassword));
    generator.SetReportPassword(password);
  }
  if (generator.NeedsDocumentPassword()) {
    // An unset callback counts like one that has no password.
    if (!documentPassword_ || !documentPassword_(password)) return Refuse(GLngMessage(kProtected));
    generator.SetDocumentPassword(password);
  }
  generator.Generate();
  switch (generator.GetStatus()) {
    case GrAnnotatedReportGenerator::kWritten:
      status = kMade;
      return generator.TakeReport();
    case GrAnnotatedReportGenerator::kStillProtected:
      // This is the tool's own value, 3; the generator's enumerator of the same name is 2.
      status = kStillProtected;
      return Refuse(GLngMessage(kProtected));
    default:
      status = kNotGenerated;
      return nullptr;
  }
}
