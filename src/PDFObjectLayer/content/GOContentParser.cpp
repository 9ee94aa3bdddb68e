/*
 * Turns the tokens of a content's streams into objects appended to that content. Parse sets up the
 * initial state and runs ReadTokens, which collects operands until an operator comes; inside a
 * text object the text parser is asked first, and Execute gets what it declines. Handlers change
 * the graphics state of the current level, extend the pending path or create objects with the
 * state that holds at that moment. After the last token Parse hands on the syntax issues, applies
 * default spaces and tells a form or glyph which inherited colours it uses.
 */
#include "PDFObjectLayer/content/GOContentParser.h"

#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/content/GOHeldContents.h"
#include "PDFObjectLayer/content/GOTextParser.h"
#include "PDFObjectLayer/content/GOUnknownObject.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"

namespace {

constexpr std::int32_t kObjectsBetweenAbortPoints = 1000;
constexpr std::int32_t kObjectsInFewMegabytes = 1 << 14;
const GText kContentBrokenOff{1110008, "Critical parser failure: The content breaks off"};
const GText kTooMuchContent{1110009, "Forms, glyphs or annotations repeat too much content"};

}  // namespace

GOContentParser::GOContentParser() = default;
GOContentParser::~GOContentParser() = default;

void GOContentParser::Parse(const GTable<GAStream>& streams, GOResourceManager& resources, GOContent& content) {
  const GOContent::UntrackedScope untracked(content);
  // Complete is set again only by the last line of Parse, so whatever throws in between leaves the
  // content marked as incomplete.
  content.SetComplete(false);
  const GOContextGuard context = GOContextGuard::GOContextGuardContent(content);
  const GAKeepModifiedScope keepModified(resources.GetDocument());
  content_ = &content;
  resources_ = &resources;
  processOnce_ = content.IsKind(GOObjectKind::kProcessOnceContent);
  // Contents other than pages and those processed once count towards a limit on held content. Room
  // is checked before anything is read, and the bytes read are added afterwards, even if the parse
  // fails.
  const bool isRepeatable = !processOnce_ && !content.IsKind(GOObjectKind::kPageContent);
  if (isRepeatable && !GOHeldContents::HaveRoom(resources.GetDocument())) throw GOSimpleException(kTooMuchContent);
  initialState_ = content.GetInitialGraphicsState();
  // Handlers use levels_.back() without a test, so the first level must exist before any token is
  // read.
  levels_.push_back(CreateInitialLevel());
  content.SetInheritedColors(initialState_->GetColorState());

  GOContentLexer lexer(streams);
  // The lexer is local to this call, so the pointer must not be used once Parse has ended.
  lexer_ = &lexer;
  try {
    ReadTokens();
  } catch (const GAbortException&) {
    // An abort passes straight through: nothing is added to the held contents, no issues are
    // copied and no default spaces applied.
    throw;
  } catch (...) {
    // The objects read before the failure stay in the content, so they are counted like those of a
    // full parse.
    if (isRepeatable) GOHeldContents::Add(content, resources.GetDocument(), lexer.GetReadBytes());
    CopySyntaxIssues();
    try {
      GOApplyDefaultSpaces(content);  // checks go over what was read
    } catch (const GException&) {     // what ended the parse matters more
    }
    // The inner handler has ended here, so this throws the first exception again and not the one
    // from the default spaces.
    throw;
  }
  if (isRepeatable) GOHeldContents::Add(content, resources.GetDocument(), lexer.GetReadBytes());
  CopySyntaxIssues();

  GOApplyDefaultSpaces(content);
  // Need is wider than use: it also holds where only an inherited colour space was used. A form is
  // told both, a glyph gets the need and, apart from it, whether either side used an inherited
  // space.
  const bool needs[] = {inheritedColorUse_[kFilling] || inheritedSpaceUse_[kFilling],
                        inheritedColorUse_[kStroking] || inheritedSpaceUse_[kStroking]};
  if (GOContainer* owner = content.GetOwner(); owner && owner->GetContainerTypeMask().Contains(GOObjectKind::kForm)) {
    auto& form = static_cast<GOForm&>(*owner);
    form.SetInheritedColorUse(inheritedColorUse_[kFilling], inheritedColorUse_[kStroking]);
    form.SetInheritedColorNeed(needs[kFilling], needs[kStroking]);
  } else if (content.IsKind(GOObjectKind::kType3GlyphContent)) {
    auto& glyph = static_cast<GOType3GlyphContent&>(content);
    glyph.SetInheritedColorUse(needs[kFilling], needs[kStroking]);
    glyph.SetInheritedSpaceUse(inheritedSpaceUse_[kFilling] || inheritedSpaceUse_[kStroking]);
  }
  // Thrown only after the steps above, so content that breaks off keeps its objects, issues and
  // colour flags but is never marked complete.
  if (lexer.HasBrokenOff()) throw GOSimpleException(kContentBrokenOff);
  content.SetComplete(true);
}

