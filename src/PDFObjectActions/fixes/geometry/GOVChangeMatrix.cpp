/*
 * Applies one matrix, given for display or user space, to selected elements, clips, subpaths and
 * annotations. GetEffectiveMatrix translates it for the content at hand, and the Change methods
 * append the result to what each object has. For an element, ChangeElement first settles its clip,
 * the room in the forms around it and its patterns, and then moves it. A form that has moved is
 * noted, so that its content isn't moved a second time. Annotations lie outside the contents, so
 * TransformAnnotation rewrites their rectangle, points and appearances instead.
 */
#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/annotations/GOVScaleDrawnSizes.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/lists/GOVChangeIsolateClippaths.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/core/GOSelectionMarks.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextPaint.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

struct MatrixPurposeName {
  GOVChangeMatrix::Purpose purpose;
  GText name;
};
const MatrixPurposeName kMatrixPurposeNames[] = {{GOVChangeMatrix::kMove, {311000, "Move selection"}},
                                                 {GOVChangeMatrix::kScale, {311001, "Scale selection"}},
                                                 {GOVChangeMatrix::kRotate, {311002, "Rotate selection"}},
                                                 {GOVChangeMatrix::kShear, {311003, "Shear selection"}}};
const GText kTransformSelectionName{311004, "Transform selection"};
const GText kChangeMatrixDescription{410355, "Change matrix"};
const GText kChangedMatrix{4309515, "Changed matrix"};

// A new array for one of x and y in turn; the null object for anything else.
GAObject TransformPointArray(const GAObject& object, const GMatrix& matrix) {
  if (!object.Is(kGAArray)) return {};
  const GAArray array = GAArray::FromObject(object);
  // All entries are checked before any is changed, so an array with something other than numbers
  // in it is declined as a whole.
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    if (!array.GetAt(i).Is(kGANumber)) return {};
  }
  GTable<double> numbers = GOReadNumbers(array);
  // A last number without a partner stays as it is: of five numbers, the first four are moved as
  // two points.
  for (std::int32_t i = 0; i + 1 < numbers.GetCount(); i += 2) {
    const GPoint point = GPoint{numbers[i], numbers[i + 1]}.Transform(matrix);
    numbers[i] = point.x;
    numbers[i + 1] = point.y;
  }
  return GONewNumbers(array.GetDoc(), numbers);
}

GAObject TransformInkList(const GAObject& object, const GMatrix& matrix) {
  if (!object.Is(kGAArray)) return {};
  const GAArray strokes = GAArray::FromObject(object), moved(object.GetDoc());
  for (std::int32_t i = 0; i < strokes.GetCount(); ++i) {
    const GAObject stroke = TransformPointArray(strokes.GetAt(i), matrix);
    // One stroke that can't be read gives up the whole list, and the caller then keeps the old
    // entry.
    if (stroke.IsNull()) return {};
    moved.Append(stroke);
  }
  return moved;
}

constexpr std::int32_t kStaysUprightFlag = 1 << 4;  // "NoRotate"

// An annotation that does not turn with its page hangs from its upper left corner.
GRect MoveUpright(const GRect& rect, const GMatrix& matrix) {
  // The corner is moved, and width and height are scaled by the lengths that the matrix gives to
  // the two axes, so a turn doesn't swap them. A rectangle from 10, 20 to 30, 30 under a quarter
  // turn has its corner 10, 30 moved to -30, 10, and becomes -30, 0 to -10, 10, still 20 wide and
  // 10 high.
  const GPoint corner = GPoint{rect.x0, rect.y1}.Transform(matrix);
  const double width = rect.GetWidth() * std::hypot(matrix.a, matrix.b);
  const double height = rect.GetHeight() * std::hypot(matrix.c, matrix.d);
  return {corner.x, corner.y - height, corner.x + width, corner.y};
}

