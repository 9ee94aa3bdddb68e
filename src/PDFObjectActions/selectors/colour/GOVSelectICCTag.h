#pragma once

#include "PDFObjectActions/support/colour/GOVICCTagging.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects paths, texts, images and shadings of which a colour is tagged as asked, or with `invert` is not.
// Where one profile is asked for, colours of other families are never selected.
class GOVSelectICCTag final : public GOVClass<GOVSelectICCTag, GOVDefaultSelect> {
 public:
  explicit GOVSelectICCTag(const GOVICCTagging& tagging = {}, bool invert = false);

  bool SelectElement(GOElement& element) override;
  bool CheckSettings(GString& message) const override { return tagging_.CheckSettings(message); }

 private:
  void Fields(GOVFields& f) override { tagging_.Fields(f, GetVisitorID(), 2); }
  bool TestColorSpace(const GOColorSpaceResource& space) const;
  bool MeetsRequirement(const GOColorSpaceResource* base) const;

  static inline const GText kName{473250, "Select by tagged ICC profile"};

  GOVICCTagging tagging_;
  bool invert_;
};
