/*
 * Decides whether a document must be preflighted again, starts, changes or ends its history, and
 * stores there what the run found. Prepare comes before the run: it judges the table of visitors,
 * has Decide set skips_ and certifies_, and only then touches the history. When the run can be
 * skipped it returns the report that the document carries. Finish comes after the run and relies
 * on these flags. What it stores, such as the mark for current findings and the digest of the
 * colour settings, is what Decide reads the next time.
 */
#include "LibraryCommon/history/GPrVeltraceRun.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrConfig.h"
#include "LibraryCommon/GPrProcessInfo.h"
#include "LibraryCommon/GPrReportStats.h"
#include "LibraryCommon/run/GPrRunContext.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/old/GmtOldKeys.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeRemoveVWInfo.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "colour/GCColorManipulation.h"

namespace {

const GText kWasPreflighted{307114, "Veltrace PDF was already preflighted, re-preflighting was not necessary"};
// AddMessage puts one of the reasons after this, which is why they begin in lower case.
const GText kBecause{307115, "Document was preflighted, because"};
const GText kHadActions{307116, "the session contained actions"};
const GText kNotBefore{307117, "it was not preflighted before"};
const GText kOtherVersion{307118, "the software versions are different"};
const GText kOtherProfile{307119, "the Veltrace Preflight Profile differs from the new Preflight Profile"};
const GText kSomePages{307143, "only some of its pages were asked for"};
const GText kNotCurrent{307144, "what the last preflight found may no longer hold"};
const GText kPreflighted{307145, "Document was preflighted"};
const GText kStarted{307124, "Started Veltrace PDF workflow"};
const GText kChangedProfile{307126, "Changed Veltrace Preflight Profile to new Preflight Profile"};
const GText kStricterProfile{307142,
                             "because the Veltrace PDF was already preflighted using a stricter Preflight Profile"};

GPathName MakeTemporaryPath() {
  GPathName path;
  GFileSystem::CreateUniqueFilePath(
      GPathName(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), GPathName("SavedDB.rdb")), path);
  return path;
}

// Whether these checks would find the same after the next save, which adds a session to the history. It also gives a
// file of another program identifiers and dates, and mends its form. What lies outside the document may come and go.
bool OutlivesSave(const GOVTable& table, bool isFileAsSaved) {
  constexpr std::int32_t kFilesForOPI = 1205, kWebAddresses = 4762;
  const auto& visitors = table.GetVisitors();
  // One such check is enough for false, while a table without checks gives true. Visitors of other
  // families don't matter here.
  return std::none_of(visitors.begin(), visitors.end(), [&](const auto& visitor) {
    if (visitor->GetVisitorFamily() != GOVFamily::kCheck) return false;
    const std::int32_t id = visitor->GetVisitorID();
    return id == kFilesForOPI || id == kWebAddresses || visitor->GetCertifyFlags() == GOVCertify::kVeltracePDF ||
           (!isFileAsSaved && visitor->GetProcessingStrategy().AcceptsTypes(GOVKinds::kDocument));
  });
}

// What a check thinks of a colour may hang on the ICC profiles of the host. Those count that are in use, whatever has
// become of their files.
GBuffer DigestColorSettings(std::int32_t engine) {
  const GCColorManipulation& settings = *GCColorManipulation::Instance();
  GBuffer all, digest;
  // One round for images and one for the rest. A round that is not in effect adds nothing, and
  // each that is adds its own flag, so the same values in the other round give another digest.
  for (const bool first : {false, true}) {
    const std::int32_t kind = first ? 0 : GCObjectInfo::kImage;
    if (!settings.GetEffectiveState(first)) continue;
    for (const std::int32_t family : GDCICCProfiles::kFamilies) {
      for (const bool source : {false, true}) {
        const GCICCProfileRef profile = settings.GetDefaultProfile(family, source, kind);
        // The family is added even without a profile, so that a missing profile changes the digest
        // too.
        all.AppendBuffer(GBuffer::FromLong(family));
        if (profile) all.AppendBuffer(profile->GetMD5());
      }
    }
    for (const std::int32_t value :
         {std::int32_t{first}, engine, std::int32_t{settings.GetConversionFlag()}, settings.GetInheritedValue(first),
          settings.GetSourceProfilePolicy(first), settings.GetDestinationProfilePolicy(first)}) {
      all.AppendBuffer(GBuffer::FromLong(value));
    }
  }
  // With neither round in effect the digest stays empty, whatever the engine is.
  if (!all.IsEmpty()) GMD5HexDigest(all, digest);
  return digest;
}

