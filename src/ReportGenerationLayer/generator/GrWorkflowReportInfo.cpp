/*
 * Turns the state of a document in the workflow into the localized texts of the report's workflow
 * chapter. Each half is filled in two steps, first the profile and then the document status,
 * because the mode set by the first decides what the second may say. The decision on the workflow
 * and the outgoing result are latched: once taken, later calls don't change them.
 */
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"

#include <utility>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/profiles/GmProfile.h"

namespace {

const GText kNotVeltraceText{45300, "Not Veltrace"};
const GText kNotPreflightedText{45301, "Not preflighted"};
const GText kWithErrorsText{45302, "Preflighted with errors"};
const GText kSuccessfulText{45303, "Preflighted successfully"};
const GText kEditedOutsideText{45304, "Edited outside the Veltrace PDF workflow"};
const GText kCorruptText{45305, "Corrupt"};
const GText kNotPreflightableText{45306, "Not preflightable"};
const GText kMatchText{45360, "Match"};
const GText kStricterText{45361, "Stricter"};
const GText kNoMatchText{45362, "No match"};

const GText& CompareWithRunProfile(GmProfile& recorded, GmProfile* ofRun) {
  if (!ofRun) return kNoMatchText;
  const GpetProfileComparison comparison = GpetCompareProfiles(recorded, *ofRun);
  // Equality is tested first, so a profile that is the same as the run's reads "Match" even if it
  // also counts as covering it.
  return comparison.same ? kMatchText : comparison.covers ? kStricterText : kNoMatchText;
}

}  // namespace

GString GrDocumentStatusText(GvpPreflightState status) {
  switch (status) {
    case GvpPreflightState::kNoHistory:
      return kNotVeltraceText.ToString();
    case GvpPreflightState::kNotPreflightable:
      return kNotPreflightableText.ToString();
    case GvpPreflightState::kNotPreflighted:
      return kNotPreflightedText.ToString();
    case GvpPreflightState::kErrors:
      return kWithErrorsText.ToString();
    // Warnings don't count against a document: it reads the same as one without findings.
    case GvpPreflightState::kWarnings:
    case GvpPreflightState::kSuccess:
      return kSuccessfulText.ToString();
    case GvpPreflightState::kEditedOutside:
      return kEditedOutsideText.ToString();
    case GvpPreflightState::kCorrupt:
      return kCorruptText.ToString();
  }
  // Reached by a value outside the enumeration, as the switch has no default.
  return GString();
}

void GrWorkflowReportInfo::Half::FillProfile(GmProfile* recorded, GmProfile* ofRun) {
  if (!recorded) {
    // This mode makes SetDocumentStatus say "Not preflightable" whatever status it is given.
    mode = kNoProfile;
    profileName = profileAuthor = profileCompany = GString("-");
    profileStatus = GString("no profile");
    return;
  }
  mode = kProfileKnown;
  profileName = recorded->GetName();
  profileAuthor = recorded->GetAuthor();
  profileCompany = recorded->GetCompany();
  profileStatus = CompareWithRunProfile(*recorded, ofRun).ToString();
}

void GrWorkflowReportInfo::Half::SetDocumentStatus(GvpPreflightState status) {
  // A half whose profile was never filled is still kNotFilled and is treated like one without a
  // profile.
  documentStatus = GrDocumentStatusText(mode == kProfileKnown ? status : GvpPreflightState::kNotPreflightable);
}

void GrWorkflowReportInfo::SetWorkflowState(WorkflowState state) {
  // After kAccepted a kRejected is ignored. Passing kUndecided settles nothing, so a later
  // decision still counts.
  if (workflowState_ == kUndecided) workflowState_ = state;
}

void GrWorkflowReportInfo::SetOutgoingResult(bool success) {
  // The flag starts as true, so a call does nothing until the run clears it; the first call after
  // that writes the text and sets the flag again.
  if (std::exchange(outgoingStatusSet, true)) return;
  outgoing.documentStatus = (success ? kSuccessfulText : kWithErrorsText).ToString();
}
