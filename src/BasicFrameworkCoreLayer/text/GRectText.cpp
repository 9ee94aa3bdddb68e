#include "BasicFrameworkCoreLayer/text/GRectText.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

namespace {

struct OpenSide {
  std::string_view word;
  double value;
};
constexpr OpenSide kOpenLowSide{"NegInf", -std::numeric_limits<double>::infinity()};
constexpr OpenSide kOpenHighSide{"PosInf", std::numeric_limits<double>::infinity()};

std::string SideToText(double value, const OpenSide& open) {
  if (value == open.value) return std::string(open.word);
  return GBuffer::FromDoubleFormat(value, GBuffer::FromLiteral("%.15g")).ToStdString();
}

double SideFromText(std::string_view piece, const OpenSide& open) {
  return piece == open.word ? open.value : GBuffer(piece).ToDouble();
}

// Takes the number from the front of the text; where there is none, all of the text goes.
double TakeLeadingNumber(std::string_view& text) {
  text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
  if (text.starts_with('+')) text.remove_prefix(1);
  double value = 0;
  const char* end = std::from_chars(text.data(), text.data() + text.size(), value).ptr;
  text.remove_prefix(end == text.data() ? text.size() : static_cast<std::size_t>(end - text.data()));
  return value;
}

}  // namespace

void GRectToText(const GRect& rect, GString& text) {
  text = GString((SideToText(rect.x0, kOpenLowSide) + ' ' + SideToText(rect.y0, kOpenLowSide) + ' ' +
                  SideToText(rect.x1, kOpenHighSide) + ' ' + SideToText(rect.y1, kOpenHighSide))
                     .c_str());
}

void GRectFromText(GRect& rect, const GString& text) {
  const std::string bytes = text.ToUTF8();
  std::vector<std::string_view> pieces;
  for (std::size_t at = 0; (at = bytes.find_first_not_of(' ', at)) != std::string::npos; at += pieces.back().size()) {
    pieces.push_back(std::string_view(bytes).substr(at, bytes.find(' ', at) - at));
  }
  rect = {};
  if (pieces.size() != 4) return;
  rect = {SideFromText(pieces[0], kOpenLowSide), SideFromText(pieces[1], kOpenLowSide),
          SideFromText(pieces[2], kOpenHighSide), SideFromText(pieces[3], kOpenHighSide)};
}

void GSizeFromText(GSize& size, const GString& text) {
  const std::string bytes = text.ToUTF8();
  std::string_view rest = bytes;
  size.width = TakeLeadingNumber(rest);
  size.height = TakeLeadingNumber(rest);
}
