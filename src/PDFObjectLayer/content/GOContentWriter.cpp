#include "PDFObjectLayer/content/GOContentWriter.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/content/GOMaskGroup.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/resources/GOPropertiesResource.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"

namespace {

constexpr std::size_t kMostSavedLevels = 20;
// Viewers multiply matrices with fewer digits than we do, and their errors add up too.
constexpr std::int32_t kMostMoves = 50;

// Of the two axes, each relative to its length.
double GetLinearDifference(const GMatrix& a, const GMatrix& b) {
  const auto compare = [](double ax, double ay, double bx, double by) {
    const double difference = std::fabs(ax - bx) + std::fabs(ay - by);
    return difference == 0 ? 0 : difference / (std::fabs(ax) + std::fabs(ay));
  };
  return compare(a.a, a.b, b.a, b.b) + compare(a.c, a.d, b.c, b.d);
}

bool SameLinearPart(const GMatrix& a, const GMatrix& b) { return GetLinearDifference(a, b) <= 1e-6; }

bool IsSameMatrix(const GMatrix& a, const GMatrix& b) {
  return a == b || (SameLinearPart(a, b) && GDoubleEqual2(a.e, a.f, b.e, b.f));
}

// No "cm" leads away from it.
bool IsCollapsed(const GMatrix& m) {
  return !(std::fabs(m.GetDeterminant()) > 1e-30 + 1e-9 * (std::fabs(m.a * m.d) + std::fabs(m.b * m.c)));
}

// Where the origin lies far from the page, as in maps, coordinates are large, and so is what a rounded scale does to
// them.
bool RoundingShows(const GMatrix& wanted, const GMatrix& written) {
  constexpr double kVisibleDistance = 0.02;
  return GetLinearDifference(wanted, written) * (std::fabs(wanted.e) + std::fabs(wanted.f)) > kVisibleDistance;
}

const GOClippingGroup* AsPlainGroup(const GOClippingObject* clip) {
  return clip && clip->IsPlainGroup() ? static_cast<const GOClippingGroup*>(clip) : nullptr;
}

const GOClippingObject* GetFirstClip(const GOClippingObject* clip) {
  const GOClippingGroup* const group = AsPlainGroup(clip);
  return !group ? clip : group->GetCount() > 0 ? group->GetAt(0).Get() : nullptr;
}

std::int32_t CommonMarkedContentLength(const GOMarkedContentSequence& a, const GOMarkedContentSequence& b) {
  std::int32_t length = 0;
  while (length < std::min(a.GetCount(), b.GetCount()) &&
         (a[length] == b[length] || GOMarkedContentProperty::IsEqual(*a[length], *b[length])))
    ++length;
  return length;
}

bool IsLayer(const GSharedObject<GOMarkedContentProperty>& sequence) { return sequence->GetTag() == "OC"_name; }

bool IsFieldValue(const GSharedObject<GOMarkedContentProperty>& sequence) { return sequence->GetTag() == "Tx"_name; }

bool HoldsFieldValue(const GOMarkedContentSequence& marks) {
  return std::any_of(marks.begin(), marks.end(), IsFieldValue);
}

// Whether both are in the value of the same field, or neither is in one.
bool ShareFieldValue(GOMarkedContentSequence a, const GOMarkedContentSequence& b) {
  if (!HoldsFieldValue(a) && !HoldsFieldValue(b)) return true;
  a.SetCount(CommonMarkedContentLength(a, b));
  return HoldsFieldValue(a);
}

bool HasMarkedContentNumber(const GOMarkedContentProperty& sequence) {
  const GAObject properties = sequence.GetProperties();
  return properties.Is(kGADict) && GADict::FromObject(properties).Contains("MCID"_name);
}

GSharedObject<GOMarkedContentState> CommonMarkedContentOfGroup(const std::vector<GOClipRef>& members) {
  if (members.empty()) return GOMarkedContentState::GetEmpty();
  GOMarkedContentSequence common = members.front()->GetMarkedContent();
  for (const GOClipRef& member : members)
    common.SetCount(CommonMarkedContentLength(common, member->GetMarkedContent()));
  return GMakeShared<GOMarkedContentState>(common);
}

GOMarkedContentSequence MarkedContentOfClip(const GOClippingObject& clip) {
  return clip.IsKind(GOObjectKind::kClippingGroup)
             ? CommonMarkedContentOfGroup(static_cast<const GOClippingGroup&>(clip).GetMembers())->GetSequence()
             : clip.GetMarkedContent();
}

void CollectClipOutlines(const GOClippingObject& clip, const GMatrix& toStream, std::vector<GPathData>& outlines) {
  const auto add = [&](const GPathData& segments, const GMatrix& matrix) {
    if (!segments.IsEmpty()) outlines.emplace_back(segments).Transform(matrix.Then(toStream));
  };
  if (clip.IsKind(GOObjectKind::kClipPath)) {
    const auto& path = static_cast<const GOClipPath&>(clip);
    path.ForEachSegments([&](const GPathData& segments) { add(segments, path.GetMatrix()); });
  } else if (clip.IsKind(GOObjectKind::kClipText)) {
    const auto& text = static_cast<const GOClipText&>(clip);
    for (GOTextIterator glyph(text); glyph.Next();) {
      if (const GPathData* outline = glyph.GetGlyphOutline())
        add(*outline, glyph.GetFontMatrix().Then(glyph.GetGlyphMatrix()).Then(text.GetMatrix()));
    }
  } else {
    for (const GOClipRef& member : static_cast<const GOClippingGroup&>(clip).GetMembers())
      CollectClipOutlines(*member, toStream, outlines);
  }
}

}  // namespace

