/*
 * Checks that a font inform passes the full name of a font to a callback of the host and reports
 * the answer. The callback refuses one of two fonts, and their lines differ accordingly.
 */
#include "PDFObjectActions/informs/fonts/GOVInformFonts.h"

#include <gtest/gtest.h>

#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

class HostWithMincho final : public GOCallbackCheckFonts {
 public:
  // The name arrives as bytes. In the document it is written with # escapes, and
  // #E6#98#8E#E6#9C#9D is the UTF-8 form of 明朝.
  bool CheckFont(const GBuffer& name, FontKind) override { return !(name == "明朝"); }
};

class InformFonts : public testing::Test, public VisitorBench {
 protected:
  // The callback is global, so it is taken out again before the next test.
  ~InformFonts() override { GOCallbackCheckFonts::Install(nullptr); }
};

TEST_F(InformFonts, AsksTheHostByTheWholeName) {
  const auto document = Open(
      "BT /A 9 Tf (a) Tj /B 9 Tf (a) Tj ET"
      " & res Font /A<</Subtype/TrueType/BaseFont/#E6#98#8E#E6#9C#9D/Encoding/WinAnsiEncoding>>"
      " & res Font /B<</Subtype/TrueType/BaseFont/#E9#BB#92#E4#BD#93/Encoding/WinAnsiEncoding>>");
  GOCallbackCheckFonts::Install(std::make_unique<HostWithMincho>());
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("1209:")).GetText(),
            "明朝 TrueType false false WinAnsi  true false TrueType (1x on page 1) & "
            "黒体 TrueType false false WinAnsi  false false TrueType (1x on page 1)");
}

}  // namespace
