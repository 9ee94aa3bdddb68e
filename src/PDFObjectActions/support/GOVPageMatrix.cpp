/*
 * Joins an object's own matrix with the one that leads from the current context to the space of
 * the given mode, and reads scale, angle and skew from the result. The context counts at
 * construction, so the object has to be the one being visited then.
 */
#include "PDFObjectActions/support/GOVPageMatrix.h"

#include <numbers>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"

GOVPageMatrix::GOVPageMatrix(const GOContentObject& object, GOBoundsMode mode)
    : matrix_(OfObject(object).Then(GOContextStack::GetMatrixToSpace(mode))) {}

GMatrix GOVPageMatrix::OfObject(const GOContentObject& object) {
  const auto ofText = [](const GOTextBase& text) { return text.GetTextMatrix().Then(text.GetMatrix()); };
  const GOObjectTypeSet& kinds = object.GetTypeMask();
  // Must come before the test for elements, which would leave out the text matrix.
  if (kinds.Contains(GOObjectKind::kText)) return ofText(static_cast<const GOText&>(object));
  if (kinds.Contains(GOObjectKind::kElement)) return static_cast<const GOElement&>(object).GetMatrix();
  if (kinds.Contains(GOObjectKind::kClipText)) return ofText(static_cast<const GOClipText&>(object));
  if (kinds.Contains(GOObjectKind::kClipPath)) return static_cast<const GOClipPath&>(object).GetMatrix();
  if (!kinds.Contains(GOObjectKind::kSubPath)) return {};
  // A subpath has no matrix of its own and takes its owner's.
  const GOPathBase* owner = static_cast<const GOSubPath&>(object).GetOwner();
  return owner ? owner->GetMatrix() : GMatrix();
}

// The length that the diagonal (1, 1) gets, relative to its own: scales of 3 and 4 give 5 / 1.414,
// about 3.54.
double GOVPageMatrix::GetDiagonalScale() const {
  return std::hypot(matrix_.a + matrix_.c, matrix_.b + matrix_.d) / std::numbers::sqrt2;
}

// Where the x axis points, in degrees from -180 to 180: a = 0, b = 1 gives 90.
double GOVPageMatrix::GetAngle() const { return std::atan2(matrix_.b, matrix_.a) * (180 / std::numbers::pi); }

// The numerator is 0 while the axes stay at right angles, as in a quarter turn with 0, 1, -1, 0.
// Neither scale may be 0.
double GOVPageMatrix::GetSkewCosine() const {
  return (matrix_.a * matrix_.c + matrix_.b * matrix_.d) / (GetXScale() * GetYScale());
}
