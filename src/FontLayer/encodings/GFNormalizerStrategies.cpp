/*
 * Turns a text into codes of one font with an encoding that holds the whole text, or tells why
 * that failed. Encodings are made on demand and kept in lists by embedding and by direction or
 * CMap; a failed attempt keeps its empty entry, so it costs one try. Two strategies combine others
 * by trying a simple encoding before a composite one. The one that prefers simple encodings
 * remembers which member succeeded, so that Commit and Rollback reach it.
 */
#include "FontLayer/encodings/GFNormalizerStrategies.h"

#include <algorithm>
#include <array>

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFException.h"
#include "FontLayer/encodings/GFSimpleSetup.h"

namespace {

// Why a font cannot write a text: the text is unreadable, or the font lacks something.
std::int32_t FindReason(const GBuffer& text, const GEncoding& sourceEncoding) {
  // A text that converts completely to Unicode is readable, so what is missing must be in the
  // font.
  GBuffer units;
  return sourceEncoding.ToUnicode(text, units) == GEncoding::kComplete ? GFEncodingNormalizerPDF::kNotInFont
                                                                       : GFEncodingNormalizerPDF::kTextUnreadable;
}

// Has ideographs, kana or hangul.
bool IsEastAsian(const GFFont& font) {
  std::int32_t gid;
  // One ideograph, one hiragana letter and one hangul syllable stand for their scripts, and one
  // hit is enough. Glyph 0 does not count, as it is the sign for a missing character.
  return std::ranges::any_of(std::array<std::uint16_t, 3>{0x4E00, 0x3042, 0xAC00}, [&](std::uint16_t character) {
    return font.GetGlyphIndexForUnicode(GCharCode(character), 0, gid) && gid > 0;
  });
}

// Viewers find no glyph by number in a font of their own. For a composite one they take a Chinese, Japanese or Korean
// font, whatever its name says, and that lacks letters of other scripts.
bool CanBeComposite(const GFFont& font) {
  // Type 1 and CFF programs qualify by having a character collection; other fonts are judged by
  // the characters they have.
  if (GFFontType1::CanHold(font)) return GFFontType1(font).GetCharacterCollection();
  return GFFontCFF::CanHold(font) ? GFFontCFF(font).GetCharacterCollection() : IsEastAsian(font);
}

bool IsVertical(const GEncoding& sourceEncoding) {
  return GFEncodingNormalizerPDF::GetTextWritingMode(sourceEncoding) != 0;
}

}  // namespace

const GFFont& GFEncodingNormalizerPDF_Base::GetFont() const {
  if (font_.IsEmpty()) throw GFException::GFExceptionDefault();
  return font_;
}

bool GFEncodingNormalizerPDF_Failing::Normalize(const GBuffer&, const GEncoding&, bool, Result& result) {
  // Overwrites a reason that an earlier attempt may have left in the same result.
  result.reason = GFEncodingNormalizerPDF::kNoReason;
  return false;
}

GSharedObject<const GFEncoding> GFEncodingNormalizerPDF_Single::GetEncoding(const GEncoding& sourceEncoding,
                                                                            bool embed) {
  const std::int32_t writingMode = GFEncodingNormalizerPDF::GetTextWritingMode(sourceEncoding);
  // Simple fonts in PDF write only horizontally. Nothing is stored here, as no making was tried.
  if (writingMode != 0 && !useComposite_) return {};
  for (const Entry& entry : encodings_) {
    if (entry.writingMode == writingMode && entry.embed == embed) return entry.encoding;
  }
  encodings_.push_back({writingMode, embed, {}});  // stays when the font fails, so that it is not tried again
  GSharedObject<const GFEncoding> made;
  if (useComposite_) {
    const auto encoding = GMakeShared<GFEncodingComposite>();
    GFConfigureCompositeEncodingForFont(manager_, GetFont(), embed, GString(), writingMode ? 1 : 0, cmapNames_,
                                        *encoding);
    made = encoding;
  } else {
    const auto encoding = GMakeShared<GFEncodingSimple>();
    // The text at hand is not passed on, because later texts share this encoding.
    GFBuildSimpleEncodingForFont(GetFont(), embed, GString(), *encoding);
    made = encoding;
  }
  // This is still the entry added above, since nothing in between adds another. An exception
  // before this line leaves it empty, and later calls then return none.
  encodings_.back().encoding = made;
  return made;
}

