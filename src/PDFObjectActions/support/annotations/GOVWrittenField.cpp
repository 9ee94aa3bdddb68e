/*
 * Finds out what a text or choice field should show and compares that with what an appearance
 * draws, or draws a new one. The constructor reads the choices, the chosen indexes and the values
 * once, and from them derives the shown text, save for lists, which go by their choices. The tests
 * run the content of an appearance through a collector and compare letters, shapes and positions
 * with these stored values. What can't be read gives no look, and each test decides by itself what
 * that means.
 */
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVFieldPainter.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/content/GOContentLexer.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Long values and scripts are streams; some programs write names.
GString ReadText(const GAObject& object) {
  // Names and streams go through a string object too, so that their bytes are decoded as those of
  // strings are. Any other kind, null included, gives an empty text.
  if (object.Is(kGAString)) return GAString::FromObject(object).GetText();
  GBuffer data;
  if (object.Is(kGAName)) GAName::FromObject(object).GetString(data);
  if (object.Is(kGAStream)) GAStream::FromObject(object).GetDecodedData(data);
  return data.IsEmpty() ? GString() : GAString(object.GetDoc(), data).GetText();
}

// The script by which the field formats its value.
GString ReadFormat(const GADict& widget) {
  const GAObject action = GOVFindFieldEntry(widget, [](const GADict& field) {
    const GAObject actions = field.Get("AA"_name);
    return actions.Is(kGADict) ? GADict::FromObject(actions).Get("F"_name) : GAObject();
  });
  return action.Is(kGADict) ? ReadText(GADict::FromObject(action).Get("JS"_name)) : GString();
}

std::u16string GetLetters(const GString& text) {
  constexpr std::uint16_t kNoBreakSpace = 0xA0;
  std::u16string letters;
  for (std::int32_t i = 0; i < text.GetCharCount(); ++i) {
    const std::uint16_t unit = text.GetChar(i);
    // Spaces, control characters and no-break spaces are left out, so "1 234" followed by a line
    // end equals "1234". Both sides of a comparison must pass through here.
    if (unit > u' ' && unit != kNoBreakSpace) letters += static_cast<char16_t>(unit);
  }
  return letters;
}

// Gathers texts and painted shapes in the order in which they are drawn. All bounds are in content
// space, so that the middle of a text can be tested against a shape.
class LookCollector final : public GOVCollector {
 public:
  LookCollector() : GOVCollector(GOVKinds::kAllContents) {}
  void VisitText(GOText& text) override {
    GString part;
    // The call stands first so that the text is still read after an earlier one has failed; one
    // failure makes the whole look unknown.
    isKnown_ = text.GetUnicodeText(part) && isKnown_;
    text_ += part;
    const GRect box = text.GetBounds(kGOContentSpace);
    texts_.emplace_back(GetLetters(part), GPoint{(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2});
  }
  void VisitPath(GOPath& path) override {
    // A path that is neither filled nor stroked, such as one that only clips, leaves nothing to
    // see.
    if (path.IsFilled() || path.IsStroked()) shapes_.push_back(path.GetBounds(kGOContentSpace));
  }
  bool IsKnown() const { return isKnown_; }
  const GString& GetText() const { return text_; }
  const std::vector<GRect>& GetShapes() const { return shapes_; }
  const std::vector<std::pair<std::u16string, GPoint>>& GetTexts() const { return texts_; }

 private:
  GString text_;
  std::vector<GRect> shapes_;
  std::vector<std::pair<std::u16string, GPoint>> texts_;
  bool isKnown_ = true;
};

}  // namespace

bool GOVWrittenField::AreDrawnByViewers(const GADoc& doc) {
  const GAObject form = doc.GetRoot().Get("AcroForm"_name);
  bool needed = false;
  return form.Is(kGADict) && GADictGetBool(GADict::FromObject(form), "NeedAppearances"_name, needed) && needed;
}

bool GOVWrittenField::IsOne(const GADict& widget) {
  const GAObject type = GOVFindFieldEntry(widget, "FT"_name);
  return GOAnnotation::GetKind(widget) == GOAnnotation::kWidget &&
         (GAIsName(type, "Tx"_name) || GAIsName(type, "Ch"_name));
}