GOContentWriter::Invocation GOContentWriter::invocation_;

GOContentWriter::Level::Level(const GOGraphicsState& initial)
    : matrix(initial.GetMatrix()),
      writtenMatrix(matrix),
      colors{initial.GetColorState(), initial.GetColorState()},
      line(initial.GetLineState()),
      spacing(initial.GetTextState()),
      font(initial.GetTextState()),
      transparency(initial.GetTransparencyState()),
      renderingIntent(initial.GetRenderingIntent()),
      smoothness(initial.GetSmoothness()),
      flatness(initial.GetFlatness()),
      strokeAdjustment(initial.GetStrokeAdjustment()),
      renderMode(GetRenderMode(*line)) {}

GOContentWriter::GOContentWriter(GBuffer& output, GOResourceManager& resources)
    : output_(output), resources_(resources), markedContent_(GOMarkedContentState::GetEmpty()) {}

GOContentWriter::~GOContentWriter() = default;

// The brackets of contents.

void GOContentWriter::BeginContent(GOContent& content) {
  isPage_ = content.IsKind(GOObjectKind::kPageContent);
  levels_.emplace_back(content.GetInitialGraphicsState());
  Top().spacingUnknown = startsWithAnySpacing_;
  SaveState();
}

void GOContentWriter::BeginFormContent(GOFormContent& content) {
  if (invocation_.form == content.GetForm()) {
    colourAllowed_ = invocation_.colourAllowed;
    mayInherit_ = invocation_.inherits;
    startsWithAnySpacing_ = invocation_.spacingUnknown;
    inGlyph_ = invocation_.inGlyph;
  } else {
    startsWithAnySpacing_ = GOIsMaskGroup(content);
  }
  BeginContent(content);
}

void GOContentWriter::BeginType3GlyphContent(GOType3GlyphContent& content) {
  output_.Number(content.GetWidth()).Text("0 ");
  if (content.IsShapeOnly()) {
    const GRect& box = content.GetBBox();
    output_.Number(box.x0).Number(box.y0).Number(box.x1).Number(box.y1);
  }
  output_.Text(content.IsShapeOnly() ? "d1\n" : "d0\n");
  colourAllowed_ = !content.IsShapeOnly();
  inGlyph_ = true;
  startsWithAnySpacing_ = true;
  BeginContent(content);
}

