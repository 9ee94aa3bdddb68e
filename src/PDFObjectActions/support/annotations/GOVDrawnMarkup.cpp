/*
 * Builds an appearance stream for a comment from its entries. GOVDrawMarkup has DrawOpaque pick a
 * drawing method by the kind of the annotation; free texts go to GOVFieldPainter, the rest to a
 * MarkupPainter. That painter collects paths in the coordinates of the page, in the order they are
 * to be painted, and Finish moves them into a form and widens the rectangle of the annotation
 * where they need it. Opacity and blending come last, around the finished look. A result without a
 * value means that the comment isn't drawn here, while an empty stream means that there is nothing
 * to see.
 */
#include "PDFObjectActions/support/annotations/GOVDrawnMarkup.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <vector>

#include "PDFObjectActions/support/annotations/GOVAnnotationBorder.h"
#include "PDFObjectActions/support/annotations/GOVFieldMarks.h"
#include "PDFObjectActions/support/annotations/GOVFieldPainter.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAFind.h"

namespace {

// The first point starts the path and the others add lines to it, so a single point gives a path
// without a line.
GPathData MakeChain(const std::vector<GPoint>& points, bool closed) {
  GPathData shape;
  for (const GPoint& point : points) shape.IsEmpty() ? shape.MoveTo(point) : shape.LineTo(point);
  if (closed) shape.ClosePath();
  return shape;
}

// A part of 0 gives a, 1 gives b, and 0.25 a point a quarter of the way from a.
GPoint Between(const GPoint& a, const GPoint& b, double part) {
  return {a.x + (b.x - a.x) * part, a.y + (b.y - a.y) * part};
}

double GetDistance(const GPoint& a, const GPoint& b) { return std::hypot(b.x - a.x, b.y - a.y); }

// Blends it as a whole, so that none of its parts shows through another.
GAStream MakeGroup(const GAStream& look, double opacity, const GInternedName& blendMode) {
  // The look goes in as one isolated form object. Its parts are first painted over each other at
  // full strength, and opacity and blend mode then apply once to the result. Set on each path
  // instead, they would let a fill show through its own border.
  const GSharedObject<GOFormResource> group = GOObjectFactory::GetInstance()->GetFormResource(look);
  group->SetIsolated(true);
  auto placed = std::make_unique<GOForm>(group);
  placed->SetFillAlpha(opacity);
  placed->SetBlendMode(blendMode);
  // The outer form takes the box of the inner one, so that the look keeps its place in the
  // rectangle of the annotation.
  const auto form = GOForm::GOFormNew(look.GetDoc(), group->GetTransformedBBox());
  form->GetContent()->AppendObject(std::move(placed));
  form->UpdateContent(true);
  return form->GetStream();
}

// The corners come in rows, the upper ones first. Some programs go around instead, as the standard says.
std::vector<std::array<GPoint, 4>> GetMarkedText(const GOAnnotation& annotation) {
  GTable<GQuad> quads;
  annotation.GetQuadPoints(quads);
  // Each part comes out as upper left, upper right, lower left, lower right, seen along the text.
  // The methods that draw rely on this order to tell the top of the text from its bottom.
  std::vector<std::array<GPoint, 4>> parts;
  for (const auto& [valid, at] : quads) {
    const double x = at[1].x - at[0].x, y = at[1].y - at[0].y;
    // In rows, the first and the second pair of corners run in the same direction, so the product
    // of the two isn't negative. Going around, the second pair runs backwards: (0,0), (10,0),
    // (10,5), (0,5) gives 10 * -10 = -100.
    const bool areRows = x * (at[3].x - at[2].x) + y * (at[3].y - at[2].y) >= 0;
    // For corners that go around, the turn at the second one tells which edge came first. With the
    // corners above it is 10 * 5 - 0 = 50, a turn to the left, so the first edge is the lower one
    // and the part becomes (0,5), (10,5), (0,0), (10,0).
    const bool startsBelow = x * (at[2].y - at[1].y) - y * (at[2].x - at[1].x) > 0;
    if (areRows) {
      parts.push_back({at[0], at[1], at[2], at[3]});
    } else if (startsBelow) {
      parts.push_back({at[3], at[2], at[0], at[1]});
    } else {
      parts.push_back({at[0], at[1], at[3], at[2]});
    }
  }
  return parts;
}

// Draws in the coordinates of the page.
class MarkupPainter {
 public:
  explicit MarkupPainter(GOAnnotation& annotation) : annotation_(annotation), border_(annotation) {
    // An empty array as color means transparent, while a missing entry leaves the choice to the
    // viewer. The two are kept apart: isClear_ stops strokes, and without hasColor_ each method
    // takes its own default.
    const GAObject entry = annotation.GetDictionary().Get("C"_name);
    hasColor_ = annotation.GetColor(color_);
    isClear_ = !hasColor_ && entry.Is(kGAArray) && GAArray::FromObject(entry).GetCount() == 0;
  }

