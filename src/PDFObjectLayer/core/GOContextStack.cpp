/*
 * Keeps process-wide stacks of what is being visited and answers questions about their tops. The
 * factories of GOContextGuard push, its destructor pops, and the functions of GOContextStack only
 * read. Matrices are worked out once, when a guard is made, from the entry then on top; so the
 * guards around an object must be open before its own. A page starts its matrices anew, while
 * other contents and plain matrices build on what is outside them.
 */
#include "PDFObjectLayer/core/GOContextStack.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <utility>
#include <vector>

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"

namespace {

constexpr GOObjectTypeSet kSpecialContents = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kSubordinateContents);
// Contents of other kinds get a guard that pushes nothing, so they never become the current
// content.
constexpr GOObjectTypeSet kPlacedContents =
    GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents) - GOObjectTypeSet::Of(GOObjectKind::kContent);

struct Matrices {
  GMatrix user, base, display;
};
// What holds inside an open content. Guards of pages and matrices push matrices too, so it keeps its own.
struct ContentLevel {
  GMatrix user;
  // These counts include the contents outside: a form's content within a pattern starts from the
  // pattern's counts.
  std::int32_t specialDepth = 0, softMaskDepth = 0, tilingPatternDepth = 0;
};
// Who walks over a page while a form of it is open starts outside of all forms.
struct OpenPage {
  GOPage* page;
  std::size_t formsAround;
};
struct Stacks {
  std::vector<GODocument*> documents;
  std::vector<OpenPage> pages;
  std::vector<GOForm*> forms;
  std::vector<GOAnnotation*> annotations;
  std::vector<GOContent*> contents;
  std::vector<GOContentObject*> elements;
  std::vector<GODeviceNSpace*> deviceNSpaces;
  // These two have an entry for "outside everything".
  std::vector<ContentLevel> levels{ContentLevel()};
  std::deque<Matrices> matrices{Matrices()};  // whose entries stay where they are
};
// Never destroyed, so guards that end during the program's static cleanup still find their stacks.
Stacks& Get() {
  static auto& stacks = *new Stacks;
  return stacks;
}

template <class T>
T* TopOf(const std::vector<T*>& stack) {
  return stack.empty() ? nullptr : stack.back();
}

// So that the push which follows cannot fail: a guard pushes on all its stacks or on none. What was too small stays,
// since who goes through all that are open may open more on the way.
template <class T>
void MakeRoom(std::vector<T>& stack) {
  // The old storage is kept in `outgrown`, so a span from GetForms or GetContents stays readable
  // after growth. Room goes from 1 entry to 3, then 7. The larger vector is filled first; if
  // memory runs out, the stack is unchanged.
  if (stack.size() < stack.capacity()) return;
  static auto& outgrown = *new std::vector<std::vector<T>>;
  std::vector<T> larger;
  larger.reserve(2 * stack.size() + 1);
  larger.assign(stack.begin(), stack.end());
  outgrown.push_back(std::move(stack));
  stack = std::move(larger);
}

// The length that a step of 1 along y gets: c = 3 and d = 4 give 5. Translation has no part in it.
double YScale(const GMatrix& matrix) { return std::sqrt(matrix.c * matrix.c + matrix.d * matrix.d); }

const ContentLevel* FindLevel(const GOContent& content) {
  const Stacks& stacks = Get();
  const auto found = std::find(stacks.contents.begin(), stacks.contents.end(), &content);
  // Entry 0 of `levels` stands for outside everything, so contents[i] belongs to levels[i + 1].
  // For a content that is open twice the outermost one is found.
  return found == stacks.contents.end() ? nullptr : &stacks.levels[found - stacks.contents.begin() + 1];
}

Matrices MatricesOfPage(const GOPage* page) {
  const GMatrix base = page ? page->GetDefaultMatrix() : GMatrix();
  return {GMatrix(), base, base};
}

// Display is kept equal to user followed by base. The new matrix comes first: with a shift by 10
// inside a scale of 2, x = 1 becomes 11 and then 22.
Matrices MatricesThrough(const GMatrix& matrix) {
  const Matrices& outer = Get().matrices.back();
  const GMatrix user = matrix.Then(outer.user);
  return {user, outer.base, user.Then(outer.base)};
}

// All glyphs have the size that the text gives them, and the place of its first.
Matrices MatricesOfGlyph(const GOContainer* font) {
  const auto* text = dynamic_cast<const GOText*>(GOContextStack::GetCurrentElement());
  // Only a text that uses this very font can place the glyph; otherwise the matrices outside stay
  // in force. The check of `font` keeps a null owner from matching a failed cast.
  if (!text || !font || dynamic_cast<const GOContainer*>(text->GetFont().Get()) != font) return MatricesThrough({});
  GOTextIterator glyph(*text);
  if (!glyph.Next()) return MatricesThrough({});
  return MatricesThrough(glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()).Then(text->GetMatrix()));
}