void GOContentWriter::BeginTilingPatternContent(GOTilingPatternContent& content) {
  colourAllowed_ = content.IsColoured();
  startsWithAnySpacing_ = true;
  BeginContent(content);
}

void GOContentWriter::EndContent(GOContent&) {
  for (; compatibilityDepth_ > 0; --compatibilityDepth_) output_.Text("EX\n");
  LeaveFieldValue(nullptr);
  WriteMarkedSequenceChanges(GOMarkedContentState::GetEmpty());
  RestoreWhile([](const Level&) { return true; });
}

GOContentOutput& GOContentWriter::WriteName(GOResource& resource) {
  return output_.Name(resources_.GetResourceName(resource));
}

// Levels.

bool GOContentWriter::TopLevelAddsNothing() const {
  if (levels_.size() < 2) return false;
  const Level &top = levels_.back(), &below = levels_[levels_.size() - 2];
  return top.clipCount == below.clipCount && top.matrix == below.matrix && top.transparency == below.transparency &&
         top.renderingIntent == below.renderingIntent && top.strokeAdjustment == below.strokeAdjustment;
}

// A refusal is normal: the top level then takes the change.
bool GOContentWriter::SaveState() {
  if (lastSaveEnd_ == output_.GetLength() || levels_.size() > kMostSavedLevels || TopLevelAddsNothing()) return false;
  levels_.push_back(Top());
  lastSaveEnd_ = output_.Text("q\n").GetLength();
  lastTextEnd_ = -1;
  return true;
}

void GOContentWriter::SaveStateForMatrix() {
  if (!matrixSaveTried_) matrixSaveTried_ = SaveState();
}

void GOContentWriter::RestoreState() {
  if (levels_.size() == 1) return;
  levels_.pop_back();
  if (lastSaveEnd_ != output_.GetLength() || !output_.TakeBack("q\n")) output_.Text("Q\n");
  lastSaveEnd_ = lastTextEnd_ = -1;
}

// Closes the levels from which no operator leads to the element's state.
void GOContentWriter::UnwindForObject(const GOElement& element, BothSides<bool> inherits) {
  const GOTransparencyState& wanted = *element.GetTransparencyState();
  const Level& initial = levels_.front();
  const bool noIntent = wanted.GetRenderingIntent().IsNull() && initial.renderingIntent.IsNull();
  const bool noHalftoneOrigin = !wanted.GetHalftoneOrigin() && !initial.transparency->GetHalftoneOrigin();
  const bool noCompensation =
      wanted.GetBlackPointCompensation().IsNull() && initial.transparency->GetBlackPointCompensation().IsNull();
  const bool noSmoothness = wanted.GetSmoothness() == GOTransparencyState::kSmoothnessNotSet &&
                            initial.smoothness == GOTransparencyState::kSmoothnessNotSet;
  // "SMask None" would also take away a mask under which this content is drawn.
  const bool outerMask =
      !isPage_ && !wanted.GetSoftMask() && wanted.IsSoftMaskNone() == initial.transparency->IsSoftMaskNone();
  // Ghostscript loses a mask with the end of a level in which another or none has taken its place.
  const auto leavesMask = [&](const GOTransparencyState& top) {
    return top.GetSoftMask() && !IsSameSoftMask(top, wanted) && !IsSameSoftMask(top, *initial.transparency);
  };
  const std::int32_t clipCount = CountClipsInForce(element.GetClipping().Get());
  const bool moves = !IsSameMatrix(Top().matrix, element.GetMatrix());
  movesOften_ |= Top().moves >= kMostMoves;
  RestoreWhile([&](const Level& top) {
    return top.clipCount > clipCount || (moves && top.moves >= kMostMoves) || IsCollapsed(top.writtenMatrix) ||
           (noIntent && !top.renderingIntent.IsNull()) || (noHalftoneOrigin && top.transparency->GetHalftoneOrigin()) ||
           (noCompensation && !top.transparency->GetBlackPointCompensation().IsNull()) ||
           (noSmoothness && top.smoothness != initial.smoothness) || GetNewlyGiven(wanted, *top.transparency) != 0 ||
           (outerMask &&
            (top.transparency->GetSoftMask() || top.transparency->IsSoftMaskNone() != wanted.IsSoftMaskNone())) ||
           leavesMask(*top.transparency) || (inherits[kFill] && !top.colorUnknown[kFill]) ||
           (inherits[kStroke] && !top.colorUnknown[kStroke]);
  });

  // A matrix is best written from one of the same scale, or from none. From a turned one, what is upright comes out a
  // little slanted, and its lines have steps on screen. For that alone no mask is drawn anew.
  const bool getsUpright = GOKeepsUpright(element.GetMatrix()) && !GOKeepsUpright(Top().matrix);
  for (std::size_t count = levels_.size(); count > levelsAroundValue_; --count) {
    const Level& level = levels_[count - 1];
    if (level.clipCount != Top().clipCount || !IsSameSoftMask(*level.transparency, *Top().transparency)) break;
    const GMatrix& matrix = level.matrix;
    if (!SameLinearPart(matrix, element.GetMatrix()) && !IsSameMatrix(matrix, GMatrix()) &&
        !(getsUpright && GOKeepsUpright(matrix)))
      continue;
    while (levels_.size() > count) RestoreState();
    break;
  }
  if (levels_.size() == 1) SaveState();
  matrixSaveTried_ = false;
}

