#pragma once

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"

// While it lives, no permissions are asked for: the library changes what is its own in a document.
class GOOwnChangeScope : GNonCopyable {
 public:
  GOOwnChangeScope();
  ~GOOwnChangeScope();
};

// Throws unless the current document allows these changes to the object. What lies elsewhere is none of it, such as the
// picture of a finding that a check paints for its report.
inline void GOCheckPermissionFor(const GAObject& object, std::uint32_t required) {
  const GODocument* document = GOContextStack::GetCurrentDocument();
  if (document && object.GetDoc() == document->GetGADocRefConst()) document->CheckPermission(required);
}
