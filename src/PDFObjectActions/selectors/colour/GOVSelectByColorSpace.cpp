/*
 * Selects objects by the family of their colour space and, where it can vary, the number of
 * components. There is one test each for fill, stroke and image, held by the base class
 * GOVSpaceTests; Matches decides a single test. CheckSettings refuses counts that the chosen
 * family cannot have.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectByColorSpace.h"

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectByColorSpace::GOVSelectByColorSpace(Kind fill, std::int32_t fillCount, Kind stroke, std::int32_t strokeCount,
                                             Kind image, std::int32_t imageCount)
    : GOVClass({.id = 2104,
                .name = kName,
                .description = kDescription,
                .certify = GOVCertify::kColor,
                .barrier = GOVBarrier::kShares},
               MakeTest(fill, fillCount, kDeviceGray), MakeTest(stroke, strokeCount, kDeviceGray),
               MakeTest(image, imageCount, kDeviceRGB)) {
  Ready();
}

GOVSpaceTests::Test GOVSelectByColorSpace::MakeTest(Kind kind, std::int32_t count, Kind whenOff) {
  // kOff becomes a switch of its own, and the test still gets a real kind, so an unused fill test
  // reads as kDeviceGray with any count.
  return kind == kOff ? Test{false, whenOff, kAnyCount} : Test{true, kind, count};
}

void GOVSelectByColorSpace::Fields(GOVFields& f) {
  GOVSpaceTests::Fields(f);
  f("TextFillNrOfComponents", 2, fill_.components, 3, kAnyCount);
  f("TextStrokeNrOfComponents", 3, stroke_.components, 3, kAnyCount);
  f("ImageFillNrOfComponents", 4, image_.components, 3, kAnyCount);
  for (const Test* test : {&fill_, &stroke_, &image_}) {
    // Ties the kind to version 2 of the settings, and the two below to version 4. No field follows
    // from it, so the result is not used.
    f.Since(2, test->kind == kNChannel);
    f.Since(4, test->kind == kIndexed || test->kind == kShadingPattern);
  }
}

bool GOVSelectByColorSpace::Matches(GOColorSpaceResource& space, const Test& test) {
  using Space = GOColorSpaceResource;
  // By Kind.
  constexpr Space::ColorSpaceType kFamilies[] = {Space::kDeviceGray, Space::kDeviceRGB, Space::kDeviceCMYK,
                                                 Space::kCalGray,    Space::kCalRGB,    Space::kLab,
                                                 Space::kICCBased,   Space::kDeviceN,   Space::kSeparation,
                                                 Space::kDeviceN,    Space::kIndexed,   Space::kShadingPattern};
  // The kind is the index into kFamilies, whose order must therefore follow Kind. This check keeps
  // the index inside the table.
  if (test.kind < kDeviceGray || test.kind > kShadingPattern) return false;
  // These two are compared with the space itself. The others look at its ultimate base, which
  // would no longer show that a space is indexed.
  if (test.kind >= kIndexed) return space.GetFamily() == kFamilies[test.kind];
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  if (!base || base->GetFamily() != kFamilies[test.kind]) return false;
  // kNChannel has the same family as kDeviceN in the table, so only this tells them apart.
  if (test.kind == kNChannel && !base->IsNChannel()) return false;
  const bool counts = test.kind == kICCBased || test.kind == kDeviceN || test.kind == kNChannel;
  // The count matters only for families where it varies: kDeviceN with 4 refuses a base of 5
  // components, while a count given for kDeviceRGB is ignored here.
  return !counts || test.components == kAnyCount || test.components == base->GetComponentCount();
}

bool GOVSelectByColorSpace::SelectShading(GOShading& shading) {
  // An image test for shading patterns takes every shading, whatever its colour space.
  return (image_.on && image_.kind == kShadingPattern) || GOVSpaceTests::SelectShading(shading);
}

bool GOVSelectByColorSpace::CountFits(const Test& test) {
  const std::int32_t count = test.components;
  // A test that is off, or takes any count, cannot be wrong.
  if (!test.on || count == kAnyCount) return true;
  switch (test.kind) {
    case kDeviceGray:
    case kCalGray:
    case kSeparation:
    case kIndexed:
      return count == GOTintValue::kCount;
    case kDeviceRGB:
    case kCalRGB:
    case kLab:
      return count == GORGBValue::kCount;
    case kDeviceCMYK:
      return count == GOCMYKValue::kCount;
    case kICCBased:
      // ICC based spaces have one, three or four components in PDF.
      return count == GOTintValue::kCount || count == GORGBValue::kCount || count == GOCMYKValue::kCount;
    case kDeviceN:
    case kNChannel:
      return count > 0;
    default:
      // A shading pattern has no count of its own, so only kAnyCount, accepted above, goes with
      // it.
      return test.kind != kShadingPattern;
  }
}

bool GOVSelectByColorSpace::CheckSettings(GString& message) const {
  // The base class goes first and its message stays; the one below is for counts alone and does
  // not tell which of the three tests is wrong.
  if (!GOVSpaceTests::CheckSettings(message)) return false;
  if (CountFits(fill_) && CountFits(stroke_) && CountFits(image_)) return true;
  message = kWrongCount.ToString();
  return false;
}

const GOVRegistration<GOVSelectByColorSpace> kRegisterSelectByColorSpace;
