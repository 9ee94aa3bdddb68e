/*
 * Turns a soft mask into clips by following what its group paints, without drawing it. The reader
 * walks the content and its forms, makes a shape of each painted outline, and keeps shapes that
 * show apart from those that hide. Clips that can't be worked into a shape's path stay with it as
 * limits. Once all is read, the limits that all showing shapes share are set apart, the transfer
 * function may swap the two lists, and only then are the clips built. Whatever can't be followed
 * ends the reading without a result; what is merely inexact errs towards showing more.
 */
#include "PDFObjectActions/support/state/GOVMaskedArea.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectActions/support/text/GOVGlyphOutlines.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

namespace {

constexpr double kNoOverhang = 0.01;
constexpr double kFarAway = 90000;  // geometry leaves out what lies beyond 100,000 units
constexpr std::size_t kMostClips = 16;
constexpr int kMostForms = 500;  // one may draw itself
// Printing is all that the shapes are for.
constexpr GOVGlyphOutlines::Options kForPrinting{.respectPermissions = false};

// Curves count as chords: `use(const GPoint& from, const GPoint& to)`.
template <class Use>
void ForEachEdge(const GPathData& outline, const GRect& box, Use use) {
  constexpr double kChords = 1000;
  GOEdgeList edges;
  GOPathFlattener flattener(outline, box, std::max(box.GetWidth(), box.GetHeight()) / kChords);
  while (flattener.NextFigure(edges)) {
    for (const GOEdge& edge : edges) use(edge.start, edge.end);
    // Filling closes open figures, so the edge back to the start counts too. In a closed figure it
    // has no length and changes neither areas nor turns.
    use(edges[edges.GetCount() - 1].end, edges[0].start);
  }
}

// Positive when it runs against the clock.
double MeasureArea(const GPathData& outline, const GRect& box) {
  double sum = 0;
  ForEachEdge(outline, box, [&](const GPoint& from, const GPoint& to) {
    // Twice the area, from cross products of neighbouring points. They are taken from the corner
    // of the box, as products of large coordinates would lose digits far from the origin. A unit
    // square that runs against the clock gives 0 + 1 + 1 + 0 = 2, so its area is 1; run the other
    // way, it is -1.
    sum += (from.x - box.x0) * (to.y - box.y0) - (to.x - box.x0) * (from.y - box.y0);
  });
  return sum / 2;
}

struct Shape;
using Shapes = std::vector<Shape>;
using ShapeRef = std::shared_ptr<const Shape>;
using Limits = std::vector<ShapeRef>;

// Something that is filled.
struct Shape {
  Shape() = default;
  Shape(GPathData path, bool evenOdd, const GMatrix& matrix = GMatrix())
      : outline(std::move(path)), isEvenOdd(evenOdd) {
    if (!matrix.IsIdentity()) outline.Transform(matrix);
    box = GOSegmentBounds(outline, GMatrix());
    area = MeasureArea(outline, box);
    const double boxArea = box.GetWidth() * box.GetHeight();
    // Only a rectangle along the axes has as much area as its box: a triangle in a box of 10 by 20
    // has 100 of the 200. Such a path is replaced by the box itself, which drops its direction and
    // fill rule and lets it be cut by plain intersection.
    fillsBox = boxArea > 0 && std::fabs(std::fabs(area) - boxArea) < 1e-6 * boxArea;
    if (!fillsBox) return;
    for (double* const side : {&box.x0, &box.y0, &box.x1, &box.y1}) {
      if (std::fabs(*side) < 1e-6) *side = 0;  // measuring keeps a little off the origin
    }
    *this = Shape(box);
  }
  explicit Shape(const GRect& rect) : box(rect), area(box.GetWidth() * box.GetHeight()), fillsBox(true) {
    outline.SetRectFromBox(box);
  }

  bool IsWithin(const Shape& limit) const {
    return (limit.fillsBox && GOVBoxTests::IsInside(box, limit.box, kNoOverhang)) || Contains(limits, limit);
  }
  // False when only both paths tell what they have in common.
  bool CutTo(const Shape& limit) {
    if (IsWithin(limit)) return true;
    // Tried from the simplest case on. Boxes that don't meet leave nothing; two rectangles leave
    // their common part, so 0 to 10 cut to 5 to 20 leaves 5 to 10; a rectangle around the whole
    // limit leaves the limit. Each replaces the entire shape with its limits, which is why these
    // are set only after all the cutting.
    if (!GOVBoxTests::Meet(box, limit.box)) {
      *this = Shape();
    } else if (fillsBox && limit.fillsBox) {
      *this = Shape(box.Intersect(limit.box));
    } else if (fillsBox && GOVBoxTests::IsInside(limit.box, box, kNoOverhang)) {
      *this = limit;
    } else {
      // The shape is unchanged here, and the caller has to keep the limit beside it.
      return false;
    }
    return true;
  }
  static bool Contains(const Limits& limits, const Shape& limit) {
    // Compares the paths themselves, since equal clips may come from different objects.
    return std::ranges::any_of(limits, [&](const ShapeRef& other) { return other->outline == limit.outline; });
  }

