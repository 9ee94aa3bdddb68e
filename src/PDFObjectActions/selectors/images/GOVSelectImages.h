#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects image XObjects that have alternates, or only those with one that is the default for printing.
class GOVSelectImageAlternates final : public GOVClass<GOVSelectImageAlternates, GOVDefaultSelect> {
 public:
  explicit GOVSelectImageAlternates(bool defaultForPrintOnly = false);
  bool SelectImage(GOImage& image) override;

 private:
  void Fields(GOVFields& f) override { f("DefaultForPrintOnly", 1, defaultForPrintOnly_); }
  static inline const GText kName{492930, "Select by alternate images"};
  bool defaultForPrintOnly_;
};

class GOVSelectImageByFilterType final : public GOVClass<GOVSelectImageByFilterType, GOVDefaultSelect> {
 public:
  explicit GOVSelectImageByFilterType(std::uint32_t filters = GOVFilterSet::BitOf(kGADCTFilter),
                                      bool withSoftMasks = false);
  bool SelectImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override { set_.Fields(f, "ImageFilterType", "CheckSoftMaskFilters"); }
  static inline const GText kName{405220, "Select image by filter type"};
  GOVFilterSet set_;
};

// Selects images that use a filter, by how many times smaller it makes them. Its check makes it.
class GOVSelectImageCompression final : public GOVClass<GOVSelectImageCompression, GOVDefaultSelect> {
 public:
  GOVSelectImageCompression(std::int32_t filterType, GComparatorBase::Operator op, double ratio);
  bool SelectImageInterface(GOImageInterface& image) override;

 private:
  GOVFilterSet set_;
  GComparatorBase::Operator operator_;
  double ratio_;
};

class GOVSelectImageType final : public GOVClass<GOVSelectImageType, GOVDefaultSelect> {
 public:
  // Grey are DeviceGray and CalGray; colour is all else that is not of one bit.
  enum Type : std::int32_t { kOneBit = 1, kGrayscale, kColor, kStencilMask, kIndexed };
  explicit GOVSelectImageType(Type type = kOneBit);
  GString GetDescription() const override;
  bool SelectImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{400005, "Select image type"};
  static inline const GText kDescription{400006, "Select %1 images"};
  static inline const GText kWords[] = {
      {441000, "1-Bit"}, {441001, "grayscale"}, {441002, "color"}, {441003, "stencil mask"}, {441004, "indexed"}};
  Type type_;
};

// Selects the image of a page that shows nothing else within its trim box, when it covers that box.
class GOVSelectSingleImagePageImage final : public GOVClass<GOVSelectSingleImagePageImage, GOVDefaultSelect> {
 public:
  GOVSelectSingleImagePageImage();
  bool SelectBeginPage(GOPage& page) override;
  bool SelectImageInterface(GOImageInterface& image) override;

 private:
  struct Page {
    const GOElement* single = nullptr;  // only compared
    GRect trimBox;
  };
  static inline const GText kName{473910, "Select single image page images"};
  GOVWork<Page> page_;
};
