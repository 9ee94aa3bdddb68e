#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

namespace {

std::unique_ptr<GvwCertifyWorkflowInterface>& TheWorkflow() {
  static auto& instance = *new std::unique_ptr<GvwCertifyWorkflowInterface>;
  return instance;
}

}  // namespace

GvwCertifyWorkflowInterface* GvwCertifyWorkflowInterface::Instance() { return TheWorkflow().get(); }

void GvwCertifyWorkflowInterface::SetInstance(std::unique_ptr<GvwCertifyWorkflowInterface> instance) {
  TheWorkflow() = std::move(instance);
}
