/*
 * Gives a text a copy of its TrueType font with a rebuilt program and, where needed, a new
 * encoding. Replace makes the copy: it collects the codes whose glyph is certain, has GiveProgram
 * subset the program to them, compares the outlines and writes the encoding. ChangeTextBase then
 * uses the copy for texts that keep to those codes. Replacements, programs and tags are shared by
 * the texts until EndRun.
 */
#include "PDFObjectActions/fixes/fonts/GOVChangeTrueTypeEncoding.h"

#include <algorithm>

#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"

GOVChangeTrueTypeEncoding::GOVChangeTrueTypeEncoding()
    : GOVClass({.name = kName, .finding = kFinding, .certify = GOVCertify::kFont, .kinds = kGOVAllTexts}) {}

bool GOVChangeTrueTypeEncoding::GiveProgram(GOFontResource& font, const GFCodeMap& codes) {
  GAStream old, made;
  // The old stream has to be fetched now, since the subsetter puts another in its place.
  if (!font.GetFontFile(old)) return false;
  GFSubsetter subsetter(font.GetFontRef(), GOEncodeFontName(GOVGetFontName(font)).ToStdString(), &*tags_);
  subsetter.SetCodeMap(codes);
  const auto known = std::ranges::find_if(
      *programs_, [&](const Program& program) { return program.old == old && program.codes == codes; });
  // The same old stream with the same codes gives the same program, so this copy takes the name
  // and stream made before instead of adding one more to the document.
  if (known != programs_->end()) return font.ApplySubset(subsetter, known->name, known->made);
  if (!font.ApplySubsetter(subsetter) || !font.GetFontFile(made)) return false;
  programs_->push_back({old, codes, font.GetFontName(false), made});
  return true;
}

GOVChangeTrueTypeEncoding::Replacement GOVChangeTrueTypeEncoding::Replace(const GOFontResource& font) {
  GFFont program;
  if (font.GetFontKind() != GOFontResource::kTrueType || font.IsMarked() || !font.IsEmbedded() ||
      !font.GetFont(program) || !GFFontTrueType::CanHold(program))
    return {};
  const bool isSymbolic = font.HasFlags(GOFontResource::kSymbolic);
  GFEncodingSimple old(*static_cast<const GOSimpleFontResource&>(font).GetSimpleEncoding());
  Replacement result{GFGetCertainGlyphs(old, isSymbolic), GOVCopyFont(font)};
  if (result.codes.empty() || !GiveProgram(*result.font, result.codes)) return {};
  const GFFont made = result.font->GetFontRef();
  const auto isChanged = [&](const auto& entry) {  // a damaged program may be read otherwise
    const auto gid = static_cast<std::int32_t>(entry.second);
    return !(program.GetGlyph(gid).GetOutline() == made.GetGlyph(gid).GetOutline());
  };
  if (std::ranges::any_of(result.codes, isChanged)) return {};
  const GADict dict = result.font->GetDictionary();
  // There is nothing to rewrite for a symbolic font without an Encoding entry: its codes already
  // go straight to the program.
  if (isSymbolic && dict.Get("Encoding"_name).IsNull()) return result;
  GFCMapUnicode texts;
  GBuffer units;
  const auto isUntold = [&](const auto& entry) {
    return !texts.GetUnicodeForCode(GCharCode(static_cast<std::uint8_t>(entry.first)), units);
  };
  // One code without text is enough to have the map renewed: the encoding written below has no
  // differences, so glyph names can't supply the characters any more.
  if (!old.QueryToUnicodeCMap(texts) || std::ranges::any_of(result.codes, isUntold)) {
    GFRenewToUnicodeCMap(old);
    old.QueryToUnicodeCMap(texts);
  }
  GFEncodingSimple encoding;
  encoding.SetBaseEncodingName(GBuffer(kBuiltInEncodingName));
  encoding.SetToUnicodeCMap(texts);
  GOWriteSimpleEncoding(dict, encoding);
  result.font->ResetCaches();
  return result;
}

GOVEdit::Result GOVChangeTrueTypeEncoding::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  const Replacement& replacement = replacements_->Get(*font, [&] { return Replace(*font); });
  // With codes 65 and 66 certain, a text that shows 65 and 67 keeps its old font as a whole.
  if (!replacement.font ||
      GOVAnyCode(text, [&](const GCharCode& code) { return !replacement.codes.contains(code.ToNumber()); }))
    return kUnchanged;
  text.SetFont(replacement.font);
  Finding().Value("FontName", GOVGetFontName(*font));
  return kChanged;
}