// The rectangle follows what shows: that of the old one is larger where the appearance lay askew in it. Of a check box,
// that is one of two.
void TurnAppearances(GOAnnotation& annotation, const GRect& oldRect, const GMatrix& matrix) {
  annotation.SaveAppearances();
  const GTable<GSharedObject<GOAnnotationAppearance>> appearances = annotation.LoadAppearances();
  GBuffer shown;
  const bool hasState = annotation.GetAppearanceState(shown);
  for (const auto& appearance : appearances) {
    // An appearance shows if it is the normal one and its state is the current one, or if there
    // are no states to choose from.
    const bool isShown = appearance->GetWhich() == GOAnnotation::kNormal &&
                         (!hasState || appearance->GetState().IsEmpty() || appearance->GetState() == shown);
    // The rectangle of the annotation has already been replaced by the caller, so the placement
    // has to be worked out from the old one.
    GMatrix turned = appearance->GetMatrixOnto(oldRect).Then(matrix);
    const auto box = GAFind<GRect>(appearance->GetStream().GetDict(), "BBox"_name);
    if (isShown && box && !box->IsEmpty()) annotation.SetRect(GRect(*box).Transform(turned));
    // Viewers fit the turned box into the rectangle and find the offset by themselves, so turn and
    // scale are all that the appearance has to keep. The offset was still needed for the rectangle
    // above.
    turned.e = turned.f = 0;
    appearance->SetMatrix(turned);
    annotation.SetAppearanceStream(appearance->GetWhich(), appearance->GetState(), appearance->GetStream());
  }
}

// The "MK" of a form field that has turned by quarters; the null object when that stays. Viewers that draw the field
// anew, as they do when its value changes, go by its "R".
GAObject TurnFieldLook(const GADict& field, const GMatrix& matrix) {
  constexpr std::int32_t kQuarter = 90, kTurn = 360;
  // The angle of the moved x axis in quarter turns: a = 0 and b = 1 give 1, a = -1 and b = 0 give
  // 2. An angle between quarters, none at all, or a mirrored matrix can't be expressed by "R", and
  // leaves the entry alone.
  const double quarters = std::atan2(matrix.b, matrix.a) / std::atan2(1, 0);
  const auto whole = static_cast<std::int32_t>(std::lround(quarters));
  if (whole == 0 || !GDoubleEqual(quarters, whole) || matrix.a * matrix.d < matrix.b * matrix.c) return {};
  const GAObject old = field.Get("MK"_name);
  const GADict look = old.Is(kGADict) ? GOCopyDict(GADict::FromObject(old), kGADirect) : GADict(field.GetDoc());
  const GAObject before = look.Get("R"_name);
  const std::int32_t degrees = before.Is(kGANumber) ? GANumber::FromObject(before).GetInteger() % kTurn : 0;
  // Two full turns are added so that the remainder can't be negative: 0 degrees and a quarter
  // backwards give -90 + 720 = 630, which is 270. From 270, a quarter forwards gives 1080, which
  // is 0.
  look.Put("R"_name, GANumber(look.GetDoc(), (degrees + whole * kQuarter + 2 * kTurn) % kTurn));
  return look;
}

// Where a text stands doesn't hang on its glyphs: one that can't be read must not keep the text back when all around it
// moves.
template <class Change>
void ChangeAnyColor(GOText& text, Change change) {
  const GOVPaints paints(text);
  const GOTextPaint paint = GOTextPaint::AtMost(text);
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const bool isFill = side == kGOVFill;
    GOColor color = isFill ? text.GetFillColor() : text.GetStrokeColor();
    if (!(isFill ? paint.isFilled : paint.isStroked) || !color.HasColorSpace()) continue;
    // The callback answers whether it altered the colour, and just then is it written back.
    // Borrowed colours are not offered to it.
    if (!GOIsBorrowedColor(color, isFill) && change(color, side)) paints.SetColor(side, color);
  }
}

}  // namespace

GOVChangeMatrix::GOVChangeMatrix(const GMatrix& matrix, bool inDisplaySpace, Purpose purpose)
    : GOVClass(
          {.id = 1002,
           .finding = kChangedMatrix,
           .certify = GOVCertify::kGeometry | GOVCertify::kAnnotationBoxes,
           .kinds = GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClippingObject | GOVKinds::kSubPath}),
      matrix_(matrix),
      inDisplaySpace_(inDisplaySpace),
      purpose_(purpose) {
  Ready();
}

