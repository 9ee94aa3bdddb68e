/*
 * Checks what the colour spaces say about themselves, and that clones say the same. One table
 * pairs each space with its kind, its model and its number of components; a second test gives the
 * calibrated spaces parameters that can't be used and expects colours to survive the way to XYZ
 * and back.
 */
#include <gtest/gtest.h>

#include "colour/GCColorSpace.h"
#include "tests/colour/Profiles.h"

namespace {

const GTable<double> kD65 = {0.9505, 1, 1.089}, kBlack = {0, 0, 0};

TEST(GCColorSpace, EachKindHasItsFamilyAndComponents) {
  const GCICCProfileRef profile = profiles::Installed("ghostscript/srgb.icc");
  const GCDeviceGray gray;
  const GCDeviceRGB rgb;
  const GCDeviceCMYK cmyk;
  const GCCalGray calGray(kD65, kBlack, 2.2);
  const GCCalRGB calRGB(kD65, kBlack, {2.2, 2.2, 2.2}, {1, 0, 0, 0, 1, 0, 0, 0, 1});
  const GCLab lab(kD65, kBlack, {0, 100, -50, 50, -60, 60});
  const GCICCBasedGray iccGray(profile);
  const GCICCBasedRGB iccRGB(profile);
  const GCICCBasedCMYK iccCMYK(profile);
  const GCICCBasedLab iccLab(profile);
  const GCXYZ xyz;
  // Holds references, so the spaces above must outlive the rows. Kind and model differ for derived
  // spaces: ICC-based RGB is kind 11 with model 3, and both calibrated ones have the model of XYZ,
  // 15.
  struct Row {
    const GCColorSpace& space;
    int kind, model, components;
  };
  const Row rows[] = {{gray, 2, 2, 1},     {rgb, 3, 3, 3},     {cmyk, 4, 4, 4},     {calGray, 6, 15, 1},
                      {calRGB, 7, 15, 3},  {lab, 8, 8, 3},     {iccGray, 10, 2, 1}, {iccRGB, 11, 3, 3},
                      {iccCMYK, 12, 4, 4}, {iccLab, 13, 8, 3}, {xyz, 15, 15, 3}};
  for (const Row& row : rows) {
    const std::unique_ptr<GCColorSpace> copy = row.space.Clone();
    // The cast gives both pointers one type, without which the list couldn't be deduced.
    for (const GCColorSpace* space : {&row.space, static_cast<const GCColorSpace*>(copy.get())}) {
      EXPECT_EQ(space->GetKind(), row.kind);
      EXPECT_EQ(space->GetModel(), row.model);
      EXPECT_EQ(space->GetComponentCount(), row.components);
    }
    if (const auto* based = dynamic_cast<const GCICCBased*>(copy.get())) {
      EXPECT_EQ(based->GetProfile(), profile);
      // A range has a lower and an upper bound for each component, so 8 values for CMYK.
      EXPECT_EQ(based->GetRange().GetCount(), 2 * row.components);
    }
  }
  EXPECT_EQ(iccRGB.GetRange(), GTable<double>({0, 1, 0, 1, 0, 1}));
  EXPECT_EQ(iccLab.GetRange()[1], 100);
  EXPECT_EQ(static_cast<GCLab&>(*lab.Clone()).GetRange(), lab.GetRange());
  EXPECT_EQ(static_cast<GCCalRGB&>(*calRGB.Clone()).GetWhitePoint(), kD65);
  EXPECT_EQ(static_cast<GCCalGray&>(*calGray.Clone()).GetGamma(), 2.2);
}

TEST(GCColorSpace, UnusableParametersCountAsTheirDefaults) {
  const double nan = std::numeric_limits<double>::quiet_NaN();
  const GTable<double> bad[] = {{}, {0, 0, 0}, {nan, 1, 1}, {1, -1, 1}};
  for (const GTable<double>& white : bad) {
    // Every gamma is unusable here, in three ways: 0, not a number and negative. Black point and
    // matrix are empty.
    const GCCalRGB space(white, {}, {0, nan, -1}, {});
    const double rgb[] = {0.25, 0.5, 1};
    double xyz[3], back[3];
    space.ToXYZ(rgb, xyz);
    space.FromXYZ(xyz, back);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(back[i], rgb[i], 1e-9);
    double gray;
    GCCalGray(white, {}, nan).FromXYZ(xyz, &gray);
    // With a gamma of 1 in place of the unusable one, gray is Y itself.
    EXPECT_NEAR(gray, xyz[1], 1e-9);
  }
}

}  // namespace
