#include "tools/profile-text/ValueText.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iomanip>
#include <sstream>
#include <stdexcept>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

[[noreturn]] void Refuse(const std::string& word, const std::string& wanted) {
  throw std::runtime_error('"' + word + "\" is not " + wanted);
}

template <class Number, class... Base>
bool ReadNumber(std::string_view word, Number& number, Base... base) {
  const auto result = std::from_chars(word.data(), word.data() + word.size(), number, base...);
  return result.ec == std::errc() && result.ptr == word.data() + word.size();
}

// A pair of Parse and Show for each type.

void Parse(const std::string& word, bool& value) {
  if (word != "true" && word != "false") Refuse(word, "true or false");
  value = word == "true";
}
std::string Show(bool value) { return value ? "true" : "false"; }

void Parse(const std::string& word, std::int32_t& value) {
  if (std::uint32_t bits; word.starts_with("0x") && ReadNumber(word.substr(2), bits, 16)) {
    value = static_cast<std::int32_t>(bits);
  } else if (!ReadNumber(word, value)) {
    Refuse(word, "a whole number");
  }
}
std::string Show(std::int32_t value) { return std::to_string(value); }

void Parse(const std::string& word, double& value) {
  if (!ReadNumber(word, value) || !std::isfinite(value)) Refuse(word, "a number");
}
std::string Show(double value) { return GBuffer::FromDouble(value).ToStdString(); }

void Parse(const std::string& word, GBuffer& value) { value = GBuffer(word); }
std::string Show(const GBuffer& value) {
  std::ostringstream text;
  text << std::quoted(value.View());
  return text.str();
}

void Parse(const std::string& word, GString& value) { value = GString::FromUTF8(word); }
std::string Show(const GString& value) { return Show(GBuffer(value.ToUTF8())); }

void Parse(const std::string& word, GPathName& value) { value = GPathName(word); }
std::string Show(const GPathName& value) { return Show(value.GetText()); }

// The path of its file.
void Parse(const std::string& word, std::shared_ptr<GmProfile>& value) {
  if (word.empty()) return;
  const GmAcquiredProfile file{GPathName(word)};
  if (file.IsValid()) value = GmShareCopy(*file.GetProfile());
  if (!value) Refuse(word, "a file with a profile");
}
std::string Show(const std::shared_ptr<GmProfile>& value) { return Show(value ? value->GetName() : GString()); }

// Of pages, from 1: "-3" is no page, though it may be meant for the first three.
void Parse(const std::string& word, GRangeSet& value) {
  if (word.empty()) return;
  std::int32_t first = 0, last = 0;
  const bool isRange = value.Parse(GBuffer(word)) == 0;
  value.GetBounds(first, last);
  if (!isRange || (first < 1 && first != GRangeSet::kOpenStart)) Refuse(word, "a range like 1-3,7");
}
std::string Show(const GRangeSet& value) {
  GString text;
  value.ToString(text, 0, GString(","), GString("-"));
  return Show(text);
}

template <class Enum>
requires std::is_enum_v<Enum>
void Parse(const std::string& word, Enum& value) {
  std::int32_t number;
  Parse(word, number);
  value = static_cast<Enum>(number);
}
template <class Enum>
requires std::is_enum_v<Enum> std::string Show(Enum value) { return Show(static_cast<std::int32_t>(value)); }

template <class T>
void Parse(const std::string& word, GTable<T>& list) {
  std::istringstream pieces(word);
  for (std::string piece; std::getline(pieces, piece, ',');) Parse(piece, list.Append(T()));
}
template <class T>
std::string Show(const GTable<T>& list) {
  std::vector<std::string> words;
  for (const T& element : list) words.push_back(Show(element));
  return words.empty() ? "\"\"" : JoinWords(words, ",");
}

