#pragma once

#include <vector>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"
#include "PDFObjectActions/support/marks/GOColorBarSupport.h"
#include "PDFObjectActions/support/marks/GOCropMarksSupport.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// The base of selectors that find marks on each page: they select the paths and the single sub-paths that lie in the
// box of one. Nothing inside patterns, glyphs and soft masks is selected.
class GOVSelectMarks : public GOVDefaultSelect {
 public:
  bool SelectBeginPage(GOPage& page) override;
  void AfterPage() override { marks_.Reset(); }
  bool SelectPath(GOPath& path) override;
  bool SelectSubPath(GOSubPath& path) override;

 protected:
  using GOVDefaultSelect::GOVDefaultSelect;

  // Their boxes on the page as it is shown, with what may stick out.
  virtual std::vector<GRect> FindMarks(GOPage& page) = 0;
  bool IsInMark(const GRect& box) const;

 private:
  struct Marks {
    std::vector<GRect> boxes;
    GOVRectGrid grid = GOVRectGrid();
  };
  GOVWork<Marks> marks_;
};

// Selects the lines that show where to cut the page.
class GOVSelectCropMarks final : public GOVClass<GOVSelectCropMarks, GOVSelectMarks> {
 public:
  explicit GOVSelectCropMarks(const GOCropMarksSupport& finder = {}, bool trimMarks = true, bool bleedMarks = true);
  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;

 private:
  void Fields(GOVFields& f) override;
  std::vector<GRect> FindMarks(GOPage& page) override;

  GOCropMarksSupport finder_;
  bool trimMarks_, bleedMarks_;
};

// Selects the targets by which the plates are brought into register.
class GOVSelectRegistrationMarks final : public GOVClass<GOVSelectRegistrationMarks, GOVSelectMarks> {
 public:
  explicit GOVSelectRegistrationMarks(const GOMarkDetectionSettings& colors = {.black = true});

 private:
  void Fields(GOVFields& f) override;
  std::vector<GRect> FindMarks(GOPage& page) override;

  GOMarkDetectionSettings colors_;
};

// Selects the patches of colour bars, with the lines and texts among them.
class GOVSelectColorBars final : public GOVClass<GOVSelectColorBars, GOVSelectMarks> {
 public:
  explicit GOVSelectColorBars(const GOColorBarSupport::PatchSizes& sizes = {}, double border = 2.2);
  bool SelectText(GOText& text) override;

 private:
  void Fields(GOVFields& f) override;
  std::vector<GRect> FindMarks(GOPage& page) override;

  GOColorBarSupport::PatchSizes sizes_;
  double border_;
};