Matrices MatricesOfContent(const GOContent& content) {
  const GOContainer* owner = content.GetOwner();
  if (content.IsKind(GOObjectKind::kType3GlyphContent)) return MatricesOfGlyph(owner);
  if (content.IsKind(GOObjectKind::kPageContent)) return MatricesOfPage(dynamic_cast<const GOPage*>(owner));
  if (!content.IsKind(GOObjectKind::kSoftMaskContent)) {
    return MatricesThrough(owner ? owner->GetPlacementMatrix() : GMatrix());
  }
  // The new content is not pushed yet, so this is still the element outside it that uses the mask.
  const auto* user = dynamic_cast<const GOElement*>(GOContextStack::GetCurrentElement());
  return MatricesThrough(user ? user->GetSoftMaskMatrix() : GMatrix());
}

}  // namespace

GODocument* GOContextStack::GetCurrentDocument() { return TopOf(Get().documents); }
GOPage* GOContextStack::GetCurrentPage() { return Get().pages.empty() ? nullptr : Get().pages.back().page; }
GOForm* GOContextStack::GetCurrentForm() { return GetForms().empty() ? nullptr : GetForms().back(); }
GOAnnotation* GOContextStack::GetCurrentAnnotation() { return TopOf(Get().annotations); }
GOContent* GOContextStack::GetCurrentContent() { return TopOf(Get().contents); }
GODeviceNSpace* GOContextStack::GetCurrentDeviceNSpace() { return TopOf(Get().deviceNSpaces); }
std::span<GOForm* const> GOContextStack::GetForms() {
  const Stacks& stacks = Get();
  // Skips the forms that were open when the page was entered: with two around the page and one
  // inside, only the third is returned.
  return std::span(stacks.forms).subspan(stacks.pages.empty() ? 0 : stacks.pages.back().formsAround);
}
std::span<GOContent* const> GOContextStack::GetContents() { return Get().contents; }

GOContentObject* GOContextStack::GetCurrentElement() {
  // An element guard takes precedence even over a content that was opened after it.
  if (GOContentObject* element = TopOf(Get().elements)) return element;
  const GOContent* content = GetCurrentContent();
  return content ? content->GetCurrentObject() : nullptr;
}

GOContentObject* GOContextStack::GetHostElement() {
  const Stacks& stacks = Get();
  if (GetSpecialContentDepth() > 0) {
    // Counts the open contents outside the first special one. With depths 0, 0, 1 for page, form
    // and pattern contents it ends at 2, and contents[1], the form's, holds the host. The loop
    // ends because the innermost level has a depth above 0.
    std::size_t ordinary = 0;
    while (stacks.levels[ordinary + 1].specialDepth == 0) ++ordinary;
    GOContentObject* host = ordinary > 0 ? stacks.contents[ordinary - 1]->GetCurrentObject() : nullptr;
    if (host) return host;
  }
  return GetCurrentElement();
}

std::int32_t GOContextStack::GetSpecialContentDepth() { return Get().levels.back().specialDepth; }
std::int32_t GOContextStack::GetSoftMaskDepth() { return Get().levels.back().softMaskDepth; }
std::int32_t GOContextStack::GetTilingPatternDepth() { return Get().levels.back().tilingPatternDepth; }

const GMatrix& GOContextStack::GetUserMatrix() { return Get().matrices.back().user; }
const GMatrix& GOContextStack::GetBaseMatrix() { return Get().matrices.back().base; }
const GMatrix& GOContextStack::GetDisplayMatrix() { return Get().matrices.back().display; }

const GMatrix& GOContextStack::GetMatrixToSpace(GOBoundsMode mode) {
  // Static, since the function returns a reference that must outlive the call.
  static constexpr GMatrix kIdentity;
  return mode == kGOUserSpace ? GetUserMatrix() : mode == kGODisplaySpace ? GetDisplayMatrix() : kIdentity;
}

GMatrix GOContextStack::GetBoxUserMatrix(GOPage::PageBoxType box, bool withBox) {
  const GOPage* page = GetCurrentPage();
  return withBox && page ? GetUserMatrix().Then(page->GetBoxOriginMatrix(box)) : GetUserMatrix();
}

GMatrix GOContextStack::GetMatrixToContent(const GOContent& content, bool rotate) {
  const ContentLevel* level = FindLevel(content);
  if (!level || level == &Get().levels.back()) return {};
  // Goes from the current content out to the page's user space, then into the other content. If
  // the two are shifted by 130 and 100, the result is a shift by 30.
  const GMatrix matrix = GetUserMatrix().Then(level->user.GetInverse());
  const GOPage* page = GetCurrentPage();
  return rotate && page ? matrix.Then(GMatrix::Rotation(-static_cast<double>(page->GetRotation()))) : matrix;
}

void GOContextStack::MapQuadToContent(GQuad& quad, const GOContent& content) {
  if (const ContentLevel* level = FindLevel(content)) quad.Transform(level->user.GetInverse());
}