bool IsSuccessful(GvpPreflightState state) {
  return state == GvpPreflightState::kWarnings || state == GvpPreflightState::kSuccess;
}

// Profiles are compared by what they check. What this one fixes may still be to be done.
bool FixesAnew(GmProfile& profile, const GmProfile& recorded) {
  // Profiles of version 3 keep the switch for their fixes elsewhere than older ones, so each kind
  // is asked in its own way.
  const bool fixes =
      GpetIsProfileVersion3(profile) ? GpetGeneralFixesEnabled(profile) : GmtOldKeys(profile).AppliesFixes();
  return fixes && !profile.HasContentOf(recorded);
}

// They are not compared by what they gather for the report, either.
bool GathersMore(const GOVTable& table, GmProfile& recorded) {
  // Compiles the recorded profile into a table of its own and looks for informing visitors that it
  // lacks. If the new table has A and B and the recorded one only A, the answer is true; the other
  // way round it is false.
  GOVTable former;
  GvVariableContext noVariables(false);
  GpetCompileProfile(former, recorded, noVariables);
  return std::ranges::any_of(table.GetVisitors(), [&](const auto& visitor) {
    const auto isSame = [&](const auto& other) { return other->GetVisitorID() == visitor->GetVisitorID(); };
    return visitor->GetVisitorFamily() == GOVFamily::kInform && std::ranges::none_of(former.GetVisitors(), isSame);
  });
}

}  // namespace

// Version 0 throws, and version 1 gives only the path, with null for the databases, so callers
// that need these must make sure of the version first. Otherwise the databases come back opened,
// with the document's sign-offs linked to them.
GPrEmbeddedReport GPrExtractPreflightReport(const GADoc& doc) {
  constexpr std::int32_t kOldVersion = 1;
  const GProgressScope progress(1);
  GvpPreflightData& data = GvpPreflightData::Get(doc);
  const GPathName path = MakeTemporaryPath();
  const std::int32_t version = data.ExtractReportDatabase(path);
  if (version == 0) throw GDCException(NLM_E_EMBEDDED_REPORT);
  if (version == kOldVersion) return {path, nullptr};
  GPrEmbeddedReport report{GPathName(), std::make_shared<GrReportDatabaseSet>()};
  report.databases->OpenDatabase(path, true);
  data.GetSignOffs().LinkTo(*report.databases);
  report.databases->SetDocument(doc);
  return report;
}

// Works on a copy, so the info of the run stays as it was. Only the outgoing status is read again,
// for example after a sign-off has changed the preflight result.
std::shared_ptr<GrWorkflowReportInfo> GPrRenewWorkflowInfo(const GrWorkflowReportInfo& ofRun, const GADoc& doc) {
  const auto report = std::make_shared<GrWorkflowReportInfo>(ofRun);
  report->outgoing.SetDocumentStatus(GvpPreflightData::Get(doc).GetPreflightState());
  return report;
}

// Whether there is a history is noted here, so the object must be made before anything starts or
// ends one. IsUnderWorkflow uses document_, which therefore has to be declared before
// wasUnderWorkflow_.
GPrVeltraceRun::GPrVeltraceRun(GPrConfig& configuration, GPrProcessInfo& info, GmProfile* profile, bool isWholeDocument)
    : configuration_(configuration),
      info_(info),
      document_(*info.GetDocument()),
      profile_(profile),
      isWholeDocument_(isWholeDocument),
      wasUnderWorkflow_(IsUnderWorkflow()),
      mayChangeProfile_(configuration.GetVeltraceWFParams().flag || info.GetAllowProfileChange()) {}

