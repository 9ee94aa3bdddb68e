/*
 * Collects the glyphs that texts use and writes a font program with just what they need. AddGlyph
 * and SetCodeMap fill the glyph set, then Finish names the subset and has the TrueType or CFF
 * writer make it, once; GetResult and GetSubsetProgram call Finish themselves. Errors found by the
 * constructor wait in report_, and make both AddGlyph and Finish fail. GFGetCertainGlyphs stands
 * apart and tells which codes of a TrueType font lead to one glyph by every reading it tries.
 */
#include "FontLayer/subsetting/GFSubsetter.h"

#include <bitset>

#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/fonts/GFGlyphFinder.h"
#include "FontLayer/subsetting/GFSubsetterCFF.h"
#include "FontLayer/subsetting/GFSubsetterTrueType.h"

namespace {

// PDF leaves readers a choice for some codes of simple fonts: those for which the encoding has no glyph, and those of
// TrueType programs whose character maps disagree. A subset must look like the whole font in each reader, so it keeps
// what any of them would show. For ordinary text these are the glyphs that it has anyway.
void AddOtherReadings(const GFEncodingSimple& encoding, std::uint8_t byte, std::set<std::int32_t>& glyphs) {
  const GFFont& font = encoding.GetFont();
  const GFGlyphFinder& finder = static_cast<GFFontImp&>(*font.GetImp()).GetFinder();
  const GCharCode code(byte);
  std::int32_t gid;
  const bool isTrueType = GFFontTrueType::CanHold(font), hasGlyph = encoding.GetGlyphID(code, gid);
  // Outside TrueType a code that has a glyph leaves no choice.
  if (hasGlyph && !isTrueType) return;
  GBuffer name;
  finder.AddGlyphsOfCode(byte, glyphs);
  if (encoding.MapCodeToGlyphName(code, name)) finder.AddGlyphsOfName(name, glyphs);
  const GBuffer& base = encoding.GetBaseEncodingName();
  if (hasGlyph && base != "BuiltInEncoding") return;
  if (GStandardEncoding::GetInstance()->GetGlyphName(code, name)) finder.AddGlyphsOfName(name, glyphs);
  if (GWinAnsiEncoding::GetInstance()->GetGlyphName(code, name)) finder.AddGlyphsOfName(name, glyphs);
  if (base == "MacRomanEncoding" && GFGetMacSignName(byte, name)) finder.AddGlyphsOfName(name, glyphs);
  // Tries the code as a glyph number: without a glyph of its own, code 65 keeps glyph 65 if the
  // font has that many.
  if (isTrueType && !hasGlyph && byte < font.GetGlyphCount()) glyphs.insert(byte);
}

}  // namespace

// ISO 32000-1, 9.6.6.4. Where that leaves a choice, or readers do as they like, all ways have to lead to one glyph.
GFCodeMap GFGetCertainGlyphs(const GFEncodingSimple& encoding, bool isSymbolic) {
  constexpr std::int32_t kByCharacter = 0;
  const GFFontTrueType font(encoding.GetFont());
  GFFontImp& program = static_cast<GFFontImp&>(*font.GetImp());
  if (program.GetSFNT().IsCutOff()) return {};
  const GFGlyphFinder& finder = program.GetFinder();
  // A symbolic font that has a (3, 0) subtable is not read by character, even if it has (3, 1)
  // too.
  const bool goesByCharacter = font.HasCmapSubtable(3, 1) && !(isSymbolic && font.HasCmapSubtable(3, 0));
  const GBuffer& base = encoding.GetBaseEncodingName();
  GFCodeMap codes;
  for (int i = 0; i <= UINT8_MAX; ++i) {
    const auto byte = static_cast<std::uint8_t>(i);
    const GCharCode code(byte);
    std::int32_t gid, named;
    if (!encoding.GetGlyphID(code, gid) || gid == 0) continue;
    const bool isNamed =
        base == "WinAnsiEncoding" || base == "MacRomanEncoding" || encoding.GetDifferences().Contains(byte);
    GBuffer name;
    std::set<std::int32_t> readings;
    if (isNamed) {
      encoding.MapCodeToGlyphName(code, name);
    } else {
      GStandardEncoding::GetInstance()->GetGlyphName(code, name);
    }
    // When the name leads to a glyph by character, that is the one reading; otherwise the readings
    // by name and by code are gathered, depending on the flag and on whether the code is named.
    if (isNamed && goesByCharacter && font.GetGlyphIDByName(name, kByCharacter, named)) {
      readings.insert(named);
    } else {
      if (!isSymbolic) finder.AddGlyphsOfName(name, readings);
      if (isSymbolic || !isNamed) finder.AddGlyphsOfCode(byte, readings);
    }
    if (readings == std::set{gid}) codes.emplace(byte, gid);
  }
  return codes;
}

