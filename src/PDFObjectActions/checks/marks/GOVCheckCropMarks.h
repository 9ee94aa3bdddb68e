#pragma once

#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports pages whose trim or bleed box lies elsewhere than the marks drawn for it. Marks that stand alone may be those
// of either box.
class GOVCheckCropMarks final : public GOVClass<GOVCheckCropMarks, GOVDefaultCheck> {
 public:
  explicit GOVCheckCropMarks(const GOCropMarksSupport& finder = {}, bool trimMarks = true, bool bleedMarks = true);
  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  void CheckBeginPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override {
    finder_.Fields(f, GetVisitorID(), "CheckTrimMarks", trimMarks_, "CheckBleedMarks", bleedMarks_);
  }

  GOCropMarksSupport finder_;
  bool trimMarks_, bleedMarks_;
};
