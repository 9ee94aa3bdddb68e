#pragma once

#include "PDFObjectActions/selectors/colour/GOVSelectColorSpaceBase.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "colour/GCICCProfile.h"

// Selects what is painted in an ICCBased space with the profile of the document's PDF/X output intent.
class GOVSelectICCDiffOutputIntent final : public GOVClass<GOVSelectICCDiffOutputIntent, GOVSelectColorSpaceBase> {
 public:
  explicit GOVSelectICCDiffOutputIntent(bool fill = true, bool stroke = true);
  // Whose output intent counts. Not stored.
  void SetStandard(GOPDFXSupport::StandardCode standard) { standard_ = standard; }
  bool SelectDocument(GODocument& document) override;
  bool MatchesSpace(GOColorSpaceResource& space) override;

 private:
  // An embedded profile is known by its ID, or as another edition, and one that is referred to by the digest of all its
  // bytes.
  struct Identity {
    GBuffer profileID, md5;
    GCICCProfileRef profile;
  };

  static inline const GText kName{433295,
                                  "Select objects of which ICC profile is equal to ICC profile in PDF/X Output Intent"};

  GOPDFXSupport::StandardCode standard_ = GOPDFXSupport::kPDFX1a2001;
  GOVWork<Identity> output_;
};
