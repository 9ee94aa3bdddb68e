/*
 * Reads and writes fonts whose codes are single bytes. The encoding is built on demand from the
 * dictionary and the font program, if there is one, and then kept; glyph lookups and searches by
 * glyph name go through it. Widths come from the dictionary first, then from the glyph, then from
 * a similar standard font, and are kept code by code. Both caches mirror the dictionary, so
 * methods that change the entries behind them must drop or replace them.
 */
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"

#include <algorithm>
#include <limits>

#include "FontLayer/encodings/GFSimpleSetup.h"
#include "FontLayer/fonts/GFFontNames.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// A number sets the code and each name after it takes the next one: [65 /A /B 97 /a] names 65, 66
// and 97. The code wraps from 255 to 0, and elements of other types are skipped without using up a
// code.
void ReadEncodingDifferences(const GAArray& array, GFEncodingSimple::Differences& differences) {
  std::uint8_t code = 255;
  GAArrayIterator elements(array);
  for (GAObject element; elements.Next(element);) {
    if (element.Is(kGANumber)) {
      code = static_cast<std::uint8_t>(GANumber::FromObject(element).GetInteger());
    } else if (element.Is(kGAName)) {
      differences.Put(code++, GAName::FromObject(element).GetName().GetText());
    }
  }
}

// Whether viewers have the font themselves and know that it has no letters, whatever its encoding and its flags say.
bool IsStandardFontOfSigns(const GOSimpleFontResource& font) {
  const GOFontResource::FontKind kind = font.GetFontKind();
  if (font.IsEmbedded() || (kind != GOFontResource::kType1 && kind != GOFontResource::kTrueType)) return false;
  const std::string name = GFNormalizeFontNameUTF8(font.FindFontName().ToUTF8());
  return name == "symbol" || name == "zapfdingbats";
}

// As viewers do for a font that is not there and doesn't state its widths either.
std::optional<double> GetNearestStandardWidth(const GOSimpleFontResource& font, std::uint8_t code) {
  constexpr std::int32_t kByAnyMap = 2;
  // The last alias is that of the library's own copy.
  const GString name = GOGetStandardFontAliases(GOFindNearestStandardFont(font.FindFontName(), font.GetFlags())).back();
  GFFont standard;
  GBuffer glyph;
  std::int32_t gid;
  // Needs the library's font, a glyph name for the code and a glyph of that name, in this order.
  // If one is lacking there is no width, and the caller turns to the missing width.
  if (!GOObjectFactory::GetInstance()->FindFontByName(name, GOFontResourceKind::kType1, standard) ||
      !font.GetSimpleEncoding()->GetGlyphNameForByte(code, glyph) || !standard.GetGlyphIDByName(glyph, kByAnyMap, gid))
    return std::nullopt;
  return standard.GetGlyph(gid).GetWidth();
}

// Programs from macOS have these under codes that MacRomanEncoding leaves out, or gives to the currency sign. Without
// the program, viewers find them only by name. Null where there are none.
GSharedObject<GFEncodingSimple> NameSignsOfMacOS(const GFEncodingSimple& encoding) {
  constexpr std::pair<std::uint8_t, const char*> kSigns[] = {
      {173, "notequal"},  {176, "infinity"},    {178, "lessequal"}, {179, "greaterequal"}, {182, "partialdiff"},
      {183, "summation"}, {184, "product"},     {185, "pi"},        {186, "integral"},     {189, "Omega"},
      {195, "radical"},   {197, "approxequal"}, {198, "Delta"},     {215, "lozenge"},      {219, "Euro"}};
  GSharedObject<GFEncodingSimple> named;
  GBuffer sign;
  // Code 219 tells the two cases apart: only if it already stands for the Euro, not for the
  // currency sign, are the other signs looked at.
  if (encoding.GetBaseEncodingName() != "MacRomanEncoding" || !encoding.GetGlyphNameForByte(219, sign) ||
      sign != "Euro")
    return named;
  for (const auto& [code, name] : kSigns) {
    std::int32_t gid;
    // A code that already has a difference keeps it, and one for which the program has no glyph
    // gets no name.
    if (encoding.GetDifferences().Contains(code) || !encoding.GetGlyphID(GCharCode(code), gid)) continue;
    // The copy is made at the first sign found. The encoding passed in may be the cached one,
    // which must not change here.
    if (!named) named = GMakeShared<GFEncodingSimple>(encoding);
    named->SetDifference(code, GBuffer(name));
  }
  return named;
}

}  // namespace

GAObject GOSimpleFontResource::GetFontDescriptor() const { return GetDictionary().Get("FontDescriptor"_name); }

