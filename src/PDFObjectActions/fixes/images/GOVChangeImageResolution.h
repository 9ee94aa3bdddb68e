#pragma once

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectActions/support/images/GOVImageResampling.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Resamples images to a resolution. With a threshold only those above it, else it enlarges images too.
class GOVChangeImageResolution final : public GOVClass<GOVChangeImageResolution, GOVDefaultChange> {
 public:
  GOVChangeImageResolution();
  // In pixels per inch.
  GOVChangeImageResolution(GImageResampleMethod method, std::int32_t resolution, bool hasThreshold,
                           std::int32_t threshold);

  // Says so where an image stays as it is. Not stored.
  void ExplainUnchanged() { explainsUnchanged_ = true; }

  void EndRun() override { images_.Reset(); }
  Result ChangeImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  GImageResampleMethod method_;
  std::int32_t resolution_;
  bool hasThreshold_, explainsUnchanged_ = false;
  std::int32_t threshold_;
  GOVWork<GOVImageMemo> images_;
};
