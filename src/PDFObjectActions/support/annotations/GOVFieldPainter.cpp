/*
 * Builds the appearance stream of a form field or a free text in a new form. The constructor reads
 * the text settings, then the box, and paints background and border; the drawing methods then
 * append their objects to the content of the same form. What is appended later lies above what
 * came before, so the order of calls is the order of painting. Finish comes last: it marks the
 * value, updates the stream and returns it.
 */
#include "PDFObjectActions/support/annotations/GOVFieldPainter.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVFieldMarks.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/content/GOContentLexer.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/text/GtxTextWriter.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

const GText kCharacterMissing{1119092, "The font of the field lacks a character of its value"};

// In parts of the font size.
constexpr double kLineGap = 0.15;
constexpr double kLeastSize = 4, kUsualSize = 12;
constexpr double kPartOfHeight = 0.67;  // that a text takes which fits its box

// Given to the writer in place of a search for substitute fonts. Asking it for another font
// throws, so that a character missing from the field's font ends the drawing instead of being
// shown in a different one.
class NoOtherFonts final : public GtxFontIterator {
 public:
  std::unique_ptr<GtxFontIterator> Clone() const override { return std::make_unique<NoOtherFonts>(); }
  void Reset() override { throw GOSimpleException(kCharacterMissing); }
  bool Next() override { return false; }
  bool IsBeforeEnd() override { return false; }
  GSharedObject<GOFontResource> GetFontResource() override { throw GOSimpleException(kCharacterMissing); }
};

// The writer has a question mark for these.
void RequireKnownCharacters(const GString& text) {
  // Code units from 0xD800 to 0xDFFF are surrogates, the halves of a character beyond U+FFFF. A
  // text with an emoji therefore throws here.
  for (std::int32_t i = 0; i < text.GetCharCount(); ++i) {
    if (text.GetChar(i) >= 0xD800 && text.GetChar(i) < 0xE000) throw GOSimpleException(kCharacterMissing);
  }
}

GADict GetDictOrNone(const GAObject& object) { return object.Is(kGADict) ? GADict::FromObject(object) : GADict(); }

double GetNumber(const GAObject& object, double orElse) {
  return object.Is(kGANumber) ? GANumber::FromObject(object).GetDouble() : orElse;
}

// An entry of another type is replaced as well, so the result can always be written to.
GADict GetOrMakeDict(const GADict& dict, const GInternedName& key) {
  if (!dict.Get(key).Is(kGADict)) dict.Put(key, GADict(dict.GetDoc()));
  return dict.GetDict(key);
}

// For the other fields.
void AddToForm(const GADict& font, const GInternedName& name) {
  const GAObject form = font.GetDoc().GetRoot().Get("AcroForm"_name);
  if (form.Is(kGADict)) GetOrMakeDict(GetOrMakeDict(GADict::FromObject(form), "DR"_name), "Font"_name).Put(name, font);
}

// An empty handle when it is nowhere. Some programs keep the fonts in the field.
GADict FindFont(const GADict& widget, const GInternedName& name) {
  GADict font;
  // The order matters: the first font found stays, so resources of the field win over those of the
  // form. An entry that is no dictionary counts as missing.
  for (const GAObject& defaults :
       {GOVFindFieldEntry(widget, "DR"_name), GOAnnotationAppearance::GetFormDefaults(widget.GetDoc())}) {
    const GADict fonts = defaults.Is(kGADict) ? GetDictOrNone(GADict::FromObject(defaults).Get("Font"_name)) : GADict();
    if (!font.IsValid() && fonts.IsValid()) font = GetDictOrNone(fonts.Get(name));
  }
  return font;
}

// What viewers take for a font that is missing.
GADict MakeMissingFont(const GADoc& doc, const GBuffer& name) {
  struct Usual {
    const char *name, *font;
  };
  constexpr Usual kUsual[] = {{"TiRo", "Times-Roman"}, {"Cour", "Courier"}};
  // "TiRo" gives Times-Roman and "Cour" gives Courier; a name that is not in the table, "Helv"
  // among them, gives Helvetica.
  const auto* const known = std::ranges::find_if(kUsual, [&](const Usual& one) { return name == GBuffer(one.name); });
  // Indirect, so that the appearance and the resources of the form can refer to the same object.
  const GADict font(doc, kGAIndirect);
  font.Put("Type"_name, GAName(doc, "Font"_name));
  font.Put("Subtype"_name, GAName(doc, "Type1"_name));
  font.Put("BaseFont"_name, GAName(doc, GBuffer(known != std::end(kUsual) ? known->font : "Helvetica")));
  font.Put("Encoding"_name, GAName(doc, "WinAnsiEncoding"_name));
  return font;
}