bool GPrVeltraceRun::IsUnderWorkflow() const {
  return GvwCertifyWorkflowInterface::Instance()->IsVeltraceDocument(document_.GetGADocRef());
}

// The order matters. Decide needs outlivesSave_ and writes its message into the info that
// CreateReportInfo makes, and the incoming profile and state must be read before UpdateWorkflow
// can replace them.
std::shared_ptr<GrReportDatabaseSet> GPrVeltraceRun::Prepare(GOVTable& table) {
  outlivesSave_ = OutlivesSave(table, GvpPreflightData::Get(document_.GetGADocRef()).IsFileAsSaved());
  CreateReportInfo();
  if (wasUnderWorkflow_) GvpPreflightData::Get(document_.GetGADocRef()).GetSignOffs().TakeOut();
  Decide(table);
  std::shared_ptr<GrReportDatabaseSet> embedded;
  if (skips_) {
    // An abort and the library's own exceptions pass unchanged, and are caught first for that. Any
    // other GException becomes NLM_E_EMBEDDED_REPORT, with its cause attached.
    try {
      embedded = GPrExtractPreflightReport(document_.GetGADocRef()).databases;
    } catch (const GAbortException&) {
      throw;
    } catch (const GLCException&) {
      throw;
    } catch (const GException& exception) {
      throw GDCException(NLM_E_EMBEDDED_REPORT, exception);
    }
  }
  UpdateWorkflow();
  // Can be told only after UpdateWorkflow, by comparing with the state noted in the constructor.
  if (wasUnderWorkflow_ && !IsUnderWorkflow()) ReportRemoval(table);
  if (!wasUnderWorkflow_ && !IsUnderWorkflow()) info_.SetWorkflowInfo(nullptr);
  return embedded;
}

// Makes an info only when a history is to start, or to be kept where there is one; AddMessage and
// Finish do nothing for the report without it. The accepted state is provisional, as Finish sets
// the final one.
void GPrVeltraceRun::CreateReportInfo() {
  const std::int32_t kind = configuration_.GetVeltraceWFParams().kind;
  if (kind != GPrVeltraceWFParams::kStart && !(kind == GPrVeltraceWFParams::kKeep && wasUnderWorkflow_)) return;
  const auto report = std::make_shared<GrWorkflowReportInfo>();
  report->SetWorkflowState(GrWorkflowReportInfo::kAccepted);
  report->incoming.inWorkflow = wasUnderWorkflow_;
  if (wasUnderWorkflow_) {
    GvpPreflightData& data = GvpPreflightData::Get(document_.GetGADocRef());
    report->incoming.FillProfile(data.GetProfile().get(), profile_);
    report->incoming.SetDocumentStatus(data.GetPreflightState());
  }
  info_.SetWorkflowInfo(report);
}

