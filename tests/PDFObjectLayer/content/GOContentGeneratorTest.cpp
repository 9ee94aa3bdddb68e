/*
 * Checks what a page's content and resources become when they are written anew. Typically a test
 * loads a small page, often through LoadWithAll with its ready set of resources, has it written by
 * Rewrite or RewriteAll, and compares the result with an expected text or with pictures. Texts fix
 * the exact operators; pictures leave them free and ask only that the page looks as before, so
 * they have to be taken once ahead of the writing. Objects are addressed by their index on the
 * page.
 */
#include "PDFObjectLayer/content/GOContentGenerator.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "tests/PDFObjectLayer/shared/RoundTripTest.h"

namespace {

// Tests that call LoadWithAll share one set of resources, so a case can be a bare content string.
class GOContentGeneratorTest : public RoundTripTest {
 protected:
  // `inner` is the content of the glyph "a" of T3, which the form X then shows, or of the form X and the cell Q.
  void LoadWithAll(const std::string& content, const std::string& inner = "") {
    // The common head of the three tiling patterns. It ends with the key /Resources, so whatever
    // is appended has to begin with the value for it.
    const std::string box = "/BBox [0 0 20 20] /XStep 20 /YStep 20 /PatternType 1 /TilingType 1 /Resources ";
    // A glyph begins with its width, set by d0 or d1, and this tells it from other content. The
    // blanks around the operator count: "10 0 d0" with nothing behind it is no match. A glyph goes
    // to object 15, form 10 shows it at size 60, and cell 18 stays empty. Otherwise inner goes to
    // 10 and 18, and the glyph is an empty one, 10 wide.
    const bool isGlyph = inner.find(" d0 ") != std::string::npos || inner.find(" d1 ") != std::string::npos;
    // Form 10 and cell 18 take object 3, the page's own dictionary, as their resources, so inner
    // can use the same names as the page. Function 6 yields 1 - x: the tint 1 of /Spot becomes
    // gray 0, black. The mask of /M paints 0.5 gray, so losing it or applying it twice changes the
    // picture.
    Load(content, "3 0 R",
         "3 0 obj << /Font << /F 4 0 R /G 5 0 R /T3 14 0 R /H 8 0 R >> /XObject << /X 10 0 R /I 11 0 R /Y 17 0 R >>"
         " /Properties << /P << /K 1 >> >> /Pattern << /C 12 0 R /U 13 0 R /Q 18 0 R >>"
         " /Shading << /S << /ShadingType 2 /ColorSpace /DeviceGray /Coords [0 0 99 0] /Function 6 0 R >> >>"
         " /ColorSpace << /Spot [/Separation /Gold /DeviceGray 6 0 R] /PG 7 0 R /Two [/Indexed /DeviceGray 1 <00FF>]"
         " /Cal [/CalGray << /WhitePoint [1 1 1] >>] >>"
         " /ExtGState << /Half << /ca 0.5 >> /Full << /ca 1 >> /OP << /OP true /op false >> /SA << /SA true >> /SM << "
         "/SM 0.5 >>"
         " /No << /SMask /None >> /BP << /UseBlackPtComp /ON /HTO [3 4] >>"
         " /M << /SMask << /S /Luminosity /G 16 0 R >> >> /Mul << /BM /Multiply /OPM 1 /TR 6 0 R >> >> >> endobj"
         " 4 0 obj << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> endobj"
         " 5 0 obj << /Type /Font /Subtype /Type1 /BaseFont /Courier >> endobj"
         " 8 0 obj << /Type /Font /Subtype /Type0 /BaseFont /H /Encoding /Identity-H /DescendantFonts [<< /Type /Font"
         " /Subtype /CIDFontType2 /BaseFont /H /CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 "
         ">> >>] >>"
         " endobj"
         " 7 0 obj [/Pattern /DeviceGray] endobj"
         " 6 0 obj << /FunctionType 2 /Domain [0 1] /N 1 /C0 [1] /C1 [0] >> endobj"
         " 14 0 obj << /Type /Font /Subtype /Type3 /FontBBox [0 0 0 0] /FontMatrix [0.1 0 0.05 0.1 0 0] /FirstChar 97"
         " /LastChar 97 /Widths [10] /Encoding << /Differences [97 /a] >> /CharProcs << /a 15 0 R >> >> endobj " +
             FormObject(10, isGlyph ? "BT /T3 60 Tf (a) Tj ET" : inner, "/Resources 3 0 R") +
             StreamObject(11, "/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray", "a") +
             StreamObject(12, box + "<<>> /PaintType 1", "1 0 0 rg 0 0 10 10 re f") +
             StreamObject(13, box + "<<>> /PaintType 2", "0 0 10 10 re f") +
             StreamObject(15, "", isGlyph ? inner : "10 0 d0") +
             FormObject(16, "0.5 g 0 0 40 40 re f", "/Group << /S /Transparency /CS /DeviceGray >> /Resources <<>>") +
             FormObject(17, "0 0 9 9 re B", "/Resources <<>>") +
             StreamObject(18, box + "3 0 R /PaintType 1", isGlyph ? "" : inner));
  }
  // Decodes the data first, so the result does not depend on the filter the stream is stored with.
  std::string Stream(const GAObject& stream) {
    GBuffer bytes;
    GAStream::FromObject(stream).GetDecodedData(bytes);
    return OneLine(bytes.ToStdString());
  }
  // Names such as GS1 are not among the loaded resources, so they can be asked for only after the
  // page has been written.
  GADict Resource(const GInternedName& category, const char* name) {
    return Page().GetGAObject().GetDict("Resources"_name).GetDict(category).GetDict(GInternedName(name));
  }
};

// Each case pairs content with the text it has to become. Settings are put off until an object
// needs them: in the case with 2 w 1 J, the fill comes first with only 0 g and 5 i, and width,
// caps and dashes follow right before the stroke. The initial black is written out too, as 0 g or
// 0 G.
TEST_F(GOContentGeneratorTest, WritesOnlyWhatDiffersAndTheSameAgain) {
  // "@" is a small square.
  const std::pair<std::string, std::string> cases[] = {
      {"% nothing\nq Q", ""},
      // Ghostscript makes a mask too light when the color comes behind it.
      {"1 0 0 rg /M gs @ f", "q 1 0 0 rg /GS1 gs @ f Q"},
      {"/M gs 1 0 0 rg @ f", "q 1 0 0 rg /GS1 gs @ f Q"},
      {"1 0 0 rg /M gs BI /W 1 /H 1 /IM true ID a EI", "q 1 0 0 rg /GS1 gs BI /IM true /W 1 /H 1 ID a EI Q"},
      {"1 0 0 rg /M gs /Y Do", "q 1 0 0 rg /GS1 gs 0 G /Y Do Q"},
      // It loses a mask with the level of the first object under it.
      {"/M gs q 2 0 0 2 0 0 cm /I Do Q q 2 0 0 2 9 9 cm /I Do Q @ f",
       "q /GS1 gs 2 0 0 2 0 0 cm /I Do Q q /GS1 gs 2 0 0 2 9 9 cm /I Do Q q 0 g /GS1 gs @ f Q"},
      // And with that of an object under another or none.
      {"/M gs @ f /No gs @ f /M gs @ f", "q 0 g /GS1 gs @ f Q q /GS2 gs 0 g @ f q /GS1 gs @ f Q Q"},
      // And behind a gradient that is the first object under it.
      {"/M gs /S sh @ f", "q /GS1 gs  /S sh Q q 0 g /GS1 gs @ f Q"},
      // But all have to draw it as often as it is set.
      {"/M gs 1 0 0 1 9 9 cm @ f 2 0 0 2 0 0 cm @ f", "q 0 g /GS1 gs 1 0 0 1 9 9 cm @ f q 2 0 0 2 0 0 cm @ f Q Q"},
      {"@ f @ f* @ S @ B*", "q 0 g @ f @ f* 0 G @ S @ B* Q"},
      {"0 0 m 0 0 1 1 2 2 c 3 3 4 4 4 4 c 5 5 6 6 7 7 c h f", "q 0 g 0 0 m 1 1 2 2 v 3 3 4 4 y 5 5 6 6 7 7 c h f Q"},
      {"2 w 1 J 2 j 3 M [3 2] 0 d 5 i @ f @ S [] 0 d @ S",
       "q 0 g 5 i @ f 0 G 2 w 1 J 2 j 3 M [3 2 ]0 d @ S []0 d @ S Q"},
      // Colours.
      {"1 0 0 rg @ f 0 1 0 rg @ f 0 0 0 1 k @ f", "q 1 0 0 rg @ f 0 1 0 sc @ f 0 0 0 1 k @ f Q"},
      {"/Spot cs @ f 0.5 scn @ f /Cal CS 0.5 SC @ S", "q /Spot cs 1 scn @ f 0.5 scn @ f /Cal CS 0.5 SC @ S Q"},
      {"/Two cs 0.8 sc @ f 1 sc @ f", "q /Two cs 0.8 sc @ f 1 sc @ f Q"},  // some viewers round to 1, others cut to 0
      {"/Pattern cs /C scn @ f /PG cs 0.5 /U scn @ f 1 /U scn @ f",
       "q /Pattern cs /C scn @ f /PG cs 0.5 /U scn @ f 1 /U scn @ f Q"},
      // A hatch may take the dashes before it.
      {"q [3 2] 0 d @ S Q /Pattern cs /C scn @ f 0 g @ f",
       "q 0 G [3 2 ]0 d @ S /Pattern cs /C scn []0 d @ f 0 g @ f Q"},
      // A Pattern space alone paints nothing.
      {"1 0 0 rg /Pattern cs @ f @ B BT /F 9 Tf (A) Tj ET /C scn @ f",
       "q @ n 0 G @ S BT 3 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ ET /Pattern cs /C scn @ f Q"},
      {"1 0 0 rg /Pattern cs BI /W 1 /H 1 /IM true ID a EI 0 g @ f", "q 0 g @ f Q"},
      // Matrices: a move needs no level, tiny scales count, and none follows a collapsed one.
      {"q 1 0 0 1 5 5 cm @ f Q q 1 0 0 1 7 5 cm @ f Q", "q 1 0 0 1 5 5 cm 0 g @ f 1 0 0 1 2 0 cm @ f Q"},
      {"@ f q 2 0 0 2 0 0 cm @ f Q @ f", "q 0 g @ f 2 0 0 2 0 0 cm @ f Q q 0 g @ f Q"},
      {"q .00005 0 0 .00005 0 0 cm @ f Q .00006 0 0 .00006 0 0 cm @ f",
       "q 0.00005 0 0 0.00005 0 0 cm 0 g @ f Q q 0.00006 0 0 0.00006 0 0 cm 0 g @ f Q"},
      {"2 0 0 2 0 0 cm @ W n q 0 0 0 1 0 0 cm @ f Q 2 0 0 2 0 0 cm @ f",
       "q 2 0 0 2 0 0 cm @ W n q 0 0 0 1 0 0 cm 0 g @ f Q q 2 0 0 2 0 0 cm 0 g @ f Q Q"},
      {"0.1234567 0 0 0.1234567 -100000.25 0 cm @ f",
       "q 1 0 0 1 -100000 0 cm 0.1234567 0 0 0.1234567 -0.25 0 cm 0 g @ f Q"},
      {"0.1234567 0 0 0.1234567 -100000 0 cm @ f", "q 0.1234567 0 0 0.1234567 -100000 0 cm 0 g @ f Q"},
      // Nor does what is upright follow what is turned.
      {"2 0 0 2 0 0 cm @ W n q 1 1 -1 1 0 0 cm @ f Q 3 0 0 3 0 0 cm @ f",
       "q 2 0 0 2 0 0 cm @ W n q 1 1 -1 1 0 0 cm 0 g @ f Q q 3 0 0 3 0 0 cm 0 g @ f Q Q"},
      // Clips.
      {"q @ W* n @ f q 1 1 2 2 re W n @ f Q @ f Q @ f", "q @ W* n 0 g @ f q 1 1 2 2 re W n @ f Q @ f Q q 0 g @ f Q"},
      {"BT /F 9 Tf 7 Tr (A) Tj ET @ f", "q BT 7 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ ET 0 Tr 0 g @ f Q"},
      {"BT /F 9 Tf 7 Tr /A BMC (A) Tj EMC 9 0 Td (B) Tj ET @ f",
       "q BT /A BMC 7 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ EMC 1 0 0 1 9 0 Tm [(B)] TJ ET 0 Tr 0 g @ f Q"},
      {"@ W n /OC /P BDC @ f EMC q /Saturation ri @ f Q @ f",
       "q @ W n /OC /P BDC 0 g @ f EMC /Saturation ri @ f Q q @ W n 0 g @ f Q"},
      {"q @ W n q 1 1 2 2 re W n /OC /P BDC @ f Q q 3 3 2 2 re W n @ f EMC Q Q",
       "q @ W n q 1 1 2 2 re W n /OC /P BDC 0 g @ f Q q 3 3 2 2 re W n 0 g @ f EMC Q Q"},
      {"/OC /P BDC q @ W n @ f EMC /Saturation ri @ f Q q @ W n @ f Q",
       "q /OC /P BDC @ W n 0 g @ f EMC /Saturation ri @ f Q q @ W n 0 g @ f Q"},
      // What only "Q" takes back.
      {"q /Saturation ri @ f Q @ f", "q /Saturation ri 0 g @ f Q q 0 g @ f Q"},
      {"q /SM gs @ f Q @ f", "q /GS1 gs 0 g @ f Q q 0 g @ f Q"},
      {"q /BP gs @ f Q @ f /BP gs @ f", "q /GS1 gs 0 g @ f Q q 0 g @ f /GS1 gs @ f Q"},
      // Texts.
      {"BT /F 9 Tf 1 Tc 2 Tw 50 Tz 3 TL 4 Ts 2 Tr (a\\n) Tj (\\(\\\\\310) Tj T* [5 6 (b) -250 (c) 7] TJ ET",
       "q 0 g 0 G BT 2 Tr 1 Tc 2 Tw 50 Tz 3 TL 4 Ts /F 9 Tf 1 0 0 1 0 0 Tm [(a\\012\\(\\\\\310)] TJ ET "
       "BT 1 0 0 1 0 -3 Tm [11(b)-250(c)] TJ ET Q"},
      // The letters of a line go on in one text object. What begins a line or a column stands where it stood.
      {"BT /F 1 Tf 12 0 0 -12 5 5 Tm (A) Tj 0.25 0 Td (B) Tj 0 -1 Td (C) Tj 9 0 Td (D) Tj ET @ f BT (E) Tj ET",
       "q 0 g BT 0 Tr /F 1 Tf 12 0 0 -12 5 5 Tm [(A)] TJ 0.25 0 Td [(B)] TJ ET BT 12 0 0 -12 8 17 Tm [(C)] TJ ET "
       "BT 12 0 0 -12 116 17 Tm [(D)] TJ ET @ f BT 1 0 0 1 0 0 Tm [(E)] TJ ET Q"},
      // Readers that add with few digits would lose their way far from the origin, if they have to add there.
      {"BT /F 9 Tf 1 0 0 1 4500000 0 Tm (A) Tj 5 0 Td (B) Tj ET",
       "q 0 g BT 0 Tr /F 9 Tf 1 0 0 1 4500000 0 Tm [(A)] TJ ET BT 1 0 0 1 4500005 0 Tm [(B)] TJ ET Q"},
      {"BT /F 9 Tf 1 1 -1 1 0 4500000 Tm (A) Tj 5 0 Td (B) Tj ET",
       "q 0 g BT 0 Tr /F 9 Tf 1 1 -1 1 0 4500000 Tm [(A)] TJ ET BT 1 1 -1 1 5 4500005 Tm [(B)] TJ ET Q"},
      {"BT /F 9 Tf 1 0 0 1 0 4500000 Tm (A) Tj 5 0 Td (B) Tj ET",
       "q 0 g BT 0 Tr /F 9 Tf 1 0 0 1 0 4500000 Tm [(A)] TJ 5 0 Td [(B)] TJ ET Q"},
      // Half-transparent letters show through each other only between text objects.
      {"/Half gs BT /F 9 Tf (A) Tj 5 0 Td (B) Tj ET BT (C) Tj ET",
       "q /GS1 gs 0 g BT 0 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ 1 0 0 1 5 0 Tm [(B)] TJ ET "
       "BT 1 0 0 1 0 0 Tm [(C)] TJ ET Q"},
      {"/Half gs BT /F 9 Tf (A) Tj 1 0 0 rg 5 0 Td (B) Tj ET q 2 0 0 2 0 0 cm BT (C) Tj ET Q",
       "q /GS1 gs 0 g BT 0 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ 1 0 0 rg 1 0 0 1 5 0 Tm [(B)] TJ ET "
       "q 2 0 0 2 0 0 cm BT 1 0 0 1 0 0 Tm [(C)] TJ ET Q Q"},
      {"/Half gs /P <</MCID 0>> BDC BT /F 9 Tf /A BMC (A) Tj EMC /S <</ActualText (x)>> BDC 5 0 Td (B) Tj 5 0 Td (C) "
       "Tj "
       "EMC 5 0 Td (D) Tj ET @ f EMC",
       "q /P << /MCID 0 >> BDC /GS1 gs 0 g BT /A BMC 0 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ EMC "
       "/S << /ActualText (x) >> BDC 1 0 0 1 5 0 Tm [(B)] TJ 1 0 0 1 10 0 Tm [(C)] TJ EMC 1 0 0 1 15 0 Tm [(D)] TJ ET "
       "@ f EMC Q"},
      {"/Half gs BT /F 9 Tf /P <</MCID 0>> BDC (A) Tj EMC /P <</MCID 1>> BDC 5 0 Td (B) Tj EMC ET",
       "q /P << /MCID 0 >> BDC /GS1 gs 0 g BT 0 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ ET EMC "
       "/P << /MCID 1 >> BDC BT 1 0 0 1 5 0 Tm [(B)] TJ ET EMC Q"},
      {"/Half gs BX BT /F 9 Tf (A) Tj EX 5 0 Td (B) Tj ET",
       "q BX /GS1 gs 0 g BT 0 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ ET EX BT 1 0 0 1 5 0 Tm [(B)] TJ ET Q"},
      // So do outlines that overprint the letters.
      {"BT /F 9 Tf 1 Tr (A) Tj 0 Tr 1 0 0 1 0 0 Tm (A) Tj 1 Tr 1 0 0 1 0 0 Tm (A) Tj ET",
       "q 0 G BT 1 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(A)] TJ ET 0 g BT 0 Tr 1 0 0 1 0 0 Tm [(A)] TJ ET "
       "BT 1 Tr 1 0 0 1 0 0 Tm [(A)] TJ ET Q"},
      // Half a code is not completed by the next string.
      {"BT /H 9 Tf (abc) Tj (de) Tj ET", "q 0 g BT 0 Tr /H 9 Tf 1 0 0 1 0 0 Tm [(abc)(de)] TJ ET Q"},
      {"1 0 0 rg BT /T3 9 Tf 1 Tr (a) Tj ET", "q 1 0 0 rg 0 G BT 1 Tr /T3 9 Tf 1 0 0 1 0 0 Tm [(a)] TJ ET Q"},
      // Drawings as glyphs are painted in every mode but one, and clip nothing.
      {"BT /T3 9 Tf 7 Tr (a) Tj ET @ f", "q 0 g BT 0 Tr /T3 9 Tf 1 0 0 1 0 0 Tm [(a)] TJ ET @ f Q"},
      {"BT /T3 9 Tf 3 Tr (a) Tj ET", "q BT 3 Tr /T3 9 Tf 1 0 0 1 0 0 Tm [(a)] TJ ET Q"},
      // Images, forms and the rest.
      {"9 0 0 9 0 0 cm /I Do /I Do", "q 9 0 0 9 0 0 cm /I Do Q q 9 0 0 9 0 0 cm /I Do Q"},
      {"1 0 0 rg 3 w /X Do", "q 1 0 0 rg 0 G 3 w /X Do Q"},
      {"BI /W 4 /H 1 /BPC 8 /CS /G ID  EI  EI", "q BI /W 4 /H 1 /BPC 8 /CS /DeviceGray ID  EI  EI Q"},
      {"BI /W 1 /H 1 /BPC 8 /CS /G /F /AHx ID 41> EI", "q BI /W 1 /BPC 8 /F /AHx /H 1 /CS /DeviceGray ID 41> EI Q"},
      {"0.5 g BI /W 1 /H 1 /IM true ID a EI", "q 0.5 g BI /IM true /W 1 /H 1 ID a EI Q"},
      {"BI /W 1 /H 1 /BPC 8 /CS /Spot ID a EI", "q BI /W 1 /H 1 /BPC 8 /CS /Spot ID a EI Q"},
      {"/S sh (a) PS", "q  /S sh (a) PS Q"},
      // Marked content.
      {"/A BMC /B /P BDC @ f EMC /C#20 <</N 1>> BDC @ f EMC EMC /D MP /E /P BDC EMC",
       "q /A BMC /B /P BDC 0 g @ f EMC /C#20 << /N 1 >> BDC @ f EMC EMC /D MP /E /P BDC EMC Q"},
      {"BX BX @ f EX EX @ f BX foo @ f", "q BX BX 0 g @ f EX EX @ f BX @ f EX Q"},
      {"/A BMC @ f EMC /A BMC @ f EMC", "q /A BMC 0 g @ f @ f EMC Q"},
      // Whoever fills in a field replaces what this mark holds.
      {"/Tx BMC 1 g @ f EMC @ f", "q /Tx BMC q 1 g @ f Q EMC 1 g @ f Q"},
      {"/Tx BMC @ W n EMC @ f", "q @ W n 0 g @ f Q"},
      {"/Tx BMC q 3 w @ W n @ S Q 1 G @ S EMC @ S", "q /Tx BMC q @ W n 0 G 3 w @ S Q q 1 G @ S Q EMC 1 G @ S Q"},
      {"q @ W n @ f /Tx BMC q 1 1 2 2 re W n @ f Q EMC Q @ f",
       "q @ W n 0 g @ f /Tx BMC q 1 1 2 2 re W n @ f Q EMC Q q 0 g @ f Q"},
      {"/Tx BMC 1 g @ f EMC /A BMC /Tx BMC @ f EMC EMC",
       "q /Tx BMC q 1 g @ f Q EMC /A BMC /Tx BMC q 1 g @ f Q EMC EMC Q"},
      {"/Tx BMC @ W n EMC /A BMC /Tx BMC 1 1 2 2 re W n @ f EMC EMC @ f",
       "q @ W n /A BMC /Tx BMC q 1 1 2 2 re W n 0 g @ f Q EMC EMC q 1 1 2 2 re W n 0 g @ f Q Q"},
      {"@ W n /OC /P BDC /Tx BMC /X MP @ f EMC EMC", "q /OC /P BDC /Tx BMC q /X MP @ W n 0 g @ f Q EMC EMC Q"},
      {"/S <</ActualText (x)>> BDC @ f EMC /S <</ActualText (x)>> BDC @ f EMC",
       "q /S << /ActualText (x) >> BDC 0 g @ f EMC /S << /ActualText (x) >> BDC @ f EMC Q"},
      {"q 2 0 0 2 0 0 cm /S <</ActualText (x)>> BDC @ f EMC Q @ f",
       "q /S << /ActualText (x) >> BDC 2 0 0 2 0 0 cm 0 g @ f EMC Q q 0 g @ f Q"},
      {"/S <</ActualText (x)>> BDC @ f @ W n EMC @ f", "q /S << /ActualText (x) >> BDC 0 g @ f @ W n EMC @ f Q"},
      {"/S <</ActualText (x)>> BDC @ f BT /F 9 Tf 7 Tr (A) Tj (B) Tj ET EMC @ f",
       "q /S << /ActualText (x) >> BDC 0 g @ f BT 7 Tr /F 9 Tf 1 0 0 1 0 0 Tm [(AB)] TJ ET 0 Tr EMC @ f Q"},
      {"@ W n /P <</MCID 0>> BDC q /Saturation ri @ f Q @ f EMC",
       "q @ W n /P << /MCID 0 >> BDC /Saturation ri 0 g @ f Q q @ W n 0 g @ f EMC Q"},
      {"/OC /P BDC @ W n EMC /S <</ActualText (x)>> BDC q /Saturation ri @ f Q @ f EMC",
       "q /OC /P BDC @ W n EMC /S << /ActualText (x) >> BDC /Saturation ri 0 g @ f Q q @ W n 0 g @ f EMC Q"},
  };
  // The search starts over after each replacement and ends because the inserted text has no "@"
  // itself.
  const auto expand = [](std::string text) {
    for (std::size_t at; (at = text.find('@')) != std::string::npos;) text.replace(at, 1, "0 0 9 9 re");
    return text;
  };
  for (const auto& [content, expected] : cases) {
    LoadWithAll(expand(content));
    EXPECT_EQ(OneLine(Rewrite()), expand(expected)) << content;
    // The second round has to start from the stored text and not from the objects of the first, or
    // it would not show that the output is stable.
    Page().ReleaseCaches();
    // The search is in the input: content that sets a state dictionary is compared in the first
    // round only.
    if (content.find("gs") == std::string::npos) {
      EXPECT_EQ(OneLine(Rewrite()), expand(expected)) << "again: " << content;
    }
  }
}

TEST_F(GOContentGeneratorTest, PagesLookTheSame) {
  // The first string is the page's content, the second the inner of LoadWithAll. In the case of
  // one mask under two matrices, a mask keeps the matrix in force when it is set. Its 40 by 40
  // square thus measures 80 by 80 the first time, although the fill is drawn at scale 1 (2 * 0.5),
  // and 40 by 40 the second time.
  const std::pair<std::string, std::string> cases[] = {
      {"1 0 0 rg q /Half gs 0 0 99 99 re f /Mul gs 0 1 0 rg 50 50 99 99 re f Q 0 0 20 20 re f", ""},
      // One mask under two matrices.
      {"0.5 g q 2 0 0 2 0 0 cm /M gs .5 0 0 .5 0 0 cm 1 0 0 rg 0 0 200 200 re f Q "
       "q 1 0 0 1 100 100 cm /M gs 0 0 1 rg 0 0 99 99 re f Q 0 150 20 20 re f",
       ""},
      {"/M gs /X Do",
       "q 1 0 0 1 20 0 cm /M gs 0 0 99 9 re f Q 0 10 99 9 re f q /No gs 0 20 99 9 re f Q 0 30 99 9 re f"},
      // What a form inherits, whatever was written before it.
      {"q BT /G 30 Tf 3 Tr (x) Tj ET Q /F 40 Tf 0 0 1 rg 1 0 0 RG 8 w /X Do", "BT (Ab) Tj ET 20 50 40 40 re B"},
      {"7 Tr /X Do 0 0 9 99 re f", "BT /F 60 Tf 9 9 Td (AB) Tj ET 1 0 0 rg 0 0 99 40 re f /Y Do"},
      {"5 Tr 0 0 1 RG /X Do 0 0 9 99 re f", "q BT /F 60 Tf 9 9 Td (AB) Tj ET 1 0 0 rg 0 0 99 40 re f Q 0 60 99 9 re f"},
      // Viewers differ in whether these glyphs clip.
      {"7 Tr BT /T3 60 Tf (aa) Tj ET 1 0 0 rg 0 0 99 40 re f", "10 0 d0 0 0 8 8 re f"},

      // Glyphs in the colour and with the lines of their text, and in their own.
      {"1 0 0 rg BT /T3 60 Tf (aa) Tj 0 0 1 rg (a) Tj ET",
       "10 0 d0 q 0 g 0 0 4 4 re f Q 5 5 4 4 re f q 0 g 0 5 4 4 re f Q /Y Do"},
      {"1 0 0 rg 4 w BT /T3 60 Tf (a) Tj ET", "10 0 d0 0 G q 1 w 0 0 4 4 re S Q 8 8 4 4 re S"},
      {"1 0 0 rg BT /T3 60 Tf (aa) Tj ET", "10 0 0 0 0 0 d1 0 0 8 8 re f"},
      {"/Half gs BT /T3 60 Tf (a) Tj ET", "10 0 d0 q /Full gs 0 0 4 4 re f Q 4 4 4 4 re f"},
      {"/Pattern CS /C SCN /X Do", "10 0 d0 1 w 0 0 8 8 re S"},
      {"1 0 0 RG BT /T3 60 Tf (a) Tj ET", "10 0 d0 1 w /Y Do"},
      {"/Pattern cs /Q scn 0 0 99 99 re f", "0 G 1 w 0 0 m 20 20 l S"},
      {"BT /F 9 Tf 5 Tc 3 Ts (A) Tj ET /Pattern cs /Q scn 0 0 99 99 re f", "BT 0 Tc 0 Ts /F 9 Tf (ab) Tj ET"},
      {"BT /F 90 Tf 5 Tr (A) Tj 1 Tc (B) Tj ET /S sh", ""},
      {"99 0 0 99 0 0 cm BI /W 2 /H 1 /BPC 8 /CS [/I /RGB 1 <ff00000000ff>] /F /AHx ID 0001> EI", ""},
  };
  for (const auto& [content, inner] : cases) {
    // Runs once with Rewrite and once with RewriteAll, which writes forms and glyphs too. The case
    // is loaded afresh each time, so the second run does not start from what the first has stored.
    for (const bool all : {false, true}) {
      LoadWithAll(content, inner);
      const Pictures before = Looks();
      // Both arms of the conditional need the same type; RewriteAll returns nothing, so the text
      // from Rewrite is cast away.
      all ? RewriteAll() : static_cast<void>(Rewrite());
      EXPECT_EQ(Looks(), before) << content << "\n" << OneLine(StoredContent()) << (all ? "\nwith all contents" : "");
    }
  }
}

// The second square of X sets no colour and is painted with the pattern chosen by the page. The
// form's stream must stay silent about that: a 0 g there would turn the square black. The first
// square does set gray, so it gets a level of its own, and Q brings the pattern back.
TEST_F(GOContentGeneratorTest, AFormGoesOnTakingAPatternFromOutside) {
  LoadWithAll("/Pattern cs /C scn 1 0 0 1 6 6 cm /X Do", "q 0 g 60 60 20 20 re f Q 0 0 50 50 re f");
  // The mark makes Rewrite write the form along with the page, which then shows it as /X1. Without
  // it the form keeps the name /X, as in the table above.
  ObjectAt<GOForm>(0).MarkContentModified();
  EXPECT_EQ(OneLine(Rewrite()), "q /Pattern cs /C scn 1 0 0 1 6 6 cm /X1 Do Q");
  EXPECT_EQ(Stream(ObjectAt<GOForm>(0).GetStream()), "q 0 g 60 60 20 20 re f Q q 0 0 50 50 re f Q");
}

TEST_F(GOContentGeneratorTest, AFormWithPatternsBeginsWithItsOwnOverprint) {
  // Each entry holds the content, the index of the form and the overprint expected for its
  // strokes. In the first, /OP is still in force at /X Do. In the second, Q has taken it back, and
  // the stroked square is object 0, so the form is object 1.
  for (const auto& [content, form, overprints] :
       {std::tuple("/OP gs /X Do", 0, true), {"q /OP gs 0 0 9 9 re S Q /X Do", 1, false}}) {
    LoadWithAll(content, "/Pattern cs /C scn 0 0 50 50 re f");
    ObjectAt<GOForm>(form).MarkContentModified();
    Rewrite();
    EXPECT_EQ(ObjectAt<GOForm>(form).GetStrokeOverprint(), overprints) << content;
  }
}

// The mask is set once for 100 images, each 1 high, stacked into a picture. In the table above two
// images under a mask get a gs each; done for every strip, that would be 100 settings, each with
// the mask to be drawn again.
TEST_F(GOContentGeneratorTest, ManyStripsOfAPictureShareTheirMaskAgain) {
  std::string strips = "/M gs";
  for (int i = 0; i < 100; ++i) strips += " q 99 0 0 1 0 " + std::to_string(i) + " cm /I Do Q";
  LoadWithAll(strips);
  const std::string content = OneLine(Rewrite());
  int masks = 0;
  for (std::size_t at = 0; (at = content.find("/GS1 gs", at)) != std::string::npos; ++at) ++masks;
  EXPECT_LT(masks, 20);
}

// Page and form both set the width 3. The form has to write it although it would inherit the same
// value, because it has set it itself. The cap style 1 J comes from the page alone, so the form
// leaves it out.
TEST_F(GOContentGeneratorTest, AFormSetsTheLineParametersThatItHasSetAndNoOthers) {
  LoadWithAll("3 w 1 J /X Do", "3 w 0 0 9 9 re S");
  RewriteAll();
  EXPECT_EQ(OneLine(StoredContent()), "q 3 w 1 J /X1 Do Q");
  EXPECT_EQ(Stream(ObjectAt<GOForm>(0).GetStream()), "q 0 G 3 w 0 0 9 9 re S Q");
}

TEST_F(GOContentGeneratorTest, GlyphsKeepTheirFirstOperator) {
  // In a Type 3 font d0 or d1 has to be the first operator of a glyph, so the q stands behind it.
  // After d1 the glyph gives only a shape and takes its colour from the text, which is why 1 g
  // disappears. After d0 no 0 g is added, since a glyph that sets no colour is painted in that of
  // the text.
  for (const auto& [glyph, expected] :
       {std::pair("10 0 0 0 0 0 d1 1 g 0 0 8 8 re f", "10 0 0 0 0 0 d1 q 0 0 8 8 re f Q"),
        std::pair("10 0 d0 0 0 8 8 re f", "10 0 d0 q 0 0 8 8 re f Q"),
        std::pair("10 0 d0 q /Full gs 0 0 8 8 re f Q 8 8 1 1 re f",
                  "10 0 d0 q /GS1 gs 0 0 8 8 re f Q q 8 8 1 1 re f Q")}) {
    LoadWithAll("BT /T3 9 Tf (a) Tj ET", glyph);
    RewriteAll();
    const GAObject font = ObjectAt<GOText>(0).GetFont()->GetObject();
    EXPECT_EQ(Stream(GADict::FromObject(font).GetDict("CharProcs"_name).Get("a"_name)), expected);
  }
}

TEST_F(GOContentGeneratorTest, StatesHoldOnlyWhatChanges) {
  LoadWithAll("q /OP gs /SA gs 0 0 9 9 re S Q 0 0 9 9 re S");
  // GS2 switches back what GS1 has switched on, so both strokes share one level. The loop below
  // needs these names, hence ASSERT.
  ASSERT_EQ(OneLine(Rewrite()), "q /GS1 gs 0 G 0 0 9 9 re S /GS2 gs 0 0 9 9 re S Q");
  for (const auto& [name, on] : {std::pair("GS1", true), std::pair("GS2", false)}) {
    const GADict state = Resource("ExtGState"_name, name);
    // The exact count keeps parameters that did not change, such as the line width, out of the
    // dictionary.
    EXPECT_EQ(state.GetCount(), 4);
    EXPECT_EQ(state.GetBool("OP"_name).GetValue(), on);
    EXPECT_EQ(state.GetBool("SA"_name).GetValue(), on);
    // In a state dictionary OP without op holds for fills as well. Only strokes overprint here, so
    // op has to be false in both states.
    EXPECT_FALSE(state.GetBool("op"_name).GetValue());
  }
}

TEST_F(GOContentGeneratorTest, StatesOfPDF2GoOn) {
  LoadWithAll("/BP gs 0 0 9 9 re f");
  ASSERT_EQ(OneLine(Rewrite()), "q /GS1 gs 0 g 0 0 9 9 re f Q");
  // UseBlackPtComp and HTO come with PDF 2.0. The state is written under a new name, so its
  // entries have to be carried over one by one or they are lost.
  const GADict state = Resource("ExtGState"_name, "GS1");
  EXPECT_EQ(state.GetName("UseBlackPtComp"_name).GetName(), "ON"_name);
  EXPECT_EQ(state.GetArray("HTO"_name).GetNumberAt(1).GetInteger(), 4);
}

TEST_F(GOContentGeneratorTest, NothingIsNotCompressed) {
  LoadWithAll("/X Do", "0 0 9 9 re f");
  GOForm& form = ObjectAt<GOForm>(0);
  // Takes away the form's only object, so that there is nothing left to write. Compressing that
  // would make the stream longer, not shorter.
  form.GetContent()->DeleteObjectAtIndex(0);
  form.UpdateContent(true);
  EXPECT_FALSE(form.GetStream().GetDict().Contains("Filter"_name));
}

// Page and form start out with the same dictionary, object 3, which lists four fonts. The page
// uses G and the form F, so each needs a list of its own: striking F from the shared one would
// take it from the form.
TEST_F(GOContentGeneratorTest, OnlyFontsThatAreUsedStay) {
  LoadWithAll("BT /G 9 Tf (a) Tj ET /X Do", "BT /F 9 Tf (b) Tj ET");
  RewriteAll();
  EXPECT_EQ(ResourceNames("Font"_name), "G");
  EXPECT_EQ(ObjectAt<GOForm>(1).GetStream().GetDict().GetDict("Resources"_name).GetDict("Font"_name).GetCount(), 1);
  EXPECT_EQ(Page().GetGAObject().GetDict("Resources"_name).GetArray("ProcSet"_name).GetCount(), 5);
}

// Neighbours that differ by a move are written as moves from one to the next, so an error in one
// step is carried on to all that follow. Were each step of 0.100004 cut to 0.1, the last symbol
// would be off by 10000 * 0.000004 = 0.04 units, or about 1.13 after the scale of 28.3.
TEST_F(GOContentGeneratorTest, RoundingDoesNotAddUp) {
  constexpr int kSymbols = 10000;
  std::string content = "28.3 0 0 28.3 0 0 cm ";
  for (int i = 1; i <= kSymbols; ++i) content += "q 1 0 0 1 " + std::to_string(i * 0.100004) + " 1 cm 0 0 1 1 re f Q\n";
  Load(content);
  const double before = ObjectAt<GOPath>(kSymbols - 1).GetMatrix().e;
  Rewrite();
  Page().ReleaseCaches();
  EXPECT_NEAR(ObjectAt<GOPath>(kSymbols - 1).GetMatrix().e, before, 0.001);
  // A second reader checks the same value, as an error common to this library's reading and
  // writing could cancel out. The fifth number of the transform is the horizontal move.
  EXPECT_NEAR(std::stod(Ask("mutool trace % | grep '<fill_path' | tail -1 | sed 's/.*transform=//' | cut -d' ' -f5")),
              before, 0.05);
}

TEST_F(GOContentGeneratorTest, NeverOpensMoreThanTwentyLevels) {
  std::string content;
  // Opens 40 levels, each with a clip 2 units further right, so the common area shrinks until it
  // runs from 78 to 200.
  for (int i = 0; i < 40; ++i) content += "q " + std::to_string(2 * i) + " 0 200 200 re W n 0 0 200 4 re f ";
  // Each strip is painted before its Q, so strip 0 lies under all 40 clips and strip 39 under the
  // first alone. A lost clip changes the width of a strip.
  for (int i = 0; i < 40; ++i) content += "0 " + std::to_string(4 * i) + " 200 2 re f Q ";
  Load(content);
  const Pictures before = Looks();
  int depth = 0, deepest = 0;
  // Goes up at each q and down at each Q. Counting bytes is enough, since the input has no names
  // or strings with these letters.
  for (const char byte : Rewrite()) deepest = std::max(deepest, depth += (byte == 'q') - (byte == 'Q'));
  EXPECT_EQ(depth, 0);
  // The input goes twice as deep, so the limit has to be reached, not just kept.
  EXPECT_EQ(deepest, 20);
  EXPECT_EQ(Looks(), before);
}

TEST_F(GOContentGeneratorTest, PiledUpClipsAreNotWrittenAgainAndAgain) {
  // X stands for a position that changes from round to round. The objects give different reasons
  // to open and close levels: matrices, a rendering intent that only Q takes back, clips of their
  // own.
  const std::string objects[] = {
      "X 0 9 9 re f",
      "q 1 0 0 1 X 5 cm 0 0 9 9 re f Q q 1 0 0 1 5 X cm 0 0 9 9 re f Q 1 0 0 1 0.5 0 cm",
      "q 20 0 0 9 X 50 cm 0 0 1 1 re f Q",
      "q /Perceptual ri X 0 9 9 re f Q",
      "q X 0 9 9 re W n X 3 30 9 re f Q X 40 5 5 re f",
      "q X 0 9 9 re W n q 0 3 200 4 re W n 0 0 200 9 re f Q Q",
  };
  for (const std::string& object : objects) {
    SCOPED_TRACE(object);
    std::string content;
    // The clip of each round is not taken back, so round i paints under i + 1 of them. Closing a
    // level that holds the pile means writing it again for the next object.
    for (int i = 0; i < 300; ++i) {
      content += std::to_string(i % 7) + " 0 150 150 re W n ";
      // Scatters the positions, 0, 37, 74, 111, 8 and so on, without a repeat for 140 rounds.
      for (const char byte : object) content += byte == 'X' ? std::to_string(i * 37 % 140) : std::string(1, byte);
      content += '\n';
    }
    Load(content);
    const Pictures before = Looks();
    const auto countClips = [](const std::string& text) { return std::ranges::count(text, 'W'); };
    // Where the input has 300 clips, 620 are allowed. Writing the whole pile for each round would
    // take 1 + 2 + ... + 300 = 45150.
    EXPECT_LE(countClips(Rewrite()), 2 * countClips(content) + 20);
    EXPECT_EQ(Looks(), before);
  }
}

TEST_F(GOContentGeneratorTest, ClipsThatFixesMake) {
  Load("0 0 9 9 re f");
  const auto square = [](double x) {
    GPathData outline;
    outline.AppendRect({x, 0}, {2, 2});
    return GOClipPath::GOClipPathFromOutline(outline);
  };
  ObjectAt<GOPath>(0).SetClipping(square(0));
  EXPECT_EQ(OneLine(Rewrite()), "q 0 0 m 2 0 l 2 2 l 0 2 l h W n 0 g 0 0 9 9 re f Q");

  // The squares are joined, as the letters of a text clip are: both go into one path with a single
  // W. With a W for each, the clip would be their intersection, and squares from 0 to 2 and from 5
  // to 7 have none.
  const auto glyphs = GMakeShared<GOTextClippingGroup>();
  glyphs->Append(square(0));
  glyphs->Append(square(5));
  ObjectAt<GOPath>(0).SetClipping(glyphs);
  EXPECT_EQ(OneLine(Rewrite()), "q 0 0 m 2 0 l 2 2 l 0 2 l h 5 0 m 7 0 l 7 2 l 5 2 l h W n 0 g 0 0 9 9 re f Q");
}

TEST_F(GOContentGeneratorTest, ACancelLeavesPageAndResourcesAsTheyWere) {
  // Lets the given number of ranges begin and throws at the next: with 0 the first PushRange ends
  // the work, with 2 the third.
  struct CancelLater final : GDefaultProgressCenter {
    explicit CancelLater(int calls) : left(calls) {}
    void PushRange(double share) override {
      if (left-- <= 0) throw GAbortException();
      GDefaultProgressCenter::PushRange(share);
    }
    int left;
  };
  std::string content = "BT /F 9 Tf (a) Tj ET 1 0 0 rg ";
  for (int i = 0; i < 2500; ++i) content += "0 0 9 9 re f ";
  int calls = 0;
  // Cancels at the first range, then at the second and so on, until a run gets through. Each run
  // loads the page again, so it does not build on what an earlier one has left.
  for (;; ++calls) {
    Load(content,
         "/Font << /F << /Subtype /Type1 /BaseFont /Courier >> /Unused << /Subtype /Type1 /BaseFont /Symbol >> >>"
         "/ColorSpace << /DefaultRGB [/CalRGB << /WhitePoint [1 1 1] >>] /DefaultCMYK /DeviceCMYK >>");
    Page().GetContent()->SetModified();
    GProgressCenter::SetCurrent(std::make_unique<CancelLater>(calls));
    bool cancelled = false;
    try {
      Page().UpdateContent(false);
    } catch (const GAbortException&) {
      cancelled = true;
    }
    // Taken away whether or not the run was cancelled, before the checks and the next Load, or a
    // range begun there could throw as well.
    GProgressCenter::SetCurrent(nullptr);
    // 1 0 0 rg names DeviceRGB, which /DefaultRGB replaces by CalRGB. The colour has to keep that
    // meaning after a cancel too. Object 0 is the text, object 1 the first square.
    EXPECT_EQ(ObjectAt<GOPath>(1).GetFillColor().GetColorSpace()->GetFamily(), GOColorSpaceResource::kCalRGB);
    // A cancelled run keeps even the font that nothing uses; a finished one strikes it.
    EXPECT_EQ(ResourceNames("Font"_name), cancelled ? "F Unused" : "F");
    EXPECT_EQ(ResourceNames("ColorSpace"_name), cancelled ? "DefaultCMYK DefaultRGB" : "DefaultRGB");
    if (!cancelled) break;
    EXPECT_EQ(StoredContent(), content);
  }
  // When the loop ends, calls is the number of ranges a full run begins, so cancels were tried at
  // four places or more.
  EXPECT_GT(calls, 3);
}

}  // namespace
