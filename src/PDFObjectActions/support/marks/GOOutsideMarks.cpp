#include "PDFObjectActions/support/marks/GOOutsideMarks.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

constexpr double kPaperAroundMark = 1;
constexpr std::int32_t kMostFigures = 1000;  // of marks that are one path

bool Overlap(const GRect& a, const GRect& b) { return a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1; }

}  // namespace

GOOutsideMarks::GOOutsideMarks(GOPage& page, const GMatrix& matrix) {
  const GRect trim = page.GetBox(GOPage::kTrimBox);
  const auto addIfOutside = [&](GRect box) {
    if (!box.IsEmpty() && !box.IsUnbounded() && !Overlap(box, trim)) Add(box.Transform(matrix));
  };
  GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    if (found.element.IsKind(GOObjectKind::kForm)) return;
    const auto* path = found.element.IsKind(GOObjectKind::kPath) ? static_cast<GOPath*>(&found.element) : nullptr;
    if (path && !path->IsStroked() && !path->IsFilled()) return;
    const GOClippingObject* clip = found.element.GetClipping().Get();
    const GRect window = clip ? clip->GetBounds(kGOContentSpace).Transform(found.matrix) : GOVBounds::kEverywhere;
    const GRect shown = GOVBounds::Cut(found.box, window);
    const std::int32_t figures = path ? path->GetSubPathCount() : 1;
    if (figures < 2 || figures > kMostFigures || !Overlap(shown, trim)) return addIfOutside(shown);
    for (std::int32_t i = 0; i < figures; ++i) {
      const GRect figure = path->GetSubPathAt(i).GetBoundingBox(kGOContentSpace);
      addIfOutside(GOVBounds::Cut(GOVBounds::ToPage(figure), window));
    }
  });
}

void GOOutsideMarks::Add(const GRect& box) { boxes_.push_back(GOVBoxTests::Grow(box, kPaperAroundMark)); }

const GRect* GOOutsideMarks::FindMet(const GRect& box) const {
  for (const GRect& mark : boxes_) {
    if (Overlap(mark, box)) return &mark;
  }
  return nullptr;
}

bool GOOutsideMarks::Meet(const GRect& box) const { return FindMet(box) != nullptr; }

double GOOutsideMarks::GetWayOut(GRect box, const GPoint& direction) const {
  constexpr double kCrumb = 1e-6;  // so that rounding can't hold it where it is
  double way = 0;
  while (const GRect* mark = FindMet(box)) {
    const double step = kCrumb + (direction.x > 0   ? mark->x1 - box.x0
                                  : direction.x < 0 ? box.x1 - mark->x0
                                  : direction.y > 0 ? mark->y1 - box.y0
                                                    : box.y1 - mark->y0);
    box.Transform(GMatrix::Translation(direction.x * step, direction.y * step));
    way += step;
  }
  return way;
}