  GPathData outline;
  bool isEvenOdd = false;
  GRect box;
  // Negative for a path that runs with the clock, unless it fills its box.
  double area = 0;
  bool fillsBox = false;
  Limits limits;  // that cut it besides
};

void Append(const GPathData& segments, GPathData& outline) {
  for (GPathIterator segment(segments); segment.Next();) outline.AppendSegment(segment);
}

GPathData GetOutline(const GOPathBase& path) {
  GPathData outline;
  path.ForEachSegments([&](const GPathData& segments) { Append(segments, outline); });
  return outline;
}

// The area of a line, piece by piece.
GPathData StrokeOutline(const GPathData& segments, const GOLineState& line, const GMatrix& matrix) {
  struct Pieces final : GOPolygonSink {
    bool AddPolygon(std::span<const GPoint> corners) override {
      GPathData piece;
      piece.MoveTo(corners[0]);
      for (const GPoint& corner : corners.subspan(1)) piece.LineTo(corner);
      piece.ClosePath();
      GOSubPath figure(std::move(piece));
      // The pieces of a line overlap at its joins. All have to run the same way, or they would
      // cancel each other there under the nonzero rule and leave gaps.
      if (MeasureArea(figure.GetSegmentData(), figure.GetBoundingBox(kGOContentSpace)) < 0) figure.Reverse();
      Append(figure.GetSegmentData(), outline);
      return false;
    }
    GPathData outline;
  } pieces;
  const GOStrokeStyle style = GOStrokeStyle::Of(line);
  const GRect area = GOVBoxTests::Grow(GOSegmentBounds(segments, GMatrix()), style.GetReach());
  // The result stays in the coordinates of the line, but it has to be smooth after the matrix. One
  // that doubles both directions has the determinant 4, which makes the tolerance 0.05 / 2 =
  // 0.025. The lower bound keeps a matrix that flattens everything from causing a division by
  // zero.
  const double tolerance = 0.05 / std::sqrt(std::max(std::fabs(matrix.GetDeterminant()), 1e-9));
  GOStrokeOutline stroke(style, area, tolerance, pieces);
  GOPathFlattener flattener(segments, area, tolerance);
  for (GOEdgeList edges; flattener.NextFigure(edges);) stroke.AddFigure(edges);
  return pieces.outline;
}

GSharedObject<GOClipPath> CreateClip(GPathData outline, bool isEvenOdd) {
  std::int32_t count = 0;
  // The block needs the number of its figures. A rectangle is a whole figure in one segment, so it
  // counts like a move.
  for (GPathIterator segment(outline); segment.Next();) {
    if (segment.GetOpcode() == GPathOpcode::kMoveTo || segment.GetOpcode() == GPathOpcode::kRectangle) ++count;
  }
  const auto clip = GMakeShared<GOClipPath>(GOSubPathBlock{std::move(outline), count});
  clip->SetFillRule(isEvenOdd ? kGOEvenOdd : kGONonzero);
  return clip;
}

// How often the outline runs around the point, against the clock.
int CountTurns(const GPathData& outline, const GRect& box, const GPoint& point) {
  int turns = 0;
  ForEachEdge(outline, box, [&](const GPoint& from, const GPoint& to) {
    // Counts the edges that cross a ray from the point to the right. As only one end may lie above
    // the point, a corner at just its height isn't counted twice, and level edges drop out before
    // the division below. In a square from 0 to 10 that runs against the clock, the point (5, 5)
    // meets only the right side, which goes up: one turn.
    if ((from.y > point.y) == (to.y > point.y)) return;
    if (from.x + (point.y - from.y) * (to.x - from.x) / (to.y - from.y) > point.x) turns += from.y < to.y ? 1 : -1;
  });
  return turns;
}

// Appends the shape so that its area runs against the clock and its holes with it: it then adds up with others.
void AppendOriented(const Shape& shape, GPathData& outline) {
  struct Figure {
    GPathData segments;
    GRect box;
    bool isClockwise;
  };
  const auto path = CreateClip(shape.outline, false);
  std::vector<Figure> figures;
  for (std::int32_t i = 0; i < path->GetSubPathCount(); ++i) {
    const GPathData& segments = path->GetSubPathAt(i).GetSegmentData();
    const GRect box = GOSegmentBounds(segments, GMatrix());
    figures.push_back({segments, box, MeasureArea(segments, box) < 0});
  }
  const auto isOther = [&](const Figure& figure) { return figure.isClockwise != figures[0].isClockwise; };
  // Under the nonzero rule, figures that all run the same way can't cut holes into each other,
  // which saves counting turns for every pair.
  const bool mayHaveHoles = shape.isEvenOdd || std::ranges::any_of(figures, isOther);
  for (std::size_t i = 0; i < figures.size(); ++i) {
    GOSubPath& figure = path->GetSubPathAt(static_cast<std::int32_t>(i));
    int around = 0;
    for (std::size_t outer = 0; mayHaveHoles && outer < figures.size(); ++outer) {
      // What only crosses another figure is no hole.
      if (outer != i && GOVBoxTests::IsInside(figures[i].box, figures[outer].box))
        around += CountTurns(figures[outer].segments, figures[outer].box, figure.GetStartPoint());
    }
    const bool isClockwise = figures[i].isClockwise;
    // With the nonzero rule, a hole is a figure that runs against what is around it. If a ring has
    // its outer figure with the clock and its inner one against it, the outer has 0 turns around
    // it and is no hole, while the inner has -1 and is one. Both are then reversed, so that the
    // area runs against the clock and the hole with it.
    const bool isHole = shape.isEvenOdd ? around % 2 != 0 : (isClockwise ? around > 0 : around < 0);
    if (isClockwise != isHole) figure.Reverse();
    Append(figure.GetSegmentData(), outline);
  }
}

GOClipRef Unite(const Shapes& shapes) {
  // A single shape can keep its own fill rule. Several need the nonzero rule and a common
  // direction, since even-odd would open a gap wherever two of them overlap.
  if (shapes.size() == 1) return CreateClip(shapes[0].outline, shapes[0].isEvenOdd);
  GPathData outline;
  for (const Shape& shape : shapes) AppendOriented(shape, outline);
  return CreateClip(std::move(outline), false);
}

// Figures that all run the same way add up, also where they meet; others are holes.
Shapes SplitFigures(const Shape& shape) {
  Shapes figures;
  const auto path = CreateClip(shape.outline, false);
  for (std::int32_t i = 0; i < path->GetSubPathCount(); ++i) {
    const GPathData& figure = path->GetSubPathAt(i).GetSegmentData();
    // One figure that runs the other way is enough to keep the shape whole, as it may be a hole,
    // and a hole taken for a figure of its own would be excluded as well.
    if (shape.isEvenOdd || (MeasureArea(figure, shape.box) < 0) != (shape.area < 0)) return {shape};
    figures.emplace_back(figure, false);
  }
  return figures;
}

// Each lets through what lies outside some of the shapes. Those that meet can't be in the same one.
std::vector<GOClipRef> Exclude(const Shapes& shapes) {
  struct Group {
    GPathData outline;
    std::vector<GRect> boxes;
  };
  std::vector<Group> groups;
  const auto exclude = [&](const Shape& shape) {
    const auto isFree = [&](const Group& group) {
      // Within a clip the figures are holes in a huge rectangle by the even-odd rule, so where two
      // overlapped, the mask would show again. Boxes decide, which is cautious but quick. If A and
      // B meet and C lies apart, A and C share the first clip and B gets the second.
      return std::ranges::none_of(group.boxes, [&](const GRect& box) { return GOVBoxTests::Meet(box, shape.box); });
    };
    auto group = std::ranges::find_if(groups, isFree);
    if (group == groups.end()) {
      // With all clips taken, the shape is left out: the area then shows more than the mask, not
      // less.
      if (groups.size() == kMostClips) return;
      group = groups.emplace(groups.end());
      group->outline.SetRectFromBox({-kFarAway, -kFarAway, kFarAway, kFarAway});
    }
    Append(shape.outline, group->outline);
    group->boxes.push_back(shape.box);
  };
  for (const Shape& shape : shapes) std::ranges::for_each(SplitFigures(shape), exclude);
  std::vector<GOClipRef> clips;
  for (Group& group : groups) clips.push_back(CreateClip(std::move(group.outline), true));
  return clips;
}

bool IsBlackColor(const GOColor& color) {
  constexpr double kSolid = 0.99;
  const std::unique_ptr<GOColor> base = color.GetValue() ? color.CreateBaseColor() : nullptr;
  const std::span<const double> values = base ? base->View() : std::span<const double>();
  // In CMYK, black is either nearly full black ink or nearly full amounts of the three others.
  // Elsewhere it is the absence of light in all components. A color without a value isn't black.
  if (std::ssize(values) == GOCMYKValue::kCount)
    return values[3] > kSolid || std::ranges::all_of(values.first(3), [](double ink) { return ink > kSolid; });
  return !values.empty() && std::ranges::all_of(values, [](double light) { return light == 0; });
}

// Browsers turn the masks of icons into pictures, which often hide nothing.
bool HidesNothing(const GOElement& element) {
  if (!element.IsKind(GOObjectKind::kImage) || element.GetFillAlpha() == 0) return false;
  const GOImageResource& picture = static_cast<const GOImage&>(element).GetImageResource();
  // A picture whose soft mask yields no stencil counts as well. Its whole frame is then taken as
  // showing, which may be too much but not too little.
  return picture.GetOpacityMode() == GOImageResource::kNoOpacity &&
         (picture.IsUnmasked() || (picture.IsSoftMasked() && !picture.CreateStencilFromSoftMask()));
}

// Follows what a mask paints. It gives up at the first picture or gradient. What shows faintly shows, and where no clip
// is as intricate as the mask, more shows than should, but never less.
class MaskReader {
 public:
  bool Read(GOSoftMaskDict& mask) {
    isAlpha_ = mask.IsAlpha();
    // In a luminosity mask the backdrop decides about places where nothing is painted. In gray, 1
    // shows them and 0 hides them, both exactly; 0.5 lies between, so they count as showing, but
    // inexactly and with shades. Without a backdrop they are hidden. An alpha mask has no use for
    // one.
    if (const GTable<double> backdrop = mask.GetBackdropColor(); !isAlpha_ && !backdrop.IsEmpty()) {
      const GOColorSpaceRef space = mask.GetGroupColorSpace();
      const GOColor color(space, std::make_unique<GOColorNValue>(backdrop));
      isExact_ = (space && IsWhiteColor(color)) || IsBlackColor(color) ||
                 std::ranges::count(backdrop, 0) == backdrop.GetCount();
      showsRest_ = !isExact_ || (space && IsWhiteColor(color));
      hasShades_ = !isExact_;
    }
    if (!mask.GetContent() || !ReadContent(*mask.GetContent(), GMatrix(), {})) return false;
    // Has to come before the transfer, which can turn a mask over only if no limits remain.
    FindCommonLimits();
    return Transfer(mask);
  }

