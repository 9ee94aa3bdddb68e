#pragma once

#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets the trim box, the bleed box or both to what the marks on each page say.
class GOVChangeSetBoxFromMarks final : public GOVClass<GOVChangeSetBoxFromMarks, GOVDefaultChange> {
 public:
  explicit GOVChangeSetBoxFromMarks(const GOCropMarksSupport& finder = {}, bool setTrimBox = true,
                                    bool setBleedBox = true);
  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  Result ChangeBeginPage(GOPage& page) override;

 private:
  void Fields(GOVFields& f) override {
    finder_.Fields(f, GetVisitorID(), "SetTrimBox", setTrimBox_, "SetBleedBox", setBleedBox_);
  }

  GOCropMarksSupport finder_;
  bool setTrimBox_, setBleedBox_;
};