void GOContentParser::CopySyntaxIssues() {
  for (const GOContentSyntaxIssue issue : lexer_->GetSyntaxIssues()) content_->AddSyntaxIssue(issue);
}

// Tokens.

void GOContentParser::ReadTokens() {
  using enum GOContentTokenKind;
  GOTextParser text(*this);
  bool hasOddArray = false;  // among the operands
  for (;;) {
    const GOContentTokenKind token = lexer_->NextToken();
    switch (token) {
      case kReal:
      case kInteger:
        operands_.PushNumber(lexer_->GetReal());
        break;
      case kString: {
        // Outside text a string may stand for a name.
        const std::string_view bytes = lexer_->GetStringBytes().View();
        operands_.PushString(!inTextObject_ && bytes.starts_with('/') ? bytes.substr(1) : bytes);
        break;
      }
      case kName:
        if (inTextObject_) text.HandleToken(token);
        operands_.PushString(lexer_->GetTokenText().View());
        break;
      case kBeginArray:
        // ReadArray must stand first: behind a flag that is already true it would be skipped, and
        // the elements of the array would be taken for operands of their own.
        hasOddArray = !ReadArray() || hasOddArray;
        break;
      case kBeginDictionary:
        if (inTextObject_) text.HandleToken(token);
        // A dictionary does not go among the operands. Only the latest is kept, and the flag tells
        // UnknownOperator whether it came after the last operator.
        pendingDictionary_ = GADict::FromObject(ParseInlineValue(token, resources_->GetDocument(), 0));
        dictionarySinceOperator_ = true;
        break;
      case kEnd:
        // Content that ends inside a text object is finished as if ET stood there.
        if (inTextObject_) text.HandleToken(kEndText);
        return;
      default:
        // The flag is cleared at each operator, whichever it is, but only d and TJ reject an array
        // with other things than numbers and strings in it.
        if (std::exchange(hasOddArray, false) && (token == kDash || token == kShowTextArray))
          throw GOSimpleException(GOCode::kUnterminatedArray);
        // Set before the text parser is asked, so that it gets BT itself too.
        if (token == kBeginText) inTextObject_ = true;
        if (!inTextObject_ || !text.HandleToken(token)) Execute(token);
        operands_.MarkOperator();
        dictionarySinceOperator_ = false;
    }
  }
}

bool GOContentParser::ReadArray() {
  using enum GOContentTokenKind;
  // Returns whether the array held only numbers and strings. Inner arrays are flattened and names
  // dropped: [1 [2 /A] 3] leaves 1, 2 and 3 between the two marks and returns false.
  operands_.PushArrayStart();
  bool isPlain = true;
  for (std::int32_t depth = 1; depth > 0;) {
    switch (lexer_->NextToken()) {
      case kString:
        operands_.PushString(lexer_->GetStringBytes().View());
        break;
      case kReal:
      case kInteger:
        operands_.PushNumber(lexer_->GetReal());
        break;
      case kEndArray:
        --depth;
        break;
      case kBeginArray:
        ++depth;
        [[fallthrough]];
      case kName:
      case kBeginDictionary:
      case kEndDictionary:
      case kTrue:
      case kFalse:
      case kNull:
        isPlain = false;
        break;
      // Operators and the end of the content arrive here, so an array without its closing bracket
      // cannot keep the loop running.
      default:
        throw GOSimpleException(GOCode::kUnterminatedArray);
    }
  }
  operands_.PushArrayEnd();
  return isPlain;
}

