/*
 * Holds the one certification workflow of the process and the helpers that reach it, which do
 * nothing while none is set. GvwSuspendedEditLog ties a suspend to its resume by its lifetime: it
 * keeps a GADoc only when the suspend succeeded, and without one its destructor resumes nothing.
 */
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

#include "pdf-core/objects/GADoc.h"

namespace {

std::unique_ptr<GvwCertifyWorkflowInterface>& TheWorkflow() {
  // The holder is never destroyed, so destructors that run at program exit can still ask for the
  // instance.
  static auto& instance = *new std::unique_ptr<GvwCertifyWorkflowInterface>;
  return instance;
}

}  // namespace

GString GvwApplicationRecord::GetFullName() const { return longName + GString(" ") + GetShownVersion(); }

GvwCertifyWorkflowInterface* GvwCertifyWorkflowInterface::Instance() { return TheWorkflow().get(); }

void GvwCertifyWorkflowInterface::SetInstance(std::unique_ptr<GvwCertifyWorkflowInterface> instance) {
  TheWorkflow() = std::move(instance);
}

// SetBusy is told whether the busy time ends, so false begins it.
void GvwCertifyWorkflowInterface::BeginBusy() {
  if (Instance()) Instance()->SetBusy(false);
}

void GvwCertifyWorkflowInterface::EndBusy() {
  if (Instance()) Instance()->SetBusy(true);
}

GvwSuspendedEditLog::GvwSuspendedEditLog(const GADoc& doc) {
  GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  if (workflow && workflow->SuspendEditLogging(doc)) doc_ = std::make_unique<GADoc>(doc);
}

GvwSuspendedEditLog::~GvwSuspendedEditLog() {
  GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  if (!doc_ || !workflow) return;
  try {
    workflow->ResumeEditLogging(*doc_);
  } catch (...) {  // the log itself is whole; only what depends on it was not told
  }
}
