/*
 * Multiplies the sizes that the dictionary of an annotation states for its drawing, namely line
 * widths, dashes, insets and the font size, by one factor. The helpers build scaled copies and
 * leave the old objects as they are, since others may refer to them. GOVScaleDrawnSizes reads the
 * entries, lets the helpers scale them and puts each result back under a change guard.
 */
#include "PDFObjectActions/support/annotations/GOVScaleDrawnSizes.h"

#include <cmath>
#include <sstream>
#include <string>

#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GODictCopy.h"

namespace {

GAObject ScaleNumber(const GAObject& number, double factor) {
  return GANumber(number.GetDoc(), GANumber::FromObject(number).GetDouble() * factor);
}

// A new array; other members stay, and so do arrays in the array unless they are asked for.
GAArray ScaleNumbers(const GAArray& array, double factor, bool within = false) {
  const GAArray scaled(array.GetDoc());
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    const GAObject member = array.GetAt(i);
    if (member.Is(kGANumber)) {
      scaled.Append(ScaleNumber(member, factor));
    } else if (within && member.Is(kGAArray)) {
      // One level deep, as the flag is not passed on. By a factor of 2, a "Border" of [0 0 1 [3
      // 2]] becomes [0 0 2 [6 4]].
      scaled.Append(ScaleNumbers(GAArray::FromObject(member), factor));
    } else {
      scaled.Append(member);
    }
  }
  return scaled;
}

GADict ScaleLine(const GADict& style, double factor) {
  const GADict scaled = GOCopyDict(style, kGADirect);
  const GAObject width = style.Get("W"_name), dash = style.Get("D"_name);
  // A missing width means 1, so the factor itself is the scaled width.
  scaled.Put("W"_name, width.Is(kGANumber) ? ScaleNumber(width, factor) : GANumber(style.GetDoc(), factor));
  if (dash.Is(kGAArray)) scaled.Put("D"_name, ScaleNumbers(GAArray::FromObject(dash), factor));
  return scaled;
}

// The line is one unit wide where nothing is said.
bool HasUsualLine(const GOAnnotation& annotation) {
  // The kinds are single bits, so one mask tests for several. Other annotations, such as fields,
  // have a line only if "MK" names a colour for it.
  constexpr std::uint32_t kDrawn = GOAnnotation::kFreeText | GOAnnotation::kLine | GOAnnotation::kSquare |
                                   GOAnnotation::kCircle | GOAnnotation::kInk | GOAnnotation::kPolygon |
                                   GOAnnotation::kPolyLine;
  const GAObject look = annotation.GetDictionary().Get("MK"_name);
  return (annotation.GetKind() & kDrawn) != 0 || (look.Is(kGADict) && GADict::FromObject(look).Contains("BC"_name));
}

// The operators that begin a text: "/Helv 10 Tf 0 g". A size of 0 leaves it to the viewer. The null object when they
// stay.
GAObject ScaleText(const GAObject& operators, double factor) {
  if (!operators.Is(kGAString)) return {};
  std::istringstream text(GAString::FromObject(operators).GetBytes().ToStdString());
  std::string joined, before;
  bool changed = false;
  const auto put = [&](const std::string& word) { joined += (joined.empty() ? "" : " ") + word; };
  for (std::string word; text >> word; before = word) {
    // The size is the word just before "Tf". A 0 stays, for it leaves the size to the viewer.
    const double size = word == "Tf" ? GBuffer(before).ToDouble() : 0;
    if (size != 0) {
      GBuffer scaled;
      AppendNumber(scaled, size * factor);
      // The size was the last word joined, so cutting its length off the end removes just that.
      // With "/Helv 10" and a factor of 2 this leaves "/Helv ", to which "20" is added before "Tf"
      // follows.
      joined.resize(joined.size() - before.size());
      joined += scaled.ToStdString();
      changed = true;
    }
    put(word);
  }
  return changed ? GAObject(GAString(operators.GetDoc(), GBuffer(joined))) : GAObject();
}

GAObject FindTextOperators(const GOAnnotation& annotation) {
  const GADict& dict = annotation.GetDictionary();
  return annotation.GetKind() == GOAnnotation::kWidget ? GOVFindTextEntry(dict, "DA"_name) : dict.Get("DA"_name);
}

}  // namespace

void GOVScaleDrawnSizes(GOAnnotation& annotation, double factor) {
  // Leaves out 0, infinity and what is not a number, which would spoil the sizes, and 1, which
  // changes nothing.
  if (!std::isnormal(factor) || GDoubleEqual(factor, 1)) return;
  const GADict& dict = annotation.GetDictionary();
  const auto put = [&](const GInternedName& key, const GAObject& value) {
    // A null value means that the entry stays, so no change is announced.
    if (value.IsNull()) return;
    // The guard has to exist before the entry changes and lasts until the lambda ends.
    const GOAnnotChangeGuard change(annotation, key);
    dict.Put(key, value);
  };
  const GAObject style = dict.Get("BS"_name), border = dict.Get("Border"_name), inset = dict.Get("RD"_name);
  if (border.Is(kGAArray)) put("Border"_name, ScaleNumbers(GAArray::FromObject(border), factor, /*within=*/true));
  if (style.Is(kGADict)) {
    put("BS"_name, ScaleLine(GADict::FromObject(style), factor));
  } else if (!border.Is(kGAArray) && HasUsualLine(annotation)) {
    // The usual line is nowhere written down, so it would stay 1 wide; a new style states the
    // scaled width.
    put("BS"_name, ScaleLine(GADict(dict.GetDoc()), factor));
  }
  if (inset.Is(kGAArray)) put("RD"_name, ScaleNumbers(GAArray::FromObject(inset), factor));
  // The operators of a widget may come from elsewhere than its own dictionary. The scaled ones go
  // into the widget itself, so that other fields keep their size.
  put("DA"_name, ScaleText(FindTextOperators(annotation), factor));
}
