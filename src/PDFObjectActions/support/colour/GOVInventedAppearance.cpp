/*
 * Converts the colours from which viewers draw an annotation themselves: its border and interior,
 * the look of a widget, and the colour operators in its text string. Arrays go through
 * ConvertEntry directly, and operands of the text are put into an array first, so that both follow
 * the same rules. An entry is written back only if its colour changed, and the answer tells
 * whether that happened anywhere.
 */
#include "PDFObjectActions/support/colour/GOVInventedAppearance.h"

#include <algorithm>
#include <sstream>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAScalars.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// The index serves in both directions: it tells how many operands stand before an operator, and a
// converted colour of 4 components finds "k" by its count.
constexpr const char* kFillOperators[] = {"", "g", "", "rg", "k"};  // by the number of components

// Null for one that stays.
GAArray ConvertEntry(const GOAnnotation& annotation, const GAObject& entry, const GOColorSpaceRef& target) {
  GOColor color;
  GAArray array;
  // What isn't an array, or can't be read as a colour, ends up as null as well, so the callers
  // treat it like a colour that needs no change.
  if (!entry.Is(kGAArray) || !annotation.ColorFromArray(GAArray::FromObject(entry), color)) return array;
  bool changed = false;
  const std::unique_ptr<GOColor> converted =
      GOConvertColor(color, target, GOConversionSettings::For(GOColorUse::kPath), &changed);
  if (changed) annotation.ColorToArray(*converted, array);
  return array;
}

bool ConvertEntries(const GOAnnotation& annotation, const GADict& dict, std::initializer_list<GInternedName> keys,
                    const GOColorSpaceRef& target) {
  bool changed = false;
  for (const GInternedName& key : keys) {
    const GAArray array = ConvertEntry(annotation, dict.Get(key), target);
    if (array.IsNull()) continue;
    dict.Put(key, array);
    changed = true;
  }
  return changed;
}

// The operators that begin the text of a field or a note: "/Helv 10 Tf 1 0 0 rg".
bool ConvertTextColor(const GOAnnotation& annotation, const GOColorSpaceRef& target) {
  const GADict& dict = annotation.GetDictionary();
  const bool isField = annotation.GetKind() == GOAnnotation::kWidget;
  const GAObject entry = isField ? GOVFindTextEntry(dict, "DA"_name) : dict.Get("DA"_name);
  if (!entry.Is(kGAString)) return false;
  std::istringstream text(GAString::FromObject(entry).GetBytes().ToStdString());
  std::vector<std::string> words;
  bool changed = false;
  // The word is appended after the body, also after a continue, so words holds just what stands
  // before it. In the example, "rg" finds six words, takes the last three as operands, replaces
  // them by four numbers for a CMYK target and goes in itself as "k".
  for (std::string word; text >> word; words.push_back(word)) {
    const auto found = std::ranges::find(kFillOperators, word);
    const auto count = found - std::begin(kFillOperators);
    if (found == std::end(kFillOperators) || std::ssize(words) < count) continue;
    const GAArray numbers(dict.GetDoc());
    for (auto at = words.end() - count; at != words.end(); ++at) {
      numbers.Append(GANumber(dict.GetDoc(), GBuffer(*at).ToDouble()));
    }
    const GAArray converted = ConvertEntry(annotation, numbers, target);
    if (converted.IsNull()) continue;
    words.resize(words.size() - count);
    for (std::int32_t i = 0; i < converted.GetCount(); ++i) {
      GBuffer number;
      AppendNumber(number, converted.GetNumberAt(i).GetDouble());
      words.push_back(number.ToStdString());
    }
    word = kFillOperators[converted.GetCount()];
    changed = true;
  }
  if (!changed) return false;
  std::string joined;
  for (const std::string& word : words) joined += (joined.empty() ? "" : " ") + word;
  // The string goes into the annotation's own dictionary, wherever GOVFindTextEntry has found the
  // old one.
  dict.Put("DA"_name, GAString(dict.GetDoc(), GBuffer(joined)));
  return true;
}

}  // namespace

bool GOVConvertInventedAppearance(GOAnnotation& annotation, const GOColorSpaceRef& target) {
  const GADict& dict = annotation.GetDictionary();
  const bool isDrawn = !(annotation.GetKind() & (GOAnnotation::kLink | GOAnnotation::kPopup));
  if (!target || !target->IsDevice() || !isDrawn) return false;
  const bool isDrawnAnew =
      annotation.GetKind() == GOAnnotation::kWidget && GOVWrittenField::AreDrawnByViewers(dict.GetDoc());
  GAStream appearance;
  // An appearance that exists is what viewers show, so the entries don't matter then, except for
  // widgets that viewers draw anew.
  if (!isDrawnAnew && annotation.GetAppearanceStream(GOAnnotation::kNormal, GBuffer(), appearance)) return false;
  bool changed = ConvertEntries(annotation, dict, {"C"_name, "IC"_name}, target);
  if (const GAObject look = dict.Get("MK"_name); look.Is(kGADict)) {
    changed |= ConvertEntries(annotation, GADict::FromObject(look), {"BC"_name, "BG"_name}, target);
  }
  // The call stands first because || would skip it once changed is true, and the text would keep
  // its old colour.
  return ConvertTextColor(annotation, target) || changed;
}