GPathData MakePolygon(std::initializer_list<GPoint> corners) {
  GPathData shape;
  for (const GPoint& corner : corners) shape.IsEmpty() ? shape.MoveTo(corner) : shape.LineTo(corner);
  shape.ClosePath();
  return shape;
}

GPathData MakeLine(const GPoint& from, const GPoint& to) {
  GPathData shape;
  shape.MoveTo(from);
  shape.LineTo(to);
  return shape;
}

GPathData MakeRect(const GRect& box) {
  GPathData shape;
  shape.AppendRectFromBox(box);
  return shape;
}

// Each side moves in, so a box 100 wide is 96 wide after shrinking by 2.
GRect Shrink(const GRect& box, double by) { return {box.x0 + by, box.y0 + by, box.x1 - by, box.y1 - by}; }

}  // namespace

GOVFieldPainter::GOVFieldPainter(const GOAnnotation& widget, Shape shape)
    : widget_(widget), isRound_(shape == Shape::kRound), border_(widget) {
  // The text comes first because ReadBox takes its colour for the border of a free text. DrawBox
  // needs the form and the border colour that ReadBox sets.
  ReadText();
  ReadBox();
  DrawBox();
  // Objects from this index on are the value that Finish marks.
  valueStart_ = form_->GetContent()->GetObjectCount();
}

// Defined here because GOForm is only declared in the header, and the unique_ptr needs the whole
// type to delete it.
GOVFieldPainter::~GOVFieldPainter() = default;

void GOVFieldPainter::ReadBox() {
  constexpr std::int32_t kHalfTurn = 180;
  const GADict& dict = widget_.GetDictionary();
  const GADict look = GetDictOrNone(dict.Get("MK"_name));
  const GRect rect = widget_.GetRect();
  const double turn = look.IsValid() ? GetNumber(look.Get("R"_name), 0) : 0;
  box_ = {0, 0, rect.GetWidth(), rect.GetHeight()};
  // The box is the one before turning. A field of 100 by 20 with an "R" of 90 is drawn in a box of
  // 20 by 100, which the form matrix then turns; at 180 the sides stay as they are.
  if (static_cast<std::int32_t>(turn) % kHalfTurn != 0) std::swap(box_.x1, box_.y1);
  form_ = GOForm::GOFormNew(dict.GetDoc(), box_);
  // The rotation alone is enough, without moving the box back: viewers fit the transformed box
  // into the rectangle of the annotation.
  if (turn != 0) form_->SetFormMatrix(GMatrix::Rotation(turn));

  const bool isFreeText = widget_.GetKind() == GOAnnotation::kFreeText;
  if (isFreeText) borderColor_ = color_;
  // A free text needs only a width for its border, while a field also needs a colour in "BC".
  // GetBoxColor fills in borderColor_ along the way.
  hasBorder_ = (isFreeText || GetBoxColor("BC"_name, borderColor_)) && border_.width > 0;
  // The styles "B" and "I" have edges as wide as the border just inside it, so they take twice the
  // width. With a width of 1 the room begins 3 from the box for these and 2 for the others; with a
  // width of 0 it still begins 1 inside.
  const double edge =
      border_.style == GBuffer("B") || border_.style == GBuffer("I") ? 2 * border_.width : border_.width;
  room_ = Shrink(box_, edge + std::max(border_.width, 1.0));
}

