#pragma once

#include <vector>

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

class GADoc;
class GAXRef;
class GAXRefOriginal;
struct GAObjRef;

// Reports where the bytes of the file, as it was read, are not written as PDF/A demands or exceed its limits.
class GOVCheckPDFAFileStructure final : public GOVClass<GOVCheckPDFAFileStructure, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckPDFAFileStructure(GOPDFXSupport::PDFALevel level = GOPDFXSupport::kPDFA1b);
  void CheckDocument(GODocument& document) override;
  void CheckBeginPage(GOPage& page) override;
  void CheckBeginContent(GOContent& content) override;

 private:
  void Fields(GOVFields& f) override { f("Version", 1, level_); }
  bool IsPDFA1() const { return GOPDFAStandardCode(level_) == GOPDFXSupport::kPDFA1; }
  void CheckSections(const std::vector<GAXRef*>& sections);
  void CheckObjects(const GADoc& doc, const GAXRefOriginal& table);
  void CheckObjectSyntax(const GADoc& doc, const GAXRefOriginal& table, const GAObjRef& ref);

  GOPDFXSupport::PDFALevel level_;
};
