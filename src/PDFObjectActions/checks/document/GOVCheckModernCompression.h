#pragma once

#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports a document with a stream that is not compressed as well as it could be.
class GOVCheckModernCompression final
    : public GOVClass<GOVCheckModernCompression, GOVFindSelected<GOVAt::kDocumentEnd>>,
      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckModernCompression(bool ignoreUncompressed = false);

 private:
  void CreateMessages() override { Constant("IgnoreNonCompressed", ignoreUncompressed_); }
  void InterpretEntry(GOVOldEntry& entry) override { entry.Put(kReadout.ToString()); }

  static inline const GText kName{400460, "Check optimal compression"};
  static inline const GText kFinding{4301012, "Document does not use optimal compression mechanisms"};
  static inline const GText kReadout{301012, "Document does not use optimal compression mechanisms"};

  bool ignoreUncompressed_;
};

// Reports how many streams have their data in other files.
class GOVCheckExternalStreams final : public GOVClass<GOVCheckExternalStreams, GOVDefaultCheck>,
                                      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckExternalStreams();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{433130, "Check for external streams"};
  static inline const GText kFinding{4309980, "%Occurences% external streams have been found "};
};
