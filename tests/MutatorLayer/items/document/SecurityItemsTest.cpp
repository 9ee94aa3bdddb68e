/*
 * Has qpdf encrypt, restrict or linearize an empty page, and checks which profile items then
 * report something. Check goes the whole way from the options of qpdf to the text of the findings,
 * and the tests look only at whether that text is empty. The tests of encryption and permissions
 * expect findings as well as silence, so an item that reports regardless of the file fails, too.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/MutatorLayer/shared/ProfileBench.h"

namespace {

class SecurityItems : public testing::Test, public ProfileBench {
 protected:
  // The findings for an empty page that qpdf has saved with these options.
  std::string Check(const std::string& options, const std::string& item) {
    const GPathName plain = Save(*Open("")), made = folder_ / "made.pdf";
    // Newer versions of qpdf refuse to write RC4 without --allow-weak-crypto.
    const std::string command =
        "qpdf --allow-weak-crypto " + options + " " + plain.GetNative() + " " + made.GetNative();
    EXPECT_EQ(std::system(command.c_str()), 0);
    const auto document = std::make_unique<GODocument>(made);
    return RunProfile(*document, "item " + item).GetText();
  }
};

TEST_F(SecurityItems, TellKindsOfEncryptionApart) {
  const struct {
    std::string options, kind;
  } rows[] = {{"--encrypt '' o 40 --", "RC4With40Bits"},
              {"--encrypt '' o 128 --use-aes=n --", "RC4With128Bits"},
              {"--encrypt '' o 128 --force-V4 --use-aes=n --", "RC4Filter"},
              {"--encrypt '' o 128 --use-aes=y --", "AES"}};
  for (const auto& file : rows) {
    // Sixteen pairs of file and item: text is expected exactly in the four where both are of the
    // same kind.
    for (const auto& item : rows) {
      EXPECT_EQ(Check(file.options, "SecurityUsage " + item.kind + "=true").empty(), file.kind != item.kind)
          << file.kind << " under " << item.kind;
    }
    EXPECT_NE(Check(file.options, "SecurityUsage AnyEncryption=true"), "");
    EXPECT_EQ(Check(file.options, "SecurityUsage NotEncrypted=true"), "");
  }
}

TEST_F(SecurityItems, ReportWhatIsNotAllowed) {
  const std::string none = "--encrypt '' o 128 --use-aes=y --print=none --modify=none --";
  for (const std::string item : {"SecurityPrinting", "HighResolutionPrinting", "EditingAnnotations",
                                 "SecurityEditingContent", "SecurityFillingFormFields", "SecurityDocAssembly"}) {
    EXPECT_NE(Check(none, item + " Report=notAllowed"), "") << item;
    EXPECT_EQ(Check(none, item + " Report=allowed"), "") << item;
  }
  // Printing at low resolution still is printing, so only the item for high resolution has
  // something to report.
  EXPECT_EQ(Check("--encrypt '' o 128 --use-aes=y --print=low --", "SecurityPrinting Report=notAllowed"), "");
  EXPECT_NE(Check("--encrypt '' o 128 --use-aes=y --print=low --", "HighResolutionPrinting"), "");
}

TEST_F(SecurityItems, KnowAnOptimizedFile) { EXPECT_EQ(Check("--linearize", "FastWebView"), ""); }

}  // namespace