void GPrVeltraceRun::Decide(const GOVTable& table) {
  std::shared_ptr<GmProfile> recorded;
  // Unless there are both a recorded profile and a new one, these values stay. The document then
  // counts as not preflighted, and nothing is skipped.
  GpetProfileComparison comparison{false, false};
  auto state = GvpPreflightState::kNoHistory;
  bool isSameProfile = false, isCurrentReport = false, hasActions = false, gathersMore = false;
  if (wasUnderWorkflow_) recorded = GvpPreflightData::Get(document_.GetGADocRef()).GetProfile();
  if (recorded && profile_) {
    GvpPreflightData& data = GvpPreflightData::Get(document_.GetGADocRef());
    comparison = GpetCompareProfiles(*recorded, *profile_);
    // The name counts too: a profile with the same checks under another name is a change, if
    // changes are allowed.
    isSameProfile = comparison.same && recorded->GetName() == profile_->GetName();
    state = data.GetPreflightState();
    isCurrentReport = data.GetReportDatabaseVersion() == 2;
    hasActions = FixesAnew(*profile_, *recorded);
    gathersMore = comparison.covers && GathersMore(table, *recorded);
  }
  // Going from a recorded profile to none is a change as well, but from none to none is not.
  isProfileChange_ = mayChangeProfile_ && !isSameProfile && (profile_ || recorded);

  const GPrMutators::Inspection found = configuration_.GetMutators().InspectMutators();
  hasActions |= found.hasActions;
  const bool wasPreflighted = IsSuccessful(state) || state == GvpPreflightState::kErrors;
  // A stricter profile can stand for the new one only if it succeeded, since its errors need not
  // be errors of the new one. With the same profile, a result with errors can be reused too.
  const bool isCoveredOnly = !comparison.same && comparison.covers && IsSuccessful(state);
  const bool isAsFound = isWholeDocument_ && (comparison.same || isCoveredOnly) && wasPreflighted && isCurrentReport &&
                         !hasActions && !gathersMore && !isProfileChange_;
  const std::int32_t kind = configuration_.GetVeltraceWFParams().kind;
  // A history that ends takes its report and sign-offs along.
  if (isAsFound && kind != GPrVeltraceWFParams::kStop) {
    const GvpPreflightData& data = GvpPreflightData::Get(document_.GetGADocRef());
    // Even a matching result is reused only if the same checks would still hold after a save, the
    // findings are marked as current and the colour settings have the digest stored with them.
    skips_ = outlivesSave_ && data.AreFindingsCurrent() &&
             data.GetColorSettings() == DigestColorSettings(configuration_.GetColorEngine());
  }

  // Further checks or variables would make the result depend on more than the profile that the
  // history records.
  const bool qualifies = profile_ && !found.hasChecks && !GpetProfileUsesVariables(*profile_);
  // With a history, the result is stored if the profile may change or is the same one. A run with
  // another profile and no leave to change it leaves the stored result alone. Without a history,
  // only a start stores one.
  certifies_ = kind != GPrVeltraceWFParams::kStop && isWholeDocument_ && !skips_ && qualifies &&
               (wasUnderWorkflow_ ? mayChangeProfile_ || isSameProfile : kind == GPrVeltraceWFParams::kStart);
  // The first reason that applies is told, so the order is one of precedence: a document never
  // preflighted is not also said to have another profile. AddMessage passes over it when the run
  // is skipped or the profile changes.
  const GText* reason = !wasPreflighted                   ? &kNotBefore
                        : hasActions                      ? &kHadActions
                        : !comparison.same || gathersMore ? &kOtherProfile
                        : !isCurrentReport                ? &kOtherVersion
                        : !isWholeDocument_               ? &kSomePages
                        : isAsFound                       ? &kNotCurrent
                                                          : nullptr;
  AddMessage(isCoveredOnly, reason);
}

// Adds at most one line to the report's actions. The reason may be null, and then the plain
// message is used.
void GPrVeltraceRun::AddMessage(bool isCoveredOnly, const GText* reason) {
  GrWorkflowReportInfo* report = info_.GetWorkflowInfo();
  if (!report) return;
  const auto join = [](const GString& first, const GString& second) { return first + GString(" ") + second; };
  if (!wasUnderWorkflow_) {
    if (configuration_.GetVeltraceWFParams().kind == GPrVeltraceWFParams::kStart) {
      report->actions.Append(kStarted.ToString());
    }
  } else if (skips_) {
    const GString& text = kWasPreflighted.ToString();
    report->actions.Append(isCoveredOnly ? join(text, kStricterProfile.ToString()) : text);
  } else if (isProfileChange_) {
    report->actions.Append(kChangedProfile.ToString());
  } else {
    report->actions.Append(reason ? join(kBecause.ToString(), reason->ToString()) : kPreflighted.ToString());
  }
}

