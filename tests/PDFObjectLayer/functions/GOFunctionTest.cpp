/*
 * Functions are built from PDF text, evaluated, and compared with numbers worked out by hand or
 * with the pixels that mutool paints. Results are mostly compared as text, so that values and
 * failures fit into the same column of a table. Besides evaluation, the tests cover damaged
 * entries, limits on nesting and on the calculator's stack, changing the number of outputs,
 * writing samples, and the transfer functions of halftones. The painted comparison takes its
 * functions from the shared table of valid ones.
 */
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectLayer/functions/GOFunctionType2.h"
#include "PDFObjectLayer/functions/GOHalftone.h"
#include "tests/PDFObjectLayer/colourspaces/ColorTest.h"
#include "tests/PDFObjectLayer/functions/ValidFunctions.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

using GOFunctionTest = ColorTest;

// The count is a copy and is used up by the loop; zero gives an empty string.
std::string Repeated(const std::string& text, int count) {
  std::string all;
  while (count-- > 0) all += text;
  return all;
}

// One pixel for each tint and function. With overprint simulated, mutool would evaluate the full tint only.
TEST_F(GOFunctionTest, GiveTheGreysThatMutoolPaints) {
  // Steps 0 to 100 are 101 tints, hence the width of 101 in the MediaBox below.
  constexpr int kSteps = 100, kCount = std::size(kValidFunctions);
  std::string content, spaces, objects;
  for (int f = 0; f < kCount; ++f) {
    const std::string entries = std::string("/Domain [0 1] /Range [0 1] ") + kValidFunctions[f].entries;
    // PDF counts rows from the bottom and the picture from the top, so the first function gets the
    // highest row. That puts the pixels in the order in which the greys are collected.
    const std::string number = std::to_string(10 + f), row = std::to_string(kCount - 1 - f);
    objects += kValidFunctions[f].data ? StreamObject(10 + f, entries, kValidFunctions[f].data)
                                       : number + " 0 obj << " + entries + " >> endobj ";
    // Each function becomes the tint transform of a spot colour over DeviceGray, so its output is
    // the painted grey itself.
    spaces += "/S" + number + " [/Separation /S" + number + " /DeviceGray " + number + " 0 R] ";
    content += "/S" + number + " cs ";
    for (int i = 0; i <= kSteps; ++i) {
      content += std::to_string(i / double{kSteps}) + " sc " + std::to_string(i) + " " + row + " 1 1 re f\n";
    }
  }
  Load(content, "/ColorSpace << " + spaces + ">>", objects, "/MediaBox [0 0 101 " + std::to_string(kCount) + "]");
  std::vector<double> greys;
  for (int f = 0; f < kCount; ++f) {
    const auto function = Factory().CreateFunction(Doc().GetObject(10 + f));
    GTable<double> grey;
    for (int i = 0; i <= kSteps; ++i) {
      function->Evaluate({i / double{kSteps}}, grey);
      greys.push_back(grey[0] * 255);
    }
  }
  const std::string picture = Run("mutool draw -q -O 0 -c gray -F pnm -o - " + Save(*document_).GetNative() + " 2>&-");
  // This must stop the test when mutool fails, as the subtraction below would wrap around for a
  // shorter picture.
  ASSERT_GT(picture.size(), greys.size()) << picture;
  // The header of the picture varies in length, so the pixels, one byte each, are taken from the
  // end.
  const std::string pixels = picture.substr(picture.size() - greys.size());
  for (std::size_t i = 0; i < greys.size(); ++i) {
    // The cast keeps greys above 127 from turning negative where char is signed. One level of
    // difference is left for rounding. In the message, i = 205 means function 2, tint 3.
    ASSERT_NEAR(greys[i], static_cast<std::uint8_t>(pixels[i]), 1.001)
        << "function " << i / (kSteps + 1) << ", tint " << i % (kSteps + 1);
  }
}

