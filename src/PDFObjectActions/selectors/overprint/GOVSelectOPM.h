#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

enum GOVOverprintMode : std::int32_t { kGOVStandardOverprint = 0, kGOVNonzeroOverprint = 1 };

// Selects what overprints in the given mode, or in the other one. The two sides matter for paths and texts only.
class GOVSelectOPM final : public GOVClass<GOVSelectOPM, GOVDefaultSelect> {
 public:
  explicit GOVSelectOPM(bool fill = true, bool stroke = true, GOVOverprintMode mode = kGOVStandardOverprint,
                        bool ifNotEqual = false);
  GString GetDescription() const override;
  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;
  bool SelectImageInterface(GOImageInterface& image) override;
  bool SelectShading(GOShading& shading) override;

 private:
  void Fields(GOVFields& f) override;
  bool Judge(const GOElement& element, bool fill, bool stroke) const;

  bool fill_, stroke_;
  GOVOverprintMode mode_;
  bool ifNotEqual_;
};