template <class... Numbers>
void ParseNumbers(const std::string& word, Numbers&... numbers) {
  GTable<double> list;
  Parse(word, list);
  if (list.GetCount() != sizeof...(numbers))
    Refuse(word, std::to_string(sizeof...(numbers)) + " numbers between commas");
  std::int32_t next = 0;
  ((numbers = list[next++]), ...);
}
void Parse(const std::string& word, GPoint& value) { ParseNumbers(word, value.x, value.y); }
std::string Show(const GPoint& value) { return Show(GTable<double>{value.x, value.y}); }
void Parse(const std::string& word, GSize& value) { ParseNumbers(word, value.width, value.height); }
std::string Show(const GSize& value) { return Show(GTable<double>{value.width, value.height}); }
void Parse(const std::string& word, GRect& value) {
  auto& [left, bottom, right, top] = value;
  ParseNumbers(word, left, bottom, right, top);
}
std::string Show(const GRect& value) {
  const auto& [left, bottom, right, top] = value;
  return Show(GTable<double>{left, bottom, right, top});
}

// Gray, RGB or CMYK, by the number of its components.
void Parse(const std::string& word, GOColor& value) {
  if (word.empty()) return;
  GTable<double> parts;
  Parse(word, parts);
  const bool isInRange = std::ranges::all_of(parts, [](double part) { return part >= 0 && part <= 1; });
  if (isInRange && parts.GetCount() == 1) {
    value = GOColor::Gray(parts[0]);
  } else if (isInRange && parts.GetCount() == 3) {
    value = GOColor::RGB(parts[0], parts[1], parts[2]);
  } else if (isInRange && parts.GetCount() == 4) {
    value = GOColor::CMYK(parts[0], parts[1], parts[2], parts[3]);
  } else {
    Refuse(word, "a color: 1 number for gray, 3 for RGB or 4 for CMYK, from 0 to 1, with commas between them");
  }
}
std::string Show(const GOColor& value) {
  GTable<double> parts;
  for (const double part : value.View()) parts.Append(part);
  return Show(parts);
}

// The name of an installed font. Which characters it needs shows only with the text.
void Parse(const std::string& word, GSharedObject<GOFontResource>& value) {
  if (word.empty()) return;
  value = GOObjectFactory::GetInstance()->CreateFontResourceByName(GString::FromUTF8(word), GAGetDefaultDoc(), {});
  // Documents name it as its program does, whichever of its names stands here.
  if (GFFont program; value && value->GetFont(program))
    value = GOObjectFactory::GetInstance()->CreateFontResourceForFont(program, GAGetDefaultDoc(), {});
  if (!value) Refuse(word, "the name of a font that is installed and may be embedded");
}
std::string Show(const GSharedObject<GOFontResource>& value) {
  return Show(value ? value->GetFontName(true) : GString());
}

template <class... Types>
struct TypeList {
  // Calls `use` with what the value holds, when that is of one of the types.
  template <class Use>
  static void With(const GValue& value, Use use) {
    ((value.Get<Types>() ? use(*value.Get<Types>()) : void()), ...);
  }
};
using WordTypes =
    TypeList<bool, std::int32_t, double, GBuffer, GString, GPathName, GRangeSet, GPoint, GSize, GRect,
             GTable<std::int32_t>, GTable<double>, GTable<GBuffer>, GTable<GString>, GTriState, GOPage::PageBoxType,
             GTable<GOPage::PageBoxType>, GODocument::Binding, GOColorSpaceResource::ColorSpaceType,
             GComparatorBase::Operator, GPositionSupport::Position, GPositionSupport::Alignment,
             GOVSelectHitElement::HitType, std::shared_ptr<GmProfile>, GOColor, GSharedObject<GOFontResource>>;

}  // namespace

GValue ParseValue(const std::string& word, const GValue& model) {
  std::optional<GValue> result;
  WordTypes::With(model, [&]<class T>(const T&) {
    T value{};
    Parse(word, value);
    result.emplace(value);
  });
  if (!result) throw std::runtime_error("no word can give this parameter; name its stored tag instead");
  return *result;
}

std::optional<std::string> ShowValue(const GValue& value) {
  std::optional<std::string> word;
  WordTypes::With(value, [&](const auto& held) { word = Show(held); });
  return word;
}

std::string JoinWords(const std::vector<std::string>& words, const std::string& between) {
  std::string text;
  for (const std::string& word : words) text += (&word == words.data() ? "" : between) + word;
  return text;
}
