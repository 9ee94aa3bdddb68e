#pragma once

#include <unordered_map>

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"
#include "pdf-core/objects/GAStream.h"

// Reports each XMP packet that can't be read: on the object that it describes, or else on the document.
class GOVCheckMetadataWellFormed final : public GOVClass<GOVCheckMetadataWellFormed, GOVDefaultCheck>,
                                         public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckMetadataWellFormed();
  void BeginRun() override { isMalformed_.Reset(); }
  void EndRun() override { isMalformed_.Reset(); }
  void CheckDocument(GODocument& document) override;
  void CheckBeginPage(GOPage& page) override;
  void CheckXObject(GOXObject& object) override;
  void CheckAnnotation(GOAnnotation& annotation) override;
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  void CheckMetadataOf(const GADict& dict);
  bool IsMalformed(const GAStream& stream);

  static inline const GText kName{433250, "Check if XMP metadata is well-formed"};
  static inline const GText kFinding{4310352, "XMP metadata stream that is not well-formed has been found"};

  GOVWork<std::unordered_map<GAStream, bool>> isMalformed_;  // of those that were met
};
