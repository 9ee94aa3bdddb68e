/*
 * Replaces painted and clipping texts by paths made of their glyph outlines. ChangeText puts a
 * path for each outline in place of the text, but gathers the letters of a half-transparent text
 * object in one path, which lastLetter_ carries from text to text. A clipping text outside a group
 * is converted at once; inside one, openGroups_ holds it back until the outermost group ends and
 * is replaced as a whole. Collect gets the outlines and reports why there are none, and
 * ReportConverted logs what goes.
 */
#include "PDFObjectActions/fixes/text/GOVChangeTextToOutlines.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/standards/GOVVersionKeyFix.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"

namespace {

GOClipText& AsClipText(const GOClipRef& clip) { return static_cast<GOClipText&>(*clip); }

// The flags are not copied from the text but set to mark the outline as added last.
void MarkAsOutlineOf(GOContentObject& outline, const GOContentObject& text) {
  outline.SetMarkedContentState(text.GetMarkedContentState());
  outline.SetMarkIndex(text.GetMarkIndex());
  outline.SetFlags(kGOVLastAdded);
}

// Where several optional content marks apply, the last of them counts. Null means no layer, so two
// objects without one compare as equal.
const GOMarkedContentProperty* GetLayer(const GOContentObject& object) {
  const GOMarkedContentProperty* layer = nullptr;
  for (const GSharedObject<GOMarkedContentProperty>& mark : object.GetMarkedContent()) {
    if (mark->GetTag() == "OC"_name) layer = mark.Get();
  }
  return layer;
}

// On the whole: holes run the other way.
bool RunsClockwise(const GPathData& outline) {
  double area = 0;
  GPoint start, last;
  for (GPathIterator segment(outline); segment.Next();) {
    // Closing needs no term of its own: areas are measured from the start point, and the edge back
    // to it adds nothing.
    if (segment.GetOpcode() == GPathOpcode::kClosePath) continue;
    if (segment.GetOpcode() == GPathOpcode::kMoveTo) start = last = segment.GetEndPoint();
    for (const GPoint& next : {segment.GetPoints()[0], segment.GetEndPoint()}) {
      // Adds twice the signed area of the triangle from the start to this edge. The square (0,0),
      // (0,1), (1,1), (1,0) gives -1 and -1, so -2, which is clockwise. A curve counts by its
      // first control point and its end, which is enough for the sign.
      area += (last.x - start.x) * (next.y - start.y) - (next.x - start.x) * (last.y - start.y);
      last = next;
    }
  }
  return area < 0;
}

}  // namespace

GOVChangeTextToOutlines::GOVChangeTextToOutlines(bool respectFontPermissions, bool outlineNotdefChar)
    : GOVClass({.id = 4302,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent,
                .kinds = GOVKinds::kAllContents | GOVKinds::kClippingObject}),
      options_{respectFontPermissions, outlineNotdefChar} {
  Ready();
}

void GOVChangeTextToOutlines::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).ClearLastAdded().AddClone(*this);
}

// What is converted goes, so the report names it by its box.
void GOVChangeTextToOutlines::ReportConverted() {
  SetRemovedContentMode(true);
  LogInstance();
  SetRemovedContentMode(false);
}

void GOVChangeTextToOutlines::ReportFailure(GOTextBase& text, const GText& reason) {
  // A text in a group is not the current element when the group ends, so it is made so for the
  // report.
  const auto guard = GOContextGuard::GOContextGuardElement(text.AsContentObject());
  Failure(kFailure)
      .Value("Reason", reason)
      .Value("FontName", text.GetFont() ? GOVGetFontName(*text.GetFont()) : GString());
}

bool GOVChangeTextToOutlines::Collect(GOTextBase& text, std::vector<GPathData>& outlines) {
  GText reason;
  if (outlines_->Collect(text, options_, outlines, reason)) return true;
  // No reason means that the text is passed over without a word.
  if (reason) ReportFailure(text, reason);
  return false;
}

// The path of the text before, where that stood in the same text object and looks the same.
GOPath* GOVChangeTextToOutlines::FindLetterBefore(const GOText& text) const {
  const std::int32_t index = text.GetParent()->IndexOfObject(text);
  if (index < 1 || text.GetTextObject() == 0 || text.GetTextObject() != lastLetter_->textObject) return nullptr;
  GOContentObject& before = text.GetParent()->GetObjectAt(index - 1);
  // The stored pointer may be stale, so it is only compared and never followed; what is used is
  // the object that the parent has now.
  if (&before != lastLetter_->path || !before.IsKind(GOObjectKind::kPath)) return nullptr;
  auto& path = static_cast<GOPath&>(before);
  const bool looksSame = path.GetColorState() == text.GetColorState() &&
                         path.GetTransparencyState() == text.GetTransparencyState() &&
                         path.GetMatrix() == text.GetMatrix() && path.GetClipping() == text.GetClipping();
  return looksSame && GetLayer(path) == GetLayer(text) ? &path : nullptr;
}