void GOVChangeMatrix::SetMatrix(const GMatrix& matrix, bool inDisplaySpace, Purpose purpose) {
  matrix_ = matrix;
  inDisplaySpace_ = inDisplaySpace;
  // The name follows from the purpose, so another purpose needs a new Ready. The matrix is read at
  // each use and needs none.
  if (std::exchange(purpose_, purpose) != purpose) Ready();
}

void GOVChangeMatrix::SetEntersForms(bool enter) {
  // MovePattern also reads this setting, to decide whether the selection marks of a pattern go to
  // its copy.
  GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kFormContent);
  if (enter) GetProcessingStrategy().AddObjectTypes(GOVKinds::kFormContent);
}

void GOVChangeMatrix::Fields(GOVFields& f) {
  f(1, matrix_);
  f(2, purpose_);
  // Field 3 keeps its number, but what is read for it is dropped. The fields are known by their
  // numbers, so the next one can't move up.
  std::int32_t unread = 1;
  f(3, unread);
  if (f.IsReading()) inDisplaySpace_ = true;
  f(4, inDisplaySpace_);
}

void GOVChangeMatrix::FieldsChanged() {
  // The general name is set first and stays for a purpose that the table lacks. GetDescription
  // compares with it to tell the two cases apart.
  SetName(kTransformSelectionName);
  for (const MatrixPurposeName& named : kMatrixPurposeNames) {
    if (named.purpose == purpose_) SetName(named.name);
  }
}

GString GOVChangeMatrix::GetDescription() const {
  return GetCard().name == kTransformSelectionName ? kChangeMatrixDescription.ToString() : GetName();
}

// What isn't selected keeps its clip, also where a selected object shares it.
void GOVChangeMatrix::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).Add(GOVChangeIsolateClippaths()).AddClone(*this);
}

void GOVChangeMatrix::AfterPage() {
  // All but the patterns belongs to the page that has ended. The pattern copies stay, so that a
  // pattern that is moved in the same way on several pages gets one copy.
  work_->movedForms.clear();
  work_->limits = {};
  work_->takenClips = {};
  work_->windows = {};
}

bool GOVChangeMatrix::IsInMovedForm() const {
  // A moved form carries its content along, at any depth. If the elements inside were moved too, a
  // shift by 10 would come to 20.
  for (const GOContent* content : GOContextStack::GetContents()) {
    if (!content || !content->IsKind(GOObjectKind::kFormContent)) continue;
    const auto* form = dynamic_cast<const GOForm*>(content->GetOwner());
    if (form && work_->movedForms.contains(form->GetCreationNumber())) return true;
  }
  return false;
}

// Changes of elements, clips and subpaths ask this first; annotations, which lie in no content,
// don't.
bool GOVChangeMatrix::MayMove() const { return GOContextStack::GetSpecialContentDepth() == 0 && !IsInMovedForm(); }

// What does in the current content what the matrix does on the page.
GMatrix GOVChangeMatrix::GetEffectiveMatrix() const {
  const GMatrix& toPage = GOContextStack::GetMatrixToSpace(inDisplaySpace_ ? kGODisplaySpace : kGOUserSpace);
  // Goes out to the page, applies the matrix there and comes back. In a content that is drawn at
  // twice its size, a move by 10 on the page becomes a move by 5. The way back needs a matrix that
  // can be inverted.
  return toPage.IsIdentity() ? matrix_ : toPage.Then(matrix_).Then(toPage.GetInverse());
}

// Selected clips move by themselves, and those that stand for the box of a form with it.
bool GOVChangeMatrix::StaysBehind(const GOClippingObject& clip) const {
  return !GOVHasSelectedClip(clip) && !GOVFormLimits::IsLimit(clip);
}

