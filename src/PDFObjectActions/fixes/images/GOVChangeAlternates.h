#pragma once

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

enum class GImageResampleMethod : std::int32_t;

// Gives images an alternate for the screen: smaller, and in RGB. The image itself stays for printing.
class GOVChangeAddImageAlternates final : public GOVClass<GOVChangeAddImageAlternates, GOVDefaultChange> {
 public:
  GOVChangeAddImageAlternates();
  void EndRun() override { images_.Reset(); }
  Result ChangeImage(GOImage& image) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  bool AddAlternate(GOImage& image) const;

  static inline const GText kName{492945, "Add alternate images"};
  static inline const GText kFinding{4308534, "Added alternate image with a resolution of %ResamplePPI% ppi"};
  static inline const GText kReadout{308534, "Added alternate image with a resolution of %1 ppi"};
  bool InterpretRecord(GrReportDataV1& data) override;

  GImageResampleMethod method_;
  std::int32_t resolution_ = 72, threshold_ = 100;
  bool hasThreshold_ = false, toRGB_ = true;
  GOVWork<GOVImageMemo> images_;
};

// Removes the alternates of images, and may put one of them in the image's place.
class GOVChangeRemoveAlternates final : public GOVClass<GOVChangeRemoveAlternates, GOVDefaultChange> {
 public:
  enum Keep : std::int32_t { kDefaultForPrinting, kSmallest, kLargest };

  explicit GOVChangeRemoveAlternates(Keep keep = kDefaultForPrinting);
  void EndRun() override { images_.Reset(); }
  Result ChangeImage(GOImage& image) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override { f.Choice("Keep", 1, keep_, kDefaultForPrinting, kLargest); }
  void CreateMessages() override;
  // The null object when it is the image itself.
  GAObject ChooseAlternate(const GOImage& image) const;

  static inline const GText kName{492330, "Remove alternate images"};
  static inline const GText kFinding{4308427, "Removed alternate images, kept %RequiredAlternate%"};
  static inline const GText kReadout{308427, "Removed alternate images, kept %1"};

  Keep keep_;
  GOVWork<GOVImageMemo> images_;
};