void GOContentParser::Execute(GOContentTokenKind token) {
  using enum GOContentTokenKind;

  switch (token) {
    case kSave:
      return Save();
    case kRestore:
      return Restore();
    case kConcat: {
      const std::span<const double> n = operands_.PopNumbers(6);
      // The new matrix applies first, then the present one: under a scale of 2, a shift by 10
      // moves the origin to 20 and not to 10.
      return GetCurrentState().SetMatrix(
          GMatrix{n[0], n[1], n[2], n[3], n[4], n[5]}.Then(GetCurrentState().GetMatrix()));
    }
    case kExtGState:
      return resources_->GetExtGState(PopName())->ApplyToGraphicsState(GetCurrentState());
    case kRenderingIntent:
      return GetCurrentState().SetRenderingIntent(PopName());
    case kLineWidth:
    case kLineCap:
    case kLineJoin:
    case kMiterLimit:
    case kFlatness:
      return SetLineParameter(token);
    case kDash:
      return SetDash();

    case kFillGray:
    case kStrokeGray:
      return SetDeviceColor(token == kFillGray ? kFilling : kStroking, 1);
    case kFillRGB:
    case kStrokeRGB:
      return SetDeviceColor(token == kFillRGB ? kFilling : kStroking, 3);
    case kFillCMYK:
    case kStrokeCMYK:
      return SetDeviceColor(token == kFillCMYK ? kFilling : kStroking, 4);
    case kFillSpace:
    case kStrokeSpace:
      return SetColorSpace(token == kFillSpace ? kFilling : kStroking);
    case kFillColor:
    case kStrokeColor:
      return SetColorComponents(token == kFillColor ? kFilling : kStroking);
    case kFillColorN:
    case kStrokeColorN: {
      const Side side = token == kFillColorN ? kFilling : kStroking;
      // Whether scn names a pattern depends on the colour space last set for that side at this
      // level, not on the operands.
      return levels_.back().colors[side].isPattern ? SetPattern(side) : SetColorComponents(side);
    }

    case kMoveTo:
    case kLineTo:
    case kCurveTo:
    case kCurveToV:
    case kCurveToY:
    case kRectangle:
      return AddSegment(token);
    case kClosePath:
      return path_.Close();
    case kClip:
    case kEvenOddClip:
      // W and W* only note the rule. The clip is made by the EndPath of the next painting
      // operator, and so n has to go through EndPath too.
      pendingClip_ = token == kClip ? kGONonzero : kGOEvenOdd;
      return;
    case kCloseStroke:
      path_.Close();
      [[fallthrough]];
    case kStroke:
      return EndPath(true, kGONoFill);
    case kCloseFillStroke:
      path_.Close();
      [[fallthrough]];
    case kFillStroke:
      return EndPath(true, kGONonzero);
    case kCloseEvenOddFillStroke:
      path_.Close();
      [[fallthrough]];
    case kEvenOddFillStroke:
      return EndPath(true, kGOEvenOdd);
    case kFill:
      return EndPath(false, kGONonzero);
    case kEvenOddFill:
      return EndPath(false, kGOEvenOdd);
    case kEndPath:
      return EndPath(false, kGONoFill);

    case kEndText:
      inTextObject_ = false;
      return;
    case kCharSpacing:
    case kWordSpacing:
    case kHorizontalScaling:
    case kLeading:
    case kTextRise:
    case kFont:
      return SetTextParameter(token);
    case kTextRenderMode:
      return SetTextRenderMode();

    case kXObject:
      return PlaceXObject();
    case kShading:
      return PlaceShading();
    case kPostScript:
      return PlacePostScript();
    case kBeginImage:
      return PlaceInlineImage();
    case kEndImage:
      return;
    case kGlyphWidth:
    case kGlyphWidthAndBox:
      return SetGlyphMetrics(token == kGlyphWidthAndBox);
    case kMarkPoint:
    case kMarkPointWithProperties:
    case kBeginMark:
    case kBeginMarkWithProperties:
      return ExecuteMark(token);
    case kEndMark:
      return EndSequence();
    case kBeginCompatibility:
      ++compatibilityDepth_;
      return;
    case kEndCompatibility:
      // An EX without its BX is ignored, so the depth never falls below zero.
      if (compatibilityDepth_ > 0) --compatibilityDepth_;
      return;
    // Tokens without a case end here as well, such as a closing bracket that no array opened.
    default:
      return UnknownOperator();
  }
}

