#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

class GADoc;

// Reports a document whose file has something in front of its header.
class GOVCheckHeaderGarbage final : public GOVClass<GOVCheckHeaderGarbage, GOVFindSelected<GOVAt::kDocument>>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckHeaderGarbage();

 private:
  static inline const GText kName{494575, "Check for unreadable data in front of the PDF header signature"};
  static inline const GText kFinding{4309725, "Document has unreadable data in front of the PDF header signature"};
};

// Reports a document whose header does not show transfer programs that the file is binary.
class GOVCheckHighASCIIBytesInHeader final
    : public GOVClass<GOVCheckHighASCIIBytesInHeader, GOVFindSelected<GOVAt::kDocument>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckHighASCIIBytesInHeader();

 private:
  static inline const GText kName{494580, "Check if document has enough high-ASCII bytes in the PDF header"};
  static inline const GText kFinding{4309730, "Document is missing required high-ASCII bytes in PDF header"};
};

// Reports a document whose file goes on behind its end marker.
class GOVCheckTrailingGarbage final : public GOVClass<GOVCheckTrailingGarbage, GOVDefaultCheck>,
                                      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckTrailingGarbage();
  static bool HasGarbage(const GADoc& doc);
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{473540, "Check for garbage after the PDF End-Of-File marker %%EOF"};
  static inline const GText kFinding{4310630, "Document contains garbage after the PDF End-Of-File marker %%EOF"};
};
