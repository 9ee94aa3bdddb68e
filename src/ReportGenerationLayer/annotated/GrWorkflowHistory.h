#pragma once

class GADoc;
class GODocument;

// An annotated report is no further state of its document, so it leaves the workflow of that. What the document's
// history told stays in the report, in a small file of its own.

bool GrIsUnderWorkflow(const GADoc& doc);
void GrAttachWorkflowHistory(GODocument& report);
void GrEndWorkflow(const GADoc& report);

// Saves while it lives are none of the workflow.
class GrWorkflowPause {
 public:
  GrWorkflowPause();
  GrWorkflowPause(const GrWorkflowPause&) = delete;
  GrWorkflowPause& operator=(const GrWorkflowPause&) = delete;
  ~GrWorkflowPause();
};