void GOContentParser::UnknownOperator() {
  // The issue is noted in either case. Outside BX and EX the operator ends the parse; between them
  // an object takes its place and reading goes on.
  content_->AddSyntaxIssue(GOContentSyntaxIssue::kUnknownOperator);
  if (compatibilityDepth_ == 0) throw GOSimpleException(GOCode::kUnknownOperator);
  // Only what belongs to this operator goes: in 1 2 foo both numbers are dropped, but operands or
  // a dictionary from before the last operator stay.
  operands_.DropSinceOperator();
  if (dictionarySinceOperator_) pendingDictionary_.Reset();
  AddObject(std::make_unique<GOUnknownObject>());
}

// Objects.

void GOContentParser::StampMarkedContent(GOContentObject& object) {
  if (sequences_.empty()) return;
  object.SetMarkedContentState(sequences_.back().state);
  // Marks the open sequences from the innermost outwards. It can stop at the first used one,
  // because those around it were marked together with it.
  for (auto open = sequences_.rbegin(); open != sequences_.rend() && !open->used; ++open) open->used = true;
}

void GOContentParser::AddObject(std::unique_ptr<GOContentObject> object) {
  StampMarkedContent(*object);
  // Objects between BX and EX carry the nesting depth as their mark index; others keep the index
  // they have.
  if (compatibilityDepth_ > 0) object->SetMarkIndex(compatibilityDepth_);
  content_->AppendObject(std::move(object));
  if (content_->GetObjectCount() % kObjectsInFewMegabytes == 0) GFastAllocator::ExpectMore();
  // The count goes up before the test, so the scope is made with the 1001st object since the last
  // one.
  if (++addedSinceYield_ > kObjectsBetweenAbortPoints) {
    const GProgressScope abortPoint(0);
    addedSinceYield_ = 0;
  }
}

void GOContentParser::AttachClip(const GSharedObject<GOClippingObject>& clip) {
  clip->SetMarkIndex(compatibilityDepth_);
  // A clip goes into the graphics state and not through AppendObject, so its way to the content
  // has to be set here.
  clip->SetParent(content_);
  GetCurrentState().AddClip(clip);
}

void GOContentParser::NoteColorUse(bool filled, bool stroked) {
  for (const Side side : {kFilling, kStroking}) {
    // A flag is never taken back: once a side has painted with an inherited colour, later colours
    // need no look.
    if (inheritedColorUse_[side] || !(side == kFilling ? filled : stroked)) continue;
    const GOColor& color = GetColor(*GetCurrentState().GetColorState(), side);
    // A tiling pattern starts in the initial state of the content that uses it, and so may paint in those colours.
    const GOColorSpaceRef& space = color.GetColorSpace();
    inheritedColorUse_[side] = color.GetOrigin() == GOColor::kInherited ||
                               (space && space->GetFamily() == GOColorSpaceResource::kTilingPattern);
  }
}

// Paths.