GADict GOSimpleFontResource::GetFontDescriptorDict() {
  if (const GAObject descriptor = GetFontDescriptor(); !descriptor.IsNull()) return GADict::FromObject(descriptor);
  const GADict made = GOEnsureFontDescriptor(GetDictionary(), *GetSimpleEncoding());
  // Widths read so far may have used 0 for want of a descriptor; the new one can state another
  // missing width.
  widths_.reset();
  return made;
}

GAStream GOSimpleFontResource::FindFontFile(const GADict& descriptor) const {
  const GAStream file = GOGetFontStream(descriptor, "FontFile"_name);
  return file.IsValid() ? file : GOGetFontStream(descriptor, "FontFile3"_name);
}

void GOSimpleFontResource::SetFontName(const GString& name) {
  const GADict descriptor = GADict::FromObject(GetFontDescriptor());
  GOFontResource::SetFontName(name);
  descriptor.Put("FontName"_name, GAName(descriptor.GetDoc(), GOEncodeFontName(name)));
  // Comes last because the encoding depends on the name, by which standard fonts and dingbats are
  // recognized.
  ResetCaches();
}

void GOSimpleFontResource::ResetCaches() {
  widths_.reset();
  encoding_.Reset();
  GOFontResource::ResetCaches();
}

// The original must be a simple font too, as the cast is not checked. Both then hold the same
// encoding object; the widths are not shared and are read anew.
void GOSimpleFontResource::ShareCaches(const GOFontResource& original) {
  encoding_ = static_cast<const GOSimpleFontResource&>(original).encoding_;
  GOFontResource::ShareCaches(original);
}

// Widths and boxes.

std::uint8_t GOSimpleFontResource::GetFirstChar() const {
  const GAObject first = GetDictionary().Get("FirstChar"_name);
  return first.Is(kGANumber) ? static_cast<std::uint8_t>(GANumber::FromObject(first).GetInteger()) : 0;
}

// Some producers write 256, which must not leave the font without widths.
std::uint8_t GOSimpleFontResource::GetLastChar() const {
  const GAObject last = GetDictionary().Get("LastChar"_name);
  // Capped before the cast, which would turn 256 into 0 and put every code above 0 out of range.
  return last.Is(kGANumber) ? static_cast<std::uint8_t>(std::min(GANumber::FromObject(last).GetInteger(), 255)) : 255;
}

double GOSimpleFontResource::GetMissingWidth() const {
  return GOAsFontNumber(GOGetFontEntry(GetFontDescriptor(), "MissingWidth"_name)).value_or(0);
}

// Codes outside the stated range get the missing width at once, whatever the program says. Within
// it a "Widths" array settles the matter: with "FirstChar" 32, code 65 reads element 33, and an
// element that is no number means the missing width. Only without the array are the glyph and then
// the nearest standard font asked.
double GOSimpleFontResource::ReadWidth(std::uint8_t code) const {
  const std::uint8_t first = GetFirstChar();
  if (code < first || code > GetLastChar()) return GetMissingWidth();
  std::optional<double> width;
  if (const GAObject widths = GetDictionary().Get("Widths"_name); widths.Is(kGAArray)) {
    width = GOAsFontNumber(GAArray::FromObject(widths).GetAt(code - first));
  } else if (GFGlyphRef glyph; FindGlyphForCode(code, glyph)) {
    width = glyph.GetWidth();
  } else if (GetFontKind() != kType3 && !GetSimpleEncoding()->HasFont()) {
    width = GetNearestStandardWidth(*this, code);
  }
  return width.value_or(GetMissingWidth());  // a mirrored font has negative ones
}

double GOSimpleFontResource::GetWidth(std::uint8_t code) const {
  // NaN marks a code not read yet, since 0 and negative numbers are real widths.
  if (widths_ && !std::isnan((*widths_)[code])) return (*widths_)[code];
  // Read before the table is made, so that an exception leaves no new table behind.
  const double width = ReadWidth(code);
  if (!widths_) {
    widths_ = std::make_unique<std::array<double, 256>>();
    widths_->fill(std::numeric_limits<double>::quiet_NaN());
    TouchCache();
  }
  return (*widths_)[code] = width;
}

double GOSimpleFontResource::GetWidthForGlyphName(const GBuffer& name) const {
  std::uint8_t code;
  return GetSimpleEncoding()->GetByteForGlyphName(name, code) ? GetWidth(code) : GetMissingWidth();
}

GPoint GOSimpleFontResource::GetDisplacement(const GCharCode& code) const {
  return {GetWidth(static_cast<std::uint8_t>(code.ToNumber())), 0};
}

