#include "PDFObjectActions/support/annotations/GOVWrittenField.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVFieldPainter.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

const GText kValueNotDrawn{1119091, "The appearance of the field does not show its value"};

std::int32_t GetFieldNumber(const GADict& field, const GInternedName& key) {
  const GAObject entry = GOVFindFieldEntry(field, key);
  return entry.Is(kGANumber) ? GANumber::FromObject(entry).GetInteger() : 0;
}

// Long values and scripts are streams.
GString ReadText(const GAObject& object) {
  if (object.Is(kGAString)) return GAString::FromObject(object).GetText();
  if (!object.Is(kGAStream)) return {};
  GBuffer data;
  GAStream::FromObject(object).GetDecodedData(data);
  return GAString(object.GetDoc(), data).GetText();
}

// The script by which the field formats its value.
GString ReadFormat(const GADict& widget) {
  const GAObject action = GOVFindFieldEntry(widget, [](const GADict& field) {
    const GAObject actions = field.Get("AA"_name);
    return actions.Is(kGADict) ? GADict::FromObject(actions).Get("F"_name) : GAObject();
  });
  return action.Is(kGADict) ? ReadText(GADict::FromObject(action).Get("JS"_name)) : GString();
}

class TextCollector final : public GOVCollector {
 public:
  TextCollector() : GOVCollector(GOVKinds::kAllContents) {}
  void VisitText(GOText& text) override {
    GString part;
    isKnown_ = text.GetUnicodeText(part) && isKnown_;
    text_ += part;
  }
  bool IsKnown() const { return isKnown_; }
  const GString& GetText() const { return text_; }

 private:
  GString text_;
  bool isKnown_ = true;
};

std::u16string GetLetters(const GString& text) {
  constexpr std::uint16_t kNoBreakSpace = 0xA0;
  std::u16string letters;
  for (std::int32_t i = 0; i < text.GetCharCount(); ++i) {
    const std::uint16_t unit = text.GetChar(i);
    if (unit > u' ' && unit != kNoBreakSpace) letters += static_cast<char16_t>(unit);
  }
  return letters;
}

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
      flags_(GetFieldNumber(widget.GetDictionary(), "Ff"_name)) {
  if (isChoice_) ReadChoices();
  ReadValues();
}

void GOVWrittenField::ReadChoices() {
  const GAObject entry = GOVFindFieldEntry(widget_.GetDictionary(), "Opt"_name);
  if (!entry.Is(kGAArray)) return;
  GAArrayIterator each(GAArray::FromObject(entry));
  for (GAObject choice; each.Next(choice);) {
    if (choice.Is(kGAArray) && GAArray::FromObject(choice).GetCount() > 1) {
      const GAArray pair = GAArray::FromObject(choice);
      choices_.push_back({ReadText(pair.GetAt(0)), ReadText(pair.GetAt(1))});
    } else {
      choices_.push_back({ReadText(choice), ReadText(choice)});
    }
  }
}

void GOVWrittenField::ReadValues() {
  const GAObject entry = GOVFindFieldEntry(widget_.GetDictionary(), "V"_name);
  if (entry.Is(kGAArray)) {
    GAArrayIterator each(GAArray::FromObject(entry));
    for (GAObject value; each.Next(value);) values_.push_back(ReadText(value));
  } else {
    values_.push_back(ReadText(entry));
  }
  if (IsList()) return;

  GString value = values_.empty() ? GString() : values_.front();
  const auto choice = std::ranges::find(choices_, value, &Choice::value);
  if (choice != choices_.end()) value = choice->shown;
  if (!isChoice_ && (flags_ & kPassword) != 0) value = GString(std::string(value.GetCharCount(), '*').c_str());
  const GString format = ReadFormat(widget_.GetDictionary());
  shown_ = format.IsEmpty() ? GOVShownValue{value} : GOVFormatFieldValue(format, value);
}

bool GOVWrittenField::IsShownBy(const GAStream& appearance) {
  if (IsList()) return false;  // it may have marked another line
  for (const auto& known : widget_.LoadAppearances()) {
    if (known->GetStream() != appearance) continue;
    TextCollector drawn;
    known->GetContent()->Accept(drawn);
    const std::u16string letters = GetLetters(drawn.GetText());
    // Programs that run no scripts draw the value as it is.
    return drawn.IsKnown() && ((shown_ && letters == GetLetters(shown_->text)) ||
                               (!values_.empty() && letters == GetLetters(values_.front())));
  }
  return false;
}

GAStream GOVWrittenField::Draw() const {
  constexpr std::int32_t kMostCells = 1000;
  const std::int32_t cells = GetFieldNumber(widget_.GetDictionary(), "MaxLen"_name);
  GOVFieldPainter painter(widget_);
  if (IsList()) {
    DrawList(painter);
  } else if (!shown_) {
    throw GOSimpleException(kValueNotDrawn);
  } else {
    if (shown_->isRed) painter.SetTextColor(GOColor::RGB(1, 0, 0));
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
  const auto first = static_cast<std::size_t>(std::max(GetFieldNumber(widget_.GetDictionary(), "TI"_name), 0));
  std::vector<GOVFieldPainter::Item> items;
  for (std::size_t i = first; i < choices_.size(); ++i) {
    items.push_back({choices_[i].shown, std::ranges::find(values_, choices_[i].value) != values_.end()});
  }
  painter.DrawList(items);
}
