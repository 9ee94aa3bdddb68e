/*
 * Wraps the dictionary of one annotation. A new annotation gets an indirect dictionary with its
 * type, subtype and rectangle, and learns its page later through SetPage. The kind is not stored
 * but worked out from the dictionary on each call.
 */
#include "PDFObjectLayer/annotations/GOAnnotation.h"

#include <string_view>
#include <utility>

#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOAnnotation::GOAnnotation(const GADoc& doc, const GInternedName& subtype, const GRect& rect)
    : dict_(doc, kGAIndirect), isNew_(true) {
  dict_.Put("Type"_name, GAName(doc, "Annot"_name));
  dict_.Put("Subtype"_name, GAName(doc, subtype));
  const GAArray corners(doc);
  GAWriteRectToArray(rect, corners);
  dict_.Put("Rect"_name, corners);
}

GOAnnotation::~GOAnnotation() = default;

void GOAnnotation::SetPage(GOPage* page) {
  page_ = page;
  // Only an annotation that was made new gets the entry, and only while it has none; one over an
  // existing dictionary changes just its pointer. A null page clears the pointer and leaves the
  // dictionary alone.
  if (page && isNew_ && !dict_.Contains("P"_name)) dict_.Put("P"_name, page->GetGAObject());
}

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
  // A missing subtype, or one that is no name, counts as custom, as does a name that the table
  // lacks. The match is exact: "Link" gives kLink, "link" gives kCustom.
  if (!subtype.Is(kGAName)) return kCustom;
  const std::string_view name = GAName::FromObject(subtype).GetName().View();
  for (const auto& [text, kind] : kKinds) {
    if (text == name) return kind;
  }
  return kCustom;
}