// The tag comes from the glyph numbers alone, and the set is sorted, so equal glyphs give equal
// tags whatever order they were added in. With usedTags the tag is also entered there, without the
// plus sign, and differs from all before it.
std::string GFSubsetterBase::MakeSubsetTag(const std::set<std::int32_t>& glyphs, std::set<std::string>* usedTags) {
  GBuffer numbers, digest;
  for (const std::int32_t gid : glyphs) {
    for (int shift = 24; shift >= 0; shift -= 8) numbers.AppendByte(static_cast<std::uint8_t>(gid >> shift));
  }
  GMD5Digest(numbers, digest);
  std::uint8_t folded[6] = {};
  // Folds the 16 bytes of the digest into 6: byte 0 mixes digest bytes 0, 6 and 12.
  for (std::int32_t i = 0; i < digest.GetLength(); ++i) folded[i % 6] ^= digest[i];
  std::string tag;
  for (const std::uint8_t byte : folded) tag += static_cast<char>('A' + byte % 26);
  // Counts on until the tag is new, with the first letter as the lowest digit: AAAAAA becomes
  // BAAAAA, and ZAAAAA becomes ABAAAA.
  while (usedTags && !usedTags->insert(tag).second) {
    for (char& letter : tag) {
      letter = letter == 'Z' ? 'A' : static_cast<char>(letter + 1);
      if (letter != 'A') break;
    }
  }
  return tag + '+';
}

GFSubsetter::GFSubsetter(const GFFont& font, const std::string& baseName, std::set<std::string>* usedTags)
    : font_(font), name_(baseName), usedTags_(usedTags) {
  constexpr std::int32_t kSubset = 3;
  if (font.IsEmpty()) {  // every kind that opens can be subset
    report_.AddError(GLngMessage(GFErrorCode::kSubsetFontType));
  } else if (!font.IsEmbeddingAllowed(kSubset)) {
    report_.AddError(GLngMessage(GFErrorCode::kSubsetLicense));
  }
}

// Codes without a glyph are no error. The report is cleared first and then gets the constructor's
// errors again, so each call reports them; a GFReportException throws at the first.
bool GFSubsetter::AddGlyph(const GBuffer& bytes, const GEncoding& encoding, GFReport& report) {
  report.Clear();
  report.AddErrors(report_);
  const GFEncoding* fontEncoding = dynamic_cast<const GFEncoding*>(&encoding);
  if (isFinished_) {
    report.AddError(GLngMessage(GFErrorCode::kSubsetFinished));
  } else if (!fontEncoding || !fontEncoding->HasFont()) {
    report.AddError(GLngMessage(GFErrorCode::kSubsetNoFont));
  } else if (!fontEncoding->GetFont().IsSame(font_)) {
    report.AddError(GLngMessage(GFErrorCode::kSubsetOtherFont));
  }
  if (report.HasErrors()) return false;
  GTable<GCharCode> codes;
  fontEncoding->SplitCodes(bytes, codes);
  for (const GCharCode& code : codes) {
    std::int32_t gid;
    if (fontEncoding->GetGlyphID(code, gid)) glyphs_.insert(gid);
  }
  if (const auto* simple = dynamic_cast<const GFEncodingSimple*>(fontEncoding)) {
    std::bitset<256> seen;
    for (const std::uint8_t byte : bytes) {
      // Other readings depend on the byte alone, so each value needs only one look.
      if (!seen[byte]) AddOtherReadings(*simple, byte, glyphs_);
      seen.set(byte);
    }
  }
  return true;
}

void GFSubsetter::SetCodeMap(const GFCodeMap& codes) {
  codes_ = codes;
  // The map may only name glyphs that the subset has.
  for (const auto& [code, gid] : codes) AddGlyphID(static_cast<std::int32_t>(gid));
}

bool GFSubsetter::Finish() {
  if (isFinished_) return program_ != nullptr;
  // Set before the work, so a failed attempt is not repeated and no glyphs come in after the tag
  // is made.
  isFinished_ = true;
  if (report_.HasErrors()) return false;
  // Must follow the check for errors, or a font that can't be subset would use up a tag.
  name_ = MakeSubsetTag(glyphs_, usedTags_) + name_;
  GBuffer program;
  try {
    font_.CheckGlyphTime();
    const bool isTrueType = GFFontTrueType::CanHold(font_);
    const bool isMade = isTrueType
                            ? GFSubsetterTrueType(GFFontTrueType(font_), name_, codes_).Write(glyphs_, program, report_)
                            : GFSubsetterCFF(font_, name_).Write(glyphs_, program, report_);
    if (isMade) program_ = std::make_shared<const GBuffer>(std::move(program));
  } catch (const GFException& exception) {
    // A GFException from the writers ends up in the report, and program_ stays null.
    report_.AddError(exception.GetMessage());
  }
  return program_ != nullptr;
}

// The reference points into the program that this object holds; after a failure it is the shared
// empty buffer.
const GBuffer& GFSubsetter::GetResult() { return Finish() ? *program_ : GBuffer::EmptyBuffer(); }

std::unique_ptr<GInStream> GFSubsetter::GetSubsetProgram(std::string& name, GInternedName& kind) {
  // Comes before name_ is read, because Finish puts the tag in front of it. On failure name and
  // kind keep their values.
  if (!Finish()) return nullptr;
  name = name_;
  kind = GFFontTrueType::CanHold(font_) ? "FontTrueType"_name : "FontCFF"_name;
  return std::make_unique<GMemoryInStream>(program_);
}
