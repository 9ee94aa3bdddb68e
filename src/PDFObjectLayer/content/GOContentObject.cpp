/*
 * Objects reach their content through its shared link; without a parent, or once the link is cut,
 * MarkContentModified does nothing.
 */
#include "PDFObjectLayer/content/GOContentObject.h"

#include "PDFObjectLayer/content/GOContent.h"

void GOContentLink::Free() { delete target_; }

GOContentObject::~GOContentObject() = default;

void GOContentObject::SetParent(GOContent* parent) { parent_ = parent ? parent->link_ : GOContentLink(); }

void GOContentObject::MarkContentModified() {
  if (GOContent* parent = GetParent()) parent->SetModified();
}