void GOVFieldPainter::ReadText() {
  const GADict& dict = widget_.GetDictionary();
  const GAObject operators = GOVFindTextEntry(dict, "DA"_name);
  GBuffer bytes;
  if (operators.Is(kGAString)) GAString::FromObject(operators).GetString(bytes);
  if (operators.Is(kGAName)) GAName::FromObject(operators).GetString(bytes);  // some programs write it so
  // The lexer reads streams, so the operators are wrapped in one that belongs to a scratch
  // document and leaves the annotated one alone.
  const GADoc scratch = GAGetDefaultDoc();
  const GTable<GAStream> streams{GAStream(scratch, GADict(scratch), bytes, {})};
  GOContentLexer lexer(streams);
  GBuffer name, fontName("Helv");
  GAArray numbers(dict.GetDoc());
  for (GOContentTokenKind token; (token = lexer.NextToken()) != GOContentTokenKind::kEnd;) {
    using enum GOContentTokenKind;
    // Numbers gather until another token comes, which uses them or not, and then they are dropped.
    // In "/Helv 12 Tf 0 g" the name is kept, "Tf" takes 12 as the size, and "g" sees just the 0.
    // Where an operator comes twice, the later one wins.
    if (token == kInteger || token == kReal) {
      numbers.Append(GANumber(dict.GetDoc(), lexer.GetReal()));
      continue;
    }
    if (token == kName) {
      name = lexer.GetTokenText();
    } else if (token == kFont && numbers.GetCount() > 0) {
      // A negative size becomes 0, which means one that fits the box.
      size_ = std::max(numbers.GetNumberAt(numbers.GetCount() - 1).GetDouble(), 0.0);
      fontName = name;
    } else if (token == kFillGray || token == kFillRGB || token == kFillCMYK) {
      widget_.ColorFromArray(numbers, color_);
    }
    numbers = GAArray(dict.GetDoc());
  }
  GADict font = FindFont(dict, GInternedName(fontName));
  if (!font.IsValid()) {
    // Remembered for Finish, which adds the substitute to the form under this name.
    missingFont_ = GInternedName(fontName);
    font = MakeMissingFont(dict.GetDoc(), fontName);
  }
  font_ = GOObjectFactory::GetInstance()->GetFontResource(font);
  // "Q" of 0, 1 or 2 becomes a share of 0, 0.5 or 1 of the spare width before the text. Values
  // outside are clamped, and whatever is no number counts as 0.
  share_ = std::clamp(GetNumber(GOVFindTextEntry(dict, "Q"_name), 0), 0.0, 2.0) / 2;
}

// The box.

bool GOVFieldPainter::GetBoxColor(const GInternedName& key, GOColor& color) const {
  const GADict look = GetDictOrNone(widget_.GetDictionary().Get("MK"_name));
  const GAObject entry = look.IsValid() ? look.Get(key) : GAObject();
  return entry.Is(kGAArray) && widget_.ColorFromArray(GAArray::FromObject(entry), color);
}

void GOVFieldPainter::Fill(const GPathData& shape, const GOColor& color) {
  auto path = std::make_unique<GOPath>(GOGraphicsState(), GOSubPathBlock{shape, 1});
  path->SetFillMode(kGONonzero);
  path->SetFillColor(color);
  form_->GetContent()->AppendObject(std::move(path));
}

// The line lies half on either side of the path. To keep it inside the box, DrawBox moves the path
// in by half the border width.
void GOVFieldPainter::Stroke(const GPathData& shape, const GTable<double>& dash) {
  auto path = std::make_unique<GOPath>(GOGraphicsState(), GOSubPathBlock{shape, 1});
  path->SetStroked(true);
  path->SetStrokeColor(borderColor_);
  path->SetLineWidth(border_.width);
  path->SetDash(dash, 0);
  form_->GetContent()->AppendObject(std::move(path));
}

void GOVFieldPainter::DrawBox() {
  constexpr double kWhite = 1, kGrey = 0.5, kLightGrey = 0.75;
  const double middle = border_.width / 2;
  const GPoint centre{box_.x1 / 2, box_.y1 / 2};
  const double radius = std::min(centre.x, centre.y);
  GOColor background;
  // The background does not depend on the border and has to come before it, or it would cover its
  // inner half.
  if (widget_.GetKind() == GOAnnotation::kFreeText ? widget_.GetColor(background) : GetBoxColor("BG"_name, background))
    Fill(isRound_ ? GOVMakeCircle(centre, radius) : MakeRect(box_), background);
  if (!hasBorder_) return;
  // The limit keeps the radius from turning negative when the border is wider than the small box
  // allows.
  if (isRound_) return Stroke(GOVMakeCircle(centre, std::max(radius - middle, 0.0)), border_.dash);
  if (border_.style == GBuffer("U")) return Stroke(MakeLine({0, middle}, {box_.x1, middle}));
  if (border_.style == GBuffer("B")) DrawEdges(kWhite, kGrey);
  if (border_.style == GBuffer("I")) DrawEdges(kGrey, kLightGrey);
  Stroke(MakeRect(Shrink(box_, middle)), border_.dash);
}

