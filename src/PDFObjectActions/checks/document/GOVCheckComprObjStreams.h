#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document whose objects are compressed, which no reader before PDF 1.5 knows.
class GOVCheckComprObjStreams final : public GOVClass<GOVCheckComprObjStreams, GOVDefaultCheck>,
                                      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // As PDF/X reads it, what only the structure tree holds may be compressed.
  explicit GOVCheckComprObjStreams(bool forPDFX = false);
  GString GetDescription() const override { return (forPDFX_ ? kForPDFX : kName).ToString(); }
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("CheckAccordingPDFX", 1, forPDFX_); }
  void InterpretEntry(GOVOldEntry& entry) override { entry.Put(kReadout.ToString()); }

  static inline const GText kName{492985, "Check object compression"};
  static inline const GText kForPDFX{492986, "Check if object compression is PDF/X compliant"};
  static inline const GText kFinding{4309109, "Objects are compressed"};
  static inline const GText kReadout{309109, "Objects are compressed"};

  bool forPDFX_;
};
