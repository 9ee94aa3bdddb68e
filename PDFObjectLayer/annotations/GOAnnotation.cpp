#include "PDFObjectLayer/annotations/GOAnnotation.h"

#include <string_view>
#include <utility>

#include "PDFObjectLayer/core/GOVisitor.h"

GOAnnotation::~GOAnnotation() = default;

void GOAnnotation::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitAnnotation(*this); });
}

GOAnnotation::Kind GOAnnotation::GetKind() const {
  static constexpr std::pair<std::string_view, Kind> kKinds[] = {
      {"Text", kText},
      {"Link", kLink},
      {"Movie", kMovie},
      {"Sound", kSound},
      {"FreeText", kFreeText},
      {"Stamp", kStamp},
      {"Line", kLine},
      {"Square", kSquare},
      {"Circle", kCircle},
      {"StrikeOut", kStrikeOut},
      {"Highlight", kHighlight},
      {"Underline", kUnderline},
      {"Ink", kInk},
      {"FileAttachment", kFileAttachment},
      {"Popup", kPopup},
      {"TrapNet", kTrapNet},
      {"Squiggly", kSquiggly},
      {"PrinterMark", kPrinterMark},
      {"Widget", kWidget},
      {"Polygon", kPolygon},
      {"PolyLine", kPolyLine},
      {"Caret", kCaret},
      {"Screen", kScreen},
      {"Watermark", kWatermark},
      {"3D", k3D},
  };
  const GAObject subtype = dict_.Get("Subtype"_name);
  if (!subtype.Is(kGAName)) return kCustom;
  const std::string_view name = GAName::FromObject(subtype).GetName().View();
  for (const auto& [text, kind] : kKinds) {
    if (text == name) return kind;
  }
  return kCustom;
}