TEST_F(GOFunctionTest, WhatIsNoFunctionGivesNone) {
  for (const char* text : {"/Default", "7", "[1]", "<< >>", "<< /FunctionType 1 >>", "<< /FunctionType 4 >>"}) {
    EXPECT_FALSE(Factory().CreateFunction(Object(text))) << text;
  }
  // Identity takes as many values as it gets and does not clamp them, which is why it reports no
  // counts.
  const auto identity = Factory().CreateFunction(Object("/Identity"));
  EXPECT_EQ(At(*identity, {7, -1}), "7 -1");
  EXPECT_EQ(identity->GetInputCount() + identity->GetOutputCount(), 0);
}

TEST_F(GOFunctionTest, MalformedEntriesFailEveryTimeOrGetDefaults) {
  // With C0 and C1 left at their defaults of 0 and 1, the ramp returns its input.
  const std::string ramp = "<< /FunctionType 2 /Domain [0 1] /N 1 >>";
  // Values at 0.5 or the text of a failure. In the row with three outputs, the missing parts of C0
  // count as 0, giving 0.5, 2 and 3; Range cuts the 2 to 1, and its unpaired last number is
  // ignored. A bad Encode falls back to 0 1 for its part: (0.5 - 0.25) / 0.75 = 0.333333. A sample
  // missing from the data counts as 0, so 80 and nothing give 40. The 2000 x 2000 x 2000 samples
  // must not be allocated just because Size claims them.
  const struct {
    std::string entries;
    const char* data;
    const char* atHalf;
  } cases[] = {
      {"/FunctionType 2 /N 1", nullptr, "1000000"},
      {"/FunctionType 2 /N 1 /Domain [0]", nullptr, "1000000"},
      {"/FunctionType 2 /N 1 /Domain [0 1 /x]", nullptr, "1000000"},
      {"/FunctionType 2 /Domain [0 1]", nullptr, "1000000"},
      {"/FunctionType 2 /Domain [0 1] /N 1 /C0 [1] /C1 [0 4 6] /Range [0 1 0 1 0]", nullptr, "0.5 1 3"},
      {"/FunctionType 2 /Domain [-2 -1] /N 0.5 /Range [0.25 1]", nullptr, "0.25"},  // not a number
      {"/FunctionType 3 /Domain [0 1] /Functions [" + ramp + "]", nullptr, "1000000"},
      {"/FunctionType 3 /Domain [0 1] /Bounds [] /Functions []", nullptr, ""},
      {"/FunctionType 3 /Domain [0 1] /Bounds [0.25] /Encode [0 1 9] /Functions [7 " + ramp + "]", nullptr, "0.333333"},
      {"/FunctionType 3 /Domain [0 1] /Bounds [] /Functions [" + ramp + ramp + ramp + "]", nullptr, "0.5"},
      {"/FunctionType 3 /Domain [0 1] /Bounds [0.1] /Functions [10 0 R 10 0 R]", nullptr, ""},
      {"/FunctionType 0 /Domain [0 1] /Range [0 255] /Size 2 /BitsPerSample 8", "P", "40"},
      {"/FunctionType 0 /Domain [0 1] /Range [0 255] /Size [3] /Order 3 /BitsPerSample 8", "0P0", "80"},
      {"/FunctionType 0 /Domain [0 1] /Size [2] /BitsPerSample 8", "PP", ""},
      {"/FunctionType 0 /Domain [0 1] /Range [0 1] /Size [2]", "PP", "1000000"},
      {"/FunctionType 0 /Domain [0 1] /Range [0 1] /Size [2] /BitsPerSample 0", "PP", "1000000"},
      {"/FunctionType 0 /Domain [0 1 0 1 0 1] /Range [0 1] /Size [2000 2000 2000] /BitsPerSample 32", "", "0"},
      {"/FunctionType 4 /Domain [0 1 0 1] /Range [0 1]", "{ }", "1122000"},
  };
  for (const auto& row : cases) {
    const auto function = Function(row.entries, row.data);
    // The second call shows that a failed first one leaves nothing behind that would pass for a
    // loaded function.
    for (int time = 0; time < 2; ++time) {
      EXPECT_EQ(Outcome([&] { return At(*function, {0.5}); }), row.atHalf) << row.entries;
    }
  }
}

