#pragma once

#include "PDFObjectActions/support/colour/GOVColorLibrary.h"
#include "PDFObjectActions/support/spots/GOVSpotSpaceChange.h"

// Gives spot colours an alternate space of CMYK with the inks that a table names for them. The table of process colours
// comes last; a space with a colorant that none has stays.
class GOVChangeRemapAltCS final : public GOVClass<GOVChangeRemapAltCS, GOVSpotSpaceChange> {
 public:
  // The first library that has a name counts.
  using Libraries = GTable<GOVCMYKColorLibrary>;

  explicit GOVChangeRemapAltCS(const Libraries& libraries = {GOVCMYKColorLibrary()});

 private:
  void Fields(GOVFields& f) override;
  Replacement ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space, GOColorUse) override;
  const GOVCMYKColorEntry* FindInks(const GBuffer& colorant) const;

  static inline const GText kName{494050, "Remap alternate color space to CMYK"};
  static inline const GText kFinding{4309992, "Remapped alternate color space"};

  Libraries libraries_;
};