  GOVMaskedArea GetArea() const {
    GOVMaskedArea area{.clip = {}, .hidden = {}, .isFaint = hasShades_};
    if (!showsRest_ && shown_.empty()) area.hidden = GOVBounds::kEverywhere;
    if (showsRest_ && hidden_.size() == 1 && hidden_[0].fillsBox) area.hidden = hidden_[0].box;
    std::vector<GOClipRef> clips = Exclude(hidden_);
    if (!showsRest_) clips.push_back(Unite(shown_));
    for (const ShapeRef& limit : limits_) clips.push_back(CreateClip(limit->outline, limit->isEvenOdd));
    // The clips intersect: what shows has to lie in the united shapes, outside the hidden ones and
    // within each common limit.
    for (const GOClipRef& clip : clips) GOClippingObject::Combine(area.clip, clip);
    return area;
  }

 private:
  bool ReadContent(const GOContent& content, const GMatrix& matrix, const Limits& around) {
    for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
      if (!content.GetObjectAt(i).IsKind(GOObjectKind::kElement)) continue;
      auto& element = static_cast<GOElement&>(content.GetObjectAt(i));
      // Each element starts from a copy, so that its own clips don't reach its neighbours.
      Limits limits = around;
      for (const GOClipRef& clip : GOVGetClips(element.GetClipping())) AddLimit(*clip, matrix, limits);
      const bool isRead = element.IsKind(GOObjectKind::kForm) ? ReadForm(static_cast<GOForm&>(element), matrix, limits)
                                                              : ReadElement(element, matrix, limits);
      if (!isRead) return false;
    }
    return true;
  }

