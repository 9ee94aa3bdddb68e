/*
 * Flattens the file of a PDF for the host and, on request, writes a report about it. The request
 * block is checked and copied into a GVLFlattenInfo before anything else happens, so a wrong value
 * leaves the document alone. Then the colour setup goes to the flattener, the closed document
 * moves to a temporary copy, and the flattener works on the document's file. A failed run travels
 * as a status, not as an exception, so that its report can be written before the call ends with an
 * error.
 */
#include <algorithm>

#include "LibraryCommon/run/GPrRunContext.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLConfig.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "LumarinLibrary/GVLFlattener.h"
#include "LumarinLibrary/GVLFlattenerLog.h"
#include "LumarinLibrary/GVLNotificationCentre.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"

namespace {

void DemandOneOf(std::int32_t value, std::initializer_list<std::int32_t> known) {
  if (std::ranges::find(known, value) == known.end()) GLCThrow(NLM_E_ENUM_VALUE);
}

void DemandArgument(bool isRight) {
  if (!isRight) GLCThrow(NLM_E_ARGUMENT);
}

// The flattener's own non-zero code becomes the result of the call. Flatten does not use this for
// the run itself, whose failure turns into kFailed.
void DemandFlattenerSuccess(std::int32_t result) {
  if (result != 0) GLCThrow(result);
}

std::int32_t GVLFlattenerProgress(const GVLFlattenerSettings::Progress* progress, void*) {
  try {
    return GVLNotificationCentre::Instance()->ReportProgress(progress->percentage / 100, progress->page + 1,
                                                             progress->pageCount, NLM_OPERATION_FLATTEN);
  } catch (...) {  // nothing may cross the other library's frames
    return 1;
  }
}

struct GVLFlattenInfo {
  std::uint32_t key = 0;
  GVLFlattenerSettings settings;

  explicit GVLFlattenInfo(const NLM_FlattenBlock* block) {
    GLCCheckBlock(block);
    key = GLCGetDocHandleKey(block->pdf);
    const std::int32_t switches[] = {block->switchD, block->switchE, block->switchF, block->switchG};
    for (const std::int32_t value : switches) DemandOneOf(value, {0, 1});
    // The bounds 0 and 100 are allowed for settingA; settingB and settingC must be greater than 0,
    // so 0 itself is refused.
    DemandArgument(block->settingA >= 0 && block->settingA <= 100 && block->settingB > 0 && block->settingC > 0);
    // The field must not hold a handle yet, since WriteFlatteningReport puts a new one there.
    // Asking now spares a whole run that could not deliver its report.
    DemandArgument(GLCReadHandle(block->report) == 0);
    settings.values = {double{block->settingA}, double{block->settingB}, double{block->settingC}};
    // switchH is not among the four checked above: a value other than 1 counts as off instead of
    // raising an error.
    settings.switches = {switches[0] == 1, switches[1] == 1, switches[2] == 1, switches[3] == 1, block->switchH == 1};
    ReadColorTarget(block->colorTarget, block->targetProfile);
    if (block->images) ReadImageSettings(block->images);
    settings.progress = GVLFlattenerProgress;
  }

 private:
  void ReadColorTarget(std::int32_t target, const NLM_FilePath* profile) {
    if (target < NLM_FLATTEN_NO_TARGET || target > NLM_FLATTEN_PROFILE_TARGET) GLCThrow(NLM_E_ENUM_VALUE);
    if (target == NLM_FLATTEN_NO_TARGET) return;
    const bool needsProfile = target == NLM_FLATTEN_PROFILE_TARGET;
    // The path is optional for targets other than the profile target; only that one demands an
    // existing file with a valid ICC profile.
    const GPathName path = profile || needsProfile ? GLCFilePath::Read(profile) : GPathName();
    if (needsProfile) {
      GLCFilePath::CheckFileExists(path);
      if (!GCICCProfileRef(new GCICCProfile(path))->IsValid()) GLCThrow(NLM_E_NO_ICC_PROFILE);
    }
    settings.target = {target - 1, path};
  }

  // Kind 0 takes a value of 4 or 8, kind 1 a value from 1 to 100, and kind 5 a value from -1 to
  // 100. So 8 suits all three kinds, while 0 suits only kind 5.
  static void CheckImageSetting(std::int32_t kind, std::int32_t value) {
    constexpr std::int32_t kWithDepth = 0, kWithQuality = 1, kWithOptionalQuality = 5, kBest = 100;
    DemandOneOf(kind, {kWithDepth, kWithQuality, kWithOptionalQuality});
    DemandArgument(kind == kWithDepth ? value == 4 || value == 8
                                      : value >= (kind == kWithQuality ? 1 : -1) && value <= kBest);
  }

