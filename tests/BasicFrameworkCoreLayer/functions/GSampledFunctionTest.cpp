/*
 * Checks functions given by a table of samples, and two classes that combine functions, one by
 * chaining and one by putting outputs side by side. Formula supplies functions whose exact values
 * are known, Make builds a sampled function from its parts, and At reads a single output. The
 * sampled results are held against hand-worked values, against the formula that was sampled, and
 * against Ghostscript, which has to be installed as gs for that test.
 */
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"

#include <cmath>
#include <functional>
#include <sstream>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/functions/GFunctionPair.h"
#include "BasicFrameworkCoreLayer/functions/GShadingFunctionAdapter.h"
#include "tests/TestFolder.h"

namespace {

using Doubles = GTable<double>;
using Sizes = GTable<std::int32_t>;

// A function of the test's own.
class Formula : public GFunction {
 public:
  Formula(Doubles domain, Doubles range, std::function<Doubles(const Doubles&)> formula)
      : domain_(std::move(domain)), range_(std::move(range)), formula_(std::move(formula)) {}
  void Evaluate(const Doubles& in, Doubles& out) const override { out = formula_(in); }
  std::int32_t GetInputCount() const override { return domain_.GetCount() / 2; }
  // Counts the outputs by calling the formula with the domain itself as input. That is long enough
  // for any formula here, since the domain has two numbers for each input.
  std::int32_t GetOutputCount() const override { return formula_(domain_).GetCount(); }
  std::int32_t GetDomainSize() const override { return domain_.GetCount(); }
  std::int32_t GetRangeSize() const override { return range_.GetCount(); }
  const Doubles& GetDomain() const override { return domain_; }
  // An empty table stands for a function without a range, which callers see as null.
  const Doubles* GetRange() const override { return range_.IsEmpty() ? nullptr : &range_; }
  // Claims to manage two outputs and changes nothing. The adapter test needs a function that
  // accepts one count and refuses others.
  bool CanSetOutputCount(std::int32_t count) const override { return count == 2; }
  bool SetOutputCount(std::int32_t count) override { return count == 2; }

