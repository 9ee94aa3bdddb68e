/*
 * Reads and writes the settings of one layout section as typed values. Reading goes through
 * GetString, which takes the variant of the key that ResolveKey finds first, and the other getters
 * parse that text, so a missing key reaches them as empty text. Default values are turned into
 * text and end in SetDefaultVariant, which leaves alone what is already there. Lists, points and
 * colours share one form, numbers with blanks between them.
 */
#include "ReportGenerationLayer/layout/GrLayoutValues.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "ReportDatabaseLayer/values/GrReportText.h"

namespace {

// The position of a word is the value of its GrLayoutAlignment, for reading and for writing, so
// the two must keep one order.
constexpr const char* kAlignmentWords[] = {"left", "center", "right"};

// Layouts hold their font names only under this platform's word, wherever they are used.
std::string MakeKeyVariant(std::string_view key, bool forPlatform, bool forLanguage) {
  GString language;
  if (forLanguage) GetCurrentLanguage(language);
  return (forPlatform ? "OSX" : "") + std::string(key) + language.ToUTF8();
}

}  // namespace

std::optional<std::string> GrLayoutValues::ResolveKey(Key key) const {
  // The platform counts for more than the language: with "OSXFontName" and "FontNamejaJA" both
  // there, the first wins.
  for (const bool forPlatform : {true, false}) {
    for (const bool forLanguage : {true, false}) {
      std::string variant = MakeKeyVariant(key, forPlatform, forLanguage);
      if (settings_.HasValue(section_, variant)) return variant;
    }
  }
  return {};
}

GString GrLayoutValues::GetString(Key key) const {
  const std::optional<std::string> variant = ResolveKey(key);
  return variant ? settings_.GetValue(section_, *variant) : GString();
}

bool GrLayoutValues::GetBool(Key key) const { return GetString(key) == GString("true"); }

std::int32_t GrLayoutValues::GetLong(Key key, std::int32_t orElse) const {
  const GString text = GetString(key);
  // Only empty text gives orElse; other text goes to ToLong, whether it is a number or not.
  return text.IsEmpty() ? orElse : text.ToLong();
}

GTable<double> GrLayoutValues::GetDoubleList(Key key) const {
  GTable<GString> pieces;
  GetString(key).Split(GString(" "), pieces, false);
  GTable<double> numbers;
  for (const GString& piece : pieces) numbers.Append(piece.ToDouble());
  return numbers;
}

GPoint GrLayoutValues::GetPoint(Key key) const {
  const GTable<double> numbers = GetDoubleList(key);
  // A missing number is 0, so "550" gives (550, 0); numbers after the second are ignored.
  return {numbers.GetCount() > 0 ? numbers[0] : 0, numbers.GetCount() > 1 ? numbers[1] : 0};
}

GOColor GrLayoutValues::GetColor(Key key) const {
  GTable<double> parts = GetDoubleList(key);
  // "150 50 0" becomes 1, 0.5 and 0.
  for (double& part : parts) part = std::clamp(part / 100, 0.0, 1.0);
  if (parts.GetCount() == 3) return GOColor::RGB(parts[0], parts[1], parts[2]);
  if (parts.GetCount() == 4) return GOColor::CMYK(parts[0], parts[1], parts[2], parts[3]);
  return GOColor::Gray(parts.GetCount() == 1 ? parts[0] : 0);
}

GrLayoutAlignment GrLayoutValues::GetAlignment(Key key) const {
  const std::string word = GetString(key).ToUTF8();
  const auto found = std::find(std::begin(kAlignmentWords), std::end(kAlignmentWords), word);
  return found == std::end(kAlignmentWords) ? GrLayoutAlignment::kLeft
                                            : static_cast<GrLayoutAlignment>(found - kAlignmentWords);
}

void GrLayoutValues::SetDefaultVariant(Key key, const GString& text, bool forPlatform, bool forLanguage) {
  // Any variant stops the write, not just the one asked for: where "FontName" is there,
  // "OSXFontNamejaJA" is not added and can't take its place.
  if (!ResolveKey(key)) settings_.SetValue(section_, MakeKeyVariant(key, forPlatform, forLanguage), text);
}

void GrLayoutValues::SetDefaultDoubleList(Key key, std::span<const double> numbers) {
  GString text, number;
  for (const double value : numbers) {
    number.AssignDoubleAuto(value);
    GrAppendListed(number, " ", text);
  }
  SetDefaultString(key, text);
}

void GrLayoutValues::SetDefaultPoint(Key key, const GPoint& point) {
  const double numbers[] = {point.x, point.y};
  SetDefaultDoubleList(key, numbers);
}

void GrLayoutValues::SetDefaultAlignment(Key key, GrLayoutAlignment alignment) {
  SetDefaultString(key, GString(kAlignmentWords[static_cast<std::size_t>(alignment)]));
}
