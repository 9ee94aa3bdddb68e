/*
 * Answers for paths, texts, images and shadings whether their colour spaces pass up to three
 * tests, each with a switch and a kind. Paths and texts must pass both the fill and the stroke
 * test as far as these are on, images and shadings the image test. GOVPaints lists the spaces of
 * an element, and Matches of the derived class judges each.
 */
#include "PDFObjectActions/support/GOVSpaceTests.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShading.h"

bool GOVSpaceTests::SelectFillAndStroke(GOElement& element) {
  const GOVPaints paints(element);
  const auto holds = [&](const Test& test, GOVSide side) {
    // A test that is off holds, so it never stands in the way of the other.
    return !test.on || paints.AnySpace([&](GOColorSpaceResource& space) { return Matches(space, test); }, side);
  };
  // With both tests off, each would hold and everything would be selected, hence the first
  // condition.
  return (fill_.on || stroke_.on) && holds(fill_, kGOVFill) && holds(stroke_, kGOVStroke);
}

bool GOVSpaceTests::SelectByImageTest(GOElement& element) {
  return image_.on && GOVPaints(element).AnySpace([&](GOColorSpaceResource& space) { return Matches(space, image_); });
}

bool GOVSpaceTests::SelectPath(GOPath& path) { return SelectFillAndStroke(path); }
bool GOVSpaceTests::SelectText(GOText& text) { return SelectFillAndStroke(text); }
bool GOVSpaceTests::SelectImageInterface(GOImageInterface& image) { return SelectByImageTest(image.AsElement()); }
bool GOVSpaceTests::SelectShading(GOShading& shading) { return SelectByImageTest(shading); }

bool GOVSpaceTests::CheckSettings(GString& message) const {
  if (fill_.on || stroke_.on || image_.on) return true;
  message = kNoObjectSelected.ToString();
  return false;
}

void GOVSpaceTests::Fields(GOVFields& f) {
  f("PopupTextFill", fill_.kind);
  f("PopupTextStroke", stroke_.kind);
  f("PopupImageFill", image_.kind);
  f("CheckTextFill", fill_.on);
  f("CheckTextStroke", stroke_.on);
  f("CheckImageFill", image_.on);

  // Five bits per test, the fill highest. Fill on with kind 3, stroke off with kind 0 and image on
  // with kind 2 give 19, 0 and 18, packed as 19 * 1024 + 0 * 32 + 18 = 19474. A kind above 15
  // would lose its upper bits.
  constexpr std::int32_t kKindMask = 0xF, kOnBit = 0x10, kBitsPerTest = 5;
  std::int32_t word = 0;
  if (!f.IsReading()) {
    for (const Test* test : {&fill_, &stroke_, &image_})
      word = word << kBitsPerTest | (test->kind & kKindMask) | (test->on ? kOnBit : 0);
  }
  f(1, word);
  if (!f.IsReading()) return;
  // The reverse of the packing order, since the last test packed lies in the lowest bits. These
  // values replace what the named parameters gave.
  for (Test* test : {&image_, &stroke_, &fill_}) {
    test->kind = word & kKindMask;
    test->on = (word & kOnBit) != 0;
    word >>= kBitsPerTest;
  }
}
