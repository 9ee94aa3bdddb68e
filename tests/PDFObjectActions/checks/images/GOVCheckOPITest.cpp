/*
 * Runs visitor 1205 on a one-page PDF whose image names a high resolution file through an OPI 2.0
 * entry, and compares the report with the expected finding. With no host callback installed, the
 * answer depends on the file in the bench folder; once a host is installed, its answer decides.
 * Each test keeps one document open throughout, so every Check() has to look anew.
 */
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

constexpr char kPage[] =
    "/X Do & res XObject /X 10 0 R & stream 10 <</Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8"
    "/ColorSpace/DeviceGray/OPI<</2.0<</F(photo.tif)>>>>>> x";
constexpr char kFinding[] = "OPI path of the high resolution image (photo.tif) is missing (1x on page 1)";

class Host final : public GOCallbackCheckOPI {
 public:
  explicit Host(bool isMissing) : isMissing_(isMissing) {}
  bool CheckOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20) override {
    EXPECT_EQ(opi13, nullptr);
    EXPECT_EQ(opi20->file, "photo.tif");
    return isMissing_;
  }

 private:
  bool isMissing_;
};

class CheckOPIPath : public testing::Test, public VisitorBench {
 protected:
  // The callback is installed through a static call, so a host would outlive its test and answer
  // for the next one.
  ~CheckOPIPath() override { GOCallbackCheckOPI::Install(nullptr); }
  std::string Check() { return RunVisitors(*document_, MakeVisitors("1205:")).GetText(); }

  const std::unique_ptr<GODocument> document_ = Open(std::string(kPage));
  const std::filesystem::path photo_ = GPathName(folder_ / "photo.tif").GetNative();
};

}  // namespace

TEST_F(CheckOPIPath, LooksForTheFileBesideTheDocument) {
  EXPECT_EQ(Check(), kFinding);
  std::ofstream(photo_) << "x";
  EXPECT_EQ(Check(), "");
  std::filesystem::rename(photo_, photo_.string() + ".old");
  EXPECT_EQ(Check(), kFinding);
}

TEST_F(CheckOPIPath, TakesTheHostsWordForIt) {
  GOCallbackCheckOPI::Install(std::make_unique<Host>(false));
  EXPECT_EQ(Check(), "");
  std::ofstream(photo_) << "x";
  // The file exists by now, yet the finding comes, since true from the host means missing.
  GOCallbackCheckOPI::Install(std::make_unique<Host>(true));
  EXPECT_EQ(Check(), kFinding);
}
