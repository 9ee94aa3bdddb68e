// Items whose work other programs judge.

#include <gtest/gtest.h>

#include "tests/FontLayer/TestFonts.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"

namespace {

// file_ is the one file under work: Start makes it from page content, Apply replaces it with the
// result of the items, and Ask shows it to other programs. Each step works on what the one before
// it left, so the order of calls is part of a test.
class ItemsByTools : public testing::Test, public ProfileBench {
 protected:
  ItemsByTools() { InstallFontFolder("/usr/share/fonts/truetype/liberation"); }

  void Start(const std::string& pdf) { file_ = Save(*Open(pdf)); }
  std::string Ask(const std::string& command) const { return RunCommand("F=" + file_.GetNative() + "; " + command); }
  // Runs the items on the file at hand, which the result then is; the findings.
  std::string Apply(const std::string& items) {
    GODocument document(file_);
    const std::string findings = RunProfile(document, items).GetText();
    file_ = Save(document);
    // qpdf exits with 0 only when it has neither errors nor warnings, so a file that is merely odd
    // fails here as well.
    EXPECT_EQ(Ask("qpdf --check $F >/dev/null; echo $?"), "0\n");
    return findings;
  }

  GPathName file_;
};

TEST_F(ItemsByTools, CompressedObjectsAreFoundAndWrittenPlainly) {
  Start("0 0 9 9 re f");
  Ask("qpdf --object-streams=generate $F $F.new && mv $F.new $F");
  EXPECT_EQ(Apply("item CompressedObjects"), "Objects are compressed");
  EXPECT_NE(Apply("item CompressedObjects Fix=true"), "");
  EXPECT_EQ(Ask("grep -ac ObjStm $F"), "0\n");
  EXPECT_EQ(Apply("item CompressedObjects"), "");
}

TEST_F(ItemsByTools, ObjectStreamsAreBinaryData) {
  Start("0 0 9 9 re f");
  // The streams stay uncompressed, so no Flate data is added that could account for the binary
  // finding.
  Ask("qpdf --object-streams=generate --compress-streams=n $F $F.new && mv $F.new $F");
  EXPECT_EQ(Apply("item DocumentEncoding Format=binary"), "");
  EXPECT_EQ(Apply("item DocumentEncoding Format=ascii"), "Document format is binary");
  EXPECT_EQ(Apply("item DocumentEncoding Format=ascii Fix=true"), "Applied ASCII encoding");
  EXPECT_EQ(Ask("grep -ac ObjStm $F"), "0\n");
  EXPECT_EQ(Apply("item DocumentEncoding Format=ascii"), "");
}

TEST_F(ItemsByTools, SeparationsAreThePlatesThatAreInked) {
  const std::string kPlates = "gs -q -dNOPAUSE -dBATCH -sDEVICE=tiffsep -r9 -o $F.%d.tif $F && ls $F.1*.tif | wc -l";
  Start(
      "1 0 0 0 k 0 0 9 9 re f /S cs 1 sc 9 9 9 9 re f & res ColorSpace /S[/Separation/Gold/DeviceCMYK"
      "<</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[0 0 1 0]>>]");
  EXPECT_EQ(Ask(kPlates), "6\n");  // with the composite
  // The page inks just cyan and Gold, but with IgnoreEmptyPlates=false the unused process plates
  // count too: 4 + 1 = 5, over the limit of 4. Converting Gold brings it down to 4, which is
  // allowed.
  EXPECT_EQ(
      Apply("item ColorNoOfSeparations Number=4 IgnoreEmptyPlates=false"),
      "Document uses 5 separations, should be less than or equal to 4. Those 5 separations are: Black, Cyan, Gold, "
      "Magenta, Yellow");
  EXPECT_NE(Apply("item ColorSpotColor Fix=true"), "");
  EXPECT_EQ(Ask(kPlates), "5\n");
  EXPECT_EQ(Apply("item ColorNoOfSeparations Number=4 IgnoreEmptyPlates=false"), "");
}

TEST_F(ItemsByTools, InkAddsUpWhereObjectsOverprint) {
  const auto find = [&](const std::string& content) {
    Start(content + " & res ExtGState /O<</OP true/op true/OPM 1>>");
    return Apply("item InkCoverage Percent=320");
  };
  // The inks add up to 1 + 1 + 1 + 0.3, or 330 percent, over the limit of 320. Four times 0.8 is
  // exactly 320 and is let through.
  EXPECT_NE(find("1 1 1 .3 k 9 9 9 9 re f"), "");
  EXPECT_EQ(find(".8 .8 .8 .8 k 9 9 9 9 re f"), "");
  // Without overprint the second rectangle knocks out the first and 200 percent remain. With it,
  // under OPM 1, its zero cyan and magenta leave those below alone, so all four add up to 400.
  EXPECT_EQ(find("1 1 0 0 k 9 9 9 9 re f 0 0 1 1 k 9 9 9 9 re f"), "");
  EXPECT_NE(find("1 1 0 0 k 9 9 9 9 re f /O gs 0 0 1 1 k 9 9 9 9 re f"), "");
}

TEST_F(ItemsByTools, RecompressedImagesKeepTheirPixels) {
  const std::string kImage = "/Type/XObject/Subtype/Image/Width 8/Height 4/BitsPerComponent ";
  const std::string kPixels = "pdfimages -png $F $F.i && cat $F.i*.png | md5sum";
  Start("/A Do /B Do & res XObject /A 10 0 R & stream 10 <<" + kImage + "1/ColorSpace/DeviceGray>> abcd" +
        " & res XObject /B 11 0 R & stream 11 <<" + kImage +
        "8/ColorSpace/DeviceGray>> abcdefghijklmnopqrstuvwxyzabcdef");
  const std::string before = Ask(kPixels);
  Apply(
      "item ImagesBlackWhiteCmpr Uncompressed=true Fix=true\n"
      "item ImagesColorGrayCmpr Uncompressed=true Fix=true Compression=flate");
  // Field 10 is the encoding, as the leading blank makes field 1 empty. pdfimages says image where
  // it finds no image codec, as with Flate.
  EXPECT_EQ(Ask("pdfimages -list $F | tail -n +3 | tr -s ' ' | cut -d' ' -f10 | sort"), "ccitt\nimage\n");
  EXPECT_EQ(Ask(kPixels), before);
}

TEST_F(ItemsByTools, ResampledImagesAreCompressedAsWanted) {
  const auto compress = [&](const std::string& more) {
    // Eight pixels over 2 points are 288 dpi, above the 150 that sets off resampling; going to 144
    // halves the width to 4.
    Start(
        "2 0 0 1 0 0 cm /A Do & res XObject /A 10 0 R & stream 10 <</Type/XObject/Subtype/Image/Width 8/Height 4"
        "/BitsPerComponent 8/ColorSpace/DeviceGray>> abcdefghijklmnopqrstuvwxyzabcdef");
    Apply("item ImagesColorGrayCmpr Uncompressed=true Fix=true Compression=jpeg Quality=low\n" + more);
    return Ask("pdfimages -list $F | tail -n 1 | tr -s ' ' | cut -d' ' -f5");
  };
  const std::string kQuality = "pdfimages -all $F $F.i && head -c 89 $F.i*.jpg | md5sum";  // its table stands there
  EXPECT_EQ(compress("item ImagesResolution Condition=more Resolution=150 NewResolution=144 Fix=true"), "4\n");
  const std::string resampled = Ask(kQuality);
  EXPECT_EQ(compress(""), "8\n");
  // The start of both files is the same although their widths are 4 and 8, so resampling has kept
  // the wanted quality.
  EXPECT_EQ(Ask(kQuality), resampled);
}

// As if they had never been JPEG.
TEST_F(ItemsByTools, ResampledImagesGetNoLossesBeforeTheyBecomeZIP) {
  const std::string kResample = "item ImagesResolution Condition=more Resolution=150 NewResolution=144 Fix=true";
  const std::string kPixels = "pdfimages -png $F $F.i && cat $F.i*.png | md5sum";
  const std::string kToZIP = "item ImagesColorGrayCmpr JPEG=true Fix=true Compression=flate\n";
  std::string samples;
  // Hard edges in a pattern of five pixels suffer from JPEG at low quality, so a further lossy
  // pass would change the checksum.
  for (int i = 0; i < 32 * 32; ++i) samples += i % 5 < 2 ? "00" : "ff";
  Start(
      "8 0 0 8 0 0 cm /A Do & res XObject /A 10 0 R & stream 10 <</Type/XObject/Subtype/Image/Width 32/Height 32"
      "/BitsPerComponent 8/ColorSpace/DeviceGray/Filter/ASCIIHexDecode>> " +
      samples + ">");
  Apply("item ImagesColorGrayCmpr Uncompressed=true Fix=true Compression=jpeg Quality=low");
  const GPathName jpeg = file_;
  Apply(kToZIP);
  Apply(kResample);
  const std::string inSteps = Ask(kPixels);
  // Both ways start from the same JPEG file: first in two runs, now with both items in one.
  file_ = jpeg;
  Apply(kToZIP + kResample);
  EXPECT_EQ(Ask(kPixels), inSteps);
}

// Nothing here writes LZW or JBIG2 again.
TEST_F(ItemsByTools, ResampledOneBitImagesAreCompressedAsWanted) {
  Start(
      "8 0 0 2 0 0 cm /A Do & res XObject /A 10 0 R & stream 10 <</Type/XObject/Subtype/Image/Width 32/Height 8"
      "/BitsPerComponent 1/ColorSpace/DeviceGray/Filter[/ASCIIHexDecode/LZWDecode]>> "
      "8003de0336603de0336603de0336603de0336603de0336603de0336603de0336603de033664040>");
  // The image has 32 pixels over 8 points, again 288 dpi, so it comes out 16 wide, and the LZW
  // data must end up as CCITT even though resampling also touches it.
  Apply(
      "item ImagesBlackWhiteCmpr LZW=true Fix=true Compression=ccitt\n"
      "item ImagesResolution Images=oneBit Condition=more Resolution=150 NewResolution=144 Fix=true");
  EXPECT_EQ(Ask("pdfimages -list $F | tail -n 1 | tr -s ' ' | cut -d' ' -f5,10"), "16 ccitt\n");
}

TEST_F(ItemsByTools, NoRGBIsLeftWhateverItsProfile) {
  // The profile stream is a lone x, so nothing but its three components marks the color space as
  // RGB.
  Start(
      "/Im0 Do 1 0 0 rg 0 0 9 9 re f /I cs 0 1 0 sc 9 9 9 9 re f 0 1 0 RG 9 9 9 9 re S & res ColorSpace /I[/ICCBased "
      "11 0 R]"
      " & stream 11 <</N 3>> x");
  const std::string items = "item ColorRGB WithICCBased=true";
  EXPECT_NE(Apply(items + " Fix=true"), "");
  EXPECT_EQ(Apply(items), "");
  EXPECT_EQ(Ask("pdfimages -list $F | grep -c rgb; mutool trace $F | grep -c 'colorspace=\"DeviceRGB\"'"), "0\n0\n");
}

TEST_F(ItemsByTools, BlackInkStaysAloneAndFullWhenColorsLoseTheirProfile) {
  const std::string icc = Ask("od -An -v -tx1 /usr/share/color/icc/ghostscript/default_cmyk.icc | tr -d ' \\n'");
  // The first item leaves CMYK, where black is the last number and full at 1. The second leaves
  // one number, where 0 is full black.
  for (const auto& [item, black] :
       {std::pair("ColorICCBased", "0 0 0 (1|0?.5)"), {"ColorWrongTint AllowBlack=true WithImages=true", "(0|0?.5)"}}) {
    // Four objects use black alone: text, image mask, stroke and the half tint. The cyan fill does
    // not match the pattern, so the count must be 4.
    Start(
        "/I cs 0 0 0 1 sc BT /F1 9 Tf (Text) Tj ET BI /W 1/H 1/IM true/F/AHx ID 00> EI /I CS 0 0 0 1 SC 1 0 0 0 sc "
        "0 0 9 9 re B 0 0 0 0.5 sc 0 0 9 9 re f "
        "& res ColorSpace /I[/ICCBased 11 0 R] & stream 11 <</N 4/Filter/ASCIIHexDecode>> " +
        icc + '>');
    EXPECT_NE(Apply("item ColorManagement Convert=true SourceCMYK=fogra39.icc TargetCMYK=fogra39.icc "
                    "TargetGray=Gray.icc SourceLab=LCMSLABI.ICM TargetLab=LCMSLABI.ICM\n"
                    "item " +
                    std::string(item) + " Fix=true"),
              "");
    EXPECT_EQ(Ask("mutool trace $F 2>/dev/null | grep -cE 'color=\"" + std::string(black) + "\"'"), "4\n");
  }
}

TEST_F(ItemsByTools, ColorsKeepTheirLookWhenTheOutputProfileTakesThePlaceOfTheirOwn) {
  // Takes the green value of the last pixel and divides it by 8, so small rounding differences
  // mostly vanish: 200 to 207 all give 25.
  const std::string look =
      "pdftoppm -r 9 -singlefile $F $F && tail -c 3 $F.ppm | od -An -tu1 | awk '{print int($2/8)}'";
  // An unlike profile calls for converting the numbers; the sRGB one, or one that ends after 300
  // bytes, just has its tag replaced.
  for (const auto& [icc, findings] :
       {std::pair("compatibleWithAdobeRGB1998.icc", "Converted color to ICC based color space (1x on page 1)"),
        {"ghostscript/srgb.icc", "Changed ICC profile tag (1x on page 1)"},
        {"compatibleWithAdobeRGB1998.icc -N 300", "Changed ICC profile tag (1x on page 1)"}}) {  // cut off
    Start("/I cs 0.3 0.8 0.3 sc 0 0 999 999 re f & res ColorSpace /I[/ICCBased 11 0 R] & stream 11 " +
          ("<</N 3/Filter/ASCIIHexDecode>> " +
           Ask("od -An -v -tx1 /usr/share/color/icc/" + std::string(icc) + " | tr -d ' \\n'")) +
          '>');
    const std::string before = Ask(look);
    EXPECT_EQ(Apply("item ColorManagement Convert=true SourceRGB=sRGB.icc\n"
                    "item ColorICCXText MustHave=outputProfile Fix=true"),
              findings);
    EXPECT_EQ(Ask(look), before) << icc;
  }
}

}  // namespace
