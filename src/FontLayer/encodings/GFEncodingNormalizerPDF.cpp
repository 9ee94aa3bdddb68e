/*
 * Recodes text from its source encoding into one that suits a given font, embedded or not. Source
 * encodings that can be reused as they stand are remembered per font and embedding flag, and later
 * texts try these first. Only when none of them converts the whole text does a strategy, made once
 * per font and then kept, supply codes and an encoding. Its result goes to OnNormalized, whose
 * answer decides whether the strategy commits or rolls back. Reset drops the remembered encodings
 * and the strategies together.
 */
#include "FontLayer/encodings/GFEncodingNormalizerPDF.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/encodings/GFNormalizerStrategies.h"

namespace {

bool IsCIDKeyed(const GFFont& font) {
  if (GFFontCFF::CanHold(font)) return GFFontCFF(font).GetCharacterCollection();
  return GFFontType1::CanHold(font) && GFFontType1(font).GetCharacterCollection();
}

// Sets a flag only where the encoding qualifies, so the caller must have cleared both before; the
// early returns rely on that.
void ClassifyComposite(const GFEncodingComposite& encoding, const GFFont& font, bool& isUsable,
                       bool& isUsableEmbedded) {
  if (encoding.IsEmptyFallbackCollection() || encoding.UsesEmptyFallbackCMap()) return;
  const bool hasMap = encoding.GetCIDToGIDMap() != nullptr;
  if (GFFontTrueType::CanHold(font)) {
    // Without a map, a TrueType font qualifies only when not embedded; with one, only when
    // embedded.
    isUsable = !hasMap;
    isUsableEmbedded = hasMap;
    return;
  }
  std::string registry, ordering, ownRegistry, ownOrdering;
  std::int32_t supplement;
  // A PostScript font qualifies only as CFF with a collection of its own and no map beside it.
  if (!GFFontCFF::CanHold(font) || hasMap || !GFFontCFF(font).GetCIDSystemInfo(registry, ordering, supplement)) return;
  encoding.GetRegistry(ownRegistry);
  encoding.GetOrdering(ownOrdering);
  // The encoding's supplement may be higher than the font's but not lower: with 4 in the font, 4
  // and 6 pass and 3 does not.
  isUsable = isUsableEmbedded =
      registry == ownRegistry && ordering == ownOrdering && encoding.GetSupplement() >= supplement;
}

}  // namespace

GFEncodingNormalizerPDF::GFEncodingNormalizerPDF(std::int32_t mode, GFParsedStreamManager* manager)
    : postScriptMode_(mode), trueTypeMode_(mode), manager_(manager) {}

GFEncodingNormalizerPDF::~GFEncodingNormalizerPDF() = default;

bool GFEncodingNormalizerPDF::OnNormalized(const GBuffer&, const GSharedObject<const GFEncoding>&, bool) {
  return false;
}

// Must not be called from within OnNormalized: Normalize still holds a reference to a strategy
// there, to commit or roll it back.
void GFEncodingNormalizerPDF::Reset() {
  known_.clear();
  strategies_.clear();
  failureReason_ = kNoReason;
}

// A source that is no font encoding counts as writing mode 0.
std::int32_t GFEncodingNormalizerPDF::GetTextWritingMode(const GEncoding& sourceEncoding) {
  const GFEncoding* encoding = dynamic_cast<const GFEncoding*>(&sourceEncoding);
  return encoding ? encoding->GetWritingMode() : 0;
}

void GFEncodingNormalizerPDF::ClassifySimple(const GFEncodingSimple& encoding, bool& isUsable,
                                             bool& isUsableEmbedded) const {
  constexpr std::int32_t kBuiltInMode = 1;
  const GBuffer* notdef = encoding.GetDifferences().Find(0);
  const GBuffer* space = encoding.GetDifferences().Find(32);
  // Codes 0 and 32 may be left out of the differences, but if listed they must keep their usual
  // names. A difference that puts "A" at 32 rules the encoding out for both uses.
  if ((notdef && *notdef != ".notdef") || (space && *space != "space")) return;
  if (encoding.GetDelegate() || encoding.GetGlyphLookupMode() == kBuiltInMode) return;
  const GFFont& font = encoding.GetFont();
  if (IsCIDKeyed(font)) return;
  const GBuffer& base = encoding.GetBaseEncodingName();
  if (base == "WinAnsiEncoding" || base == "MacRomanEncoding") {
    isUsable = isUsableEmbedded = true;
  } else if (base == "BuiltInEncoding" && reusesBuiltIn_) {
    // A built-in encoding depends on the font program, so it qualifies only for embedding. A
    // TrueType font must also have no differences, while CFF and Type 1 fonts may have them.
    isUsableEmbedded = GFFontTrueType::CanHold(font) ? !encoding.HasDifferences()
                                                     : GFFontCFF::CanHold(font) || GFFontType1::CanHold(font);
  }
}

void GFEncodingNormalizerPDF::ClassifyEncoding(const GFEncoding& encoding, bool& isUsable,
                                               bool& isUsableEmbedded) const {
  isUsable = isUsableEmbedded = false;
  if (!encoding.HasFont()) return;
  if (const auto* composite = dynamic_cast<const GFEncodingComposite*>(&encoding)) {
    ClassifyComposite(*composite, encoding.GetFont(), isUsable, isUsableEmbedded);
  } else if (const auto* simple = dynamic_cast<const GFEncodingSimple*>(&encoding)) {
    ClassifySimple(*simple, isUsable, isUsableEmbedded);
  }
}