// Each operand is computed from what the numbers so far really give, so that their rounding does not add up.
void GOContentWriter::WriteMatrixChange(const GMatrix& wanted) {
  if (IsSameMatrix(Top().matrix, wanted)) return;
  GMatrix operand = wanted.Then(Top().writtenMatrix.GetInverse());
  const bool onlyMoves = SameLinearPart(Top().matrix, wanted);
  if (onlyMoves) operand = GMatrix::Translation(operand.e, operand.f);
  if (!onlyMoves || (movesOften_ && Top().moves == 0)) SaveStateForMatrix();
  Level& top = Top();
  top.moves += onlyMoves;
  // PDF/A-1 has no larger fractions, but whole numbers, as in long prints of browsers.
  constexpr double kLargestReal = 32767;
  const GMatrix rounded = GOContentOutput::Round(operand);
  const auto isTooLarge = [](double value) { return std::fabs(value) > kLargestReal && value != std::round(value); };
  if (isTooLarge(rounded.e) || isTooLarge(rounded.f)) {
    const GMatrix whole = GMatrix::Translation(std::round(operand.e), std::round(operand.f));
    output_.Matrix(whole).Text("cm\n");
    top.writtenMatrix = whole.Then(top.writtenMatrix);
    operand = operand.Then(whole.GetInverse());
  }
  GMatrix written = GOContentOutput::Round(operand).Then(top.writtenMatrix);
  if (!onlyMoves && RoundingShows(wanted, written)) {
    written = GOContentOutput::RoundPrecisely(operand).Then(top.writtenMatrix);
    output_.PreciseMatrix(operand);
  } else {
    output_.Matrix(operand);
  }
  output_.Text("cm\n");
  lastTextEnd_ = -1;
  top.matrix = wanted;
  top.writtenMatrix = written;
}

// Clips. They count as the members of a plain group, or as one.

std::int32_t GOContentWriter::CountClipsInForce(const GOClippingObject* wanted) const {
  if (clip_ == wanted) return levels_.back().clipCount;
  const GOClippingGroup *const group = AsPlainGroup(wanted), *const last = AsPlainGroup(clip_.Get());
  if (group && last) return group->CountCommonMembers(*last);
  return wanted && clip_ && GetFirstClip(wanted) == GetFirstClip(clip_.Get()) ? 1 : 0;
}

