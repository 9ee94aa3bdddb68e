#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

class GADoc;

// Reports where the bytes of the file, as it was read, are not written as PDF/A demands or exceed its limits, colour
// spaces that do, entries of pages that it forbids, and a document without the tags that a level "a" needs. Where the
// next save writes all bytes anew it leaves out how they are written.
class GOVCheckPDFAFileStructure final : public GOVClass<GOVCheckPDFAFileStructure, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckPDFAFileStructure(GOPDFXSupport::PDFALevel level = GOPDFXSupport::kPDFA1b);
  // Whether all bytes are as they should be, whatever the limits say. It ends at the first that is not.
  static bool IsWellWritten(const GADoc& doc, GOPDFXSupport::StandardCode standard);
  void CheckDocument(GODocument& document) override;
  void CheckBeginPage(GOPage& page) override;
  void CheckBeginContent(GOContent& content) override;
  void CheckColorSpace(GOColorSpaceResource& space) override;

 private:
  void Fields(GOVFields& f) override { f("Version", 1, level_); }
  bool IsPDFA1() const { return GOPDFAStandardCode(level_) == GOPDFXSupport::kPDFA1; }

  GOPDFXSupport::PDFALevel level_;
};
