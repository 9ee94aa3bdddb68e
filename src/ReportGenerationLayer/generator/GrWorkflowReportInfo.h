#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightState.h"

class GmProfile;

// In the current language; empty for an unknown one.
GString GrDocumentStatusText(GvpPreflightState status);

// The texts of a report's chapter on the workflow: how the document stood before a run and after it. The run fills it.
class GrWorkflowReportInfo {
 public:
  enum Mode : std::int32_t { kNoProfile = 0, kNotFilled = 1, kProfileKnown = 2 };
  struct Half {
    // With the profile that the document names, and how that stands to the one of the run. Both may be null.
    void FillProfile(GmProfile* recorded, GmProfile* ofRun);
    // After the profile: without one a document can't be preflighted.
    void SetDocumentStatus(GvpPreflightState status);

    bool inWorkflow = false;
    Mode mode = kNotFilled;
    GString profileName, profileAuthor, profileCompany;
    GString profileStatus, documentStatus;
  };
  // Whether there is an outgoing document.
  enum WorkflowState : std::int32_t { kRejected = 0, kUndecided = 1, kAccepted = 2 };

  // Only the first decision counts.
  void SetWorkflowState(WorkflowState state);
  bool IsAccepted() const { return workflowState_ == kAccepted; }
  // Becomes the status of the outgoing document, once, and only after `outgoingStatusSet` was cleared.
  void SetOutgoingResult(bool success);

  Half incoming, outgoing;
  GTable<GString> actions;
  bool outgoingStatusSet = true;

 private:
  WorkflowState workflowState_ = kUndecided;
};
