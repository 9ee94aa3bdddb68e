/*
 * Keeps an observer's subscriptions so that its destructor can take them back, from the last to
 * the first. Without a workflow Subscribe remembers nothing, and one set later does not learn of
 * the type.
 */
#include "VisitorFrameworkLayer/certification/GvwClientMessage.h"

#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

GvwClientObserver::~GvwClientObserver() {
  GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  if (!workflow) return;
  for (std::int32_t i = types_.GetCount() - 1; i >= 0; --i) workflow->RemoveObserver(*this, types_[i]);
}

void GvwClientObserver::Subscribe(const GBuffer& type) {
  if (GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance()) {
    workflow->AddObserver(*this, type);
    types_.Append(type);
  }
}