GRect GOVChangeMatrix::GetStayingWindow(const GOClipRef& clip) {
  // Clips that move by themselves are left out, so the window is what the remaining ones let
  // through at their old place.
  const auto cut = [&](const GRect& window, const GOClippingObject& member) {
    return StaysBehind(member) ? GOVBounds::Cut(window, member.GetBounds(kGOContentSpace)) : window;
  };
  if (!clip->IsPlainGroup()) return cut(GOVBounds::kEverywhere, *clip);
  const GSharedObject<const GOClippingGroup> group(static_cast<const GOClippingGroup*>(clip.Get()));
  // Entry n of the windows is what the first n members leave, with no limit at entry 0.
  // Neighbouring elements often share most of their clips, so just the members that differ are cut
  // again: after A, B, C, a group of A, B, D keeps the three entries up to B and adds one for D.
  auto& [last, windows] = work_->windows;
  const std::int32_t known = last ? group->CountCommonMembers(*last) : 0;
  windows.resize(known + 1, GOVBounds::kEverywhere);
  for (const GOClipRef& member : group->GetMembers(known)) windows.push_back(cut(windows.back(), *member));
  last = group;
  return windows.back();
}

bool GOVChangeMatrix::IsWhole(const GOClipRef& clip, const GRect& whole) {
  constexpr double kRounding = 1e-3;
  // The given box is in content space. What lies beyond the page can't be seen with or without the
  // clip, so the box is cut to the page before it goes back into content space and is compared.
  const GRect window = GetStayingWindow(clip), onPage = GOVBounds::CutToPage(GOVBounds::ToPage(whole));
  if (window.IsUnbounded() || GOVFormLimits::IsBeyondPage(onPage)) return true;  // none stays, or none is needed
  const GRect box = GRect(onPage).Transform(GOContextStack::GetUserMatrix().GetInverse());
  // The box of a clip may hold everything while its shape, such as a circle, doesn't. The quick
  // test of the boxes comes first, then that of the shapes.
  return GOVBoxTests::IsInside(box, window, kRounding) &&
         GOVShowsAllOf(*clip, box, [&](const GOClippingObject& member) { return StaysBehind(member); });
}

bool GOVChangeMatrix::ShowsWholePage(const GOClipRef& clip) {
  constexpr double kEdge = GOVBoxTests::kBoxRounding;
  GRect page = GOVBounds::CutToPage(GOVBounds::kEverywhere);
  if (page.IsUnbounded()) return true;
  // The page is taken a little smaller, so that a clip that misses its edge by a rounding still
  // counts as showing all of it.
  page = {page.x0 + kEdge, page.y0 + kEdge, page.x1 - kEdge, page.y1 - kEdge};
  return IsWhole(clip, page.Transform(GOContextStack::GetUserMatrix().GetInverse()));
}

// What crops an element goes with it, also where it isn't selected, so that the same of it shows in its new place:
// other parts, and what was all hidden, must not come to light there. A clip that hides nothing on the page stays, and
// so does the frame of a picture while some of that shows there. But most programs clip each picture to its own box or
// to the page.
void GOVChangeMatrix::TakeClip(GOElement& element, const GMatrix& effective) {
  constexpr double kNoCrop = 1;
  const GOClipRef clip = element.GetClipping();
  if (!takesClips_ || !clip) return;
  GRect box = element.GetBoundingBox(kGOContentSpace);
  if (const std::optional<GRect> group = GOVMeasureEndlessGroup(element))
    box = group->IsUnbounded() ? *group : GRect(*group).Transform(GOContextStack::GetUserMatrix().GetInverse());
  // Without an end there is no box to compare with the window, so the clip stays.
  if (box.IsUnbounded()) return;
  const GRect moved = GRect(box).Transform(effective), window = GetStayingWindow(clip);
  if (!takesFrames_ && GOVFormLimits::IsPicture(element) && !GOVBounds::Cut(box, window).IsEmpty()) {
    const bool isFramed = !GOVBoxTests::IsInside(box, window, kNoCrop);
    // A frame that went along beyond the page comes back with its picture.
    const auto showsInFrame = [&] {
      const GRect shown = GOVBounds::Cut(moved, window);
      return !shown.IsEmpty() && !GOVFormLimits::IsBeyondPage(GOVBounds::ToPage(shown));
    };
    // A picture that reaches beyond its window is framed: with a window from 0 to 100 and a
    // picture from 0 to 150, a move by 50 still leaves 50 to 100 in view, so the frame stays and
    // the picture slides behind it. A picture from 0 to 100 just fills the window; after the same
    // move it would be cut off, so its clip goes with it.
    if (isFramed ? showsInFrame() : GOVBoxTests::IsInside(moved, window)) return;
  } else if (IsWhole(clip, box) && IsWhole(clip, moved)) {
    // A gradient is where its clip is, also beyond the page.
    const bool isLost = element.IsKind(GOObjectKind::kShading) && GOVFormLimits::IsBeyondPage(GOVBounds::ToPage(moved));
    // What leaves the page may come back in another place, where a clip that stayed behind would hide it.
    if (!isLost && (GOVBoxTests::IsInside(moved, window, kNoCrop) || ShowsWholePage(clip))) return;
  } else if (!element.IsKind(GOObjectKind::kShading) && GOVFormLimits::IsPageClip(*clip)) {
    return;  // it misses the edge of the page by a little
  }

  // The clips that stay behind are replaced by moved copies, since other elements may still need
  // the old ones. Selected clips and those of form boxes are passed on as they are, because they
  // are moved elsewhere and would otherwise move twice.
  const auto take = [&](const GOClipRef& member) {
    return StaysBehind(*member) ? work_->takenClips.Copy(member, effective) : member;
  };
  const GOClipRef own = clip->IsPlainGroup() ? GOVMapClips(clip, take) : take(clip);
  own->SetParent(element.GetParent());
  element.SetClipping(own);
}

