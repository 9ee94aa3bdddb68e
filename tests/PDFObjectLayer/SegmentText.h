/*
 * Turns path data into text that expectations can compare, and makes small squares. The overload
 * for whole paths calls the one for segments, which formats coordinates with NumbersText.
 */
#pragma once

#include <span>
#include <string>

#include "PDFObjectLayer/elements/GOPathBase.h"

inline std::string NumbersText(std::span<const double> numbers) {
  std::string text;
  for (const double number : numbers) text += (text.empty() ? "" : " ") + GBuffer::FromDouble(number).ToStdString();
  return text;
}

// Segments as a content stream has them.
inline std::string SegmentText(const GPathData& segments) {
  // Both tables are indexed by the opcode's number and must keep its order. Closing has no points,
  // hence no blank before "h".
  constexpr const char* kOperators[] = {"", " m", " re", " l", " c", " v", " y", "h"};
  constexpr std::size_t kPoints[] = {0, 1, 2, 1, 3, 2, 2, 0};
  std::string text;
  for (GPathIterator i(segments); i.Next();) {
    const auto opcode = static_cast<std::size_t>(i.GetOpcode());
    std::vector<double> numbers;
    for (const GPoint& point : std::span(i.GetPoints(), kPoints[opcode]))
      numbers.insert(numbers.end(), {point.x, point.y});
    text += (text.empty() ? "" : " ") + NumbersText(numbers) + kOperators[opcode];
  }
  return text;
}

// With a bar between sub-paths.
inline std::string SegmentText(const GOPathBase& path) {
  std::string text;
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    text += (i > 0 ? " | " : "") + SegmentText(path.GetSubPathAt(i).GetSegmentData());
  }
  return text;
}

inline GQuad SquareAround(double x, double y, double radius = 0.05) {
  GQuad quad;
  // Around (1, 2) with the default radius this is 0.95 1.95 1.05 2.05.
  GQuad::FromRect(quad, {x - radius, y - radius, x + radius, y + radius});
  return quad;
}