// Those in force are the first of the wanted ones. Where too few levels are free, the last clips get them: those before
// are the likelier to go on, and a clip that is left takes all of its level with it.
void GOContentWriter::WriteClipChanges(const GOElement& element) {
  const GOClipRef& wanted = element.GetClipping();
  if (clip_ != wanted) clip_ = wanted;
  if (const GOClippingGroup* group = AsPlainGroup(wanted.Get())) {
    if (Top().clipCount == group->GetCount()) return;
    const std::size_t freeLevels = kMostSavedLevels + 1 - levels_.size();
    const std::vector<GOClipRef> added = group->GetMembers(Top().clipCount);
    for (std::size_t i = 0; i < added.size(); ++i) WriteClip(*added[i], element, added.size() - i <= freeLevels);
  } else if (wanted && Top().clipCount == 0) {
    WriteClip(*wanted, element, true);
  }
}

void GOContentWriter::WriteClip(GOClippingObject& clip, const GOElement& element, bool inOwnLevel) {
  // A clip that is written again after a "Q" would open its marked content a second time, and cut the open one in two.
  // Nor may it, or one before it, end with the value of a field in which the element is not.
  const bool isApart = !ShareFieldValue(clip.GetMarkedContent(), element.GetMarkedContent());
  const bool withMarks = !isApart && writtenClips_.insert(&clip).second;
  if (!withMarks) {
    EnterLayersOf(clip, element);
  } else if (!clip.IsKind(GOObjectKind::kClippingGroup)) {
    WriteMarkedContentChanges(clip);
  }
  if (inOwnLevel) SaveState();
  lastTextEnd_ = -1;
  ++Top().clipCount;
  // What follows belongs to this level.
  const bool tried = std::exchange(matrixSaveTried_, true);
  WriteClipShape(clip, withMarks);
  matrixSaveTried_ = tried;
  Top().moves = 0;  // to leave these behind, all clips of the level would be written again
}

// The layers of marked content do repeat, or the clip would come and go with those that happen to be open. What has a
// number, a text for what it encloses, or a field's value, must stay in one piece: it is not left when the element goes
// on in it.
void GOContentWriter::EnterLayersOf(const GOClippingObject& clip, const GOElement& element) {
  const GOMarkedContentSequence& open = markedContent_->GetSequence();
  const GOMarkedContentSequence own = MarkedContentOfClip(clip);
  const std::int32_t common = CommonMarkedContentLength(open, own);
  if (std::none_of(open.begin() + common, open.end(), IsLayer) &&
      std::none_of(own.begin() + common, own.end(), IsLayer))
    return;
  const std::int32_t kept = CommonMarkedContentLength(open, element.GetMarkedContent());
  for (std::int32_t i = common; i < kept; ++i) {
    if (HasMarkedContentNumber(*open[i]) || open[i]->GivesTextForContent() || IsFieldValue(open[i])) return;
  }
  GOMarkedContentSequence wanted = own;
  wanted.SetCount(common);
  for (std::int32_t i = common; i < own.GetCount(); ++i) {
    if (IsLayer(own[i])) wanted.Append(own[i]);
  }
  WriteMarkedSequenceChanges(GMakeShared<GOMarkedContentState>(wanted));
}

void GOContentWriter::WriteClipShape(GOClippingObject& clip, bool withMarks) {
  if (clip.IsKind(GOObjectKind::kClipPath)) return WriteClipPath(static_cast<const GOClipPath&>(clip));
  if (clip.IsKind(GOObjectKind::kClipText)) return WriteClipTexts({GOClipRef(&clip)}, false);
  const std::vector<GOClipRef> members = static_cast<const GOClippingGroup&>(clip).GetMembers();
  if (clip.IsPlainGroup() || members.size() < 2) {
    for (const GOClipRef& member : members) WriteClipShape(*member, false);
  } else if (std::vector<GOClipRef> texts; static_cast<const GOTextClippingGroup&>(clip).CollectTexts(texts)) {
    WriteClipTexts(texts, withMarks);
  } else {
    WriteClipOutlines(clip);
  }
}

