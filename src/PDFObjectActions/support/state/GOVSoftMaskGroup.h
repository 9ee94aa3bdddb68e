#pragma once

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOContentObject.h"

// Whether it is the group that a soft mask draws. A dictionary names it and no content, so that a state or marks of its
// own would reach no file; what it draws goes by itself.
inline bool GOVIsSoftMaskGroup(const GOContentObject& object) {
  const GOContent* const parent = object.GetParent();
  return parent && parent->IsKind(GOObjectKind::kSoftMaskContent);
}
