#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Has the next save write the whole file anew, also where an update was asked for, when its bytes are not as a standard
// demands. That mends all of them, so that checks behind it need not look. For PDF/A, contents that save too many
// states, name missing properties, hold numbers like "--5" or show nothing in a font that is not embedded are written
// anew, too: viewers bear these, and what is written has none. What somebody signed stays as it is, and the checks say
// what is wrong with it. Only the sets of the standards have it.
class GOVChangeFileStructure final : public GOVClass<GOVChangeFileStructure, GOVDefaultChange> {
 public:
  explicit GOVChangeFileStructure(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFA1);
  Result ChangeDocument(GODocument& document) override;
  Result ChangeBeginContent(GOContent& content) override;

 private:
  bool IsPDFA() const { return standard_ == GOPDFXSupport::kPDFA1 || standard_ == GOPDFXSupport::kPDFA2; }
  bool IsWellWritten(GODocument& document) const;

  static inline const GText kName{473690, "Write a file anew whose bytes are not as its standard demands"};
  static inline const GText kFinding{4310795, "File is written anew, since its bytes were not as the standard demands"};

  GOPDFXSupport::StandardCode standard_;
};

// Selects a document, and all that it holds, unless its next save writes the whole file anew.
class GOVSelectKeptBytes final : public GOVClass<GOVSelectKeptBytes, GOVDocumentAnswer> {
 public:
  GOVSelectKeptBytes() : GOVClass({.name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kShares}) {}
  bool Judge(GODocument& document) override;

 private:
  static inline const GText kName{473691, "Select if the file is not written anew"};
};