  void DrawHighlight();
  void DrawLineAlongText(GOAnnotation::Kind kind);
  void DrawBox(const GOAnnotSquareCircle& shape);
  void DrawInk(const GOAnnotInk& ink);
  void DrawPolygon(const GOAnnotPolygon& polygon);
  void DrawChain(const GOAnnotWithLineEndings& line, const GTable<GPoint>& points);
  void DrawNote();
  void DrawCaret();
  void DrawClip();
  GAStream Finish();

 private:
  // The reference stays good while more paths are added, as the vector holds pointers and the path
  // itself doesn't move. Later paths cover earlier ones.
  GOPath& Add(const GPathData& shape) {
    auto path = std::make_unique<GOPath>(GOGraphicsState(), GOSubPathBlock{shape, 1});
    GOPath& added = *path;
    objects_.push_back(std::move(path));
    return added;
  }
  // Doesn't look at isClear_: a shape may have an interior without a border, so callers decide
  // whether to fill.
  void Fill(const GPathData& shape, const GOColor& color) {
    GOPath& path = Add(shape);
    path.SetFillMode(kGONonzero);
    path.SetFillColor(color);
  }
  void Stroke(const GPathData& shape, double width) {
    if (width <= 0 || isClear_) return;
    GOPath& path = Add(shape);
    path.SetStroked(true);
    path.SetStrokeColor(color_);
    path.SetLineWidth(width);
  }
  void StrokeAsBorder(const GPathData& shape) {
    // The same test as in Stroke has to come first here. If Stroke left without adding a path,
    // back() would be an earlier fill, or there would be none at all.
    if (border_.width <= 0 || isClear_) return;
    Stroke(shape, border_.width);
    // The cast holds because Add is what fills objects_, and it adds paths only.
    static_cast<GOPath&>(*objects_.back()).SetDash(border_.dash, 0);
  }
  void DrawEnd(const GBuffer& style, const GPoint& end, const GPoint& from, const GOColor* interior);