GOVWrittenField::GOVWrittenField(GOAnnotation& widget)
    : widget_(widget),
      isChoice_(GAIsName(GOVFindFieldEntry(widget.GetDictionary(), "FT"_name), "Ch"_name)),
      flags_(GOVFindFieldNumber(widget.GetDictionary(), "Ff"_name)) {
  // The choices must be there before the values: indexes are checked against their number, and a
  // value is replaced by the text that its choice shows.
  if (isChoice_) ReadChoices();
  ReadValues();
}

void GOVWrittenField::ReadChoices() {
  const GAObject entry = GOVFindFieldEntry(widget_.GetDictionary(), "Opt"_name);
  if (!entry.Is(kGAArray)) return;
  GAArrayIterator each(GAArray::FromObject(entry));
  for (GAObject choice; each.Next(choice);) {
    // An entry such as [(de) (Germany)] has the value "de" and shows "Germany". A plain (Other)
    // serves as both.
    if (choice.Is(kGAArray) && GAArray::FromObject(choice).GetCount() > 1) {
      const GAArray pair = GAArray::FromObject(choice);
      choices_.push_back({ReadText(pair.GetAt(0)), ReadText(pair.GetAt(1))});
    } else {
      choices_.push_back({ReadText(choice), ReadText(choice)});
    }
  }
}

// The places of the chosen among the choices.
void GOVWrittenField::ReadIndexes() {
  const GAObject entry = GOVFindFieldEntry(widget_.GetDictionary(), "I"_name);
  if (!entry.Is(kGAArray)) return;
  GAArrayIterator each(GAArray::FromObject(entry));
  for (GAObject object; each.Next(object);) {
    // What is no number becomes -1 and is dropped like any index out of range, so those kept can
    // be used on choices_ without a test.
    const std::int32_t index = object.Is(kGANumber) ? GANumber::FromObject(object).GetInteger() : -1;
    if (index >= 0 && index < std::ssize(choices_)) indexes_.push_back(static_cast<std::size_t>(index));
  }
}

// Some programs store the text that is shown as the value.
bool GOVWrittenField::IsChosen(std::size_t index) const {
  const Choice& choice = choices_[index];
  const auto isItsValue = [&](const GString& value) { return value == choice.value || value == choice.shown; };
  const auto isTwin = [&](std::size_t other) { return choices_[other].value == choice.value; };
  // The value decides, and the indexes only tell apart choices with equal values. If choices 1 and
  // 3 both have the value "a" and the indexes hold just 3, then 3 is chosen and 1 is not; if they
  // hold neither, both are.
  return std::ranges::any_of(values_, isItsValue) &&
         (std::ranges::count(indexes_, index) > 0 || std::ranges::none_of(indexes_, isTwin));
}

void GOVWrittenField::ReadValues() {
  ReadIndexes();
  const GAObject entry = GOVFindFieldEntry(widget_.GetDictionary(), "V"_name);
  // Without a value the indexes alone tell what is chosen.
  if (entry.IsNull()) {
    for (const std::size_t index : indexes_) values_.push_back(choices_[index].value);
  } else if (entry.Is(kGAArray)) {
    GAArrayIterator each(GAArray::FromObject(entry));
    for (GAObject value; each.Next(value);) values_.push_back(ReadText(value));
  } else {
    values_.push_back(ReadText(entry));
  }
  // For a list shown_ stays empty, since its lines are drawn and checked by way of IsChosen.
  if (IsList()) return;

  GString value = values_.empty() ? GString() : values_.front();
  // A value that is not among the choices is shown as it is. Text fields have no choices, so
  // nothing is replaced there.
  const auto choice = std::ranges::find(choices_, value, &Choice::value);
  if (choice != choices_.end()) value = choice->shown;
  // One asterisk for each character. This comes before the formatting, so that what was typed
  // never gets into shown_.
  if (IsPassword()) value = GString(std::string(value.GetCharCount(), '*').c_str());
  const GString format = ReadFormat(widget_.GetDictionary());
  shown_ = format.IsEmpty() ? GOVShownValue{value} : GOVFormatFieldValue(format, value);
  // Some scripts show a hint or a sum in a blank field. It is drawn there then.
  if (!shown_ && value.IsEmpty() && !widget_.GetDictionary().Contains("AP"_name)) shown_ = GOVShownValue();
}