GOColorSpaceRef GOVChangeMatrix::MovePattern(GOPatternResource& pattern, const GMatrix& effective) {
  // A pattern is placed in the space of the content and not in that of the element, so it doesn't
  // follow when the element's matrix changes. Copies are kept by pattern and resulting matrix:
  // elements that share a pattern and a move share the copy, while another form may lead to a
  // second one.
  const GMatrix moved = pattern.GetMatrix().Then(effective);
  PatternCopy& known =
      work_->patterns[{pattern.GetCreationNumber(), {moved.a, moved.b, moved.c, moved.d, moved.e, moved.f}}];
  // For an uncoloured pattern, CopyPattern comes back to MovePattern for the cell while this
  // reference is in use, so the container must keep references valid when it grows.
  if (!known.copy) {
    known.original = GOColorSpaceRef(&pattern);  // so that it stays the resource of its object
    known.copy = CopyPattern(pattern, moved, effective);
  }
  // Who walks forms by itself moves all of a page, and selects nothing in particular.
  const GOPage* const page = GOContextStack::GetCurrentPage();
  // The exchange stands last, so the page is noted just when the marks are handed over, and a
  // second use on the same page doesn't repeat it.
  if (page && pattern.As<GOTilingColorSpace>() && GetProcessingStrategy().AcceptsTypes(GOVKinds::kFormContent) &&
      std::exchange(known.page, page->GetCreationNumber()) != page->GetCreationNumber()) {
    GOSelectionMarks::HandOver(pattern, *known.copy);
  }
  return known.copy;
}

GOColorSpaceRef GOVChangeMatrix::CopyPattern(GOPatternResource& pattern, const GMatrix& moved,
                                             const GMatrix& effective) {
  // An uncoloured pattern is a pair of the cell and the colour space for its paint. The matrix
  // belongs to the cell, so that is moved, and a new pair is built around it with the old colour
  // space. Without a cell there is nothing to move, and the pattern itself is returned.
  if (auto* uncolored = pattern.As<GOUncoloredTilingColorSpace>()) {
    const GSharedObject<GOTilingColorSpace> cell = uncolored->GetPattern();
    if (!cell) return GOColorSpaceRef(&pattern);
    const GAArray both = uncolored->GetArray(), pair(both.GetDoc());
    pair.Append(GAName(both.GetDoc(), "UncoloredPattern"_name));
    pair.Append(MovePattern(*cell, effective)->GetObject());
    pair.Append(both.GetAt(2));
    return GOColorSpaceRef(static_cast<GOColorSpaceResource*>(pattern.CreateFromObject(pair).Get()));
  }
  // The original has to stay for the objects that don't move; the copy differs from it in its
  // matrix.
  GOCloneStrategyShallow strategy(pattern.GetObject().GetDoc());
  const GSharedObject<GOResource> copy = pattern.Clone(strategy);
  static_cast<GOPatternResource&>(*copy).SetMatrix(moved);
  return GOColorSpaceRef(static_cast<GOPatternResource*>(copy.Get()));
}

