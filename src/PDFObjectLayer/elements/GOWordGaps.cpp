#include "PDFObjectLayer/elements/GOWordGaps.h"

#include <cmath>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "FontLayer/encodings/GFEncoding.h"
#include "PDFObjectLayer/elements/GOTextImp.h"

namespace {

GTable<GCharCode> SplitForGaps(const GFEncoding& encoding, std::string_view string) {
  GTable<GCharCode> codes;
  encoding.SplitCodes(GBuffer(string), codes);
  return codes;
}

int IsWidened(const GCharCode& code) { return code.View() == " " ? 1 : 0; }

}  // namespace

void GOKeepWordGaps(GOTextImp& strings, const GFEncoding& encoding, const GOTextImp& before,
                    const GFEncoding& encodingBefore, double wordSpacing) {
  if (wordSpacing == 0 || !std::isfinite(wordSpacing) || strings.GetStringCount() != before.GetStringCount()) return;
  // From the end, so that the strings in front keep their places.
  for (std::int32_t i = strings.GetStringCount() - 1; i >= 0; --i) {
    const GTable<GCharCode> codes = SplitForGaps(encoding, strings.GetString(i));
    const GTable<GCharCode> old = SplitForGaps(encodingBefore, before.GetString(i));
    if (codes.GetCount() != old.GetCount()) continue;
    std::size_t end = strings.GetString(i).size();
    for (std::int32_t k = codes.GetCount() - 1; k >= 0; end -= codes[k--].View().size()) {
      const int lost = IsWidened(old[k]) - IsWidened(codes[k]);
      if (lost == 0) continue;
      const std::string string(strings.GetString(i));
      if (end < string.size()) {
        strings.InsertStringAt(i + 1, std::string_view(string).substr(end), 0);
        strings.SetString(i, std::string_view(string).substr(0, end));
      }
      strings.SetAdjustment(i + 1, strings.GetAdjustment(i + 1) - lost * wordSpacing);
    }
  }
}