// Nothing when a font doesn't tell what its characters mean.
std::optional<GOVWrittenField::Look> GOVWrittenField::ReadLook(GOAnnotationAppearance& appearance) {
  LookCollector drawn;
  GOContent& content = *appearance.ReadContent();
  content.Accept(drawn);
  // A partial look could pass for a match or hide a difference, so it is given up as a whole.
  if (!content.IsComplete() || !drawn.IsKnown()) return {};
  return Look{GetLetters(drawn.GetText()), drawn.GetShapes(), drawn.GetTexts()};
}

std::optional<GOVWrittenField::Look> GOVWrittenField::ReadLook(const GAStream& appearance) {
  // Only streams that belong to the widget are found here; another one gives nothing, as if it
  // could not be read.
  for (const auto& known : widget_.LoadAppearances()) {
    if (known->GetStream() == appearance) return ReadLook(*known);
  }
  return {};
}

bool GOVWrittenField::IsShownBy(const GAStream& appearance) {
  if (IsList()) return false;  // it may have marked another line
  const std::optional<Look> look = ReadLook(appearance);
  // Programs that run no scripts draw the value as it is.
  return look && ((shown_ && look->letters == GetLetters(shown_->text)) ||
                  (!IsPassword() && look->letters == GetLetters(values_.empty() ? GString() : values_.front())));
}

bool GOVWrittenField::IsMarkedIn(const GAStream& appearance) {
  constexpr std::size_t kMostParts = 1000;  // no list shows more lines at once
  std::optional<Look> look = IsList() ? ReadLook(appearance) : std::nullopt;
  // The limits keep the test of each text against each shape below to a million steps at most.
  if (!look || look->texts.size() > kMostParts || look->shapes.size() > kMostParts) return false;
  // Spans the middles of all texts. A shape that holds two opposite corners of it lies behind
  // every line and marks none, so it must go before the marks are looked for.
  GRect lines;
  for (const auto& text : look->texts) lines.AddPoint(text.second);
  std::erase_if(look->shapes, [&](const GRect& shape) {  // the ground of them all
    return shape.Contains({lines.x0, lines.y0}) && shape.Contains({lines.x1, lines.y1});
  });
  std::u16string marked, chosen;
  for (const auto& text : look->texts) {
    const auto holdsIt = [&](const GRect& shape) { return shape.Contains(text.second); };
    // With middles at heights 10, 22 and 34, a shape from 0 to 40 has been erased as the ground,
    // while one from 16 to 28 marks the second line alone.
    if (std::ranges::any_of(look->shapes, holdsIt)) marked += text.first;
  }
  for (std::size_t i = 0; i < choices_.size(); ++i) {
    if (IsChosen(i)) chosen += GetLetters(choices_[i].shown);
  }
  // Both are strung together, one in the order of drawing and the other in that of the choices, so
  // lines drawn in another order don't match. Where nothing is chosen the answer is false, even if
  // nothing is marked.
  return !chosen.empty() && marked == chosen;
}

bool GOVWrittenField::IsBetrayedBy(const GAStream& appearance) {
  const std::u16string secret = IsPassword() && !values_.empty() ? GetLetters(values_.front()) : std::u16string();
  if (secret.empty()) return false;
  const std::optional<Look> look = ReadLook(appearance);
  // In doubt the answer is yes: a look that can't be read may show the password. It is also found
  // within longer text.
  return !look || look->letters.find(secret) != secret.npos;
}

