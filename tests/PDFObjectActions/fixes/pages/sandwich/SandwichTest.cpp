/*
 * Runs one fix on small pages and lets other programs judge the result: the files saved before and
 * after go to pdftotext, mutool and pdftoppm, and their answers are checked. A second test looks
 * at the contents within the process, to see whether an overprint setting went or stayed.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

class SandwichTest : public testing::Test, public VisitorBench {
 protected:
  // `rest` follows the file name, as in `pdftotext file -`, where the dash sends the text to
  // standard output. Each call writes over the same answer file, so it is read back before
  // returning.
  std::string Ask(const std::string& tool, const GPathName& file, const std::string& rest = "") {
    const GPathName answer = folder_ / "answer";
    EXPECT_EQ(std::system((tool + " " + file.GetNative() + rest + " > " + answer.GetNative()).c_str()), 0);
    return ReadTestFile(answer);
  }
};

TEST_F(SandwichTest, OtherReadersSeeTheSamePageOfTextAndImages) {
  // A small form before a large path, a group and a path over text, and bleed outside the crop box.
  const std::string page =
      "/Fm0 Do 1 1 0 rg 0 0 200 60 re f 0 g BT /F1 60 Tf 10 20 Td (HHHH) Tj ET /Fm1 Do 0 0 1 rg 120 10 40 40 re f"
      " & form <</BBox[0 100 40 140]>> 1 0 0 rg 0 100 80 80 re f"
      " & form <</Group<</S/Transparency/I true>>>> 0 1 0 rg 10 10 40 40 re f & page /CropBox[20 20 180 180]/Rotate ";
  for (const std::string turn : {"0", "90"}) {
    const auto document = Open(page + turn);
    const GPathName before = Save(*document);
    EXPECT_EQ(RunVisitors(*document, MakeVisitors("4761:1=72,2=1")).hits, 1);
    const GPathName after = Save(*document);
    EXPECT_EQ(Ask("pdftotext", after, " -"), Ask("pdftotext", before, " -"));
    EXPECT_EQ(Ask("mutool trace", after).find("fill_path"), std::string::npos);
    const std::string was = Ask("pdftoppm -r 72", before), is = Ask("pdftoppm -r 72", after);
    ASSERT_EQ(was.size(), is.size());
    int far = 0;
    // A char may be signed, so the bytes are taken as unsigned first: 0xFF against 0x00 has to
    // differ by 255, not by 1. Fewer than one byte in 200 may be off by more than 100.
    for (std::size_t i = 0; i < was.size(); ++i) far += std::abs(std::uint8_t(was[i]) - std::uint8_t(is[i])) > 100;
    EXPECT_LT(far, was.size() / 200) << turn;  // the edges of images
  }
}

TEST_F(SandwichTest, OverprintGoesOnlyFromPagesThatWereDone) {
  const std::string page = "/O gs 0 0 9 9 re f BT /F1 9 Tf (Kept) Tj ET & res ExtGState /O<</OP true/op true>>";
  for (const auto& [list, stays] : {std::pair{"4761:1=9", false}, {"4761:1=9,5=false", true}, {"4761:1=0", true}}) {
    const auto document = Open(page);
    RunVisitors(*document, MakeVisitors(list));
    EXPECT_EQ(DescribeContents(*document).find("/op true") != std::string::npos, stays) << list;
  }
}

}  // namespace
