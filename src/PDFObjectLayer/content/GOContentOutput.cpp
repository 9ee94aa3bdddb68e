/*
 * Appends content stream syntax to the caller's buffer, so the order of the calls is the order in
 * the stream. Numbers take a general format, or a more precise one for the first four entries of a
 * matrix. Round and RoundPrecisely format and parse a matrix without writing it, for callers that
 * compute with what a reader will get. Segments carries the current point from call to call and
 * uses it to pick shorter curve operators.
 */
#include "PDFObjectLayer/content/GOContentOutput.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/objects/GAInlineGenerator.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

constexpr std::size_t kNumberRoom = 65;  // with a blank

// Writes twelve decimals and cuts the zeros at the end: 0.5 becomes 0.500000000000 and then 0.5,
// while 2 loses its point as well. Zero, NaN and values outside the limits fail the test and take
// the ordinary format. No zero byte ends the text; only the returned length counts.
std::int32_t FormatPreciselyInto(double value, char* out) {
  constexpr int kDecimals = 12;
  constexpr double kSmallest = 1e-6, kLargest = 1e6;
  if (!(std::fabs(value) > kSmallest && std::fabs(value) < kLargest)) return FormatNumberInto(value, out);
  char* end = std::to_chars(out, out + kNumberRoom, value, std::chars_format::fixed, kDecimals).ptr;
  while (end[-1] == '0') --end;
  return static_cast<std::int32_t>(end - out) - (end[-1] == '.');
}

// If the text does not parse, from_chars leaves the value as it was.
double ReadBack(double value, std::int32_t (*format)(double, char*)) {
  if (value == 0 || value == 1) return value;
  char text[kNumberRoom];
  std::from_chars(text, text + format(value, text), value);
  return value;
}

GMatrix ReadBack(const GMatrix& m, std::int32_t (*format)(double, char*)) {
  // The offsets e and f keep the ordinary format in both cases, because PreciseMatrix writes them
  // with Number too.
  return {ReadBack(m.a, format), ReadBack(m.b, format),           ReadBack(m.c, format),
          ReadBack(m.d, format), ReadBack(m.e, FormatNumberInto), ReadBack(m.f, FormatNumberInto)};
}

bool IsSamePoint(const GPoint& a, const GPoint& b) { return GDoubleEqual2(a.x, a.y, b.x, b.y); }

}  // namespace

bool GOContentOutput::TakeBack(std::string_view text) {
  if (!bytes_.View().ends_with(text)) return false;
  bytes_.SetLength(bytes_.View().size() - text.size());
  return true;
}

GOContentOutput& GOContentOutput::Number(double value) {
  AppendNumber(bytes_, value, true);
  return *this;
}

GOContentOutput& GOContentOutput::NumberWithoutBlank(double value) {
  AppendNumber(bytes_, value);
  return *this;
}

GOContentOutput& GOContentOutput::Numbers(std::span<const double> values) {
  for (const double value : values) Number(value);
  return *this;
}

GOContentOutput& GOContentOutput::Name(const GInternedName& name) {
  GBuffer escaped;
  GAEscapeName(name.GetText(), escaped);
  return Text("/").Text(escaped.View());
}

GOContentOutput& GOContentOutput::StringBytes(std::string_view bytes) {
  for (const unsigned char byte : bytes) {
    if (byte < ' ') {
      // Bytes below 32 need two octal digits at most, so the first is a fixed 0: a line feed, 10,
      // gives \012. Three digits are needed, or a digit that follows in the string would be read
      // as part of the escape.
      const char octal[] = {'\\', '0', static_cast<char>('0' + byte / 8), static_cast<char>('0' + byte % 8)};
      bytes_.Append(octal, sizeof(octal));
      continue;
    }
    if (byte == '\\' || byte == '(' || byte == ')') bytes_.AppendByte('\\');
    bytes_.AppendByte(byte);
  }
  return *this;
}

GOContentOutput& GOContentOutput::Object(const GAObject& object) {
  GAInlineGenerator generator(bytes_);
  GADeepProcessingStrategy strategy;
  object.Traverse(generator, strategy);
  return *this;
}

GOContentOutput& GOContentOutput::Matrix(const GMatrix& m) {
  const double values[] = {m.a, m.b, m.c, m.d, m.e, m.f};
  return Numbers(values);
}

GOContentOutput& GOContentOutput::PreciseMatrix(const GMatrix& m) {
  char text[kNumberRoom];
  for (const double value : {m.a, m.b, m.c, m.d})
    Text(std::string_view(text, FormatPreciselyInto(value, text))).Text(" ");
  return Number(m.e).Number(m.f);
}

GMatrix GOContentOutput::Round(const GMatrix& matrix) { return ReadBack(matrix, FormatNumberInto); }

GMatrix GOContentOutput::RoundPrecisely(const GMatrix& matrix) { return ReadBack(matrix, FormatPreciselyInto); }

void GOContentOutput::Operator(std::span<const GPoint> points, std::string_view name) {
  constexpr std::size_t kMostNumbers = 6;
  // Room for three points at most, each number with its blank, and one more share for the
  // operator: 7 * 65 bytes. More points would overrun it.
  char line[(kMostNumbers + 1) * kNumberRoom];
  char* at = line;
  for (const GPoint& point : points) {
    at += FormatNumberInto(point.x, at);
    *at++ = ' ';
    at += FormatNumberInto(point.y, at);
    *at++ = ' ';
  }
  bytes_.Append(line, std::ranges::copy(name, at).out - line);
}

GOContentOutput& GOContentOutput::Segments(const GPathData& segments, GPoint& current) {
  GPoint start;
  for (GPathIterator segment(segments); segment.Next();) {
    const GPoint* const points = segment.GetPoints();
    switch (segment.GetOpcode()) {
      case GPathOpcode::kMoveTo:
        Operator({points, 1}, "m\n");
        current = start = points[0];
        break;
      case GPathOpcode::kRectangle:
        Operator({points, 2}, "re\n");
        current = start = points[0];
        break;
      case GPathOpcode::kLineTo:
        Operator({points, 1}, "l\n");
        current = points[0];
        break;
      case GPathOpcode::kCurveTo:
        // The operator v takes the current point as its first control point: at 1 2, the curve 1 2
        // 3 4 5 6 c becomes 3 4 5 6 v.
        if (IsSamePoint(points[0], current)) {
          Operator({points + 1, 2}, "v\n");
        } else if (IsSamePoint(points[1], points[2])) {
          // With y the end point doubles as the second control point, so that one is left out.
          const GPoint two[] = {points[0], points[2]};
          Operator(two, "y\n");
        } else {
          Operator({points, 3}, "c\n");
        }
        current = points[2];
        break;
      case GPathOpcode::kCurveToV:
      case GPathOpcode::kCurveToY:
        Operator({points, 2}, segment.GetOpcode() == GPathOpcode::kCurveToV ? "v\n" : "y\n");
        current = points[1];
        break;
      case GPathOpcode::kClosePath:
        Text("h\n");
        // Closing returns to the start of the sub-path, and a curve that follows is compared with
        // that point.
        current = start;
        break;
      case GPathOpcode::kNone:
        break;
    }
  }
  return *this;
}
