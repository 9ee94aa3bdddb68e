// Marked content, XObjects, shadings, and the PDF objects that stand in a content itself.

#include "PDFObjectLayer/content/GOContentParser.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOInlinePS.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/shadings/GOShading.h"

namespace {

// Carries out the operators that open and close marked content, and those that place XObjects,
// shadings, PostScript, glyph metrics and inline images. Operands come from the operand stack, and
// finished objects go to AddObject with the current graphics state where they need one. Marked
// content is a stack of open sequences, and the state of the last one lists all that are open.
// Inline images bypass the operand stack: their dictionary is read token by token from the lexer,
// and their data then byte by byte from where it stopped, so these steps can't change places.
constexpr std::int32_t kDeepestInlineObject = 100;
// Each open sequence lists all those around it, so endless nesting would take memory by its square.
constexpr std::size_t kUsualSequenceDepth = 32;
constexpr std::size_t kMostDeepSequenceEntries = 2000000;

// Decides both what may be skipped after "ID" and what may follow "EI", so a change here moves
// both ends of the data.
bool IsSpaceAroundImageData(int byte) {
  return byte == ' ' || byte == '\n' || byte == '\r' || byte == '\t' || byte == '\b' || byte == '\v';
}

// In the order of decoding: a single name gives a table of one, and no filter an empty table. The
// long key wins where both are present.
GTable<GInternedName> InlineFilterNames(const GADict& image) {
  const GAObject filters = image.Get(image.Contains("Filter"_name) ? "Filter"_name : "F"_name);
  GTable<GInternedName> names;
  if (filters.Is(kGAName)) names.Append(GAName::FromObject(filters).GetName());
  if (!filters.Is(kGAArray)) return names;
  const GAArray chain = GAArray::FromObject(filters);
  for (std::int32_t i = 0; i < chain.GetCount(); ++i) names.Append(chain.GetNameAt(i).GetName());
  return names;
}

// One byte stands between "ID" and binary data. Some producers write CR LF, which can be told only where the data never
// begin with LF.
void SkipToImageData(GOContentLexer& lexer, const GADict& image) {
  const GTable<GInternedName> filters = InlineFilterNames(image);
  // Only the filter at index 0 counts, since it is the one that reads the raw bytes. With [/A85
  // /Fl] the data are text, and white space before them means nothing.
  for (const GInternedName& ascii : {"ASCIIHexDecode"_name, "ASCII85Decode"_name, "AHx"_name, "A85"_name}) {
    if (filters.Find(ascii) != 0) continue;
    while (IsSpaceAroundImageData(lexer.PeekByte())) lexer.ReadByte();  // or each rewriting would add one
    return;
  }
  // ReadByte takes the one separator even when the function returns here; where none follows,
  // nothing is taken. After a CR the LF is only peeked at, for it may be the first byte of the
  // data.
  if (!IsSpaceAroundImageData(lexer.PeekByte()) || lexer.ReadByte() != '\r' || lexer.PeekByte() != '\n') return;
  // JPEG data begin with 0xFF, and the low half of the first zlib byte is 8, so an LF (0x0A) can't
  // belong to either. With no filter it stays in the data.
  for (const GInternedName& withHeader : {"DCTDecode"_name, "FlateDecode"_name, "DCT"_name, "Fl"_name}) {
    if (filters.Find(withHeader) == 0) lexer.ReadByte();
  }
}

}  // namespace

// Marked content.

// Calls `use` with the tag and its dictionary or resource; with the tag alone when the resource is missing.
template <class F>
void GOContentParser::TakeTagWithProperties(F use) {
  // A dictionary written in the content is not on the operand stack, so only the tag is popped.
  // The exchange empties the member, or the next operator would find the same dictionary again.
  if (pendingDictionary_.IsValid()) return use(PopName(), GAObject(std::exchange(pendingDictionary_, GADict())));
  CheckOperands(0, 2);
  // The last operand comes off first: in "/OC /MC0 BDC" this is MC0, and the tag OC is popped
  // below.
  const GInternedName name = PopName();
  GSharedObject<GOPropertiesResource> properties;
  try {
    properties = resources_->GetProperties(name);
  } catch (const GOSimpleException& failure) {
    if (failure.GetCode() != GOCode::kPropertiesMissing) throw;
    content_->AddSyntaxIssue(GOContentSyntaxIssue::kPropertiesMissing);
  }
  // The sequence begins even without its properties, so that its end operator closes it and not
  // the one around it.
  properties ? use(PopName(), properties) : use(PopName());
}