// A miss adds an empty list, so the result can always be appended to.
std::vector<GSharedObject<const GFEncoding>>& GFEncodingNormalizerPDF::GetKnownEncodings(const GFFont& font,
                                                                                         bool embed) {
  for (KnownEncodings& known : known_) {
    if (known.embed == embed && known.font.IsSame(font)) return known.encodings;
  }
  return known_.emplace_back(KnownEncodings{font, embed, {}}).encodings;
}

void GFEncodingNormalizerPDF::RegisterEncoding(const GSharedObject<const GEncoding>& encoding) {
  const GSharedObject<const GFEncoding> own(dynamic_cast<const GFEncoding*>(encoding.Get()));
  if (!own) return;
  // Indexed by the embedding flag: element 0 is for use without embedding, element 1 for use with
  // it.
  bool isUsable[2];
  ClassifyEncoding(*own, isUsable[0], isUsable[1]);
  for (const bool embed : {false, true}) {
    if (!isUsable[embed]) continue;
    // Files the encoding under its own font, which need not be the one that the text is being
    // normalized for.
    auto& known = GetKnownEncodings(own->GetFont(), embed);
    if (std::find(known.begin(), known.end(), own) == known.end()) known.push_back(own);
  }
}

std::unique_ptr<GFEncodingNormalizerPDF_Base> GFEncodingNormalizerPDF::CreateStrategy(const GFFont& font) {
  const bool isPostScript = GFFontCFF::CanHold(font) || GFFontType1::CanHold(font);
  const auto makeComposite = [&] {
    return std::make_unique<GFEncodingNormalizerPDF_Composite>(font, manager_, cmapNames_);
  };
  // Comes before the general PostScript case because a CID-keyed font gets no simple encoding:
  // kSimpleOnly makes it fail, and every other mode gives a composite one.
  if (isPostScript && IsCIDKeyed(font)) {
    if (postScriptMode_ == kSimpleOnly) return std::make_unique<GFEncodingNormalizerPDF_Failing>();
    return makeComposite();
  }
  if (isPostScript) {
    if (postScriptMode_ == kCompositeOnly) return makeComposite();
    if (postScriptMode_ == kSimpleOnly) return std::make_unique<GFEncodingNormalizerPDF_Simple>(font);
    return std::make_unique<GFEncodingNormalizerPDF_PreferSToC>(font, manager_, cmapNames_);
  }
  if (!GFFontTrueType::CanHold(font)) return std::make_unique<GFEncodingNormalizerPDF_Failing>();
  if (trueTypeMode_ == kCompositeOnly) return makeComposite();
  if (trueTypeMode_ == kSimpleOnly) {
    return std::make_unique<GFEncodingNormalizerPDF_Single>(font, false, manager_, cmapNames_);
  }
  return std::make_unique<GFEncodingNormalizerPDF_SUnEmbCEmb>(font, manager_, cmapNames_);
}

// The modes count only when a font's strategy is first made; the same strategy then serves all
// later texts in that font until Reset.
GFEncodingNormalizerPDF_Base& GFEncodingNormalizerPDF::GetStrategy(const GFFont& font) {
  for (const FontStrategy& known : strategies_) {
    if (known.font.IsSame(font)) return *known.strategy;
  }
  return *strategies_.emplace_back(FontStrategy{font, CreateStrategy(font)}).strategy;
}

void GFEncodingNormalizerPDF::Normalize(const GBuffer& text, const GSharedObject<const GEncoding>& sourceEncoding,
                                        const GFFont& font, bool embed, bool skipRegistration) {
  // Cleared first, so that a missing encoding or an empty font reports kNoReason and not the
  // reason of an earlier call.
  failureReason_ = kNoReason;
  if (!sourceEncoding || font.IsEmpty()) {
    OnNormalizeFailed();
    return;
  }
  if (!skipRegistration) RegisterEncoding(sourceEncoding);
  const std::int32_t writingMode = GetTextWritingMode(*sourceEncoding);
  GFEncodingNormalizerPDF_Base::Result result;
  // A copy: the call below may register more.
  const std::vector<GSharedObject<const GFEncoding>> known = GetKnownEncodings(font, embed);
  // Newest first: of A, B and C, registered in that order, C is tried first. One registered again
  // keeps its old place.
  for (auto i = known.rbegin(); i != known.rend(); ++i) {
    if ((*i)->GetWritingMode() != writingMode) continue;
    // A partial conversion is not accepted; the next candidate gets the whole text.
    if ((*i)->ConvertFrom(text, *sourceEncoding, result.codes) != GEncoding::kComplete) continue;
    // No strategy took part, so there is nothing to commit or roll back and the answer is ignored.
    OnNormalized(result.codes, *i, false);
    return;
  }
  GFEncodingNormalizerPDF_Base& strategy = GetStrategy(font);
  if (!strategy.Normalize(text, *sourceEncoding, embed, result)) {
    failureReason_ = result.reason;
    OnNormalizeFailed();
    return;
  }
  // Swallows a GException from Rollback, so that in the handler below the first exception is the
  // one that reaches the caller.
  const auto rollBack = [&] {
    try {
      strategy.Rollback();
    } catch (const GException&) {  // what made us roll back tells more
    }
  };
  try {
    if (OnNormalized(result.codes, result.encoding, result.isChanged)) {
      strategy.Commit();
    } else {
      rollBack();
    }
  } catch (...) {
    // Also reached when Commit throws, not just OnNormalized.
    rollBack();
    throw;
  }
}

void GFEncodingNormalizerPDF::NormalizeString(const GString& text, const GFFont& font, bool embed) {
  Normalize(text.GetBytes(), GSharedObject<const GEncoding>(text.GetEncoding()), font, embed, false);
}