void GOContentParser::AddSegment(GOContentTokenKind token) {
  using enum GOContentTokenKind;
  const std::span<const double> n = operands_.PopNumbers(token == kMoveTo || token == kLineTo ? 2
                                                         : token == kCurveTo                  ? 6
                                                                                              : 4);
  switch (token) {
    case kMoveTo:
      return path_.MoveTo({n[0], n[1]});
    case kLineTo:
      return path_.LineTo({n[0], n[1]});
    case kCurveTo:
      return path_.CurveTo({n[0], n[1]}, {n[2], n[3]}, {n[4], n[5]});
    case kCurveToV:
      return path_.CurveToV({n[0], n[1]}, {n[2], n[3]});
    case kCurveToY:
      return path_.CurveToY({n[0], n[1]}, {n[2], n[3]});
    default:
      // The second pair is width and height, not the opposite corner.
      return path_.Rectangle({n[0], n[1]}, {n[2], n[3]});
  }
}

// The way of painting is a part of the line state, so paths that take turns to fill and to stroke would each get a
// record of their own.
void GOContentParser::SetPaintMode(bool stroked, GOFillMode fill) {
  const auto slotOf = [&](bool withStroke, GOFillMode mode) -> auto& {
    return paintModes_[2 * mode + (withStroke ? 1 : 0)];
  };
  GOGraphicsState& state = GetCurrentState();
  if (state.IsStroked() == stroked && state.GetFillMode() == fill) return;
  // A slot that differs from the present line state, or is empty, means that the records belong to
  // other line settings, so all of them are dropped. The present one is then stored before the
  // state changes, ready for the way back.
  if (auto& present = slotOf(state.IsStroked(), state.GetFillMode()); present != state.GetLineState()) {
    paintModes_.fill(std::nullopt);
    present = state.GetLineState();
  }
  // With f and S in turn under the same line settings, the second S gets the very record that the
  // first one made.
  if (auto& wanted = slotOf(stroked, fill)) {
    state.SetLineState(*wanted);
  } else {
    state.SetStroked(stroked);
    state.SetFillMode(fill);
    wanted = state.GetLineState();
  }
}

void GOContentParser::EndPath(bool stroked, GOFillMode fill) {
  if (FillsNothing()) fill = kGONoFill;
  if (StrokesNothing()) stroked = false;
  const bool filled = fill != kGONoFill;
  // Taken before the return for an empty path, so that a W without a path cannot clip with the
  // path after it.
  const GOFillMode clipRule = std::exchange(pendingClip_, kGONoFill);
  SetPaintMode(stroked, fill);
  NoteColorUse(filled, stroked);
  if (path_.IsEmpty()) return;

  const GOGraphicsState& state = GetCurrentState();
  // A path ended by n alone still becomes an object that paints nothing, while W n leaves only the
  // clip.
  if (stroked || filled || clipRule == kGONoFill) {
    // With round caps a single point paints a dot.
    GOSubPathBlock subPaths = path_.CreateBlock(filled                              ? GOPathBuilder::kDropTrailingMoves
                                                : state.GetLineCap() == kGORoundCap ? GOPathBuilder::kKeepAll
                                                                                    : GOPathBuilder::kDropDegenerate);
    // Dropping moves and degenerate parts may leave nothing, as with a lone m before f; then no
    // object is added.
    if (subPaths.count > 0) AddObject(std::make_unique<GOPath>(state, std::move(subPaths)));
  }
  // Only now: a path is not clipped by itself.
  if (clipRule != kGONoFill) {
    // Builds a second block from the same path, which is why the path is cleared only at the end.
    const auto clip = GMakeShared<GOClipPath>(path_.CreateBlock(GOPathBuilder::kDropTrailingMoves));
    clip->SetFillRule(clipRule);
    // The clip keeps the matrix of this moment, since its points are in the coordinates that hold
    // now and a later cm must not move them.
    clip->SetMatrixRecord(state.GetMatrixState());
    StampMarkedContent(*clip);
    AttachClip(clip);
  }
  path_.Clear();
}