bool GFEncodingNormalizerPDF_Single::Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed,
                                               Result& result) {
  try {
    result.encoding = GetEncoding(sourceEncoding, embed);
    // A partial conversion is a failure, though result.encoding and result.codes may be filled by
    // then; callers have to go by the return value.
    if (result.encoding && result.encoding->ConvertFrom(text, sourceEncoding, result.codes) == GEncoding::kComplete) {
      result.isChanged = false;
      return true;
    }
    result.reason = FindReason(text, sourceEncoding);
  } catch (const GException&) {
  }
  return false;
}

GSharedObject<GFEncodingComposite> GFEncodingNormalizerPDF_Composite::GetEncodingForCMap(const GFCMapCID& cmap,
                                                                                         bool embed) {
  for (const Entry& entry : encodings_) {
    if (entry.cmap.IsSame(cmap) && entry.embed == embed) return entry.encoding;
  }
  const std::size_t place = encodings_.size();
  // Stored before the font is checked, so an unsuitable font or an exception leaves an empty entry
  // that answers the next request for this CMap.
  encodings_.push_back({cmap, embed, {}});
  const GFFont& font = GetFont();
  // Applies to fonts outside the PDF only; an embedded program brings its own glyphs.
  if (!embed && !CanBeComposite(font)) return {};
  const auto encoding = GMakeShared<GFEncodingComposite>();
  GFConfigureCompositeEncoding(manager_, font, embed, cmap, *encoding);
  encodings_[place].encoding = encoding;
  return encoding;
}

bool GFEncodingNormalizerPDF_Composite::Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed,
                                                  Result& result) {
  result.isChanged = false;
  result.reason = GFEncodingNormalizerPDF::kNoReason;
  const std::int32_t writingMode = IsVertical(sourceEncoding) ? 1 : 0;
  try {
    // Encodings made for earlier texts are tried first, which keeps their number low. Only when
    // none holds the whole text is a CMap selected for it.
    for (const Entry& entry : encodings_) {
      if (!entry.encoding || entry.embed != embed || entry.cmap.GetWMode() != writingMode) continue;
      std::string registry, ordering;
      entry.cmap.GetRegistry(registry);
      entry.cmap.GetOrdering(ordering);
      // Not reused on this path, but the same entry still comes back through GetEncodingForCMap
      // when the selection below arrives at its CMap again.
      if (registry == "Adobe" && ordering == "Identity") continue;
      if (entry.encoding->ConvertFrom(text, sourceEncoding, result.codes) != GEncoding::kComplete) continue;
      result.encoding = entry.encoding;
      return true;
    }
    GFCMapCID cmap;
    GFSelectCMapForFont(manager_, GetFont(), embed, GString(text, &sourceEncoding), writingMode, cmapNames_, cmap);
    result.encoding = GetEncodingForCMap(cmap, embed);
    if (result.encoding && result.encoding->ConvertFrom(text, sourceEncoding, result.codes) == GEncoding::kComplete) {
      return true;
    }
    result.reason = FindReason(text, sourceEncoding);
  } catch (const GException&) {
  }
  return false;
}

bool GFEncodingNormalizerPDF_PreferSToC::Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed,
                                                   Result& result) {
  // Cleared first, so that Commit and Rollback do nothing after a failure.
  active_ = nullptr;
  if (!IsVertical(sourceEncoding) && simple_.Normalize(text, sourceEncoding, embed, result)) {
    active_ = &simple_;
  } else if (composite_.Normalize(text, sourceEncoding, embed, result)) {
    active_ = &composite_;
  }
  return active_ != nullptr;
}

void GFEncodingNormalizerPDF_PreferSToC::Commit() {
  if (active_) active_->Commit();
  // A second Commit or Rollback then has no effect.
  active_ = nullptr;
}

void GFEncodingNormalizerPDF_PreferSToC::Rollback() {
  if (active_) active_->Rollback();
  active_ = nullptr;
}

// Neither member ever has anything to take back.
bool GFEncodingNormalizerPDF_SUnEmbCEmb::Normalize(const GBuffer& text, const GEncoding& sourceEncoding, bool embed,
                                                   Result& result) {
  // Vertical text in a font that is not embedded gets to the composite member as well, since the
  // single one was built without composite encodings and refuses it. The composite attempt sets
  // the reason anew, so one from the first attempt does not survive.
  return (!embed && single_.Normalize(text, sourceEncoding, embed, result)) ||
         composite_.Normalize(text, sourceEncoding, embed, result);
}
