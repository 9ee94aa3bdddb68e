/*
 * Copies a PostScript operand through its cloning constructor and passes it to visitors inside
 * their guard.
 */
#include "PDFObjectLayer/elements/GOInlinePS.h"

#include "PDFObjectLayer/core/GOVisitor.h"

std::unique_ptr<GOContentObject> GOInlinePS::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOInlinePS>(*this, strategy);
}

void GOInlinePS::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitInlinePS(*this); });
}