// Inside the border, so that the field seems to stand out or to lie deeper.
void GOVFieldPainter::DrawEdges(double upper, double lower) {
  // Two bent strips share the ring between these boxes: the first takes the left and the top, the
  // second the right and the bottom. They meet on slanted seams at the lower left and the upper
  // right. With a border of 1 in a box 100 wide, the ring reaches from 1 to 2 and from 98 to 99.
  const GRect outer = Shrink(box_, border_.width), inner = Shrink(outer, border_.width);
  Fill(MakePolygon({{outer.x0, outer.y0},
                    {outer.x0, outer.y1},
                    {outer.x1, outer.y1},
                    {inner.x1, inner.y1},
                    {inner.x0, inner.y1},
                    {inner.x0, inner.y0}}),
       GOColor::Gray(upper));
  Fill(MakePolygon({{outer.x1, outer.y1},
                    {outer.x1, outer.y0},
                    {outer.x0, outer.y0},
                    {inner.x0, inner.y0},
                    {inner.x1, inner.y0},
                    {inner.x1, inner.y1}}),
       GOColor::Gray(lower));
}

void GOVFieldPainter::Place(const GAStream& appearance) {
  form_->GetContent()->AppendObject(
      std::make_unique<GOForm>(GOObjectFactory::GetInstance()->GetFormResource(appearance)));
  // What is placed counts as part of the box and not of the value. This holds only while no text
  // or mark has been drawn yet, for the index would otherwise move past the first object of the
  // value.
  ++valueStart_;
}

bool GOVFieldPainter::DrawIcon(bool hasCaption) {
  constexpr double kIconOnly = 1, kCaptionUponIcon = 6;
  const GADict look = GetDictOrNone(widget_.GetDictionary().Get("MK"_name));
  const GAObject icon = look.IsValid() ? look.Get("I"_name) : GAObject();
  const double layout = look.IsValid() ? GetNumber(look.Get("TP"_name), 0) : 0;
  // A layout of 0, also assumed when "TP" is missing, shows the caption alone.
  if (!icon.Is(kGAStream) || layout <= 0) return false;
  if (hasCaption && layout != kIconOnly && layout != kCaptionUponIcon) return false;
  const auto resource = GOObjectFactory::GetInstance()->GetFormResource(GAStream::FromObject(icon));
  const GRect size = resource->GetTransformedBBox(), room = Shrink(box_, hasBorder_ ? border_.width : 0);
  // The smaller ratio keeps the proportions: an icon of 50 by 100 in a room of 100 by 40 is scaled
  // by 0.4 to 20 by 40.
  const double scale = std::min(room.GetWidth() / size.GetWidth(), room.GetHeight() / size.GetHeight());
  // An icon with neither width nor height gives infinity, and a box with no room inside its border
  // gives 0 or less.
  if (!std::isfinite(scale) || scale <= 0) return false;
  auto placed = std::make_unique<GOForm>(resource);
  // The middle of the icon goes to the origin first, so that scaling leaves it there, and then to
  // the middle of the box.
  placed->SetMatrix(GMatrix::Translation(-(size.x0 + size.x1) / 2, -(size.y0 + size.y1) / 2)
                        .Then(GMatrix::Scaling(scale, scale))
                        .Then(GMatrix::Translation(box_.x1 / 2, box_.y1 / 2)));
  form_->GetContent()->AppendObject(std::move(placed));
  // For the other layouts the icon is drawn but the result is false, so that the caller still
  // draws a caption.
  return layout == kIconOnly;
}

// The text.

