/*
 * Renames spot colours by their suffix. The base class goes through the colorants and asks for
 * each new name, which is worked out from the old name and the chosen suffix alone.
 */
#pragma once

#include "PDFObjectActions/support/spots/GOVRenameColorants.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"

// Gives the names of spot colours that have a suffix another one, or takes it off.
class GOVChangeSpotSuffix final : public GOVClass<GOVChangeSpotSuffix, GOVRenameColorants> {
 public:
  // Up to kGOVNoSuffix.
  explicit GOVChangeSpotSuffix(GOVSpotSuffix suffix = kGOVSuffixCV);
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override { f.Choice("Suffix", 1, suffix_, kGOVSuffixCV, kGOVNoSuffix); }
  // The finding depends on the setting, so it is chosen again whenever the fields change.
  void FieldsChanged() override { SetFinding(suffix_ == kGOVNoSuffix ? kRemoved : kChangedSuffix); }
  // Taking the suffix off is written as version 3, and the other choices, which version 2 can
  // hold, stay with that.
  std::int32_t WriteVersion(std::int32_t) const override { return suffix_ == kGOVNoSuffix ? 3 : 2; }
  std::optional<GBuffer> MakeNewName(const GBuffer& name) override { return GOVWithSpotSuffix(name, suffix_); }

  static inline const GText kName{492710, "Change spot color suffix"};
  static inline const GText kChangeTo{492711, "Change spot color suffix to %1"};
  static inline const GText kRemove{492713, "Remove spot color suffix"};
  static inline const GText kRemoved{4310616, "Removed spot color suffix"};
  static inline const GText kChangedSuffix{4309106, "Changed spot color suffix"};
  static inline const GText kReadout{309106, "Changed spot color suffix"};

  GOVSpotSuffix suffix_;
};
