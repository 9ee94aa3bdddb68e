// The profiles that the build makes as examples, over the flyer that it makes too.

#include <gtest/gtest.h>

#include <sstream>

#include "tests/FontLayer/TestFonts.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/SourceFolder.h"

namespace {

class ExampleProfiles : public testing::Test, public ProfileBench {
 protected:
  ExampleProfiles() {
    InstallFontFolder("/usr/share/fonts/truetype/liberation");
    flyer_ = folder_ / "flyer.pdf";
    RunCommand("python3 " + GetSourcePath("examples/make-sample.py") + ' ' + flyer_.GetNative());
  }

  static std::string Read(const std::string& name) {
    return ReadTestFile(GPathName(GetSourcePath("examples/profiles/" + name + ".txt")));
  }
  // Saves the result in the place of the flyer.
  RunResult Apply(const std::string& profile) {
    GODocument document(flyer_);
    const RunResult result = RunProfile(document, profile);
    flyer_ = Save(document);
    return result;
  }

  GPathName flyer_;
};

TEST_F(ExampleProfiles, TheFlyerOffendsEachItemOfThePrintCheck) {
  RunCommand("cd " + folder_.GetPath().GetNative() +
             " && qpdf --encrypt '' owner 128 --use-aes=y -- flyer.pdf f && mv f flyer.pdf");
  std::istringstream lines(Read("print-check"));
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with("item ") || line.starts_with("item General")) continue;
    EXPECT_FALSE(
        RunProfile(*std::make_unique<GODocument>(flyer_), line + "\nitem General ApplyFixes=false").findings.empty())
        << line;
  }
}

TEST_F(ExampleProfiles, ASoundPagePassesThePrintCheck) {
  const auto sound = Open("0 0 0 1 k 9 9 99 99 re f & page /TrimBox[9 9 190 190]/BleedBox[0 0 200 200]");
  EXPECT_EQ(RunProfile(*sound, Read("print-check")).GetText(), "");
}

TEST_F(ExampleProfiles, OnlyWhatHasNoFixIsLeft) {
  EXPECT_GT(Apply(Read("print-check-with-fixes")).changes, 0);
  EXPECT_EQ(Apply(Read("print-check")).GetText(),
            "Font Times-Italic is not embedded (1x on page 1) & "  // there is none here
            "Resolution of color or grayscale image is less than 150 ppi (1x on page 2) & "
            "Resolution of 1-bit image is less than 150 ppi (1x on page 2) & "
            "Total ink coverage is more than 320% (1x on page 2)");
}

}  // namespace
