/*
 * Runs fixes for spot colours, varnish and DeviceN on small test pages and compares the plates
 * that result. Each test loads a page, runs a list through Run, which expects no failures and
 * returns the number of hits, and then reads plates by the name of their ink.
 */
#include "tests/PDFObjectToolsLayer/shared/ConversionTest.h"

namespace {

class SpotFixesTest : public ConversionTest {
 protected:
  int Run(const std::string& fix) {
    const RunResult result = RunVisitors(Document(), MakeVisitors(fix));
    EXPECT_EQ(result.failures, 0) << result.GetText();
    return result.hits;
  }
};

TEST_F(SpotFixesTest, APlateGetsItsNewNameWithAllThatPrintsOnIt) {
  for (const char* fix : {"3161:1=1,100=(Gold),101=(Rubine)", "3191:v=1,0=(Gold),1=3,2=(Rubine),4=100"}) {
    LoadStripes(Spot("Gold", "0 0.2 1 0"), "0.8", "CC");
    EXPECT_EQ(Run(fix), 6);
    EXPECT_TRUE(HasInk("Rubine", 0.8)) << fix;
    EXPECT_TRUE(Plate("Gold").empty()) << fix;
  }
}

TEST_F(SpotFixesTest, ASpotColorBecomesTheInksThatItNames) {
  LoadStripes(Spot("Gold", "0 0.2 1 0"), "0.8", "CC");
  EXPECT_EQ(Run("1042:v=1"), 6);
  EXPECT_TRUE(HasInk("Yellow", 0.8));
  // The ink holds 0.2 of magenta and is printed at 0.8, so 0.16 has to come out.
  EXPECT_TRUE(HasInk("Magenta", 0.16));
  EXPECT_TRUE(Plate("Gold").empty());
}

TEST_F(SpotFixesTest, AVarnishCoversEverythingAndLeavesTheOtherPlates) {
  // The same colour twice, as numbers and as bytes: CC is 204 of 255, or 0.8, and 33 is 51 of 255,
  // or 0.2.
  LoadStripes("/DeviceCMYK", "0.8 0.2 0 0", "CC330000");
  EXPECT_EQ(Run("2060:1=(Lack),2=true"), 6);
  EXPECT_TRUE(HasInk("Lack", 1));
  EXPECT_TRUE(HasInk("Cyan", 0.8));
  EXPECT_TRUE(HasInk("Magenta", 0.2));
}

TEST_F(SpotFixesTest, AVarnishIsNotBlendedWithWhatLiesBeneath) {
  for (const char* mode : {"Multiply", "Screen", "Difference", "Overlay"}) {
    Load(
        "0 0.4 0 0.2 k 0 0 200 200 re f /G gs 0 0 0 0.2 k 0 0 120 200 re f q 80 0 0 200 120 0 cm /Im0 Do Q"
        " & res ExtGState /G<</BM/" +
        std::string(mode) + "/ca 0.8>>");
    // The plates are read before the fix runs, since it changes the loaded document itself.
    const Numbers magenta = Plate("Magenta"), black = Plate("Black");
    EXPECT_EQ(Run("2060:1=(Lack),2=true"), 3);
    EXPECT_TRUE(Near(Plate("Magenta"), magenta, 0.011)) << mode;
    EXPECT_TRUE(Near(Plate("Black"), black, 0.011)) << mode;
  }
}

TEST_F(SpotFixesTest, ProcessColorsKeepTheirPlatesInDeviceN) {
  for (const char* fix : {"4339:0=0", "4339:0=1"}) {
    LoadStripes("/DeviceCMYK", "0.8 0 0 0.2", "CC000033");
    EXPECT_EQ(Run(fix), 6);
    EXPECT_TRUE(HasInk("Cyan", 0.8)) << fix;
    EXPECT_TRUE(HasInk("Black", 0.2)) << fix;
    EXPECT_TRUE(HasInk("Magenta", 0)) << fix;
  }
}

// White text on a coloured ground must not vanish.
TEST_F(SpotFixesTest, WhiteInDeviceNStillKnocksOut) {
  Load("0 1 0 0 k 0 0 200 200 re f 0 0 0 0 k 0 0 100 200 re f");
  Run("4339:0=0");
  const Numbers magenta = Plate("Magenta");
  // The samples are indexed below, so their number has to be right first. The first lies in the
  // white left half, the last in the magenta right half.
  ASSERT_EQ(magenta.size(), 5u);
  EXPECT_EQ(magenta[0], 0);
  EXPECT_EQ(magenta[4], 1);
}

}  // namespace
