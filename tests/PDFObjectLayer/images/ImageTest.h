/*
 * Gives the image tests their fixture and helpers: HexImage writes an image object as text,
 * LoadImage puts it on a page, and PixelsOf runs the result through the sample pipeline and
 * returns whole numbers that are easy to compare.
 */
#pragma once

#include <cmath>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

// An image XObject with its data in hexadecimal digits.
inline std::string HexImage(int number, const std::string& entries, const std::string& digits) {
  const bool hasFilter = entries.find("/Filter") != std::string::npos;
  // The hexadecimal filter is left out when the entries bring their own, but the closing > is
  // added in both cases.
  return StreamObject(number, "/Subtype /Image " + entries + (hasFilter ? "" : " /Filter /ASCIIHexDecode"),
                      digits + ">");
}

// All values of a pipeline, times `scale` and rounded; read in pieces that ignore the rows.
inline std::vector<int> ReadValues(GOImageFilter& filter, double scale = 255) {
  std::vector<int> all;
  for (GTable<double> values; filter.ReadRow(values, 5);) {
    for (const double value : values) all.push_back(static_cast<int>(std::lround(value * scale)));
  }
  return all;
}
template <class Image>
std::vector<int> PixelsOf(const Image& image) {
  GOImageFilterSource source(image);
  return ReadValues(source);
}

// Turns every value into its opposite.
class InvertingFilter final : public GOImageChainingFilter {
 public:
  explicit InvertingFilter(bool takesPalettes = true) : takesPalettes_(takesPalettes) {}
  bool ReadRow(GTable<double>& values, std::int32_t count) override {
    const bool hasPixels = GetUpstream().ReadRow(values, count);
    for (double& value : values) value = 1 - value;
    return hasPixels;
  }
  bool IsPassThrough() const override { return false; }
  bool CanFilterPalette() const override { return takesPalettes_; }

 private:
  bool takesPalettes_;
};

class ImageTest : public ContentTest {
 protected:
  // Object 10, drawn twice in red.
  GOImage& LoadImage(const std::string& entries, const std::string& digits, const std::string& objects = "") {
    // The first placement covers 100 by 50 units from 10, 20. Q restores the matrix but not the
    // colour, which was set before q, so the second is a red unit square.
    Load("1 0 0 rg q 100 0 0 50 10 20 cm /I Do Q /I Do", "/XObject << /I 10 0 R >>",
         HexImage(10, entries, digits) + objects);
    return ObjectAt<GOImage>(0);
  }
  GOImage& Twin() { return ObjectAt<GOImage>(1); }
  static GOObjectFactory& Factory() { return *GOObjectFactory::GetInstance(); }
  template <class Work>
  static std::int32_t CodeOf(Work work) {
    try {
      work();
    } catch (const GException& failure) {
      return failure.GetCode();
    }
    // Means that nothing was thrown; exceptions other than GException pass through to the test.
    return 0;
  }
};