  void ReadImageSettings(const NLM_FlattenImages* block) {
    GLCCheckBlock(block);
    const NLM_FlattenImages images = *block;
    CheckImageSetting(images.kind1, images.value1);
    CheckImageSetting(images.kind2, images.value2);
    DemandOneOf(images.kind3, {0, 2, 3, 4});
    DemandOneOf(images.mode, {0, 1, 2});
    settings.images = {images.kind1, images.value1, images.kind2, images.value2, images.kind3, images.mode};
  }
};

// True as soon as either of the two object kinds lacks its state or one of the two default
// profiles of this family.
bool LacksColorConverters(std::int32_t family) {
  constexpr std::int32_t kNoImage = GCObjectInfo::kImage + 1;
  const GCColorManipulation& color = *GCColorManipulation::Instance();
  for (const std::int32_t kind : {GCObjectInfo::kImage, kNoImage}) {
    if (!color.GetEffectiveStateForKind(kind)) return true;
    if (!color.GetDefaultProfile(family, true, kind) || !color.GetDefaultProfile(family, false, kind)) return true;
  }
  return false;
}

void SetUpFlattenerColor() {
  const GPrConfig* config = GPrConfigurationManager::Instance()->GetCurrentConfiguration();
  const GDCColorManagement* colors = config ? config->GetColorManagement(GDCColorManagement::kImages) : nullptr;
  // A null config leaves colors null too, so passing this test also makes config usable below.
  if (!colors || std::ranges::any_of(GDCICCProfiles::kFamilies, LacksColorConverters)) {
    GLCThrow(NLM_E_COLOR_CONFIGURATION);
  }
  // In the order of the profiles.
  constexpr GVLWorkingSpace kSpaces[] = {GVLWorkingSpace::kGray, GVLWorkingSpace::kRGB, GVLWorkingSpace::kCMYK};
  for (std::size_t i = 0; i < std::size(kSpaces); ++i) {
    DemandFlattenerSuccess(GVLFlattenerSetWorkingSpace(kSpaces[i], colors->GetSecondProfiles().paths[i]));
  }
  const GString engine(config->GetColorEngine() == GCConverterFactory::kPlatform ? "Apple CMM" : "Adobe (ACE)");
  DemandFlattenerSuccess(GVLFlattenerConfigureColorManagement(engine, config->GetColorManagementFlag()));
}

GVLFlattenStatus Flatten(const GVLFlattenInfo& info) {
  // Comes first so that an incomplete colour configuration ends the call before the document is
  // touched.
  SetUpFlattenerColor();
  const bool startsHistory = GPrCheckCurrentConfiguration().GetVeltraceWFParams().kind == GPrVeltraceWFParams::kStart;
  const GSharedObject<GVLDocumentPdf> pdf = GVLGetDocumentManager()->GetPdf(info.key);
  const GLCDocument::WorkScope work(*pdf);
  // The flattener works on the file, not on the open document, so an open one is refused; unsaved
  // changes get a code of their own.
  if (pdf->IsOpen()) GLCThrow(pdf->GetLowLevelDocument().IsModified() ? NLM_E_NOT_SAVED : NLM_E_STILL_OPEN);
  GVLGetDocumentManager()->MovePdfToTemporaryCopy(info.key);
  DemandFlattenerSuccess(GVLFlattenerSetMakeVeltraceInfo(startsHistory));
  bool changed = false, flag = false;
  const std::int32_t result = GVLFlattenerFlattenFile(pdf->GetPath(), info.settings, changed, flag);
  pdf->SetFlattenerFlag(flag);
  // Done before the result is looked at: a failed run may have changed the file as well, and the
  // document must not go on with what it read earlier.
  if (changed || !pdf->IsFileUnchanged()) pdf->ReadFileAgain();
  if (result != 0) return GVLFlattenStatus::kFailed;
  return changed ? GVLFlattenStatus::kFlattened : GVLFlattenStatus::kNothingToDo;
}

void WriteFlatteningReport(std::uint32_t key, GVLFlattenStatus status, NLM_ReportHandle* field) {
  const GSharedObject<GVLDocumentPdf> pdf = GVLGetDocumentManager()->AcquirePdf(key);
  const GLCDocument::WorkScope work(*pdf);
  const auto databases = std::make_shared<GrReportDatabaseSet>();
  GVLWriteFlattenerLog(*databases, *pdf->GetModelDocument(), status);
  databases->GetDatabase(true)->Flush();
  const auto report = GMakeShared<GVLDocumentReportFragment>(databases);
  report->SetSourceDocument(pdf);
  report->SetFlatteningLogMode(static_cast<std::int32_t>(status));
  GLCNewDocHandle(GVLGetDocumentManager()->AddReport(report), field);
}

}  // namespace

std::int32_t NLM_Flatten(const NLM_FlattenBlock* block) {
  return NLM_Call([=] {
    const GVLFlattenInfo info(block);
    const GVLFlattenStatus status = Flatten(info);
    if (block->report) WriteFlatteningReport(info.key, status, block->report);
    if (status == GVLFlattenStatus::kFailed) GLCThrow(NLM_E_FLATTENING);
  });
}

// The answer is the same in every state; the frame only leaves the description behind.
std::int32_t NLM_FlattenTransparency() {
  NLM_Call([] { GLCThrow(NLM_E_NOT_IMPLEMENTED); });
  return NLM_E_NOT_IMPLEMENTED;
}