TEST_F(GOFunctionTest, StitchingNestsUpToALimitAndChangesAllItsParts) {
  const auto nest = [&](int levels) {
    std::string objects;
    // Each object names the next one twice. Following both parts separately would double the work
    // at each level, about 2^30 visits for 32 levels.
    for (int n = 11; n < 10 + levels - 1; ++n) {
      const std::string next = std::to_string(n + 1) + " 0 R ";
      objects += std::to_string(n) + " 0 obj << /FunctionType 3 /Domain [0 1] /Bounds [1] /Functions [" + next + next +
                 "] >> endobj ";
    }
    objects += std::to_string(10 + levels - 1) + " 0 obj << /FunctionType 2 /Domain [0 1] /N 1 /C0 [0.2] >> endobj ";
    return Function("/FunctionType 3 /Domain [0 1] /Bounds [] /Functions [11 0 R]", nullptr, objects);
  };
  // The outer function, objects 11 to 40 and the exponential one in 41 make 32 levels. The result
  // is 0.2 + 0.5 * 0.8 = 0.6.
  const auto function = nest(32);
  EXPECT_EQ(At(*function, {0.5}), "0.6");
  EXPECT_FALSE(function->SetOutputCount(0));
  EXPECT_TRUE(function->SetOutputCount(3));
  EXPECT_EQ(function->GetOutputCount(), 3);
  // The change reaches the innermost function, whose C0 and whose C1, so far a default, are both
  // filled up with zeros.
  EXPECT_EQ(ToText(Doc().GetObject(41)), "{<</C0 [0.2 0 0] /C1 [1 0 0] /Domain [0 1] /FunctionType 2 /N 1>>}");

  // One level more gives no values, and a change of the outputs is refused as well.
  const auto tooDeep = nest(33);
  EXPECT_EQ(At(*tooDeep, {0.5}), "");
  EXPECT_FALSE(tooDeep->CanSetOutputCount(3));
}

TEST_F(GOFunctionTest, Calculator) {
  const std::string invalid = "1122000";
  // The input 0.5 lies below whatever a program pushes, and the outputs are taken from the top. So
  // "2 copy" and "1 index" fail for want of a second operand. Rolling three values by -2147483647
  // equals rolling them by -1, as 2147483646 is divisible by 3. The chain of copies doubles the
  // stack up to 131072 values and must meet a limit, as must 100000 open braces.
  const std::pair<std::string, std::string> cases[] = {
      {"{1 2 3 3 1 roll}", "3 1 2"},
      {"{1 2 3 3 -2147483647 roll}", "2 3 1"},
      {"{7 2 div 7 0 div 7 2 idiv -7 2 mod 7 0 mod}", "3.5 0 3 -1 0"},
      {"{2.5 round -2.5 round -2.7 round -2.7 truncate -2.7 cvi 2.1 ceiling -2.1 floor}", "3 -2 -3 -2 -2 3 -3"},
      {"{0 -1 atan -1 0 atan 60 cos -3 abs 3 neg 2 cvr}", "180 270 0.5 3 -3 2"},
      {"{true 1 eq 6 3 and 6 3 or 6 3 xor 0 not true not 1 1.0 ge 2 1 le 2 1 ne}", "1 2 7 5 -1 0 1 0 1"},
      {"{1 3 bitshift -8 -1 bitshift 1 32 bitshift -8 -99 bitshift}", "8 -4 0 -1"},
      {"{-2147483648 -1 mod -2147483648 -1 idiv 0 lt 3000000000 2147483647 eq 1.0e99 cvi 0 gt}", "0 1 1 1"},
      {"{2147483647 1 add 0 lt}", "1"},
      {"{+.5 2.5x 12x 25e-2 1%one\n2\f3}ignored", "0.5 2.5 12 0.25 1 2 3"},
      {"{false {1} if false {2} {true {3} {4} ifelse} ifelse}", "3"},
      {"{" + Repeated("true {", 99) + "5" + Repeated("} if ", 99) + "}", "5"},
      {"{" + Repeated("true {", 100000), invalid},
      {"{1 1 copy 2 copy 4 copy 8 copy 16 copy 32 copy 64 copy 128 copy 256 copy 512 copy 1024 copy 2048 copy 4096 "
       "copy "
       "8192 copy 16384 copy 32768 copy 65536 copy}",
       invalid},
      {"1 }", invalid},
      {"{ 1 % }", invalid},
      {"{ nan }", invalid},
      {"{ 1 if }", invalid},
      {"{ 1 {2} if }", invalid},
      {"{ true {1} {2} if }", invalid},
      {"{ true 1 and }", invalid},
      {"{ 1.0 not }", invalid},
      {"{ 1 index }", invalid},
      {"{ -1 index }", invalid},
      {"{ 2 copy }", invalid},
      {"{ 2 1 roll }", invalid},
      {"{ pop }", invalid},
  };
  for (const auto& [program, results] : cases) {
    // The expected text tells how many outputs to declare: "3 1 2" has two spaces and thus three
    // values. A failure has no space and gets one output.
    const int outputs = 1 + static_cast<int>(std::count(results.begin(), results.end(), ' '));
    // Range cuts results to -999 and 999, so programs with huge numbers end in a comparison.
    const auto function =
        Function("/FunctionType 4 /Domain [0 1] /Range [" + Repeated("-999 999 ", outputs) + "]", program.c_str());
    EXPECT_EQ(Outcome([&] { return At(*function, {0.5}); }), results) << program.substr(0, 100);
  }
  // Domain first cuts 7 and 8 to 1 and 2, and the smaller is 1. For 0.3 and 0.7 the program leaves
  // 0.3, which Range lifts to 0.5.
  const auto smaller = Function("/FunctionType 4 /Domain [0 1 0 2] /Range [0.5 9]", "{ 2 copy gt { exch } if pop }");
  EXPECT_EQ(At(*smaller, {7, 8}), "1");
  EXPECT_EQ(At(*smaller, {0.3, 0.7}), "0.5");
}