void GOContentParser::ExecuteMark(GOContentTokenKind token) {
  // Generic, as TakeTagWithProperties passes a tag alone, or a tag with either a dictionary or a
  // resource, and the constructors tell these apart.
  const auto addPoint = [&](const auto&... operands) {
    AddObject(std::make_unique<GOMark>(operands..., GOMark::kPoint));
  };
  const auto begin = [&](const auto&... operands) { BeginSequence(GMakeShared<GOMarkedContentProperty>(operands...)); };
  switch (token) {
    case GOContentTokenKind::kMarkPoint:
      return addPoint(PopName());
    case GOContentTokenKind::kMarkPointWithProperties:
      return TakeTagWithProperties(addPoint);
    case GOContentTokenKind::kBeginMark:
      return begin(PopName());
    default:
      return TakeTagWithProperties(begin);
  }
}

void GOContentParser::BeginSequence(const GSharedObject<GOMarkedContentProperty>& property) {
  // The sum grows by the current depth at each deep start, and EndSequence takes nothing back. One
  // nest alone fails when 2000 are open and another begins: 33 + 34 + ... + 2000 is 2000472. Many
  // shorter deep nests add up to the same limit.
  if (sequences_.size() > kUsualSequenceDepth &&
      (deepSequenceEntries_ += sequences_.size()) > kMostDeepSequenceEntries) {
    throw GOSimpleException(GOCode::kUnexpectedToken);
  }
  // A copy of the surrounding list, extended below. Appending to the outer state itself would put
  // this sequence around objects that share that state.
  const auto state = sequences_.empty() ? GMakeShared<GOMarkedContentState>()
                                        : GMakeShared<GOMarkedContentState>(*sequences_.back().state);
  property->SetInText(inTextObject_);
  state->Append(property);
  sequences_.push_back({state});
}

// An end without a start is ignored. A sequence that nothing used is replaced by a mark, so that
// its tag and properties are not lost.
void GOContentParser::EndSequence() {
  if (sequences_.empty()) return;
  // Taken off before AddObject runs, so that the mark for an empty sequence is not placed inside
  // that very sequence.
  const Sequence ended = std::move(sequences_.back());
  sequences_.pop_back();
  if (ended.used) return;
  const GOMarkedContentProperty& property = *ended.state->GetSequence().GetLast();
  if (property.GetPropertiesResource()) {
    AddObject(std::make_unique<GOMark>(property.GetTag(), property.GetPropertiesResource(), GOMark::kEmptySequence));
  } else {
    AddObject(std::make_unique<GOMark>(property.GetTag(), property.GetProperties(), GOMark::kEmptySequence));
  }
}

// What one operator places.

void GOContentParser::PlaceXObject() {
  std::unique_ptr<GOXObject> element = resources_->CreateXObjectElement(PopName());
  if (element->IsKind(GOObjectKind::kForm)) {
    auto& form = static_cast<GOForm&>(*element);
    // A form gets the state and the text clip mode to start its own content with;
    // CreateInitialLevel reads that mode back from the owner.
    form.SetGraphicsState(GetCurrentState());
    form.SetTextClipping(GetTextClipMode());
  } else {
    const bool isMask = element->IsKind(GOObjectKind::kImage) && static_cast<GOImage&>(*element).IsImageMask();
    // A mask is painted in the fill colour, so without one there is nothing to place. Other images
    // bring their own colours, and pass false to NoteColorUse.
    if (isMask && FillsNothing()) return;
    element->ImportGraphicsState(GetCurrentState());
    NoteColorUse(isMask, false);
  }
  AddObject(std::move(element));
}

void GOContentParser::PlaceShading() {
  auto shading = std::make_unique<GOShading>(resources_->GetShading(PopName()));
  shading->ImportGraphicsState(GetCurrentState());
  AddObject(std::move(shading));
}

void GOContentParser::PlacePostScript() { AddObject(std::make_unique<GOInlinePS>(GBuffer(operands_.PopString()))); }

void GOContentParser::SetGlyphMetrics(bool withBox) {
  // Popped before the kind of content is tested, so the operands are used up elsewhere too. In
  // "500 0 10 -20 480 700 d1" the width is 500 and the box runs from (10, -20) to (480, 700); the
  // second number is not kept.
  const std::span<const double> n = operands_.PopNumbers(withBox ? 6 : 2);
  if (!content_->IsKind(GOObjectKind::kType3GlyphContent)) return;
  auto& glyph = static_cast<GOType3GlyphContent&>(*content_);
  glyph.SetWidth(n[0]);
  if (withBox) glyph.SetBBox(GRect{n[2], n[3], n[4], n[5]}.Normalize());
}

// Inline objects.

