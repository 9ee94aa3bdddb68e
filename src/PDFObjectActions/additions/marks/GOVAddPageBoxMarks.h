#pragma once

#include "PDFObjectActions/additions/marks/GOPrinterMarkPainter.h"

// Draws lines at the corners of the trim box, the bleed box or both, which show where to cut. A page gets none for a
// box that it lacks.
class GOVAddPageBoxMarks final : public GOVClass<GOVAddPageBoxMarks, GOVDefaultAdd> {
 public:
  explicit GOVAddPageBoxMarks(bool trimMarks = true, bool bleedMarks = false,
                              GOPrinterMarkStyle style = kGOInDesignMarks);
  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { painter_.Reset(); }
  Result AddAtBeginPage(GOPage& page, Added& added) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  bool trimMarks_, bleedMarks_;
  GOPrinterMarkStyle style_;
  GOVWork<GOPrinterMarkPainter> painter_;
};

// Draws a target beyond the middle of each side of the trim box, by which the plates are brought into register.
class GOVAddRegistrationMarks final : public GOVClass<GOVAddRegistrationMarks, GOVDefaultAdd> {
 public:
  explicit GOVAddRegistrationMarks(GOPrinterMarkStyle style = kGOInDesignMarks);
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { painter_.Reset(); }
  Result AddAtBeginPage(GOPage& page, Added& added) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  GOPrinterMarkStyle style_;
  GOVWork<GOPrinterMarkPainter> painter_;
};