void GOVChangeMatrix::TransformOPI(GOXObject& object) const {
  constexpr std::int32_t kCornerNumbers = 8;
  const GAObject opi = object.GetOPI();
  // The positions refer to the page, so they take the matrix as it was given and not the one for
  // the current content.
  if (!opi.Is(kGADict) || GMatrix::IsClose(matrix_, {})) return;
  // Both levels are copied before they are changed, since other objects may refer to the same
  // dictionaries.
  const GADict copy = GOCopyDict(GADict::FromObject(opi), kGADirect);
  for (const GInternedName& version : {"1.3"_name, "2.0"_name}) {
    if (!copy.Get(version).Is(kGADict)) continue;
    const GADict entries = GOCopyDict(copy.GetDict(version), kGADirect);
    const GAObject corners = TransformPointArray(entries.Get("Position"_name), matrix_);
    // Four corners need eight numbers; a shorter position stays as it was.
    if (corners.IsNull() || GAArray::FromObject(corners).GetCount() < kCornerNumbers) continue;
    entries.Put("Position"_name, corners);
    copy.Put(version, entries);
  }
  object.SetOPI(copy);
}

// OPI positions are given for the page, so they follow a form that holds their object.
void GOVChangeMatrix::BeginForm(GOForm& form) {
  if (IsInMovedForm()) TransformOPI(form);
  GOVChange::BeginForm(form);
}

void GOVChangeMatrix::VisitImage(GOImage& image) {
  if (IsInMovedForm()) TransformOPI(image);
  GOVChange::VisitImage(image);
}

bool GOVChangeMatrix::IsHeldByMask() {
  const auto isMasked = [](const GOForm* form) { return form->GetSoftMask() != nullptr; };
  // The cheap questions come first. Without a masked form around the content, with nothing to move
  // or with a matrix that does nothing, no mask can be in the way.
  if (std::ranges::none_of(GOContextStack::GetForms(), isMasked) || !MayMove() || matrix_.IsIdentity()) return false;
  const GMatrix& toPage = GOContextStack::GetUserMatrix();
  // Expresses the move in user space: from there into the content, the effective matrix, and back
  // out.
  return work_->limits.AreHeldByMask(toPage.GetInverse().Then(GetEffectiveMatrix()).Then(toPage));
}

GOVEdit::Result GOVChangeMatrix::ChangeElement(GOElement& element) {
  if (!MayMove()) return kUnchanged;
  // The element stays and the reason is reported. Clips and subpaths make the same test, so that
  // they don't move away from elements that are held back.
  if (IsHeldByMask()) return Failure(kHeldByMask), kUnchanged;
  const GMatrix effective = GetEffectiveMatrix();
  if (!matrix_.IsIdentity()) {
    // Both this and MakeRoom measure the element at its old place and apply the move to that box
    // themselves, so they must run before SetMatrix.
    TakeClip(element, effective);
    work_->limits.MakeRoom(element.GetBoundingBox(kGOContentSpace), effective, element, takesFrames_);
    // Plain colours are the same everywhere; the answer false leaves them untouched.
    const auto move = [&](GOColor& color, GOVSide) {
      auto* pattern = color.GetColorSpace()->As<GOPatternResource>();
      if (pattern) color.SetColorSpace(MovePattern(*pattern, effective));
      return pattern != nullptr;
    };
    if (element.IsKind(GOObjectKind::kText)) {
      ChangeAnyColor(static_cast<GOText&>(element), move);
    } else {
      GOVPaints(element).ChangeColors(move);
    }
  }
  if (element.IsKind(GOObjectKind::kXObject)) TransformOPI(static_cast<GOXObject&>(element));
  // Noted as soon as the form moves, because IsInMovedForm is asked for everything that is visited
  // inside it.
  if (element.IsKind(GOObjectKind::kForm)) work_->movedForms.insert(element.GetCreationNumber());
  // Appended behind the element's own matrix, so the move acts on the element as it is already
  // placed.
  element.SetMatrix(element.GetMatrix().Then(effective));
  // The soft mask is placed by a matrix of its own and would otherwise remain at the old place.
  if (element.GetSoftMask()) element.SetSoftMaskMatrix(element.GetSoftMaskMatrix().Then(effective));
  return Changed();
}

