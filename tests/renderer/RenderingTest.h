/*
 * Turns a short description of a page into a rendered image that tests can read as bytes or as
 * means. Render adds the common resources to the description, opens the document, selects all its
 * objects and makes the image. Document and image stay in the fixture, so a test can still change
 * the page's objects before it asks for colours. The reference that Render returns ends with the
 * next call.
 */
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "renderer/GprException.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// Renders pages that are described as for TestPdf. At hand are the spaces /Gold, /Duo (Black and Gold), /All, /None and
// the states /OP (overprint), /OPM (in mode 1), /Half (alpha), /Mul, /NoMask, and the hidden layer /Off.
class RenderingTest : public testing::Test, public VisitorBench {
 protected:
  using Values = std::vector<double>;

  static TestPdf Pdf(const std::string& description) {
    const auto spot = [](const std::string& name) {
      return '/' + name + "[/Separation/" + name +
             "/DeviceCMYK<</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[0 .2 1 0]>>]";
    };
    // The objects 98 and 99 are taken by this, so a description needs other numbers. The program
    // of /Duo turns black and gold into 0 0 gold black: gold prints as yellow, black as itself.
    return description + " & res ColorSpace " + spot("Gold") + spot("All") + spot("None") +
           "/Duo[/DeviceN[/Black/Gold]/DeviceCMYK 99 0 R]"
           " & stream 99 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1 0 1]>> {0 0 4 2 roll exch}"
           " & res ExtGState /OP<</op true/OP true>>/OPM<</op true/OP true/OPM 1>>/Half<</ca .5/CA "
           ".5>>/Mul<</BM/Multiply>>/NoMask<</SMask/None>>"
           " & obj 98 <</Type/OCG/Name(Off)>> & res Properties /Off 98 0 R"
           " & root /OCProperties<</OCGs[98 0 R]/D<</OFF[98 0 R]>>>>";
  }

  GprRenderedImage& Render(const std::string& description, double resolution = 72, const GRect& rect = {0, 0, 20, 20},
                           const GOColor& paper = GOColor::CMYK(0, 0, 0, 0), bool fallback = false) {
    // The old image goes before the document whose page it was made from.
    image_.reset();
    document_ = Open(Pdf(description));
    const auto guard = GOContextGuard::GOContextGuardDocument(*document_);
    const GSharedObject<GOPage> page = document_->GetPage(0);
    // Only what is selected gets painted. A test hides an object by pushing false on top of this.
    GOVSelectOperator all(GOVSelectOperator::kPushAll);
    page->Accept(all);
    image_ = std::make_unique<GprRenderedImage>(page, rect, resolution, paper, fallback);
    return *image_;
  }

  static std::string Bytes(GInStream&& stream) {
    GBuffer bytes;
    ReadFully(stream, bytes, INT32_MAX / 2);
    return std::string(bytes.View());
  }

  // Of each channel over the whole image, in per cent.
  static Values Means(GprRenderedImage& image) {
    GTable<double> values;
    const std::int64_t pixels = GprGetPixelCount(image);
    GprRenderColorRange(image, 0, pixels, values);
    Values means(values.GetCount() / pixels);
    // The values lie pixel by pixel. With 3 pixels of 5 channels, value 7 is channel 2 of the
    // second pixel and adds a third of its per cent.
    for (std::int32_t i = 0; i < values.GetCount(); ++i) means[i % means.size()] += 100 * values[i] / pixels;
    return means;
  }

  static void ExpectNear(const Values& found, const Values& wanted, double tolerance) {
    bool near = found.size() == wanted.size();
    // A difference in size ends the comparison before an index could run past the shorter list.
    for (std::size_t i = 0; near && i < found.size(); ++i) near = std::abs(found[i] - wanted[i]) <= tolerance;
    EXPECT_TRUE(near) << testing::PrintToString(found) << " is not " << testing::PrintToString(wanted);
  }

  std::unique_ptr<GODocument> document_;
  // Declared behind the document, so it is destroyed first.
  std::unique_ptr<GprRenderedImage> image_;
};