GtxTextWriter GOVFieldPainter::MakeWriter(double size) const {
  GtxTextWriter writer(font_, size, size * kLineGap, color_);
  writer.SetOtherFonts(std::make_unique<NoOtherFonts>());
  return writer;
}

double GOVFieldPainter::GetFittingSize(const GString& text, double width) const {
  if (size_ > 0) return size_;
  // Width grows in proportion to size, so measuring at size 1 is enough. In a box 20 high the
  // height allows 13.4; a text 10 wide at size 1 would then take 134, and in a width of 96 it gets
  // 9.6 instead. Below 4 the size does not go, even if the text sticks out.
  const double unitWidth = MakeWriter(1).MeasureLine(text).width, high = box_.GetHeight() * kPartOfHeight;
  return std::max(unitWidth * high > width ? width / unitWidth : high, kLeastSize);
}

double GOVFieldPainter::GetBaseline(double size) const {
  // Centres the capitals, not the whole line. With a height of 20, a size of 12 and capitals of
  // 0.7 of the size, 8.4 is taken and the baseline is at 5.8.
  return (box_.GetHeight() - font_->GetCapHeight() * font_->GetFontMatrix().d * size) / 2;
}

void GOVFieldPainter::DrawLine(const GString& text) {
  RequireKnownCharacters(text);
  const double size = GetFittingSize(text, room_.GetWidth());
  GtxTextWriter writer = MakeWriter(size);
  const GtxTextWriter::Line line = writer.MeasureLine(text);
  const double spare = room_.GetWidth() - line.width;  // a text that is too long sticks out on the other side
  // With a room from 2 to 98, a text 40 wide and a share of 0.5, the spare width is 56 and the
  // text starts at 30.
  writer.PlaceLine(line, {room_.x0 + spare * share_, GetBaseline(size)}, 0, *form_->GetContent());
}

void GOVFieldPainter::DrawCaption(const GString& text) {
  // The change stays in the painter, so what is drawn after a caption is centred too.
  share_ = 0.5;
  DrawLine(text);
}

void GOVFieldPainter::DrawMark(char16_t mark) {
  const double least = std::min(box_.x1, box_.y1);
  // The font size can make the mark smaller but not larger than the box allows. In a box of 20 by
  // 30 with a size of 0, the mark is 13.4 across.
  const double size = std::min(size_ > 0 ? size_ : least, least) * kPartOfHeight;
  Fill(GOVMakeFieldMark(mark, {box_.x1 / 2, box_.y1 / 2}, size / 2), color_);
}

void GOVFieldPainter::DrawLines(const GString& text) {
  RequireKnownCharacters(text);
  // The loop has no end condition since the return leaves it. A size given in "DA" is used in the
  // first pass; otherwise the size falls from 12 by 1 until the wrapped lines fit, and 4 is taken
  // whether they fit or not.
  for (double size = size_ > 0 ? size_ : kUsualSize;; --size) {
    GtxTextWriter writer = MakeWriter(size);
    const GtxTextWriter::Lines lines = writer.Measure(text, room_.GetWidth());
    if (size_ == 0 && size > kLeastSize && writer.GetHeight(lines) > room_.GetHeight()) continue;
    // Turns the share back into the number of "Q", so the enumerators have to stand in the order
    // left, centre, right.
    const auto alignment = static_cast<GtxTextWriter::Alignment>(2 * share_);
    return writer.Place(lines, room_.x0, room_.x1, room_.y1, alignment, *form_->GetContent());
  }
}

void GOVFieldPainter::DrawComb(const GString& text, std::int32_t cells) {
  RequireKnownCharacters(text);
  const double width = box_.GetWidth() / cells;
  for (std::int32_t i = 1; i < cells && hasBorder_; ++i)
    Stroke(MakeLine({i * width, 0}, {i * width, box_.y1}), border_.dash);
  // Characters beyond the last cell are left out.
  const std::int32_t count = std::min(text.GetCharCount(), cells);
  // Alignment goes by whole cells: 4 characters in 10 cells start at cell 3 when centred and at
  // cell 6 on the right. Of an odd number of spare cells, the extra one comes after the text.
  const auto first = static_cast<std::int32_t>((cells - count) * share_);
  const double fitting = std::max(std::min(box_.GetHeight() * kPartOfHeight, width), kLeastSize);
  const double size = size_ > 0 ? size_ : fitting;
  GtxTextWriter writer = MakeWriter(size);
  for (std::int32_t i = 0; i < count; ++i) {
    const GtxTextWriter::Line character = writer.MeasureLine(text.Mid(i, 1));
    // The middle of the cell less half the character: with cells 10 wide, a character 6 wide in
    // cell 3 starts at 32.
    const double x = (first + i + 0.5) * width - character.width / 2;
    writer.PlaceLine(character, {x, GetBaseline(size)}, 0, *form_->GetContent());
  }
}