double GOContextStack::DisplayToUserLength(double length) { return length * YScale(GetDisplayMatrix().GetInverse()); }
double GOContextStack::UserToDisplayLength(double length) {
  // Divides by the same factor that DisplayToUserLength multiplies by, so the two undo each other
  // even under skew, where the y scale of an inverse need not be one over that of the matrix. Zero
  // is answered first, so it can't end as 0 / 0.
  return length == 0 ? 0 : length / YScale(GetDisplayMatrix().GetInverse());
}
double GOContextStack::BoxToUserLength(double length, GOPage::PageBoxType box, bool withBox) {
  return length * YScale(GetBoxUserMatrix(box, withBox).GetInverse());
}
double GOContextStack::UserToBoxLength(double length, GOPage::PageBoxType box, bool withBox) {
  return length == 0 ? 0 : length / YScale(GetBoxUserMatrix(box, withBox).GetInverse());
}
GOContextStack::ShownSize GOContextStack::GetShownSize(const GMatrix& matrix) {
  constexpr double kSteps = 100;
  // Sizes are compared by ratio: a length of 1 gives 0, 2 gives 100, and one step is a factor of
  // about 1.007. The tiny addend keeps a length of 0 from giving minus infinity, which lround
  // cannot convert; it gives -2990 instead.
  const auto step = [](double x, double y) { return std::lround(std::log2(std::hypot(x, y) + 1e-9) * kSteps); };
  return {step(matrix.a, matrix.b), step(matrix.c, matrix.d)};
}

GOContextGuard GOContextGuard::GOContextGuardDocument(GODocument& document) {
  Get().documents.push_back(&document);
  return GOContextGuard(kDocument);
}

GOContextGuard GOContextGuard::GOContextGuardPage(GOPage* page) {
  Stacks& stacks = Get();
  // Room is made first, so the push of the matrices is the last thing that can throw and both
  // stacks stay in step. A null page is pushed as well and hides the page outside.
  MakeRoom(stacks.pages);
  stacks.matrices.push_back(MatricesOfPage(page));
  stacks.pages.push_back({page, stacks.forms.size()});
  return GOContextGuard(kPage);
}

GOContextGuard GOContextGuard::GOContextGuardForm(GOForm& form) {
  // Needed even for a single stack, because GetForms hands out spans into it.
  MakeRoom(Get().forms);
  Get().forms.push_back(&form);
  return GOContextGuard(kForm);
}

GOContextGuard GOContextGuard::GOContextGuardAnnotation(GOAnnotation& annotation) {
  Get().annotations.push_back(&annotation);
  return GOContextGuard(kAnnotation);
}

GOContextGuard GOContextGuard::GOContextGuardContent(GOContent& content) {
  const GOObjectTypeSet& kinds = content.GetTypeMask();
  if (!kinds.Meets(kPlacedContents)) return GOContextGuard(kNothing);
  // Must come before the pushes: glyphs and soft masks take their matrix from the current element,
  // which could afterwards be looked up in the new content itself.
  const Matrices matrices = MatricesOfContent(content);
  Stacks& stacks = Get();
  ContentLevel level = stacks.levels.back();
  level.user = matrices.user;
  level.specialDepth += kinds.Meets(kSpecialContents);
  level.softMaskDepth += kinds.Contains(GOObjectKind::kSoftMaskContent);
  level.tilingPatternDepth += kinds.Contains(GOObjectKind::kTilingPatternContent);
  MakeRoom(stacks.contents);
  MakeRoom(stacks.levels);
  // The only push here that can still fail, hence the first; the other two have their room.
  stacks.matrices.push_back(matrices);
  stacks.contents.push_back(&content);
  stacks.levels.push_back(level);
  return GOContextGuard(kContent);
}

GOContextGuard GOContextGuard::GOContextGuardElement(GOContentObject& element) {
  Get().elements.push_back(&element);
  return GOContextGuard(kElement);
}

GOContextGuard GOContextGuard::GOContextGuardDeviceN(GODeviceNSpace& space) {
  Get().deviceNSpaces.push_back(&space);
  return GOContextGuard(kDeviceN);
}

GOContextGuard GOContextGuard::GOContextGuardMatrix(const GMatrix& matrix) {
  Get().matrices.push_back(MatricesThrough(matrix));
  return GOContextGuard(kMatrix);
}

// Pops whatever is on top without comparing it with what this guard pushed, so guards must end in
// the reverse order of their making. A factory that throws makes no guard, and nothing is popped
// for it.
GOContextGuard::~GOContextGuard() {
  Stacks& stacks = Get();
  switch (kind_) {
    case kNothing:
      break;
    case kDocument:
      stacks.documents.pop_back();
      break;
    case kPage:
      stacks.pages.pop_back();
      stacks.matrices.pop_back();
      break;
    case kForm:
      stacks.forms.pop_back();
      break;
    case kAnnotation:
      stacks.annotations.pop_back();
      break;
    case kContent:
      stacks.contents.pop_back();
      stacks.levels.pop_back();
      stacks.matrices.pop_back();
      break;
    case kElement:
      stacks.elements.pop_back();
      break;
    case kDeviceN:
      stacks.deviceNSpaces.pop_back();
      break;
    case kMatrix:
      stacks.matrices.pop_back();
      break;
  }
}