  bool ReadForm(GOForm& form, const GMatrix& matrix, Limits& limits) {
    if (form.GetFillAlpha() == 0) return true;
    // Counts all forms of the mask, not how deep they lie, so that many forms side by side come to
    // an end as well as one that draws itself.
    if (IsBlended(form) || ++forms_ > kMostForms) return false;
    const GMatrix place = form.GetPlacementMatrix().Then(matrix);
    GTry([&] {  // without a box it is not cut
      GPathData frame;
      frame.SetRectFromBox(form.GetBBox());
      frame.Transform(place);
      limits.push_back(std::make_shared<Shape>(std::move(frame), false));
    });
    // Everything in a form that is partly transparent is faint, forms within it included. The old
    // value comes back afterwards for what follows the form.
    const bool wasFaint = std::exchange(isFaint_, isFaint_ || form.GetFillAlpha() != 1);
    const bool isRead = form.GetContent() && ReadContent(*form.GetContent(), place, limits);
    isFaint_ = wasFaint;
    return isRead;
  }

  bool ReadElement(GOElement& element, const GMatrix& matrix, const Limits& limits) {
    const GOVPaints paints(element);
    // Has to come first, since any other picture has neither a path nor text and ends the reading
    // below.
    if (isAlpha_ && !IsBlended(element) && HidesNothing(element)) {
      isExact_ = false;
      hasShades_ = true;  // it may be faint
      GPathData frame;
      frame.SetRectFromBox({0, 0, 1, 1});
      Add(Shape(std::move(frame), false, element.GetMatrix().Then(matrix)), limits, true);
      return true;
    }
    std::vector<GPathData> outlines;
    GText reason;
    if (paints.GetPath()) {
      outlines.push_back(GetOutline(*paints.GetPath()));
    } else if (paints.GetText() && paints.GetSides() == kGOVNoSide) {
      return true;
    } else if (!paints.GetText() || (!glyphs_.Collect(*paints.GetText(), kForPrinting, outlines, reason) &&
                                     !GOVGlyphOutlines::CollectDrawn(*paints.GetText(), outlines))) {
      return false;
    }
    const auto hasShades = [&](const GOColorSpaceResource& space) {
      // A pattern may show differently at each point, so it can't be followed. In an alpha mask
      // colors don't count, and a shading is taken for a solid area there.
      return !space.IsNonPattern() && !(isAlpha_ && space.GetFamily() == GOColorSpaceResource::kShadingPattern);
    };
    if (IsBlended(element) || paints.AnySpace(hasShades)) return false;
    const GMatrix place = element.GetMatrix().Then(matrix);
    // The fill comes before the line, as in painting, because a later shape counts as lying above
    // the earlier ones.
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      const GOColor& color = paints.GetColor(side);
      if (!paints.HasColor(side) || paints.GetAlpha(side) == 0) continue;
      // In an alpha mask everything painted shows, in a luminosity mask everything but black. A
      // gray of 0.5 is therefore added like white, but the result is marked as inexact and as
      // having shades.
      const bool shows = isAlpha_ || !IsBlackColor(color), isFaint = isFaint_ || paints.GetAlpha(side) != 1;
      if (isFaint || (!isAlpha_ && shows && !IsWhiteColor(color))) {
        isExact_ = false;
        hasShades_ |= shows;
      }
      if (isFaint && !shows) continue;  // it only dims what lies beneath
      for (const GPathData& outline : outlines) {
        if (side == kGOVStroke) {
          const GOLineState& line =
              paints.GetPath() ? *paints.GetPath()->GetLineState() : *paints.GetText()->GetLineState();
          // The line is outlined before the matrix applies, so that uneven scaling widens it
          // differently in each direction.
          Add(Shape(StrokeOutline(outline, line, place), false, place), limits, shows);
        } else {
          const bool isEvenOdd = paints.GetPath() && paints.GetPath()->GetFillMode() == kGOEvenOdd;
          Add(Shape(outline, isEvenOdd, place), limits, shows);
        }
      }
    }
    return true;
  }

  bool IsBlended(const GOElement& element) const {
    // Blending changes colors, which matters to luminosity only; a soft mask within the mask
    // matters to both kinds.
    return element.GetSoftMask() || (!isAlpha_ && GOVBlendsWithBackground(element));
  }

  void AddLimit(const GOClippingObject& clip, const GMatrix& matrix, Limits& limits) {
    if (!clip.IsKind(GOObjectKind::kClipPath)) {
      // A clip that isn't a path is left out, so more shows than should.
      isExact_ = false;
      return;
    }
    const auto& path = static_cast<const GOClipPath&>(clip);
    ShapeRef& shape = clips_[&clip];
    if (!shape)
      shape =
          std::make_shared<Shape>(GetOutline(path), path.GetFillMode() == kGOEvenOdd, path.GetMatrix().Then(matrix));
    limits.push_back(shape);
  }

  // What is painted later covers what lies beneath.
  void Add(Shape shape, const Limits& limits, bool shows) {
    Limits open;
    for (const ShapeRef& limit : limits) {
      if (!shape.CutTo(*limit)) open.push_back(limit);
    }
    if (shape.outline.IsEmpty()) return;
    shape.limits = std::move(open);
    const auto meets = [&](const Shape& other) { return GOVBoxTests::Meet(shape.box, other.box); };
    // Hidden shapes are taken to lie above all shown ones, so one that is painted over can't stay.
    // It goes as a whole, even if only the boxes meet, and the part that should still hide shows.
    if (shows && std::erase_if(hidden_, meets) > 0) isExact_ = false;
    // White on a rest that shows changes nothing, nor does black on a hidden rest before anything
    // shows there.
    if (shows == showsRest_ && (shows || shown_.empty())) return;
    (shows ? shown_ : hidden_).push_back(std::move(shape));
  }

  void FindCommonLimits() {
    const auto isCommon = [&](const ShapeRef& limit) {
      // A limit may become a clip of the whole area only if it cuts no shown shape that it wasn't
      // meant for. The others are dropped, and their shapes show beyond them.
      return std::ranges::all_of(shown_, [&](const Shape& shape) { return shape.IsWithin(*limit); });
    };
    for (const Shape& shape : shown_) {
      for (const ShapeRef& limit : shape.limits) {
        if (Shape::Contains(limits_, *limit)) continue;
        if (limits_.size() < kMostClips && isCommon(limit)) {
          limits_.push_back(limit);
        } else {
          isExact_ = false;
        }
      }
    }
    const auto isOther = [&](const ShapeRef& limit) { return !Shape::Contains(limits_, *limit); };
    // Hidden shapes are excluded without their limits. That does no harm for a common limit, as
    // nothing shows outside it, but with any other one too much would be hidden, so these shapes
    // go.
    if (std::erase_if(hidden_, [&](const Shape& shape) { return std::ranges::any_of(shape.limits, isOther); }) > 0)
      isExact_ = false;
  }

  // Many masks are turned over.
  bool Transfer(const GOSoftMaskDict& mask) {
    const GSharedObject<GOFunction> function = mask.GetTransferFunction();
    if (!function) return true;
    GTable<double> dark, light;
    function->Evaluate({0.0}, dark);
    function->Evaluate({1.0}, light);
    // Looks at both ends only: 0 to 0 and 1 to 1 leaves the mask as it is, 0 to 1 and 1 to 0 turns
    // it over, and anything else can't be told by shapes.
    if (dark.IsEmpty() || light.IsEmpty() || (dark[0] != 0 && dark[0] != 1) || light[0] != 1 - dark[0]) return false;
    if (dark[0] == 0) return true;
    // Turned over, what shows too much would hide too much, so only an exact reading will do.
    // Hidden shapes above shown ones don't work either: after the swap, those that hide would
    // wrongly lie on top.
    if (!isExact_ || !limits_.empty() || (!showsRest_ && !hidden_.empty())) return false;
    showsRest_ = !showsRest_;
    shown_.swap(hidden_);
    return true;
  }

  bool isAlpha_ = false;
  bool showsRest_ = false;  // what the mask paints nothing on
  Shapes shown_, hidden_;   // the hidden ones lie above
  Limits limits_;           // that all shown ones have in common
  // False once the shapes only approximate the mask.
  bool isExact_ = true;
  // Something that counts as showing may do so only in part.
  bool hasShades_ = false;
  bool isFaint_ = false;  // the form being read
  std::unordered_map<const GOClippingObject*, ShapeRef> clips_;
  GOVGlyphOutlines glyphs_;
  int forms_ = 0;
};

}  // namespace

std::optional<GOVMaskedArea> GOVReadMaskedArea(GOSoftMaskDict& mask) {
  // A reader serves one mask, as its lists and flags aren't reset, and its area counts only after
  // a successful reading.
  MaskReader reader;
  if (!reader.Read(mask)) return {};
  return reader.GetArea();
}
