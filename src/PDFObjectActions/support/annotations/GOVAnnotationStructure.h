#pragma once

#include "PDFObjectLayer/document/GONumberTree.h"

// The structure of a tagged document as far as it names annotations, which would keep removed ones in the file. Good
// for one run.
class GOVAnnotationStructure {
 public:
  // Of an annotation that is on no page any more.
  void Forget(const GADict& annotation);

 private:
  GSharedObject<GONumberTree> elements_;  // by the numbers of what they hold
};