GOVEdit::Result GOVChangeTextToOutlines::ChangeText(GOText& text) {
  constexpr double kCoarsestFlatness = 1;
  std::vector<GPathData> outlines;
  if (!text.GetParent()) return kUnchanged;
  // The second source gets its try only where the first has no outlines. The text stays as it is
  // when both fail.
  if (!Collect(text, outlines) && !GOVGlyphOutlines::CollectDrawn(text, outlines)) return kUnchanged;
  GOGraphicsState state;
  text.ExportGraphicsState(state);
  // Nonzero keeps overlapping contours of one glyph filled, where even-odd would cut holes.
  state.SetFillMode(text.IsFilled() ? kGONonzero : kGONoFill);
  state.SetStroked(text.IsStroked());
  // A coarse flatness would show as corners on letters: 5 is brought down to 1, while 0.5 stays.
  if (state.GetFlatness() > kCoarsestFlatness) state.SetFlatness(kCoarsestFlatness);
  // Half-transparent letters that touch would get dark seams, so all of a text object become one path.
  const bool joins =
      !text.GetTransparencyState()->IsOpaque() && text.GetTextKnockout() && text.IsFilled() && !text.IsStroked();
  GOPath* joined = joins ? FindLetterBefore(text) : nullptr;
  GOContent::Objects paths;
  for (const GPathData& outline : outlines) {
    std::unique_ptr<GOPath> path = GOPath::GOPathFromSegments(state, outline);
    // Fonts differ in this, and where such letters overlap in one path, they would leave a hole.
    if (joins && RunsClockwise(outline)) {
      // Turning all subpaths round keeps holes opposite to their letter, so they stay open.
      for (std::int32_t i = 0; i < path->GetSubPathCount(); ++i) path->GetSubPathAt(i).Reverse();
    }
    if (joined) {
      // Only the subpaths move over; the path that they came from is dropped. When all letters
      // join the path of an earlier text, the list of new paths stays empty.
      for (std::unique_ptr<GOSubPath>& part : path->RemoveAllSubPaths()) joined->AppendSubPath(std::move(part));
      continue;
    }
    MarkAsOutlineOf(*path, text);
    // The first path of this text then takes in its other letters.
    if (joins) joined = path.get();
    paths.push_back(std::move(path));
  }
  *lastLetter_ = {joined, text.GetTextObject()};
  ReportConverted();
  const std::span<GOForm* const> forms = GOContextStack::GetForms();
  // The keys belong to the document, so the first tagged text, or the first one within a tagged
  // form, settles it and later ones skip the test.
  if (!*tookTagged_ &&
      (GOIsTagged(text) || std::ranges::any_of(forms, [](const GOForm* form) { return GOIsTagged(*form); }))) {
    GOVRemoveAccessibilityKeys(*GOContextStack::GetCurrentDocument());
    *tookTagged_ = true;
  }
  text.GetParent()->ReplaceObject(text, std::move(paths));
  return kChanged;
}

// Replaces the clip only after all texts have given their outlines. One failure returns false with
// nothing changed, since a clip that lacks some letters would hide more than before.
bool GOVChangeTextToOutlines::ReplaceByClipPath(GOClippingObject& clip, const std::vector<GOClipRef>& texts) {
  GPathData all;
  for (const GOClipRef& text : texts) {
    std::vector<GPathData> outlines;
    if (!Collect(AsClipText(text), outlines)) return false;
    for (GPathData& outline : outlines) {
      // Each text may have a matrix of its own, so the outlines are brought into one space before
      // they are joined.
      outline.Transform(AsClipText(text).GetMatrix());
      for (GPathIterator segment(outline); segment.Next();) all.AppendSegment(segment);
    }
  }
  if (all.IsEmpty()) all.AppendRect({}, {});  // it lets nothing through, while no path at all would not clip
  const GSharedObject<GOClipPath> path = GOClipPath::GOClipPathFromOutline(all);
  path->SetFillRule(kGONonzero);
  MarkAsOutlineOf(*path, *texts.front());
  path->SetParent(clip.GetParent());
  GetProcessingStrategy().ReplaceResource(GOClipRef(&clip), path, false);
  const auto guard = GOContextGuard::GOContextGuardElement(clip);
  ReportConverted();
  return true;
}

GOVEdit::Result GOVChangeTextToOutlines::ChangeClipText(GOClipText& text) {
  return *openGroups_ == 0 && ReplaceByClipPath(text, {GOClipRef(&text)}) ? kChanged : kUnchanged;
}

void GOVChangeTextToOutlines::EndTextClippingGroup(GOTextClippingGroup& group) {
  std::vector<GOClipRef> texts;
  const auto isSelected = [](const GOClipRef& text) { return text->IsSelected(); };
  // The count must go down on each call, so it stands first, before the conditions that may end
  // the method. Inner groups stop here, and so do groups without a selected text.
  if (--*openGroups_ > 0 || !group.CollectTexts(texts) || std::ranges::none_of(texts, isSelected)) return;
  // The texts clip together, so a group with only some of them selected is reported and left
  // whole.
  if (const auto left = std::ranges::find_if_not(texts, isSelected); left != texts.end())
    return ReportFailure(AsClipText(*left), kPartlySelected);
  if (!ReplaceByClipPath(group, texts)) return;
  if (GOVAreAreasLogged()) {
    const GRect area = group.GetBounds(kGOUserSpace);
    GOVLogArea(*this, area, area);
  } else {
    GOVChangeLogger::GetCurrent().LogChange(*this);
  }
}

const GOVRegistration<GOVChangeTextToOutlines> kRegisterChangeTextToOutlines;
