/*
 * Turns a page box diagram into paths and texts and places them as one block in a content. The
 * sketch first builds its elements in the diagram's own coordinates, since the extent of a text is
 * known only once it exists. DrawPageBoxDiagram measures them, derives one scale and one position,
 * and only then moves them over, so a refusal leaves the content untouched.
 */
#include "ReportGenerationLayer/document/GrPageBoxDrawing.h"

#include <algorithm>

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"

namespace {

// The objects of a diagram, in its own coordinates.
class PageBoxSketch {
 public:
  // The order of these steps is the stacking: outlines lie lowest, the letters with their panels
  // cover them, and the dimensions come last. The style is kept by reference and must outlive the
  // sketch.
  PageBoxSketch(const GotPageBoxDiagram& diagram, const GrPageBoxStyle& style)
      : style_(style), fontSize_(std::min(style.fontSize, kLargestFont)) {
    for (const GotPageBoxSet::Box box : GotPageBoxSet::kBoxes) {
      if (diagram.GetOutline(box)) AddStroked(MakeRectangle(*diagram.GetOutline(box)), style.boxColors[box]);
    }
    for (const auto axis : {GotPageBoxDiagram::kX, GotPageBoxDiagram::kY}) {
      for (const auto& letter : diagram.PlaceLetters(axis, fontSize_)) AddLetter(letter);
    }
    for (const auto axis : {GotPageBoxDiagram::kX, GotPageBoxDiagram::kY}) {
      AddDimensions(diagram.PlaceDimensions(axis, fontSize_, true));
    }
  }

  GRect GetBounds() const {
    GRect bounds;
    for (const auto& element : elements_) bounds.AddRect(element->GetBoundingBox(kGOContentSpace));
    return bounds;
  }

  void MoveInto(GOContent& content, const GMatrix& placement) {
    for (auto& element : elements_) {
      element->SetMatrix(element->GetMatrix().Then(placement));
      content.AppendObject(std::move(element));
    }
    // The pointers are null after the moves, and GetBounds would dereference them.
    elements_.clear();
  }

 private:
  static constexpr double kLargestFont = 12.5, kDashLength = 3, kThinLine = 0.5, kLabelMargin = 1;

  static std::unique_ptr<GOPath> MakeRectangle(const GRect& box) {
    auto path = std::make_unique<GOPath>();
    path->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
    return path;
  }

  std::unique_ptr<GOText> MakeText(const GString& words, const GOColor& color, const GPoint& at, double degrees) const {
    auto text = std::make_unique<GOText>(words, style_.font);
    text->SetFontSize(fontSize_);
    text->SetFillColor(color);
    // Rotation comes first. The other way round the text would swing about the diagram's origin,
    // away from its point.
    text->SetMatrix(GMatrix::Rotation(degrees).Then(GMatrix::Translation(at.x, at.y)));
    return text;
  }

  void AddStroked(std::unique_ptr<GOPath> path, const GOColor& color) {
    path->SetFillMode(kGONoFill);
    path->SetStroked(true);
    path->SetStrokeColor(color);
    elements_.push_back(std::move(path));
  }

  void AddLetter(const GotPageBoxDiagram::Letter& letter) {
    std::unique_ptr<GOText> text = MakeText(letter.text, style_.boxColors[letter.box], letter.at, 0);
    // Measured only now that the text has its size and place. A text from x 10 to 16 gets a panel
    // from 9 to 17.
    const GRect box = text->GetBoundingBox(kGOContentSpace);
    std::unique_ptr<GOPath> panel =
        MakeRectangle({box.x0 - kLabelMargin, box.y0 - kLabelMargin, box.x1 + kLabelMargin, box.y1 + kLabelMargin});
    panel->SetFillMode(kGONonzero);
    panel->SetStroked(false);
    panel->SetFillColor(style_.labelBackground);
    elements_.push_back(std::move(panel));
    elements_.push_back(std::move(text));
  }

  void AddDimensions(const GotPageBoxDiagram::Dimensions& dimensions) {
    for (const GotPageBoxDiagram::ExtensionLine& line : dimensions.lines) {
      auto path = std::make_unique<GOPath>();
      GOSubPath& figure = path->AppendSubPath(std::make_unique<GOSubPath>());
      figure.MoveTo(line.start);
      figure.LineTo(line.end);
      path->SetDash({kDashLength, kDashLength}, 0);
      path->SetLineWidth(kThinLine);
      AddStroked(std::move(path), style_.dimensionColor);
    }
    for (const GotPageBoxDiagram::Distance& distance : dimensions.distances) {
      elements_.push_back(MakeText(distance.text, style_.dimensionColor, distance.at, distance.degrees));
    }
  }

  const GrPageBoxStyle& style_;
  double fontSize_;
  std::vector<std::unique_ptr<GOElement>> elements_;
};

}  // namespace

bool DrawPageBoxDiagram(const GotPageBoxDiagram& diagram, GOContent& content, const GRect& target, bool allowShrinking,
                        const GrPageBoxStyle& style, double& bottom) {
  PageBoxSketch sketch(diagram, style);
  const GRect bounds = sketch.GetBounds();
  bottom = target.y1;
  if (bounds.IsEmpty()) return true;
  // At most 1, so a small diagram is not enlarged.
  double scale = std::min(1.0, target.GetWidth() / bounds.GetWidth());
  if (allowShrinking) scale = std::min(scale, target.GetHeight() / bounds.GetHeight());
  if (scale <= 0) return allowShrinking;  // no room at all
  bottom -= scale * bounds.GetHeight();
  if (!allowShrinking && bottom < target.y0) return false;
  // The middle of the drawing's upper edge goes to the origin, is scaled there and then put at the
  // middle of the target's upper edge. With bounds of 0 to 200 by 0 to 100 and a target of 50 to
  // 150 by 0 to 300 the scale is 0.5: the point (100, 100) lands on (100, 300), and the bottom is
  // 250.
  sketch.MoveInto(content, GMatrix::Translation(-(bounds.x0 + bounds.x1) / 2, -bounds.y1)
                               .Then(GMatrix::Scaling(scale, scale))
                               .Then(GMatrix::Translation((target.x0 + target.x1) / 2, target.y1)));
  return true;
}