void GPrVeltraceRun::UpdateWorkflow() {
  GvwCertifyWorkflowInterface& workflow = *GvwCertifyWorkflowInterface::Instance();
  const GADoc& doc = document_.GetGADocRef();
  const std::int32_t kind = configuration_.GetVeltraceWFParams().kind;
  if (wasUnderWorkflow_) {
    if (kind == GPrVeltraceWFParams::kStop) return workflow.RemoveAllCertificates(doc);
    // Who looks at some pages again with the document's own profile voids nothing.
    if (skips_ || !mayChangeProfile_ || !(isProfileChange_ || certifies_)) return;
  } else {
    if (kind != GPrVeltraceWFParams::kStart) return;
    workflow.StartWorkflow(doc);
  }
  try {
    // The profile may be null here; a recorded one then gives way to none.
    GvpPreflightData::Get(doc).SetProfile(profile_);
  } catch (...) {
    // A history that began without its profile would take no result of a later run.
    if (!wasUnderWorkflow_) workflow.RemoveAllCertificates(doc);
    throw;
  }
}

void GPrVeltraceRun::ReportRemoval(GOVTable& table) {
  table.EnsureLeadingSelection();  // for what follows, as if nothing stood before it
  // The history is gone by now. This visitor only reports it, and stands first in the table.
  auto removal = std::make_unique<GOVChangeRemoveVWInfo>();
  removal->SetReportOnly(true);
  removal->SetMode(GrWarningLevel::kCaution);
  table.InsertVisitor(0, std::move(removal));
}

// The findings are used only if this run certifies. After a skipped run certifies_ is false, so
// the stored report stays as it is.
void GPrVeltraceRun::Finish(const std::shared_ptr<GrReportDatabaseSet>& findings) {
  const GADoc& doc = document_.GetGADocRef();
  const bool isUnderWorkflow = IsUnderWorkflow();
  if (certifies_ && isUnderWorkflow) {
    GvpPreflightData& data = GvpPreflightData::Get(doc);
    data.SetReportDatabase(GPrSaveReportDatabaseToTempFile(*findings));
    // The sign-offs have to be linked before the statistics are generated, or errors already
    // accepted would count in the result.
    data.GetSignOffs().LinkTo(*findings);
    GPrReportStatsGenerator stats(*findings);
    stats.Generate();
    // What failed may succeed next time, as when a font is there by then.
    const bool hasFailures =
        stats.GetCount(GrItemKind::kFailure) > 0 || stats.GetCount(GrItemKind::kNonCriticalFailure) > 0;
    data.SetColorSettings(DigestColorSettings(configuration_.GetColorEngine()));
    // If this is false, the next Decide will not skip the preflight, even with the same profile.
    data.SetFindingsCurrent(outlivesSave_ && !hasFailures);
    data.SetPreflightResult(static_cast<GvpPreflightState>(stats.GetResultCode()), stats.MakeResultSummary());
  }
  GrWorkflowReportInfo* report = info_.GetWorkflowInfo();
  if (!report) return;
  report->outgoing.inWorkflow = isUnderWorkflow;
  // Stays false without a history, so the outcome is then rejected. With one, the stored state
  // decides, also when this run stored nothing: warnings are accepted, errors rejected.
  bool isSuccess = false;
  if (isUnderWorkflow) {
    GvpPreflightData& data = GvpPreflightData::Get(doc);
    report->outgoing.FillProfile(data.GetProfile().get(), profile_);
    report->outgoing.SetDocumentStatus(data.GetPreflightState());
    isSuccess = IsSuccessful(data.GetPreflightState());
  }
  report->SetWorkflowState(isSuccess ? GrWorkflowReportInfo::kAccepted : GrWorkflowReportInfo::kRejected);
  report->SetOutgoingResult(isSuccess);
}
