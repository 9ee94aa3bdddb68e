/*
 * Passes changes on to a certificate and then notifies the observers, so that they find the new
 * value when they ask. The setters for type, zones and texts first read the present value and
 * return early when it is equal, while those for the result and the data skip that comparison.
 */
#include "VeltracePDFCoreLayer/tools/GvwtCertificateTool.h"

void GvwtCertificateTool::SetTypeInfo(const GvwCertificateID& id) {
  const GvwCertificateID& current = certificate_.GetCertificateID();
  // Only the version and the description are compared and set; other parts of the given ID have no
  // effect here.
  if (current.version == id.version && current.description == id.description) return;
  certificate_.SetTypeVersion(id.version);
  certificate_.SetTypeDescription(id.description);
  NotifyChanged();
}

void GvwtCertificateTool::SetZones(std::uint32_t zones) {
  std::uint32_t current = 0;
  certificate_.GetZones(current);
  if (current == zones) return;
  certificate_.SetZones(zones);
  NotifyChanged();
}

void GvwtCertificateTool::SetStatementDescription(const GString& text) {
  GString current;
  certificate_.GetStatementDescription(current);
  if (current == text) return;
  certificate_.SetStatementDescription(text);
  NotifyChanged();
}

void GvwtCertificateTool::SetStateDescription(const GString& text) {
  GString current;
  certificate_.GetStateDescription(current);
  if (current == text) return;
  certificate_.SetStateDescription(text);
  NotifyChanged();
}

void GvwtCertificateTool::SetResult(GvwCertificateResult result) {
  certificate_.SetResult(result);
  NotifyChanged();
}

void GvwtCertificateTool::SetData(const GInternedName& name, const GBuffer& bytes, GvwDataStorage storage) {
  certificate_.SetData(name, bytes, storage);
  NotifyChanged();
}

void GvwtCertificateTool::RemoveData(const GInternedName& name) {
  certificate_.RemoveData(name);
  NotifyChanged();
}