  GOAnnotation& annotation_;
  // Read once when the painter is made; its width also sets the inset of boxes and the size of
  // line ends.
  const GOVAnnotationBorder border_;
  GOColor color_ = GOColor::Gray(0);
  bool hasColor_, isClear_;
  std::vector<std::unique_ptr<GOContentObject>> objects_;
};

// Yellow stands in for a missing color. The fill is opaque here; GOVDrawMarkup multiplies it with
// the page so that the text stays readable.
void MarkupPainter::DrawHighlight() {
  if (isClear_) return;
  // The corners are in rows, so the last two change places to go around the part. Otherwise the
  // outline would cross itself.
  for (const auto& at : GetMarkedText(annotation_))
    Fill(MakeChain({at[0], at[1], at[3], at[2]}, true), hasColor_ ? color_ : GOColor::RGB(1, 1, 0));
}

// Places the line by parts of the height of the text, measured from its lower edge, so it follows
// slanted text too. At a height of 12 an underline lies 1 above that edge, a strikeout 5.4, and
// both are 0.75 wide.
void MarkupPainter::DrawLineAlongText(GOAnnotation::Kind kind) {
  constexpr double kPartOfHeight = 1. / 16, kLow = 1. / 12, kMiddle = 0.45;
  for (const auto& at : GetMarkedText(annotation_)) {
    const double height = GetDistance(at[0], at[2]), part = kind == GOAnnotation::kStrikeOut ? kMiddle : kLow;
    const GPoint start = Between(at[2], at[0], part), end = Between(at[3], at[1], part);
    std::vector<GPoint> points{start};
    // Without a height, the step below would divide by zero. Such a part shows nothing anyway, as
    // its line would have no width.
    if (kind == GOAnnotation::kSquiggly && height > 0) {
      constexpr double kMostWaves = 1000;
      // One step for each sixth of the height: text 60 long and 12 high gets 60 / 2 = 30. The
      // limit is applied before the conversion, so that very long or flat parts neither overflow
      // the integer nor fill the file with points.
      const auto waves = static_cast<std::int32_t>(std::min(GetDistance(start, end) / (height / 6), kMostWaves));
      for (std::int32_t i = 1; i < waves; ++i) {
        const double along = static_cast<double>(i) / waves;
        // Even points lie on the lower edge and odd ones a sixth of the height above it, so the
        // line swings around the height of an underline, where it also starts and ends.
        points.push_back(Between(Between(at[2], at[3], along), Between(at[0], at[1], along), i % 2 * 2 * kLow));
      }
    }
    points.push_back(end);
    Stroke(MakeChain(points, false), height * kPartOfHeight);
  }
}

void MarkupPainter::DrawBox(const GOAnnotSquareCircle& shape) {
  GRect box = annotation_.GetRect();
  const GAObject entry = annotation_.GetDictionary().Get("RD"_name);
  const GTable<double> inset = entry.Is(kGAArray) ? GOReadNumbers(entry) : GTable<double>();
  // The insets come as left, bottom, right, top. A list of any other length is ignored.
  if (inset.GetCount() == 4) box = {box.x0 + inset[0], box.y0 + inset[1], box.x1 - inset[2], box.y1 - inset[3]};
  const double half = border_.width / 2;
  // A stroke reaches half its width to either side of the path. With a box from 0 to 100 and a
  // border of 4, the path runs from 2 to 98 and the ink ends at the edge of the box.
  box = {box.x0 + half, box.y0 + half, box.x1 - half, box.y1 - half};
  // Insets and border may use up the whole box; turned inside out, it would give a shape where
  // none belongs.
  if (box.x0 > box.x1 || box.y0 > box.y1) return;
  GPathData outline;
  if (shape.GetKind() == GOAnnotation::kCircle) {
    // A circle of radius 1 around the origin is stretched to half the width and height, then moved
    // to the middle of the box. Moving it first would scale the distance as well.
    outline = GOVMakeCircle({}, 1);
    outline.Transform(GMatrix::Scaling(box.GetWidth() / 2, box.GetHeight() / 2)
                          .Then(GMatrix::Translation((box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2)));
  } else {
    outline.AppendRectFromBox(box);
  }
  // The fill goes first, or it would cover the inner half of the border.
  if (GOColor interior; shape.GetInteriorColor(interior)) Fill(outline, interior);
  StrokeAsBorder(outline);
}

void MarkupPainter::DrawInk(const GOAnnotInk& ink) {
  GTable<GPathData> strokes;
  ink.GetInkList(strokes);
  // One path for each stroke of the pen, so the dashes start anew with each.
  for (const GPathData& stroke : strokes) StrokeAsBorder(stroke);
}

void MarkupPainter::DrawPolygon(const GOAnnotPolygon& polygon) {
  GTable<GPoint> points;
  polygon.GetVertices(points);
  if (points.GetCount() < 2) return;
  const GPathData outline = MakeChain({points.begin(), points.end()}, true);
  const GAObject entry = annotation_.GetDictionary().Get("IC"_name);
  if (GOColor interior; entry.Is(kGAArray) && annotation_.ColorFromArray(GAArray::FromObject(entry), interior))
    Fill(outline, interior);
  StrokeAsBorder(outline);
}

// Serves lines and polylines. Each end needs the point next to it for its direction; with two
// points, each is the neighbor of the other.
void MarkupPainter::DrawChain(const GOAnnotWithLineEndings& line, const GTable<GPoint>& points) {
  const std::int32_t count = points.GetCount();
  if (count < 2) return;
  StrokeAsBorder(MakeChain({points.begin(), points.end()}, false));
  GOColor color;
  // Null where there is no interior color, which leaves closed ends unfilled.
  const GOColor* const interior = line.GetInteriorColor(color) ? &color : nullptr;
  GBuffer first, last;
  line.GetLineEndings(first, last);
  DrawEnd(first, points[0], points[1], interior);
  DrawEnd(last, points[count - 1], points[count - 2], interior);
}

void MarkupPainter::DrawEnd(const GBuffer& style, const GPoint& end, const GPoint& from, const GOColor* interior) {
  struct Sign {
    const char* name;
    std::vector<GPoint> points;  // the line comes from the left and ends at the origin
    bool closed;
  };
  // Shapes in units of the final size, which the matrix below turns and scales. Only closed ones
  // take the interior color.
  static const Sign kSigns[] = {{"OpenArrow", {{-1, 0.5}, {0, 0}, {-1, -0.5}}, false},
                                {"ClosedArrow", {{-1, 0.5}, {0, 0}, {-1, -0.5}}, true},
                                {"ROpenArrow", {{1, 0.5}, {0, 0}, {1, -0.5}}, false},
                                {"RClosedArrow", {{1, 0.5}, {0, 0}, {1, -0.5}}, true},
                                {"Square", {{-0.4, -0.4}, {-0.4, 0.4}, {0.4, 0.4}, {0.4, -0.4}}, true},
                                {"Diamond", {{-0.5, 0}, {0, 0.5}, {0.5, 0}, {0, -0.5}}, true},
                                {"Butt", {{0, 0.5}, {0, -0.5}}, false},
                                {"Slash", {{0.3, 0.5}, {-0.3, -0.5}}, false}};
  constexpr double kInLineWidths = 6;
  // Six line widths, but no longer than the last piece of the line, so that an arrow doesn't reach
  // back past the point before.
  const double length = GetDistance(from, end), size = std::min(kInLineWidths * border_.width, length);
  // Also catches two points in one place: the size is at most the length, so the division below
  // can't be by zero.
  if (size <= 0) return;
  const double x = (end.x - from.x) / length * size, y = (end.y - from.y) / length * size;
  GPathData shape;
  if (style == GBuffer("Circle")) {
    shape = GOVMakeCircle({}, 0.4);
  } else if (const auto* const sign =
                 std::ranges::find_if(kSigns, [&](const Sign& one) { return style == GBuffer(one.name); });
             sign != std::end(kSigns)) {
    shape = MakeChain(sign->points, sign->closed);
  } else {
    // Styles that aren't in the table, such as None, add nothing to the line.
    return;
  }
  const bool isClosed = shape.IsClosed();
  // Takes (1, 0) to (x, y), along the line, and (0, 1) to its normal. For a line from (0,0) to
  // (100,0) of width 2 the size is 12, so the corner (-1, 0.5) of an arrow lands at (88, 6).
  shape.Transform(GMatrix{x, y, -y, x, end.x, end.y});
  if (interior && isClosed) Fill(shape, *interior);
  // Without the dashes of the border, which would break up so small a sign.
  Stroke(shape, border_.width);
}

// Viewers show signs in one size, at the upper left of the rectangle.

void MarkupPainter::DrawNote() {
  constexpr double kSize = 20, kEdge = 2, kFirstLine = 6, kLineGap = 4, kLineWidth = 1;
  const GRect rect = annotation_.GetRect();
  const GPoint corner{rect.x0, rect.y1};
  GPathData sheet;
  sheet.AppendRectFromBox({corner.x + kEdge, corner.y - kSize + kEdge, corner.x + kSize - kEdge, corner.y - kEdge});
  Fill(sheet, hasColor_ ? color_ : GOColor::Gray(1));
  // The color of the comment is for the sheet alone. Outline and writing are black, even where
  // that color is clear, so both members are overwritten; nothing that needs the old ones may be
  // drawn after this.
  color_ = GOColor::Gray(0);
  isClear_ = false;
  Stroke(sheet, kLineWidth);
  for (std::int32_t line = 0; line < 3; ++line) {
    // Lines at 6, 10 and 14 below the upper edge, each from 5 to 15 across a sheet that spans 2 to
    // 18.
    const double y = corner.y - kFirstLine - line * kLineGap;
    Stroke(MakeChain({{corner.x + 2 * kEdge + 1, y}, {corner.x + kSize - 2 * kEdge - 1, y}}, false), kLineWidth);
  }
}

void MarkupPainter::DrawClip() {
  // Offsets from the upper left corner of the rectangle; y is negative as the coordinates of the
  // page grow upwards.
  constexpr GPoint kWire[] = {{13, -6}, {13, -14}, {7, -14}, {7, -4}, {11, -4}, {11, -12}, {9, -12}, {9, -6}};
  const GRect rect = annotation_.GetRect();
  std::vector<GPoint> wire;
  for (const GPoint& point : kWire) wire.push_back({rect.x0 + point.x, rect.y1 + point.y});
  // A clear color would make Stroke drop the wire and leave the attachment without a sign.
  isClear_ = false;
  Stroke(MakeChain(wire, false), 1);
}

// Fills the rectangle, unlike the signs of fixed size. Both sides bend through the middle, which
// gives a broad foot and a narrow tip.
void MarkupPainter::DrawCaret() {
  const GRect rect = annotation_.GetRect();
  const double middle = (rect.x0 + rect.x1) / 2;
  const GPoint top{middle, rect.y1}, waist{middle, (rect.y0 + rect.y1) / 2};
  GPathData sign;
  sign.MoveTo({rect.x0, rect.y0});
  sign.CurveTo({rect.x0, rect.y0}, waist, top);
  sign.CurveTo(waist, {rect.x1, rect.y0}, {rect.x1, rect.y0});
  sign.ClosePath();
  if (!isClear_) Fill(sign, color_);
}

// To be called once, after all drawing, as it moves the paths out of the painter.
GAStream MarkupPainter::Finish() {
  if (objects_.empty()) return {};
  const GRect rect = annotation_.GetRect();
  GRect box = rect;
  // Has to be measured before the objects are moved out below.
  box.AddRect(GOForm::ComputeObjectsBoundingBox(objects_));
  // Viewers fit the box of an appearance into the rectangle of its annotation. Both must be equal,
  // or the drawing would be shifted or scaled.
  if (!GRect::IsEqual(box, rect)) annotation_.SetRect(box);
  const auto form = GOForm::GOFormNew(annotation_.GetDictionary().GetDoc(), box);
  for (auto& object : objects_) form->GetContent()->AppendObject(std::move(object));
  form->UpdateContent(true);
  return form->GetStream();
}

std::optional<GAStream> DrawFreeText(const GOAnnotation& annotation) {
  const GADict& dict = annotation.GetDictionary();
  if (dict.Get("CL"_name).Is(kGAArray)) return std::nullopt;  // a line leads from it to its subject
  GString text;
  if (!annotation.GetContents(text) && dict.Contains("RC"_name)) return std::nullopt;  // it is in XHTML alone
  GOVFieldPainter painter(annotation);
  painter.DrawLines(text);
  return painter.Finish();
}

// Some lines lie beside their points, others are cut by a text.
bool IsPlain(const GOAnnotLine& line) {
  const GADict& dict = line.GetDictionary();
  GString caption;
  // A missing entry counts as no offset and no caption. A caption that is switched on but has no
  // text doesn't cut the line either.
  return GAFind<double>(dict, "LL"_name).value_or(0) == 0 &&
         !(GAFind<bool>(dict, "Cap"_name).value_or(false) && line.GetContents(caption) && !caption.IsEmpty());
}

std::optional<GAStream> DrawOpaque(GOAnnotation& annotation) {
  if (annotation.GetKind() == GOAnnotation::kFreeText) return DrawFreeText(annotation);
  MarkupPainter painter(annotation);
  switch (annotation.GetKind()) {
    case GOAnnotation::kHighlight:
      painter.DrawHighlight();
      break;
    case GOAnnotation::kUnderline:
    case GOAnnotation::kStrikeOut:
    case GOAnnotation::kSquiggly:
      painter.DrawLineAlongText(annotation.GetKind());
      break;
    case GOAnnotation::kSquare:
    case GOAnnotation::kCircle:
      // The casts to references throw std::bad_cast if the object isn't of the class that its kind
      // promises.
      painter.DrawBox(dynamic_cast<const GOAnnotSquareCircle&>(annotation));
      break;
    case GOAnnotation::kInk:
      painter.DrawInk(dynamic_cast<const GOAnnotInk&>(annotation));
      break;
    case GOAnnotation::kPolygon:
      painter.DrawPolygon(dynamic_cast<const GOAnnotPolygon&>(annotation));
      break;
    case GOAnnotation::kLine: {
      const auto& line = dynamic_cast<const GOAnnotLine&>(annotation);
      if (!IsPlain(line)) return std::nullopt;
      // Both points have to exist before GetLine writes to them.
      GTable<GPoint> points{{}, {}};
      line.GetLine(points[0], points[1]);
      painter.DrawChain(line, points);
      break;
    }
    case GOAnnotation::kPolyLine: {
      const auto& line = dynamic_cast<const GOAnnotPolyLine&>(annotation);
      GTable<GPoint> points;
      line.GetVertices(points);
      painter.DrawChain(line, points);
      break;
    }
    case GOAnnotation::kText:
      painter.DrawNote();
      break;
    case GOAnnotation::kFileAttachment:
      painter.DrawClip();
      break;
    case GOAnnotation::kCaret:
      painter.DrawCaret();
      break;
    default:
      return std::nullopt;
  }
  return painter.Finish();
}

}  // namespace

std::optional<GAStream> GOVDrawMarkup(GOAnnotation& annotation) {
  const std::optional<GAStream> look = DrawOpaque(annotation);
  const double opacity = std::clamp(annotation.GetOpacity(), 0.0, 1.0);
  const bool isHighlight = annotation.GetKind() == GOAnnotation::kHighlight;
  // A highlight needs the group even at full opacity, for its blend mode. Other comments do
  // without it then, and a missing or empty look passes through as it is.
  if (!look || !look->IsValid() || (opacity == 1 && !isHighlight)) return look;
  return MakeGroup(*look, opacity, isHighlight ? "Multiply"_name : "Normal"_name);
}
