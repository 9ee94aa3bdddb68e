#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Has the next save write the whole file anew, also where an update was asked for, when its bytes are not as a standard
// demands. That mends all of them, so that checks behind it need not look. Only the sets of the standards have it.
class GOVChangeFileStructure final : public GOVClass<GOVChangeFileStructure, GOVDefaultChange> {
 public:
  explicit GOVChangeFileStructure(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFA1);
  Result ChangeDocument(GODocument& document) override;

 private:
  bool IsWellWritten(GODocument& document) const;

  static inline const GText kName{473690, "Write a file anew whose bytes are not as its standard demands"};
  static inline const GText kFinding{4310795, "File is written anew, since its bytes were not as the standard demands"};

  GOPDFXSupport::StandardCode standard_;
};