// Prefers the glyph's own box. Without a glyph it takes the height of the font's box and the width
// of the code: a width of -500 gives a box from -500 to 0. A width of 0 says nothing about the
// extent, so the whole font box is used. Without a font box or a "Widths" array there is no
// answer.
std::optional<GRect> GOSimpleFontResource::GetGlyphBounds(std::uint8_t code) const {
  GFGlyphRef glyph;
  // A glyph that can't be read counts as one that is not there; the handle stays invalid and the
  // estimate below takes over.
  GOTryFontStep([&] { FindGlyphForCode(code, glyph); });
  if (glyph.IsValid()) return glyph.GetBBox();
  const std::optional<GRect> box = GetFontBBox();
  if (!box || !GetDictionary().Get("Widths"_name).Is(kGAArray)) return std::nullopt;
  const double width = GetWidth(code);
  return width == 0 ? *box : GRect{std::min(0.0, width), box->y0, std::max(0.0, width), box->y1};
}

std::optional<GRect> GOSimpleFontResource::GetGlyphBoundsForGlyphName(const GBuffer& name) const {
  std::uint8_t code;
  // A glyph name that no code leads to still gets the font's box, the widest guess there is.
  return GetSimpleEncoding()->GetByteForGlyphName(name, code) ? GetGlyphBounds(code) : GetFontBBox();
}

// Glyphs.

bool GOSimpleFontResource::FindGlyphForCode(std::uint8_t code, GFGlyphRef& glyph) const {
  return GetSimpleEncoding()->FindGlyphForByte(code, glyph);
}

bool GOSimpleFontResource::FindGlyphForGlyphName(const GBuffer& name, GFGlyphRef& glyph) const {
  return GetSimpleEncoding()->FindGlyphForGlyphName(name, glyph);
}

bool GOSimpleFontResource::HasUnavailableGlyphs(const GBuffer& bytes) const {
  const auto isUnavailable = [this](std::uint8_t code) { return CheckGlyphForByte(code) != GFEncoding::kGlyphPresent; };
  // Without a program the answer is true even for an empty string.
  return !GetSimpleEncoding()->HasFont() || std::any_of(bytes.begin(), bytes.end(), isUnavailable);
}

bool GOSimpleFontResource::IsEveryGlyphEncoded() const {
  GFFont font;
  // Without a program there is no glyph that could lack a code.
  if (!GetFont(font)) return true;
  // Single bytes reach at most 256 glyphs, so a larger font is settled without the walk.
  if (font.GetGlyphCount() > 256) return false;
  const GSharedObject<GFEncodingSimple> encoding = GetSimpleEncoding();
  GCharCode code;
  for (std::int32_t gid = 0; gid < font.GetGlyphCount(); ++gid) {
    if (!encoding->GetCodeForGlyphID(gid, code)) return false;
  }
  return true;
}

// The encoding.

GSharedObject<GFEncodingSimple> GOSimpleFontResource::GetSimpleEncoding() const {
  if (encoding_) return encoding_;
  GFFont font;
  // The result is not needed: a font that stays empty makes an encoding that works by names alone.
  GetFont(font);
  encoding_ = GetEncodingFor(font);
  TouchCache();
  return encoding_;
}

GSharedObject<GFEncodingSimple> GOSimpleFontResource::GetEncodingFor(const GFFont& program) const {
  const auto encoding = GMakeShared<GFEncodingSimple>();
  // Has to come before the reading, which asks the encoding for its font to choose between setup
  // by program and setup by name.
  if (!program.IsEmpty()) encoding->SetFont(program);
  ReadSimpleEncoding(*encoding);
  encoding->SetForeignProgram(!IsEmbedded());
  if (GFIsNameOfDingbats(FindFontName().ToUTF8())) encoding->SetNamesDingbats(true);
  return encoding;
}

void GOSimpleFontResource::ReadSimpleEncoding(GFEncodingSimple& encoding) const {
  const GADict dict = GetDictionary();
  const GAObject stored = dict.Get("Encoding"_name);
  // "Encoding" is either a name, which is the base itself, or a dictionary that may hold
  // "BaseEncoding" and "Differences". For anything else both lookups come back empty.
  const GAObject base = stored.Is(kGAName) ? stored : GOGetFontEntry(stored, "BaseEncoding"_name);
  const bool isOfSigns = IsStandardFontOfSigns(*this);
  // For the standard fonts of signs a stated base encoding is dropped, as it would assign letters
  // to their codes; their differences still count.
  const GBuffer baseName = base.Is(kGAName) && !isOfSigns ? GAName::FromObject(base).GetName().GetText() : GBuffer();
  GFEncodingSimple::Differences differences;
  if (const GAObject array = GOGetFontEntry(stored, "Differences"_name); array.Is(kGAArray)) {
    ReadEncodingDifferences(GAArray::FromObject(array), differences);
  }
  const GFCMapUnicode toUnicode = GOReadToUnicode(dict);
  const bool isSymbolic = isOfSigns || HasFlags(kSymbolic);
  if (GFFont font; encoding.QueryFont(font)) {
    GFConfigureSimpleEncodingForFont(font, isSymbolic, !isSymbolic, IsEmbedded(), baseName, differences, toUnicode,
                                     encoding);
  } else {
    GFConfigureSimpleEncodingForName(FindFontName(), GetFontKind() == kTrueType, isSymbolic, !isSymbolic, IsEmbedded(),
                                     baseName, differences, toUnicode, encoding);
  }
  // Runs after the setup, because it compares with the codes that the setup has arrived at.
  if (isOfSigns && GetFontKind() == kTrueType) KeepStandardCodes(encoding);
}