void GOVFieldPainter::DrawList(const std::vector<Item>& items, std::size_t first) {
  const GOColor chosen = GOColor::RGB(0.6, 0.757, 0.855);
  const double size = size_ > 0 ? size_ : kUsualSize, height = size * (1 + kLineGap);
  GtxTextWriter writer = MakeWriter(size);
  // Counts a last row that is cut off, while the next line counts just the rows that fit entirely,
  // at least one. A room 50 high with rows of 13.8 shows 4 and holds 3 whole. Clamping comes
  // before the cast, since a negative number has no valid conversion.
  const auto shown = static_cast<std::size_t>(std::clamp(std::ceil(room_.GetHeight() / height), 0.0, 1e6));
  const auto whole = static_cast<std::size_t>(std::clamp(room_.GetHeight() / height, 1.0, 1e6));
  // The range from the first chosen item to just after the last; "to" stays 0 when none is chosen.
  std::size_t from = items.size(), to = 0;
  for (std::size_t i = 0; i < items.size(); ++i) {
    if (items[i].isChosen) from = std::min(from, i), to = i + 1;
  }
  // Moves the start only if a chosen item would be out of view. With items 5 and 6 chosen, 3 whole
  // rows and a start at 0, the list starts at 4. Where the range is longer than the room, it
  // starts at the first chosen one. The inner minimum keeps the unsigned subtraction from
  // wrapping.
  if (to > 0 && (from < first || to > first + whole)) first = std::min(from, to - std::min(to, whole));
  // A start beyond the end leaves no rows; without the limit, subspan would be undefined there.
  const std::span<const Item> below = std::span(items).subspan(std::min(first, items.size()));
  const std::span<const Item> rows = below.first(std::min(below.size(), shown));
  // The index comes from the address, so the argument has to be an element of rows and not a copy.
  const auto getTop = [&](const Item& row) { return room_.y1 - static_cast<double>(&row - rows.data()) * height; };
  for (const Item& row : rows) {  // first, for letters reach into the row below theirs
    const double top = getTop(row);
    // The bar of a row that is cut off ends at the bottom of the room.
    if (row.isChosen) Fill(MakeRect({room_.x0, std::max(top - height, room_.y0), room_.x1, top}), chosen);
  }
  for (const Item& row : rows) {
    RequireKnownCharacters(row.text);
    const GtxTextWriter::Line line = writer.MeasureLine(row.text);
    const double spare = room_.GetWidth() - line.width;
    writer.PlaceLine(line, {room_.x0 + spare * share_, getTop(row) - size}, 0, *form_->GetContent());
  }
}

GAStream GOVFieldPainter::Finish() {
  GOContent& content = *form_->GetContent();
  if (content.GetObjectCount() == 0) return {};
  // Buttons and free texts get no mark. For the other fields the objects of the value share one
  // state, while the box and what Place added stay outside it.
  if (widget_.GetKind() == GOAnnotation::kWidget && !GOVIsButtonField(widget_.GetDictionary())) {
    const auto value = GMakeShared<GOMarkedContentState>();
    value->Append(GMakeShared<GOMarkedContentProperty>("Tx"_name));
    for (std::int32_t i = valueStart_; i < content.GetObjectCount(); ++i)
      content.GetObjectAt(i).SetMarkedContentState(value);
  }
  // The marks have to be set by now, for this brings the stream up to date with the objects.
  form_->UpdateContent(true);
  // Under the name that "DA" uses, so that the name leads to a font in the form from now on.
  // Nothing is added when nothing was drawn.
  if (!missingFont_.IsNull()) AddToForm(font_->GetDictionary(), missingFont_);
  return form_->GetStream();
}
