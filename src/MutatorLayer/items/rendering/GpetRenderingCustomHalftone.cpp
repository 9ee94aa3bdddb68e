/*
 * Plugs a halftone check and its removal into GpetObjectKindItem, which calls both with a purpose;
 * the purpose goes on unchanged, so neither step chooses objects by itself.
 */
#include "MutatorLayer/itemcore/GpetObjectKindItem.h"
#include "PDFObjectActions/checks/rendering/GOVCheckHalftone.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHT.h"

namespace {

// Reports and removes custom halftones.
class GpetRenderingCustomHalftone final : public GpetItem<76, GpetObjectKindItem> {
 public:
  // The fourth fact is an old key, here 16202. The item for transfer functions passes kNoOldKey at
  // that place, because it imports its fix by itself.
  GpetRenderingCustomHalftone()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1013, .oldItem = 16002},
                 Facts{16001, 16003, 16004, 16202, kHeading, kRepair}) {}

 private:
  void CreateCheck(GpetList& list, GOVPurpose purpose) const override { list.Check<GOVCheckHalftone>(purpose); }
  void CreateFix(GpetList& list, GOVPurpose purpose) const override { list.Fix<GOVChangeRemoveHT>(purpose); }

  static inline const GText kName{204673, "Custom halftone"};
  static inline const GText kDescription{203781, "It may replace the screening that the printer has chosen."};
  static inline const GText kHeading{201612, "Custom halftone is used for"};
  static inline const GText kRepair{201654, "Remove custom halftones: %1"};
};

const GpetRegistration<GpetRenderingCustomHalftone> kRegisterRenderingCustomHalftone;

}  // namespace