void GOContentWriter::WriteClipPath(const GOClipPath& clip) {
  if (clip.GetSubPathCount() == 0) return;
  WriteMatrixChange(clip.GetMatrix());
  WritePathData(clip);
  output_.Text(clip.GetFillMode() == kGOEvenOdd ? "W*\nn\n" : "W\nn\n");
}

// They add up inside one text object, where the matrix can't change.
void GOContentWriter::WriteClipTexts(const std::vector<GOClipRef>& texts, bool withMarks) {
  const auto asText = [](const GOClipRef& clip) -> const GOClipText& { return static_cast<const GOClipText&>(*clip); };
  if (std::ranges::all_of(texts, [&](const GOClipRef& clip) { return asText(clip).GetStringCount() == 0; })) return;
  if (withMarks) WriteMarkedSequenceChanges(CommonMarkedContentOfGroup(texts));
  const GSharedObject<GOMarkedContentState> outside = markedContent_;
  WriteMatrixChange(asText(texts.front()).GetMatrix());
  output_.Text("BT\n");
  for (const GOClipRef& clip : texts) {
    const GOClipText& text = asText(clip);
    if (text.GetStringCount() == 0) continue;
    if (withMarks) WriteMarkedSequenceChanges(text.GetMarkedContentState());
    WriteRenderMode(kClipText);
    WriteTextBody(text, IsSameMatrix(Top().matrix, text.GetMatrix())
                            ? text.GetTextMatrix()
                            : text.GetTextMatrix().Then(text.GetMatrix()).Then(Top().writtenMatrix.GetInverse()));
  }
  WriteMarkedSequenceChanges(outside);
  output_.Text("ET\n");
  WriteRenderMode(kFillText);  // Ghostscript clips all that follows away when the next text object leaves the mode
}

// Texts that a fix has made paths of add up only as one path.
void GOContentWriter::WriteClipOutlines(const GOClippingObject& clip) {
  std::vector<GPathData> outlines;
  CollectClipOutlines(clip, Top().writtenMatrix.GetInverse(), outlines);
  GPoint current;
  for (const GPathData& outline : outlines) output_.Segments(outline, current);
  if (!outlines.empty()) output_.Text("W\nn\n");
}

void GOContentWriter::WritePathData(const GOPathBase& path) {
  GPoint current;
  path.ForEachSegments([&](const GPathData& segments) { output_.Segments(segments, current); });
}

// Marked content. What opens right after a "q" leaves that one unused.

void GOContentWriter::WriteMarkedContentChanges(const GOMarkable& object,
                                                const GSharedObject<GOMarkedContentState>& marks) {
  LeaveFieldValue(&object);
  const std::int32_t depth = std::max(object.GetMarkIndex(), 0);
  const auto write = [&](std::string_view text) {
    const bool afterSave = lastSaveEnd_ == output_.GetLength();
    output_.Text(text);
    lastTextEnd_ = -1;
    if (afterSave) lastSaveEnd_ = output_.GetLength();
  };
  for (; compatibilityDepth_ > depth; --compatibilityDepth_) write("EX\n");
  WriteMarkedSequenceChanges(marks ? marks : object.GetMarkedContentState());
  for (; compatibilityDepth_ < depth; ++compatibilityDepth_) write("BX\n");
  // An object may have closed the level around the value.
  const bool isInLevel = levelsAroundValue_ != 0 && levels_.size() > levelsAroundValue_;
  if (isInLevel || levels_.size() > kMostSavedLevels || !HoldsFieldValue(markedContent_->GetSequence())) return;
  levelsAroundValue_ = levels_.size();
  levels_.push_back(Top());
  lastSaveEnd_ = output_.Text("q\n").GetLength();
  lastTextEnd_ = -1;
}