// When another program stands in for a standard font, its built-in codes may differ from those the
// font is known for. This adds a difference wherever they do. It applies only if the built-in
// encoding is in use, the font is not embedded and a program was found.
void GOSimpleFontResource::KeepStandardCodes(GFEncodingSimple& encoding) const {
  GFFont font;
  if (encoding.GetBaseEncodingName() != kBuiltInEncodingName || IsEmbedded() || !encoding.QueryFont(font)) return;
  // A copy keeps the same program, so the glyph numbers of both encodings can be compared.
  GFEncodingSimple standard(encoding);
  const std::string name = GFNormalizeFontNameUTF8(GetFontName(true).ToUTF8());
  standard.SetBaseEncodingName(GBuffer(name == "symbol"         ? "SymbolEncoding"
                                       : name == "zapfdingbats" ? "ZapfDingbatsEncoding"
                                                                : "StandardEncoding"));
  GBuffer glyph;
  // Counts in an int because a byte would wrap after 255 and the loop would not end.
  for (int code = 0; code <= UINT8_MAX; ++code) {
    const auto byte = static_cast<std::uint8_t>(code);
    std::int32_t wanted, found;
    // In Symbol, code 97 is alpha. If the program has that glyph but its own code 97 leads to
    // another one or to none, the code gets the name "alpha" as a difference. Codes whose standard
    // glyph the program lacks are left as they are.
    if (standard.GetGlyphID(GCharCode(byte), wanted) && standard.GetGlyphNameForByte(byte, glyph) &&
        !(encoding.GetGlyphID(GCharCode(byte), found) && found == wanted))
      encoding.SetDifference(byte, glyph);
  }
}

void GOSimpleFontResource::SetEncoding(const GSharedObject<GFEncoding>& encoding, bool force) {
  const GSharedObject<GFEncodingSimple> simple(dynamic_cast<GFEncodingSimple*>(encoding.Get()));
  // Encodings of other kinds, and a null handle, end here.
  if (!simple) throw GOSimpleException(GException::kGeneral);
  ApplySimpleEncoding(simple, force);
}

void GOSimpleFontResource::ApplySimpleEncoding(const GSharedObject<GFEncodingSimple>& encoding, bool force) {
  // Applying the cached object again does nothing unless forced; force is for an encoding that was
  // changed in place and has to be written once more.
  if (!encoding || (!force && encoding == encoding_)) return;
  Revise();
  GFFont font;
  GetFont(font);
  encoding->SetFont(font);
  // The widths are measured in the program, so without one it stops here, before the encoding and
  // widths are written.
  if (font.IsEmpty()) throw GOException(GOCode::kFontWidths);
  const GADict dict = GetDictionary();
  // Uses the missing width that the descriptor already states, so the codes left out of the new
  // array keep agreeing with it.
  const GOSimpleWidths widths = GOBuildSimpleWidths(*encoding, GetMissingWidth(), dict.GetDoc());
  GOWriteSimpleEncoding(dict, *encoding);
  widths.PutInto(dict);
  // The cached widths belong to the old entries. The encoding needs no new reading, as the one
  // just written becomes the cached one.
  widths_.reset();
  encoding_ = encoding;
  TouchCache();
}

// Ghostscript goes by the flag: of a symbolic font it would read the codes as the next program numbers its letters.
bool GOSimpleFontResource::Unembed() {
  GSharedObject<GFEncodingSimple> encoding, named;
  GOTryFontStep([&] {  // while there is a program, on which they may depend
    encoding = GetSimpleEncoding();
    // If this step fails the encoding is already set, so the flags can still be brought in line
    // below.
    named = NameSignsOfMacOS(*encoding);
  });
  const bool hadProgram = GOFontResource::Unembed();
  // Nothing is written when there was no program to remove. Otherwise found signs are written as
  // differences, by which viewers can look them up; without such signs, an encoding that is not
  // symbolic has the flags adjusted to it.
  if (hadProgram && named) {
    GOWriteSimpleEncoding(GetDictionary(), *named);
  } else if (hadProgram && encoding && !GOIsSymbolicEncoding(*encoding)) {
    GOSyncSymbolicFlags(GetDictionary(), *encoding);
  }
  return hadProgram;
}