TEST_F(GOFunctionTest, SampledFunctionsAreWrittenInEightBits) {
  Load("");
  GSampledFunction samples;
  samples.SetDomain({0, 2});
  samples.SetRange({0, 255});
  // In eight bits 1023 becomes 255, while 1022 * 255 / 1023 = 254.75 loses its fraction and
  // becomes 254. The -5 lies below the range of the samples and becomes 0.
  samples.SetSamples({1023, 1022, -5}, {3}, {0, 1023});
  const auto made = Factory().CreateSampledFunction(Doc(), samples);
  // The factory hands out the same function for the same object, so a separate one is constructed
  // to read what was really written.
  EXPECT_EQ(Factory().CreateFunction(made->GetObject()).Get(), made.Get());
  const GOFunctionType0 read(made->GetObject());
  EXPECT_EQ(At(read, {0}) + " " + At(read, {1}) + " " + At(read, {2}), "255 254 0");
}

TEST_F(GOFunctionTest, HalftonesOfColorantsMayBeStreams) {
  const auto halftone = Factory().GetHalftone(
      Object("<< /Type /Halftone /HalftoneType 5 /HalftoneName (Fine) /Cyan 11 0 R >>", nullptr,
             StreamObject(11, "/HalftoneType 6 /HalftoneName /x /TransferFunction /Identity", "a")));
  // Type, HalftoneType and HalftoneName stand beside the colorants in the same dictionary and must
  // not be listed as such.
  EXPECT_EQ(halftone->GetHalftoneType(), GOHalftone::kPerColorant);
  EXPECT_EQ(halftone->GetHalftoneName().ToUTF8(), "Fine");
  EXPECT_EQ(Text(halftone->GetColorantNames()), "Cyan");
  EXPECT_FALSE(halftone->GetTransferFunction());
  const auto cyan = halftone->GetComponentHalftone(GBuffer("Cyan"));
  EXPECT_EQ(cyan->GetHalftoneType(), 6);
  // The name was written as /x, a PDF name where a string belongs, and counts as absent.
  EXPECT_TRUE(cyan->GetHalftoneName().IsEmpty());
  EXPECT_EQ(cyan->GetTransferFunction()->GetKind(), GOFunction::kIdentity);
  // There is neither an entry for Black nor a Default, and the request fails instead of returning
  // null.
  EXPECT_EQ(Outcome([&] { halftone->GetComponentHalftone(GBuffer("Black")); }), "1000000");
}

}  // namespace