// Poppler places a text that was given for some content by the matrix in force where the mark ends, so that ends before
// the matrix changes. A clip from inside the mark would open it again.
void GOContentWriter::LeaveMarks(const GOElement& next) {
  LeaveFieldValue(&next);
  const GOMarkedContentSequence& open = markedContent_->GetSequence();
  std::int32_t kept = CommonMarkedContentLength(open, next.GetMarkedContent());
  if (std::none_of(open.begin() + kept, open.end(), [](const auto& mark) { return mark->GivesTextForContent(); }))
    return;
  const GOClipRef& clip = next.GetClipping();
  const GOClippingGroup* const group = AsPlainGroup(clip.Get());
  for (const GOClipRef& member : group ? group->GetMembers() : std::vector<GOClipRef>(clip ? 1 : 0, clip))
    kept = std::max(kept, CommonMarkedContentLength(open, MarkedContentOfClip(*member)));
  GOMarkedContentSequence rest = open;
  rest.SetCount(kept);
  WriteMarkedSequenceChanges(GMakeShared<GOMarkedContentState>(rest));
}

// Programs that fill in a field replace all between the mark's operators. So what follows must not need anything that
// was set there, nor a level be opened inside and closed outside, or the other way round.
void GOContentWriter::LeaveFieldValue(const GOMarkable* next) {
  if (levelsAroundValue_ == 0) return;
  GOMarkedContentSequence rest = markedContent_->GetSequence();
  rest.SetCount(next ? CommonMarkedContentLength(rest, next->GetMarkedContent()) : 0);
  if (HoldsFieldValue(rest)) return;
  while (levels_.size() > levelsAroundValue_) RestoreState();
  levelsAroundValue_ = 0;
  WriteMarkedSequenceChanges(GMakeShared<GOMarkedContentState>(rest));
}

void GOContentWriter::WriteMarkedSequenceChanges(const GSharedObject<GOMarkedContentState>& wanted) {
  if (wanted == markedContent_) return;
  const GOMarkedContentSequence &open = markedContent_->GetSequence(), &sequence = wanted->GetSequence();
  const std::int32_t common = CommonMarkedContentLength(open, sequence);
  if (common < std::max(open.GetCount(), sequence.GetCount())) lastTextEnd_ = -1;
  for (std::int32_t i = common; i < open.GetCount(); ++i) output_.Text("EMC\n");
  const bool afterSave = lastSaveEnd_ == output_.GetLength();
  for (std::int32_t i = common; i < sequence.GetCount(); ++i) {
    WriteMarkOperands(*sequence[i]);
    output_.Text(sequence[i]->HasProperties() ? "BDC\n" : "BMC\n");
  }
  if (afterSave) lastSaveEnd_ = output_.GetLength();
  markedContent_ = wanted;
}

// All but what begins inside the text object. What has a number stays in one piece, and so does what is open already.
GSharedObject<GOMarkedContentState> GOContentWriter::GetMarksAroundTextObject(const GOMarkable& text) const {
  GOMarkedContentSequence marks = text.GetMarkedContent();
  const std::int32_t open = CommonMarkedContentLength(markedContent_->GetSequence(), marks);
  std::int32_t count = marks.GetCount();
  while (count > open && marks[count - 1]->IsInText() && !HasMarkedContentNumber(*marks[count - 1])) --count;
  if (count == marks.GetCount()) return text.GetMarkedContentState();
  marks.SetCount(count);
  return GMakeShared<GOMarkedContentState>(marks);
}

void GOContentWriter::WriteMarkOperands(const GOMarkOperands& operands) {
  output_.Name(operands.GetTag()).Text(" ");
  if (operands.GetPropertiesResource()) {
    WriteName(*operands.GetPropertiesResource()).Text(" ");
  } else if (operands.HasProperties()) {
    output_.Object(GADict::FromObject(operands.GetProperties()));
  }
}

void GOContentWriter::VisitMark(GOMark& mark) {
  WriteMarkedContentChanges(mark);
  WriteMarkOperands(mark.GetOperands());
  if (mark.GetKind() == GOMark::kPoint) {
    output_.Text(mark.HasProperties() ? "DP\n" : "MP\n");
  } else {
    output_.Text(mark.HasProperties() ? "BDC\nEMC\n" : "BMC\nEMC\n");
  }
}
