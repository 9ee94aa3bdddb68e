#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <sstream>

#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/SourceFolder.h"
#include "tools/profile-text/ProfileText.h"

namespace {

// A page that offends most items.
constexpr const char* kOffence =
    "0.5 0 0.5 0.9 k 0 0 9 9 re f 1 1 1 1 k 60 60 20 20 re f 1 0 0 rg 20 0 9 9 re f 0 0 0 rg 40 0 9 9 re f"
    " /L cs 50 0 0 sc 60 0 9 9 re f /C cs 1 0 0 sc 80 0 9 9 re f /G cs 0.5 sc 100 0 9 9 re f"
    " /S cs 1 sc 120 0 9 9 re f /All cs 1 sc 60 40 9 9 re f /T cs 1 0 0 sc 140 0 9 9 re f /Pattern cs /P0 scn 0 90 9 9 "
    "re f"
    " /N cs 1 1 sc 20 90 9 9 re f /I cs 1 sc 40 90 9 9 re f 0 G 0.05 w 0 120 m 99 120 l S 3 i 0 130 m 99 130 l S 0 0 m "
    "9 9 l n"
    " /Over gs 0 0 0 0 k BT /F1 9 Tf 60 70 Td (white) Tj ET 0 g BT /F1 2 Tf 3 Tr 60 90 Td (unseen) Tj ET"
    " BT 0 Tr 1 0 0.3 1 60 100 Tm /F1 12 Tf (slanted) Tj /Own 12 Tf (own) Tj 1 Tr (outline) Tj 0 Tr ET"
    " q 50 0 0 70 0 140 cm /Im0 Do Q q -20 0 9 20 90 140 cm /Im0 Do Q q 17 10 -10 17 120 140 cm /Im0 Do Q"
    " q 9 0 0 9 190 140 cm BI /W 1 /H 1 /BPC 16 /CS /G ID xx EI Q q 9 0 0 9 150 140 cm /Mono Do Q q 9 0 0 9 170 140 cm "
    "/Run Do Q"
    " & page /TrimBox[50 50 150 160]"
    " & res ExtGState /Over<</OP true/op true/ca 0.5/BM/Multiply/RI/Saturation/HTP[1 1]/TR/Identity>>"
    " & res ColorSpace /L[/Lab<</WhitePoint[0.96 1 0.82]>>]"
    " & res ColorSpace /C[/CalRGB<</WhitePoint[0.96 1 0.82]>>] & res ColorSpace /G[/CalGray<</WhitePoint[0.96 1 "
    "0.82]>>]"
    " & res ColorSpace /T[/ICCBased 11 0 R] & stream 11 <</N 3>> x"
    " & res ColorSpace /S[/Separation/Gold/DeviceCMYK 12 0 R] & res ColorSpace /All[/Separation/All/DeviceCMYK 12 0 R]"
    " & obj 12 <</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[0 0.2 1 0]>>"
    " & res ColorSpace /N[/DeviceN[/Cyan/Silver]/DeviceCMYK 13 0 R<</Subtype/NChannel>>]"
    " & stream 13 <</FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1 0 1]>> {0 exch 0}"
    " & res ColorSpace /I[/Indexed/DeviceGray 1<00FF>]"
    " & res Font /Own<</Subtype/Type1/BaseFont/ABCDEF+Own/FontDescriptor<</Flags 32/FontFile3 14 0 R>>>>"
    " & stream 14 <</Subtype/OpenType>> x"
    " & res XObject /Mono 15 0 R & stream 15 <</Subtype/Image/Width 8/Height 2/BitsPerComponent 1/ColorSpace/DeviceGray"
    "/OPI<</2.0<</F(photo.tif)>>>>>> ab"
    " & res XObject /Run 16 0 R & stream 16 <</Subtype/Image/Width 1/Height 2/BitsPerComponent 8/ColorSpace/DeviceGray"
    "/Filter[/ASCIIHexDecode/RunLengthDecode]/Alternates[<</Image 15 0 R>>]>> FFAA>"
    " & annot /Subtype/Text/Rect[60 60 70 70]/F 4 & annot /Subtype/Movie/Rect[1 1 9 9]"
    " & annot /Subtype/Link/Rect[1 1 9 9]/A<</S/URI/URI(a)>>"
    " & next /Im0 Do & page /MediaBox[0 0 300 100] & next"
    " & info /Title(My draft)/Author(Bo)"
    " & root /Names<</JavaScript<</Names[(a)<</S/JavaScript/JS(0)>>]>>>>/AcroForm<</Fields[]>>"
    "/Outlines<</Type/Outlines/Count 0>>/ViewerPreferences<</Direction/R2L>>";

class ItemsTogether : public testing::Test, public ProfileBench {
 protected:
  static std::map<std::int32_t, std::string> ReadItems() {
    std::map<std::int32_t, std::string> items;
    for (std::int32_t id = 1; id <= kGpetLastItem; ++id) {
      const bool isBase = id == kGpetGeneral || id == kGpetColorManagement;
      if (!isBase && GpetCreateProfileItem(id)) items[id] = std::to_string(id);
    }
    std::istringstream text(ReadTestFile(GPathName(GetSourcePath("tests/MutatorLayer/items-together.txt"))));
    for (std::string line; std::getline(text, line);) {
      if (line.empty() || line[0] == '#') continue;
      const std::string name = line.substr(0, line.find(' '));
      for (auto& [id, settings] : items) {
        if (GetItemWord(*GpetCreateProfileItem(id)) == name) settings = line;
      }
    }
    return items;
  }

  std::vector<std::string> Find(const std::string& items) {
    std::vector<std::string> findings = RunProfile(*Open(kOffence), items + "item General ApplyFixes=false\n").findings;
    std::ranges::sort(findings);
    return findings;
  }
};

// An item that leaves a selection behind, or takes one over, would change what another reports.
TEST_F(ItemsTogether, EachReportsWhatItReportsAlone) {
  std::string all;
  std::vector<std::string> alone;
  std::int32_t offended = 0;
  for (const auto& [id, settings] : ReadItems()) {
    const std::string line = "item " + settings + "\n";
    all += line;
    const std::vector<std::string> findings = Find(line);
    alone.insert(alone.end(), findings.begin(), findings.end());
    offended += !findings.empty();
  }
  std::ranges::sort(alone);
  EXPECT_EQ(Find(all), alone);
  EXPECT_GT(offended, 40);
}

}  // namespace
