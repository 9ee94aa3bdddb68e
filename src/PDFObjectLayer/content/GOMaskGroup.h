#pragma once

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOForm.h"

// Whether the content is that of an opacity mask's own group, not of a form inside it.
inline bool GOIsMaskGroup(const GOFormContent& content) {
  const GOContent* const around = content.GetForm() ? content.GetForm()->GetParent() : nullptr;
  return around && around->IsKind(GOObjectKind::kSoftMaskContent);
}