 private:
  Doubles domain_, range_;
  std::function<Doubles(const Doubles&)> formula_;
};

// Sets neither encode, decode nor order, so tests that use it as it is also check the defaults:
// encode runs from 0 to size - 1, and decode follows the range.
GSampledFunction Make(Doubles domain, Doubles range, Doubles samples, Sizes size, Doubles sampleRange) {
  GSampledFunction function;
  function.SetSamples(std::move(samples), std::move(size), std::move(sampleRange));
  function.SetRange(std::move(range));
  function.SetDomain(std::move(domain));
  return function;
}

double At(const GFunction& function, Doubles in) {
  Doubles out;
  function.Evaluate(in, out);
  return out[0];
}

TEST(GSampledFunction, OneInput) {
  const GSampledFunction ramp = Make({0, 1}, {0, 1}, {0, 1}, {2}, {0, 1});
  const GSampledFunction peak = Make({0, 1}, {0, 1}, {0, 1, 0}, {3}, {0, 1});
  // Samples from 0 to 255 are spread over the range, so 0 becomes -1 and 255 becomes 1.
  const GSampledFunction bytes = Make({0, 1}, {-1, 1}, {0, 255}, {2}, {0, 255});
  // A domain of one point would divide by zero when the input is scaled; the first sample is the
  // answer.
  const GSampledFunction point = Make({3, 3}, {0, 1}, {0.25, 1}, {2}, {0, 1});
  // Four samples are promised and two are there; the others count as 0. An input of 0.5 lies at
  // position 1.5, between the last real sample and the first absent one, which gives 0.5.
  const GSampledFunction cut = Make({0, 1}, {0, 1}, {1, 1}, {4}, {0, 1});
  const struct {
    const GSampledFunction* function;
    double in, out;
  } cases[] = {
      {&ramp, 0.25, 0.25}, {&ramp, -1, 0}, {&ramp, 2, 1},    {&ramp, std::nan(""), 0},
      {&peak, 0.75, 0.5},  {&peak, 1, 0},  {&bytes, 1, 1},   {&bytes, 0, -1},
      {&point, 3, 0.25},   {&cut, 0, 1},   {&cut, 0.5, 0.5}, {&cut, 1, 0},
  };
  // Inputs outside the domain take the value at the nearer end, and NaN takes the one at the lower
  // end.
  for (const auto& c : cases) EXPECT_NEAR(At(*c.function, {c.in}), c.out, 1e-15) << c.in;
}

TEST(GSampledFunction, ManyInputsAndOutputs) {
  // Linear in each input, so that interpolation is exact.
  const Formula formula({0, 10, -1, 1, 0, 4}, {-100, 100, -100, 100}, [](const Doubles& x) {
    return Doubles{x[0] * x[1] + x[2], x[0] - x[1] * x[2]};
  });
  for (const std::int32_t order : {1, 3}) {
    // The linear case is exact even on the coarse grid. The cubic one gets a finer grid and a
    // wider tolerance.
    GSampledFunction sampled(formula, order == 1 ? Sizes{3, 2, 4} : Sizes{11, 9, 13});
    sampled.SetOrder(order);
    for (const Doubles& in : {Doubles{2.5, 0.25, 1.25}, Doubles{5, -0.5, 2}, Doubles{7.25, 0.5, 2.75}}) {
      Doubles expected, out;
      formula.Evaluate(in, expected);
      sampled.Evaluate(in, out);
      ASSERT_EQ(out.GetCount(), 2);
      EXPECT_NEAR(out[0], expected[0], order == 1 ? 1e-12 : 0.01) << order;
      EXPECT_NEAR(out[1], expected[1], order == 1 ? 1e-12 : 0.01) << order;
    }
    Doubles corner;
    sampled.EvaluateAtIndex({1.9, 1, 0}, corner);
    // Indices are cut to whole numbers, so 1.9 means 1. On the coarse grid the point 1, 1, 0
    // stands for the inputs 5, 1, 0 and gives 5 * 1 + 0 = 5. On the fine one it stands for 1,
    // -0.75, 0 and gives -0.75.
    EXPECT_NEAR(corner[0], order == 1 ? 5 : -0.75, 1e-12);
  }
}

TEST(GSampledFunction, CubicsPassThroughTheSamples) {
  Doubles ramp, wave;
  for (int i = 0; i < 12; ++i) {
    ramp.Append(i);
    wave.Append(std::sin(i * 0.7));
  }
  GSampledFunction line = Make({0, 11}, {-20, 20}, ramp, {12}, {-20, 20});
  GSampledFunction sine = Make({0, 11}, {-2, 2}, wave, {12}, {-2, 2});
  line.SetOrder(3);
  sine.SetOrder(3);
  for (int i = 0; i < 12; ++i) EXPECT_NEAR(At(sine, {double(i)}), wave[i], 1e-12);
  // At the samples the curve is checked over the whole table, between them just from 2 to 8, away
  // from both ends.
  for (double x = 2; x <= 8; x += 0.125) {
    EXPECT_NEAR(At(line, {x}), x, 1e-9) << x;
    EXPECT_NEAR(At(sine, {x}), std::sin(x * 0.7), 0.02) << x;
  }
  GSampledFunction small = Make({0, 1}, {0, 1}, {0, 1, 0}, {3}, {0, 1});
  small.SetOrder(3);
  // Three samples are too few for a cubic, so the function falls back to straight lines: position
  // 1.5 lies halfway between 1 and 0. A parabola through the three would give 0.75.
  EXPECT_EQ(At(small, {0.75}), 0.5);
}

// Grids as only damaged files have them: evaluation ends at once and reads nothing beyond the table.
TEST(GSampledFunction, GridsThatPromiseTooMuch) {
  Doubles domain, in;
  Sizes huge;
  for (int i = 0; i < 60; ++i) {
    domain.AppendTable({0, 1});
    in.Append(0.5);
    huge.Append(0x7FFFFFFF);
  }
  // With 60 inputs between samples, plain interpolation would visit 2 to the power of 60 corners,
  // and the product of the sizes fits no integer. Each input also lands at index 1073741823, far
  // beyond the two samples.
  EXPECT_EQ(At(Make(domain, {0, 1}, {1, 1}, huge, {0, 1}), in), 0);
  GSampledFunction cubic = Make(domain, {0, 1}, {1, 1}, huge, {0, 1});
  cubic.SetOrder(3);
  EXPECT_EQ(At(cubic, in), 0);
  EXPECT_EQ(At(Make({0, 1}, {0, 1}, {}, {}, {}), {1}), 0);
  // Two inputs in the domain, one negative size and no input value at all still lead to the sole
  // sample.
  EXPECT_EQ(At(Make({0, 1, 0, 1}, {0, 1}, {1}, {-5}, {0}), {}), 1);
}

TEST(GSampledFunction, SamplesOtherFunctions) {
  const Formula square({0, 10}, {}, [](const Doubles& x) { return Doubles{x[0] * x[0]}; });
  // Three samples over 0 to 10 are taken at 0, 5 and 10. As the formula has no range, the sampled
  // function takes its range from the samples found.
  const GSampledFunction sampled(square, 3);
  EXPECT_EQ(sampled.GetSamples(), (Doubles{0, 25, 100}));
  EXPECT_EQ(*sampled.GetRange(), (Doubles{0, 100}));
  EXPECT_EQ(sampled.GetEncode(), (Doubles{0, 2}));
  // Position 1.5 lies between 25 and 100, hence 62.5 instead of the true 56.25.
  EXPECT_EQ(At(sampled, {7.5}), 62.5);
  EXPECT_EQ(Make({0, 1, 0, 1}, {0, 1}, {}, {4, 2}, {0, 1}).GetEncode(), (Doubles{0, 3, 0, 1}));
}

// Paints squares whose colours go through functions of one to three inputs, and reads what Ghostscript made of them.
TEST(GSampledFunction, AgreesWithGhostscript) {
  constexpr int kSquares = 60;
  const struct {
    Sizes size;
    Doubles encode;
  } cases[] = {{{7}, {0, 6}}, {{5}, {3.5, 0.25}}, {{5, 3}, {0, 4, 2, 0}}, {{3, 4, 5}, {0, 2, 0, 3, 4, 0.5}}};
  // The second output has a narrower range than its decode, so clipping shows; the third is
  // decoded backwards. Some rows above also encode backwards or between samples.
  const Doubles range{0, 1, 0.1, 0.9, 0, 1}, decode{0, 1, 0, 1, 1, 0};

  std::uint32_t state = 1;
  // A fixed start value makes each run draw the same numbers. The unsigned product wraps around,
  // and the low eight bits are dropped.
  const auto random = [&state](std::uint32_t limit) { return ((state = state * 1664525 + 1013904223) >> 8) % limit; };
  const auto list = [](const auto& values) {
    std::ostringstream text;
    for (const auto& value : values) text << value << ' ';
    return "[" + text.str() + "]";
  };
  std::ostringstream spaces, objects, content;
  std::vector<Doubles> expected;
  for (const auto& c : cases) {
    const int inputs = c.size.GetCount(), number = static_cast<int>(&c - cases);
    std::ostringstream names, hex;
    Doubles domain, samples;
    int points = 1;
    for (int i = 0; i < inputs; ++i) {
      names << "/Ink" << i << ' ';
      domain.AppendTable({0, 1});
      points *= c.size[i];
    }
    for (int i = 0; i < 3 * points; ++i) {
      const std::uint32_t sample = random(256);
      samples.Append(sample);
      // The same byte goes into the table and, as two hex digits, into the PDF, so both sides work
      // on identical samples.
      hex << "0123456789ABCDEF"[sample / 16] << "0123456789ABCDEF"[sample % 16];
    }
    // Eight bits a sample, hence 0 to 255 for each of the three outputs.
    GSampledFunction function = Make(domain, range, samples, c.size, {0, 255, 0, 255, 0, 255});
    function.SetEncode(c.encode);
    function.SetDecode(decode);

    // The inks are passed through the function in object 10 + number, which turns them into RGB.
    spaces << "/C" << number << " [/DeviceN [" << names.str() << "] /DeviceRGB " << 10 + number << " 0 R] ";
    // The length counts one more than the hex digits, for the > that ends the data.
    objects << 10 + number << " 0 obj << /FunctionType 0 /BitsPerSample 8 /Filter /ASCIIHexDecode /Domain "
            << list(domain) << " /Range " << list(range) << " /Size " << list(c.size) << " /Encode " << list(c.encode)
            << " /Decode " << list(decode) << " /Length " << hex.str().size() + 1 << " >> stream\n"
            << hex.str() << ">\nendstream endobj\n";
    content << "/C" << number << " cs\n";
    for (int square = 0; square < kSquares; ++square) {
      Doubles in, out;
      // Thousandths are written in full with the six digits a stream prints by default, so
      // Ghostscript gets the same inputs as Evaluate.
      for (int i = 0; i < inputs; ++i) in.Append(random(1001) / 1000.0);
      for (const double value : in) content << value << ' ';
      content << "scn " << 3 * square << ' ' << 3 * number << " 3 3 re f\n";
      function.Evaluate(in, out);
      expected.push_back(out);
    }
  }
  const int width = 3 * kSquares, height = 3 * static_cast<int>(std::size(cases));
  std::ostringstream pdf;
  // There is no cross-reference table. Ghostscript finds the objects by scanning the file, which
  // spares the test from counting offsets.
  pdf << "%PDF-1.7\n1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj\n"
      << "2 0 obj << /Type /Pages /Kids [3 0 R] /Count 1 >> endobj\n"
      << "3 0 obj << /Type /Page /Parent 2 0 R /Contents 4 0 R /MediaBox [0 0 " << width << ' ' << height
      << "] /Resources << /ColorSpace << " << spaces.str() << ">> >> >> endobj\n"
      << "4 0 obj << /Length " << content.str().size() << " >> stream\n"
      << content.str() << "\nendstream endobj\n"
      << objects.str() << "trailer << /Root 1 0 R /Size 20 >>\n";

  const TestFolder folder;
  WriteTestFile(folder / "in.pdf", pdf.str());
  const std::string path(folder.GetPath().GetNative());
  const std::string command =
      "gs -q -dBATCH -dNOPAUSE -r72 -sDEVICE=ppmraw -o " + path + "/out.ppm " + path + "/in.pdf";
  // Without a picture there is nothing to compare, so a failing command ends the test here.
  ASSERT_EQ(std::system((command + " > /dev/null 2>&1").c_str()), 0);
  const std::string image = ReadTestFile(folder / "out.ppm");
  const std::size_t pixels = static_cast<std::size_t>(3 * width * height);
  ASSERT_GT(image.size(), pixels);
  for (std::size_t i = 0; i < expected.size(); ++i) {
    // Squares are 3 by 3 pixels at 72 dpi, and the middle one is read to stay clear of edges. PDF
    // counts rows from the bottom, the picture from the top: with a height of 12, the first
    // function is found in row 10.
    const std::size_t x = i % kSquares * 3 + 1, y = static_cast<std::size_t>(height) - 2 - i / kSquares * 3;
    for (int k = 0; k < 3; ++k) {
      // Counted from the end of the file, because the header of the picture may vary in length.
      const std::size_t at = image.size() - pixels + 3 * (y * static_cast<std::size_t>(width) + x);
      const double level = static_cast<std::uint8_t>(image[at + static_cast<std::size_t>(k)]);
      // Leaves room for one level of 255, since the two sides may round differently.
      EXPECT_NEAR(level, 255 * expected[i][k], 1.01) << "function " << i / kSquares << ", square " << i % kSquares;
    }
  }
}

TEST(GFunctionPair, Chains) {
  const Formula first({0, 1}, {0, 1, 0, 1}, [](const Doubles& x) { return Doubles{x[0], 1 - x[0]}; });
  const Formula second({0, 1, 0, 1}, {0, 9, 0, 9, 0, 9}, [](const Doubles& x) {
    return Doubles{x[0], x[1], x[0] + 2 * x[1]};
  });
  const GFunctionPair pair(first, second);
  EXPECT_EQ(pair.GetInputCount(), 1);
  EXPECT_EQ(pair.GetOutputCount(), 3);
  // The pair passes on the tables of its parts instead of copying them: the range of the second
  // function and the domain of the first.
  EXPECT_EQ(pair.GetRange(), second.GetRange());
  EXPECT_EQ(&pair.GetDomain(), &first.GetDomain());
  Doubles out;
  pair.Evaluate({0.25}, out);
  // The first function makes 0.25 and 0.75 of 0.25, and the second adds 0.25 + 2 * 0.75 = 1.75.
  EXPECT_EQ(out, (Doubles{0.25, 0.75, 1.75}));
}

TEST(GShadingFunctionAdapter, JoinsFunctions) {
  Formula red({0, 1}, {0, 1}, [](const Doubles& x) { return Doubles{x[0]}; });
  Formula green({0, 1}, {0, 1}, [](const Doubles& x) { return Doubles{x[0] / 2}; });
  Formula blue({0, 1}, {0, 1}, [](const Doubles& x) { return Doubles{1 - x[0]}; });
  GShadingFunctionAdapter three({&red, &green, &blue});
  // Starts with more values than the adapter delivers, to show that old content is dropped rather
  // than added to.
  Doubles out{7, 8, 9, 10};
  three.Evaluate({0.5}, out);
  EXPECT_EQ(out, (Doubles{0.5, 0.25, 0.5}));
  EXPECT_EQ(three.GetOutputCount(), 3);
  EXPECT_EQ(three.GetRangeSize(), 6);
  // The three ranges lie in separate tables, so there is none to point to, although their total
  // size is known.
  EXPECT_EQ(three.GetRange(), nullptr);
  EXPECT_TRUE(three.SetOutputCount(4));  // two for the last function
  // Five would ask the last function for three outputs, which Formula refuses.
  EXPECT_FALSE(three.SetOutputCount(5));

  Formula both({0, 1}, {0, 1, 0, 1}, [](const Doubles& x) { return Doubles{x[0], 1 - x[0]}; });
  const GShadingFunctionAdapter one({&both});
  one.Evaluate({0.25}, out);
  EXPECT_EQ(out, (Doubles{0.25, 0.75}));
  EXPECT_EQ(one.GetOutputCount(), 2);
  // With a single function the adapter can hand out that function's own range.
  EXPECT_EQ(one.GetRange(), both.GetRange());
}

}  // namespace