GOVEdit::Result GOVChangeMatrix::ChangeClipPath(GOClipPath& path) {
  if (!MayMove()) return kUnchanged;
  if (IsHeldByMask()) return Failure(kHeldByMask), kUnchanged;
  // This moves the selected clip itself, for all elements that share it; TakeClip leaves selected
  // clips to this method.
  path.SetMatrix(path.GetMatrix().Then(GetEffectiveMatrix()));
  return Changed();
}

GOVEdit::Result GOVChangeMatrix::ChangeClipText(GOClipText& text) {
  if (!MayMove()) return kUnchanged;
  if (IsHeldByMask()) return Failure(kHeldByMask), kUnchanged;
  text.SetMatrix(text.GetMatrix().Then(GetEffectiveMatrix()));
  return Changed();
}

GOVEdit::Result GOVChangeMatrix::ChangeSubPath(GOSubPath& path) {
  const GOPathBase* owner = path.GetOwner();
  // If the whole path is selected, its matrix moves this part too, and a change here would add a
  // second move.
  if (!owner || owner->IsSelected() || !MayMove()) return kUnchanged;
  if (IsHeldByMask()) return Failure(kHeldByMask), kUnchanged;
  // The points are stored in the coordinates of the path, so the move is translated into these;
  // the other subpaths and the matrix of the path stay as they are.
  path.Transform(owner->GetMatrix().Then(GetEffectiveMatrix()).Then(owner->GetMatrix().GetInverse()));
  const auto context = GOContextGuard::GOContextGuardElement(path);  // each is a finding of its own
  return Changed();
}

GOVEdit::Result GOVChangeMatrix::ChangeAnnotation(GOAnnotation& annotation) {
  if (!annotation.HasRect()) return kUnchanged;
  TransformAnnotation(annotation, GetEffectiveMatrix());
  return Changed();
}

void GOVChangeMatrix::TransformAnnotation(GOAnnotation& annotation, const GMatrix& matrix) {
  const GRect oldRect = annotation.GetRect();
  // A move or an enlargement doesn't count as a turn. The signs are tested as well, because half a
  // turn has b and c at zero and a and d at -1.
  const bool turns = !GDoubleEqual(matrix.b, 0) || !GDoubleEqual(matrix.c, 0) || matrix.a < 0 || matrix.d < 0;
  const bool staysUpright = turns && (annotation.GetFlags() & kStaysUprightFlag) != 0;
  annotation.SetRect(staysUpright ? MoveUpright(oldRect, matrix) : GRect(oldRect).Transform(matrix));
  const GADict& dict = annotation.GetDictionary();
  const auto put = [&](const GInternedName& key, const GAObject& value) {
    // Null stands for an entry that is absent or can't be read; it must neither be created nor
    // overwrite what is there.
    if (value.IsNull()) return;
    const GOAnnotChangeGuard change(annotation, key);
    dict.Put(key, value);
  };
  for (const GInternedName& key : {"L"_name, "QuadPoints"_name, "Vertices"_name, "CL"_name})
    put(key, TransformPointArray(dict.Get(key), matrix));
  put("InkList"_name, TransformInkList(dict.Get("InkList"_name), matrix));
  // The square root of the area factor serves as one scale for both directions: 2 across and 8 up
  // give 4, and a pure turn gives 1.
  GOVScaleDrawnSizes(annotation, std::sqrt(std::fabs(matrix.GetDeterminant())));
  // Viewers move and scale an appearance onto its rectangle by themselves.
  if (!turns || staysUpright) return;
  // Replaces the rectangle set above by the box of the appearance that shows. If none with a
  // usable box is found, the first one remains.
  TurnAppearances(annotation, oldRect, matrix);
  if (annotation.GetKind() == GOAnnotation::kWidget) put("MK"_name, TurnFieldLook(dict, matrix));
}

const GOVRegistration<GOVChangeMatrix> kRegisterChangeMatrix;