GAObject GOContentParser::ParseInlineValue(GOContentTokenKind token, const GADoc& doc, std::int32_t depth) {
  using enum GOContentTokenKind;
  switch (token) {
    case kName:
      return GAName(doc, lexer_->GetTokenText(), kGAInline);
    case kString: {
      const GAString string(doc, lexer_->GetStringBytes(), kGAInline);
      string.SetHex(lexer_->IsHexString());
      return string;
    }
    case kReal:
    case kInteger:
      return GANumber(doc, lexer_->GetReal(), kGAInline);
    case kTrue:
    case kFalse:
      return GABool(doc, token == kTrue, kGAInline);
    case kBeginArray: {
      const GAArray array(doc, kGAInline);
      // Tested before the recursion, to bound the stack. An inline image starts at depth 1, so 99
      // containers can be nested in its dictionary.
      if (depth >= kDeepestInlineObject) throw GOSimpleException(GOCode::kBadInlineArray);
      ParseInlineArray(array, depth + 1);
      return array;
    }
    case kBeginDictionary: {
      const GADict dict(doc, kGAInline);
      if (depth >= kDeepestInlineObject || !ParseInlineDictionary(dict, kEndDictionary, depth + 1)) {
        throw GOSimpleException(GOCode::kBadInlineDictionary);
      }
      return dict;
    }
    default:
      return {};
  }
}

bool GOContentParser::ParseInlineDictionary(const GADict& dict, GOContentTokenKind endMarker, std::int32_t depth) {
  const GADoc doc = dict.GetDoc();
  for (;;) {
    GOContentTokenKind token = lexer_->NextToken();
    if (token == endMarker || token == GOContentTokenKind::kEnd) return token == endMarker;
    // A key that is not a name becomes null; its value is still read, to keep the pairs in step,
    // and then dropped. A key right before the end marker is dropped too.
    const GInternedName key =
        token == GOContentTokenKind::kName ? GInternedName(lexer_->GetTokenText()) : GInternedName();
    token = lexer_->NextToken();
    if (token == endMarker || token == GOContentTokenKind::kEnd) return token == endMarker;
    const GAObject value = ParseInlineValue(token, doc, depth);
    if (!key.IsNull() && value.IsValid()) dict.Put(key, value);
  }
}

void GOContentParser::ParseInlineArray(const GAArray& array, std::int32_t depth) {
  const GADoc doc = array.GetDoc();
  for (GOContentTokenKind token; (token = lexer_->NextToken()) != GOContentTokenKind::kEndArray;) {
    if (token == GOContentTokenKind::kEnd) throw GOSimpleException(GOCode::kBadInlineArray);
    // Null keeps its place in an array, or the later elements would move up. In a dictionary it
    // yields an empty handle, and the entry is left out.
    const GAObject value = token == GOContentTokenKind::kNull ? GANull() : ParseInlineValue(token, doc, depth);
    if (value.IsValid()) array.Append(value);
  }
}

void GOContentParser::PlaceInlineImage() {
  auto image = std::make_unique<GOInlineImage>(resources_->GetDocument());
  if (!ParseInlineDictionary(image->GetDictionary(), GOContentTokenKind::kImageData, 1)) {
    throw GOSimpleException(GOCode::kBadInlineImage);
  }
  // Needs the complete dictionary, as the filter decides how much to skip.
  SkipToImageData(*lexer_, image->GetDictionary());
  image->ImportGraphicsState(GetCurrentState());
  ParseInlineImageData(*image);
  // Tested only now, because the data must be consumed in any case, or they would be read as
  // operators.
  if (image->IsImageMask() && FillsNothing()) return;
  NoteColorUse(image->IsImageMask(), false);
  AddObject(std::move(image));
}

// Nothing tells the length of the data: they end at the first "EI" before which the image is whole.
void GOContentParser::ParseInlineImageData(GOInlineImage& image) {
  GBuffer data;
  for (int byte; (byte = lexer_->ReadByte()) != GOContentLexer::kNoByte;) {
    if (byte == 'E' && lexer_->PeekByte() == 'I') {
      byte = lexer_->ReadByte();
      // The cheap test comes first, so that TrySetData sees only likely ends. "EIx" inside the
      // data is passed over, and so is "EI " while the image is not yet whole.
      if ((lexer_->AtEnd() || IsSpaceAroundImageData(lexer_->PeekByte())) &&
          image.TrySetData({data.begin(), data.end()}, resources_)) {
        lexer_->ReadByte();
        return;
      }
      // By now `byte` holds the 'I', which the line after this block appends, so both bytes of a
      // false end are kept.
      data.AppendByte('E');
    }
    data.AppendByte(static_cast<std::uint8_t>(byte));
  }
  throw GOSimpleException(GOCode::kBadInlineImage);
}
