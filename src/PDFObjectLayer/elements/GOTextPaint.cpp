#include "PDFObjectLayer/elements/GOTextPaint.h"

#include <algorithm>
#include <bitset>
#include <cstdint>
#include <tuple>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOType3FontResource.h"

namespace {

// A glyph may draw itself, and others that ask about others without end, through its forms.
class LookInside : GNonCopyable {
 public:
  explicit LookInside(const GOType3GlyphContent& glyph)
      : isAllowed_(Open().size() < kDeepest && std::find(Open().begin(), Open().end(), &glyph) == Open().end()) {
    Open().push_back(&glyph);
  }
  ~LookInside() { Open().pop_back(); }
  bool IsAllowed() const { return isAllowed_; }

 private:
  static constexpr std::size_t kDeepest = 8;  // each level looks twice into the next
  static std::vector<const GOType3GlyphContent*>& Open() {
    static std::vector<const GOType3GlyphContent*> glyphs;
    return glyphs;
  }

  const bool isAllowed_;
};

// Forms are read later than the glyph that draws them, so it can't know what they do.
bool FormsUseInherited(GOType3GlyphContent& glyph, bool isFill) {
  for (std::int32_t i = 0; i < glyph.GetObjectCount(); ++i) {
    if (!glyph.GetObjectAt(i).IsKind(GOObjectKind::kForm)) continue;
    auto& form = static_cast<GOForm&>(glyph.GetObjectAt(i));
    const GOGraphicsState state = form.GetInitialGraphicsState();
    if (!(isFill ? glyph.InheritsFill(state.GetFillColor()) : glyph.InheritsStroke(state.GetStrokeColor()))) continue;
    form.ReadContent();
    if (isFill ? form.UsesInheritedFill() : form.UsesInheritedStroke()) return true;
  }
  return false;
}

}  // namespace

bool GOShowsDrawings(const GOText& text) {
  return text.GetFont() && text.GetFont()->GetFontKind() == GOFontResource::kType3;
}

GOTextPaint::GOTextPaint(const GOText& text) : isFilled(text.IsFilled()), isStroked(text.IsStroked()) {
  if (!GOShowsDrawings(text) || (!isFilled && !isStroked)) return;
  GOFontResource* const resource = text.GetFont().Get();
  // One visitor after the other asks about the same text.
  static std::tuple<std::uint32_t, std::uint32_t, bool, bool> lastText;
  static bool lastFilled, lastStroked;
  const std::tuple asked(text.GetCreationNumber(), resource->GetCreationNumber(), isFilled, isStroked);
  if (asked != lastText) {
    Look(text, static_cast<GOType3FontResource&>(*resource));
    lastText = asked, lastFilled = isFilled, lastStroked = isStroked;
  }
  isFilled = lastFilled, isStroked = lastStroked;
}

GOTextPaint GOTextPaint::AtMost(const GOText& text) {
  GOTextPaint paint(text.IsFilled(), text.IsStroked());
  if (!GOShowsDrawings(text) || (!paint.isFilled && !paint.isStroked)) return paint;
  paint.isFilled = true;
  if (paint.isStroked) return paint;
  try {
    paint.isStroked = GOTextPaint(text).isStroked;
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    paint.isStroked = true;
  }
  return paint;
}

void GOTextPaint::Look(const GOText& text, GOType3FontResource& font) {
  isFilled = isStroked = false;
  std::bitset<UINT8_MAX + 1> seen;
  for (std::int32_t i = 0; i < text.GetStringCount(); ++i) {
    for (const char byte : text.GetString(i)) {
      const auto code = static_cast<std::uint8_t>(byte);
      if (seen.test(code)) continue;
      seen.set(code);
      GOType3GlyphContent* const glyph = font.GetGlyphContentForCode(code);
      if (!glyph) continue;
      const LookInside look(*glyph);
      if (!look.IsAllowed()) return void(isFilled = isStroked = true);  // as far as anybody can tell
      isFilled |= glyph->IsShapeOnly() || glyph->UsesInheritedFill() || FormsUseInherited(*glyph, true);
      isStroked |= !glyph->IsShapeOnly() && (glyph->UsesInheritedStroke() || FormsUseInherited(*glyph, false));
      if (isFilled && isStroked) return;
    }
  }
}
