/*
 * Copies an unknown operator's object through the cloning constructor and shows it to a visitor
 * under Guard, which takes care of failures.
 */
#include "PDFObjectLayer/content/GOUnknownObject.h"

#include "PDFObjectLayer/core/GOVisitor.h"

std::unique_ptr<GOContentObject> GOUnknownObject::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOUnknownObject>(*this, strategy);
}

void GOUnknownObject::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitUnknownObject(*this); });
}
