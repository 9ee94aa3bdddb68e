/*
 * Builds, copies and visits marks, and keeps their content informed of changes. The operands are
 * stored by GOMarkOperands, and each setter here adds the notice that the base leaves out.
 */
#include "PDFObjectLayer/content/GOMark.h"

#include "PDFObjectLayer/core/GORebind.h"

GOMark::GOMark(const GInternedName& tag, const GSharedObject<GOPropertiesResource>& resource, Kind kind)
    : GOMark(tag, kind) {
  SetPropertiesResource(resource);
}

GOMark::GOMark(const GInternedName& tag, const GAObject& properties, Kind kind) : GOMark(tag, kind) {
  SetProperties(properties);
}

GOMark::GOMark(const GOMark& source, GOCloneStrategy& strategy)
    : GOContentObject(source, strategy), GOMarkOperands(source, strategy), kind_(source.kind_) {}

std::unique_ptr<GOContentObject> GOMark::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOMark>(*this, strategy);
}

void GOMark::Accept(GOVisitor& visitor) {
  // Comes before VisitMark, so a replaced resource is in place when the visitor sees the mark. The
  // replacement goes through the setter and so counts as a change.
  GORebind(visitor, *this, GetPropertiesResource().Get(),
           [&](const GSharedObject<GOPropertiesResource>& replacement) { SetPropertiesResource(replacement); });
  visitor.Guard([&] { visitor.VisitMark(*this); });
}

void GOMark::SetProperties(const GAObject& properties) {
  // Without the qualifier this would call itself for ever.
  GOMarkOperands::SetProperties(properties);
  MarkContentModified();
}

void GOMark::SetPropertiesResource(const GSharedObject<GOPropertiesResource>& resource) {
  GOMarkOperands::SetPropertiesResource(resource);
  MarkContentModified();
}
