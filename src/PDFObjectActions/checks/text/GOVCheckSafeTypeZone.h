#pragma once

#include "PDFObjectActions/selectors/text/GOVSelectNotInSafeTypeZone.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports elements that reach into the margins of a page box.
class GOVCheckSafeTypeZone final : public GOVClass<GOVCheckSafeTypeZone, GOVFindSelected<GOVAt::kElement>> {
 public:
  explicit GOVCheckSafeTypeZone(const GOVSafeTypeZone& zone = {});
  void CheckBeginForm(GOForm&) override {}  // what it paints is judged, not its box

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override { SetSelector(std::make_unique<GOVSelectNotInSafeTypeZone>(zone_)); }

  static inline const GText kName{405130, "Check page safe type zone"};
  static inline const GText kFinding{4308610, "Graphic element overlaps page's safe type zone"};
  static inline const GText kReadout{308610, "Graphic element overlaps with page’s safe type zone"};

  GOVSafeTypeZone zone_;
};