bool GOVWrittenField::IsForgottenBy(const GAStream& appearance) const {
  const auto isBlank = [](const GString& value) { return GetLetters(value).empty(); };
  // This holds for a field without any values too, so an empty place is no fault there.
  if (IsPassword() || std::ranges::all_of(values_, isBlank)) return false;
  // Many forms hide a total of 0 by a script, which an archived copy no longer has. Only LibreOffice gives each field a
  // default, and its scripts just call what formats a number or a date.
  const GADict& dict = widget_.GetDictionary();
  const std::string script = ReadFormat(dict).ToUTF8();
  // A script that starts with "AF" and doesn't mention "event" just formats; any other may blank
  // the value on purpose.
  const bool mayHide = !script.empty() && (!script.starts_with("AF") || script.find("event") != script.npos);
  if (mayHide || GOVFindFieldEntry(dict, "DV"_name).IsNull()) return false;
  bool isEmpty = false;
  GTry([&] {  // viewers show what can be read
    const GTable<GAStream> streams{appearance};
    GOContentLexer lexer(streams);
    using enum GOContentTokenKind;
    for (GOContentTokenKind token, before = kEnd; !isEmpty && (token = lexer.NextToken()) != kEnd; before = token) {
      // An end mark right after a begin mark has nothing between them. The first such pair ends
      // the search.
      isEmpty = token == kEndMark && before == kBeginMark;
    }
  });
  return isEmpty;
}

bool GOVWrittenField::LooksLike(const GAStream& appearance, const GAStream& drawn) {
  constexpr double kTolerance = 0.1;
  const auto isNear = [](const GRect& a, const GRect& b) {
    return std::fabs(a.x0 - b.x0) <= kTolerance && std::fabs(a.y0 - b.y0) <= kTolerance &&
           std::fabs(a.x1 - b.x1) <= kTolerance && std::fabs(a.y1 - b.y1) <= kTolerance;
  };
  const std::optional<Look> look = ReadLook(appearance);
  // An invalid stream stands for nothing to see, so the appearance must then be readable and have
  // neither letters nor painted shapes.
  if (!look || !drawn.IsValid()) return look && look->letters.empty() && look->shapes.empty();
  // The drawn stream need not belong to the widget, so it is wrapped here rather than looked up
  // among its appearances.
  GSharedObject<GOAnnotationAppearance> fresh =
      GMakeShared<GOAnnotationAppearance>(drawn, GOAnnotation::kNormal, GBuffer());
  const std::optional<Look> wanted = ReadLook(*fresh);
  // Shapes must agree in number and order, with each edge within the tolerance: 10.05 passes for
  // 10, but 10.2 does not.
  return wanted && look->letters == wanted->letters && std::ranges::equal(look->shapes, wanted->shapes, isNear);
}

GAStream GOVWrittenField::Draw(const GAStream& below) const {
  constexpr std::int32_t kMostCells = 1000;
  const std::int32_t cells = GOVFindFieldNumber(widget_.GetDictionary(), "MaxLen"_name);
  GOVFieldPainter painter(widget_);
  if (below.IsValid()) painter.Place(below);
  // Lists come first because their shown_ is always empty and would otherwise end in the
  // exception.
  if (IsList()) {
    DrawList(painter);
  } else if (!shown_) {
    throw GOSimpleException(kGOVValueNotDrawn);
  } else {
    if (shown_->isRed) painter.SetTextColor(GOColor::RGB(1, 0, 0));
    // These flag bits are tested for text fields only, as they have other meanings for choices.
    // Several lines win over a comb, and a comb without a usable number of cells is drawn as a
    // plain line.
    if (!isChoice_ && (flags_ & kLines) != 0) {
      painter.DrawLines(shown_->text);
    } else if (!isChoice_ && (flags_ & kComb) != 0 && cells > 0 && cells <= kMostCells) {
      painter.DrawComb(shown_->text, cells);
    } else {
      painter.DrawLine(shown_->text);
    }
  }
  return painter.Finish();
}

void GOVWrittenField::DrawList(GOVFieldPainter& painter) const {
  // The index of the line at the top of the visible part; a negative one counts as 0.
  const auto first = static_cast<std::size_t>(std::max(GOVFindFieldNumber(widget_.GetDictionary(), "TI"_name), 0));
  std::vector<GOVFieldPainter::Item> items;
  for (std::size_t i = 0; i < choices_.size(); ++i) items.push_back({choices_[i].shown, IsChosen(i)});
  painter.DrawList(items, first);
}
