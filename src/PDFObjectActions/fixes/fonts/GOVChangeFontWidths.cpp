/*
 * Gives a text's font the widths of its embedded program and makes up the difference with
 * adjustments between the glyphs. ChangeTextBase gets a pair of fonts, before and after, through
 * corrections_, which Correct fills; it measures the shown glyphs in both and then sets the
 * second. Correct first lets CompleteProgram bring the program in line with the dictionary, and
 * writes the program's widths into a dictionary only where that doesn't settle it. The pairs and
 * the memo of wrong codes last until EndRun.
 */
#include "PDFObjectActions/fixes/fonts/GOVChangeFontWidths.h"

#include <map>
#include <set>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/cmaps/GFCMapCIDIterator.h"
#include "FontLayer/subsetting/GFTrueTypeWidths.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"

namespace {

// ReportLab cuts the program's table of widths short, so that the last glyphs have that of another: in Japanese text
// these are nearly all. The dictionary has the true ones then. Adjustments in their place would stand between the
// letters of a word, which nobody finds any more.
bool CompleteProgram(GOFontResource& font) {
  GFFont program;
  if (font.GetFontKind() != GOFontResource::kTrueType || font.IsEmbeddedOpenType() || !font.GetFont(program) ||
      !GFFontTrueType::CanHold(program)) {
    return false;
  }
  const auto encoding = static_cast<const GOSimpleFontResource&>(font).GetSimpleEncoding();
  std::map<std::int32_t, double> widths;
  std::set<std::int32_t> ambiguous;
  for (int i = 0; i <= UINT8_MAX; ++i) {
    const GCharCode code(static_cast<std::uint8_t>(i));
    const double width = font.GetDisplacement(code).x;
    std::int32_t gid = 0;
    if (width <= 0 || encoding->CheckGlyph(code) != GFEncoding::kGlyphPresent || !encoding->GetGlyphID(code, gid))
      continue;
    // Two codes may show one glyph. If code 65 puts 0.5 for glyph 5 and code 97 comes with 0.6,
    // emplace keeps the 0.5, the comparison fails, and glyph 5 counts as ambiguous, since a
    // program has one width for a glyph.
    if (!GDoubleEqual(widths.emplace(gid, width).first->second, width)) ambiguous.insert(gid);
  }
  // Erasing waits until the loop is done; otherwise a third code for the same glyph would put it
  // back in.
  for (const std::int32_t gid : ambiguous) widths.erase(gid);

  GInternedName kind;
  GBuffer bytes;
  GInStreamReadAll(*program.GetFontProgram(kind), bytes);
  GMemoryInStream changed(GFChangeLastWidths(bytes.View(), widths));
  if (changed.GetLength() == 0) return false;
  return GOTryFontStep([&] {
    const GADict dict = font.GetDictionary();
    // The stream is made before the descriptor is replaced, so that a failure here leaves the
    // font's dictionary as it was.
    const GAStream stream = GOCreateFontFile(dict.GetDoc(), changed, program.HasOriginMark(), kind, false).stream;
    // Another font with the same descriptor may have other widths, or show other glyphs.
    dict.Put("FontDescriptor"_name, GOCopyDict(dict.GetDict("FontDescriptor"_name), kGAIndirect));
    font.SetFontFile(stream);
  });
}

}  // namespace

GOVChangeFontWidths::GOVChangeFontWidths(Unfinished unfinished)
    : GOVClass({.id = 4508,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kFont | GOVCertify::kGeometry,
                .kinds = kGOVAllTexts}),
      unfinished_(unfinished) {}

bool GOVChangeFontWidths::HasWrongWidths(const GOFontResource& font) {
  if (!font.IsEmbedded() || font.IsVertical() || !font.HasFont()) return false;
  if (font.GetFontKind() == GOFontResource::kType0) {
    for (GFCMapCIDIterator i(static_cast<const GOType0FontResource&>(font).GetCMap()); i.Next();) {
      if (GOVHasWrongWidth(font, i.GetCode())) return true;
    }
  } else {
    for (int code = 0; code <= UINT8_MAX; ++code) {
      if (GOVHasWrongWidth(font, GCharCode(static_cast<std::uint8_t>(code)))) return true;
    }
  }
  return false;
}

bool GOVChangeFontWidths::ShowsWrongWidth(const GOTextBase& text, const GOFontResource& font) {
  return font.HasFont() &&
         wrongCodes_->FindFault(text, [&](const GCharCode& code) { return GOVHasWrongWidth(font, code); });
}

// An empty pair leaves the texts alone. The same font twice means that its program was completed,
// so that ChangeTextBase finds no differences to make up. Otherwise the two are the font and a
// copy, with the new widths in after.
GOVChangeFontWidths::Correction GOVChangeFontWidths::Correct(const GSharedObject<GOFontResource>& font) {
  if (!HasWrongWidths(*font)) return {};
  if (font->IsMarked() && unfinished_ == Unfinished::kRefuse) {
    Failure(kBeingSubset);
    return {};
  }
  // All that uses the font looks as before, so it needs no copy.
  if (!font->IsMarked() && CompleteProgram(*font) && !HasWrongWidths(*font)) return {font, font};
  Correction correction{font, GOVCopyFont(*font)};
  // The copy was taken before any width is written, so it can stand for the old state while the
  // marked font itself gets the new widths.
  if (font->IsMarked()) std::swap(correction.before, correction.after);
  GOFontResource& changed = *correction.after;
  if (const auto* composite = dynamic_cast<const GOType0FontResource*>(&changed)) {
    GOWriteCIDWidths(composite->GetDescendantFont(), *composite->GetCompositeEncoding());
  } else {
    GOWriteSimpleWidths(changed.GetDictionary(),
                        *static_cast<const GOSimpleFontResource&>(changed).GetSimpleEncoding());
  }
  // ChangeTextBase measures with this font next and has to get the widths just written, not ones
  // kept from earlier.
  changed.ResetCaches();
  return correction;
}

GOVEdit::Result GOVChangeFontWidths::ChangeTextBase(GOTextBase& text) {
  struct Growth {
    std::int32_t string, end;
    double amount;
  };
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  if (unfinished_ == Unfinished::kCorrect && !font->IsMarked() && !ShowsWrongWidth(text, *font)) return kUnchanged;
  const Correction& correction = corrections_->Get(*font, [&] { return Correct(font); });
  if (!correction.after) return kUnchanged;

  std::vector<Growth> growths;
  for (GOTextIterator glyph(text); glyph.Next();) {
    const GCharCode& code = glyph.GetCharCode();
    // If a one-byte code at offset 3 was 0.5 wide and is now 0.6, the entry is end 4 and amount
    // 0.1: the adjustment goes behind the glyph that grew.
    const double amount = correction.after->GetDisplacement(code).x - correction.before->GetDisplacement(code).x;
    if (!GDoubleEqual(amount, 0))
      growths.push_back({glyph.GetStringIndex(), glyph.GetByteOffset() + code.GetLength(), amount});
  }
  // From the end, since each may cut its string in two.
  for (auto i = growths.rbegin(); i != growths.rend(); ++i) text.InsertAdjustmentAt(i->string, i->end, i->amount);
  text.SetFont(correction.after);
  return Changed();
}

const GOVRegistration<GOVChangeFontWidths> kRegisterChangeFontWidths;
