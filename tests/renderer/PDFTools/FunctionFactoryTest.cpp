/*
 * Builds functions from small PDF documents and holds their results against those of GOFunction,
 * which reads the same object. A test writes object 10 as text, Create loads it and hands it to
 * the factory, and the outcome is evaluated or expected to throw. Damage in the description has to
 * show in Create already, while a program that fails on its operands does so in Evaluate.
 */
#include "renderer/PDFTools/FunctionFactory.h"

#include <cmath>
#include <cstdio>

#include "PDFObjectLayer/functions/GOFunction.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class FunctionFactoryTest : public ContentTest {
 protected:
  // Of the object with the number 10.
  GraphicsTools::FunctionRef Create(const std::string& objects) {
    Load("", "", objects);
    return PDFTools::FunctionFactory().CreateFunction(Doc().GetObject(10));
  }
  static std::string Plain(const std::string& entries) { return "10 0 obj << " + entries + " >> endobj\n"; }
  static std::string Program(const std::string& text) {
    return StreamObject(10, "/FunctionType 4 /Domain [0 1] /Range [-999 999]", text);
  }
  static std::string Sampled(const std::string& entries, const std::string& hex) {
    // The > ends the data for ASCIIHexDecode.
    return StreamObject(10, "/FunctionType 0 /Filter /ASCIIHexDecode " + entries, hex + ">");
  }
};

TEST_F(FunctionFactoryTest, FunctionsGiveWhatThoseOfTheModelGive) {
  const std::string ramp = "<< /FunctionType 2 /Domain [0 1] /N 1 /C0 [0.2] /C1 [0.9] >>";
  const std::string stitching = "/FunctionType 3 /Domain [0 1] /Functions [" + ramp + ramp + ramp + "] ";
  for (const std::string& objects : {
           // The three-part stitchings strain the bounds: a last or first part without width, a
           // bound beyond the domain, and one bound too many. The 12-bit samples are read
           // backwards and inverted: x = 0 is encoded as 3, finds 040, which is 64 / 4095, and
           // gives 0.984. The last programs divide by zero, which has to end in a number as with
           // the model, and carry text behind the closing brace.
           Plain("/FunctionType 2 /Domain [0 1] /N 1"),
           Plain("/FunctionType 2 /Domain [0 1] /N 2.2 /C0 [1 0] /C1 [0 0.5] /Range [0.1 1 0 1]"),
           Plain("/FunctionType 3 /Domain [0 1] /Bounds [0.35] /Encode [1 0 0 1] /Functions [" + ramp + ramp + "]"),
           Plain(stitching + "/Bounds [0.35 1] /Encode [1 0 0 1 0.5 1]"),
           Plain(stitching + "/Bounds [0 0.35] /Encode [0.5 1 1 0 0 1]"),
           Plain(stitching + "/Bounds [0.35 1.1] /Encode [1 0 0 1 0.5 1]"),
           Plain(stitching + "/Bounds [0.2 0.35 0.5] /Encode [1 0 0 1 0.5 1 0 1]"),
           Sampled("/Domain [0 1] /Range [0 1 0 2] /Size [3] /BitsPerSample 8", "00ff 8040 ff00"),
           Sampled("/Domain [0 1] /Range [0 1] /Size [4] /BitsPerSample 12 /Encode [3 0] /Decode [1 0]",
                   "123fff800040"),
           Sampled("/Domain [0 1 0 1] /Range [0 1] /Size [2 2] /BitsPerSample 4", "0f83"),
           Program("{ dup 0.5 gt { 360 mul sin } { 2 exp neg } ifelse }"),
           Program("{ 100 mul cvi dup 7 mod exch 5 idiv 2 3 1 roll add bitshift 255 and }"),
           Program("{ 1 2 copy atan 2 index sqrt add exch pop exch pop round }"),
           Program("{ 0 div 0.25 add }"),
           Program("{ 1 exch 0 idiv -2.5 round } behind it"),
       }) {
    SCOPED_TRACE(objects);
    const GraphicsTools::FunctionRef function = Create(objects);
    const GSharedObject<GOFunction> model = GOFunction::Create(Doc().GetObject(10));
    // -0.5 and 2 lie outside the domain [0 1], so the clamping is compared too.
    for (const double x : {-0.5, 0.0, 0.13, 0.3, 0.62, 1.0, 2.0}) {
      GTable<double> in = {x}, expected;
      if (function->inputCount == 2) in.Append(0.3);
      model->Evaluate(in, expected);
      ASSERT_EQ(expected.GetCount(), function->outputCount);
      // No function of the list has more than two outputs.
      double out[2];
      function->EvaluateN(&in[0], out);
      for (int i = 0; i < function->outputCount; ++i) EXPECT_NEAR(out[i], expected[i], 0.002) << x;
    }
  }
}

// The samples hold two periods of a cosine, 16 steps each. Straight lines between them would miss
// it by up to 0.0096 near the crests, so the tolerance of 0.006 only lets a curve pass.
TEST_F(FunctionFactoryTest, ACubicCurveRunsEvenlyThroughItsSamples) {
  const GraphicsTools::FunctionRef function =
      Create(Sampled("/Domain [0 1] /Range [0 1] /Size [33] /BitsPerSample 8 /Order 3", [] {
        std::string hex;
        for (int i = 0; i <= 32; ++i) {
          char text[3];
          std::snprintf(text, sizeof text, "%02X", int(std::lround(127.5 - 127.5 * std::cos(i * M_PI / 8))));
          hex += text;
        }
        return hex;
      }()));
  for (double x = 0.1; x < 0.9; x += 0.013) {
    double out;
    function->Evaluate(x, &out);
    EXPECT_NEAR(out, 0.5 - 0.5 * std::cos(x * 4 * M_PI), 0.006) << x;
  }
}

TEST_F(FunctionFactoryTest, DamagedFunctionsAreRefused) {
  // The stitching function names itself as its part, which would recurse without end, and the
  // first /Size promises two billion samples but brings one byte.
  for (const std::string& objects : {
           Plain("/FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0] /C1 [1]"),
           Plain("/FunctionType 3 /Domain [0 1] /Bounds [] /Encode [0 1] /Functions [10 0 R]"),
           Sampled("/Domain [0 1] /Range [0 1] /Size [2000000000] /BitsPerSample 8", "00"),
           Sampled("/Domain [0 1] /Range [0 1] /Size [0] /BitsPerSample 8", "00"),
           Program("{ 1 add"),
           Program(std::string(100000, '{')),
           Program("{ nothing }"),
       }) {
    // The cut keeps 100,000 braces out of the message.
    EXPECT_THROW(Create(objects), GException) << objects.substr(0, 100);
  }
}

TEST_F(FunctionFactoryTest, AFailingProgramThrows) {
  // Each program starts with one number on the stack: the second pop finds none, and index and
  // copy reach below it. Create stands outside EXPECT_THROW because these programs have to parse.
  for (const char* text : {"{ pop pop }", "{ pop true 1 and }", "{ 5 index }", "{ 2000000000 copy }"}) {
    const GraphicsTools::FunctionRef function = Create(Program(text));
    double out;
    EXPECT_THROW(function->Evaluate(0.5, &out), GException) << text;
  }
}

}  // namespace
