/*
 * Decides for each font what becomes of its texts, then gives them the replacement. ChangeTextBase
 * gets the plan from MakePlan, which turns to PlanEmbedding for a whole program or to PlanSubset
 * for a part of one; for a subset the glyphs of each text are collected before the text changes
 * its font. Fonts with the same program share one entry in the state of the run, and with it the
 * stream once that is written. VisitDocument must have fetched the font service before the first
 * plan is made, as plans depend on it.
 */
#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"

#include <cmath>

#include "FontLayer/encodings/GFEncodingSimple.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOSimpleFontResource.h"
#include "font-services/GSkyFontsTool.h"

namespace {

// What one mode calls itself and its results. Report picks from the first three texts,
// InterpretRecord from the old ones. The table below is indexed by the mode, so a row must stand
// at the place of its mode.
struct EmbeddingWords {
  std::int32_t id;
  GText done, failed, failedForReason, oldDone, oldFailed;
};

const GText kFontSubset{4301065, "Subset font %[]FontName%"};
const GText kFontNotEmbedded{4310083, "Could not embed Font %[]FontName%"};
const GText kFontNotEmbeddedForReason{4310084, "Could not embed Font %[]FontName%: %Reason%"};
const GText kOldSubsetStays{301073, "Subset font %1 could not be embedded completely"};

// In the order of the modes.
const EmbeddingWords kEmbeddingWords[] = {
    {1034,
     {4301056, "Embedded font %[]FontName%"},
     kFontNotEmbedded,
     kFontNotEmbeddedForReason,
     {301056, "Embedded font %1"},
     {301054, "Font %1 is not embedded"}},
    {1036,
     {4301057, "Embedded font %[]FontName% that cannot be emulated"},
     {4310081, "Font %[]FontName% cannot be emulated and is not embedded"},
     {4310086, "Font %[]FontName% cannot be emulated and is not embedded: %Reason%"},
     {301057, "Embedded font %1 that cannot be emulated"},
     {301055, "Font %1 cannot be emulated and is not embedded"}},
    {1039,
     {4301064, "Completely embedded font %[]FontName%"},
     kFontNotEmbedded,
     kFontNotEmbeddedForReason,
     {301064, "Completely embedded font %1"},
     kOldSubsetStays},
    {1038,
     kFontSubset,
     {4310080, "Font %[]FontName% could not be subset"},
     {4310085, "Could not subset font %[]FontName%: %Reason%"},
     {308508, "Subset font %1"},
     kOldSubsetStays},
    {3196,
     kFontSubset,
     {4310082, "Could not subset completely embedded font %[]FontName%"},
     {4310087, "Could not subset completely embedded font %[]FontName%: %Reason%"},
     {301065, "Subset font %1"},
     {301074, "Completely embedded font %1 could not be subset"}}};

const GText kStandInEmbedded{4310790, "Embedded font %ProgramName% for font %FontName%"};
const GText kCompositeFontSubset{
    4301170, "Subsetted font %[]FontName% instead of completely embedding it because it is a composite font"};
const GText kOldCompositeFontSubset{308548,
                                    "Subset font %1 instead of completely embedding it because it is a composite font"};
const GText kFontVersionNotFound{4310088, "Could not find %1 version"};
const GText kFontLicenceForbids{4310089, "operation not allowed by the font license"};
const GText kFontNotReembedded{4310091, "Could not unembed the font as part of the reembed action"};

// By their measures: another release of a font may have redrawn a glyph, but not made it another letter.
bool LooksLike(const GFGlyphRef& glyph, const GFGlyphRef& other) {
  // Holds for the width and for each edge on its own: widths of 500 and 620 still match, 500 and
  // 621 don't.
  constexpr double kTolerance = 120;
  const GRect &box = glyph.GetBBox(), &otherBox = other.GetBBox();
  const auto isNear = [](double a, double b) { return std::fabs(a - b) <= kTolerance; };
  return isNear(glyph.GetWidth(), other.GetWidth()) && isNear(box.x0, otherBox.x0) && isNear(box.y0, otherBox.y0) &&
         isNear(box.x1, otherBox.x1) && isNear(box.y1, otherBox.y1);
}

// Whether the whole program has all glyphs of the subset, which may call them by names of its own, or by those of other
// letters. TrueType programs find theirs by characters, too.
bool ShowsGlyphsOfSubset(const GFFont& whole, const GOFontResource& subset) {
  // Only simple fonts are compared code by code; others pass unchecked.
  if (!subset.IsKind(GOObjectKind::kSimpleFontResource)) return true;
  const bool isTrueType = GFFontTrueType::CanHold(whole);
  const GSharedObject<GFEncodingSimple> encoding = static_cast<const GOSimpleFontResource&>(subset).GetSimpleEncoding();
  // A copy of the subset's encoding that looks into the whole program, so that both can be asked
  // for the same code.
  GFEncodingSimple ofWhole(*encoding);
  ofWhole.SetFont(whole);
  const auto hasGlyph = [](const GFEncodingSimple& asked, const GCharCode& code) {
    std::int32_t gid;
    // Glyph 0 is .notdef, so a code that leads there counts as one without a glyph.
    return asked.CheckGlyph(code) == GFEncoding::kGlyphPresent && asked.GetGlyphID(code, gid) && gid != 0;
  };
  // The counter is an int because a byte would wrap from 255 to 0 and the loop would not end.
  for (int i = 0; i <= UINT8_MAX; ++i) {
    const GCharCode code(static_cast<std::uint8_t>(i));
    if (!hasGlyph(*encoding, code)) continue;
    const GFGlyphRef glyph = encoding->GetGlyph(code);
    const bool isDrawn = glyph.GetBBox().x0 < glyph.GetBBox().x1;  // a subset may keep others as blanks
    if (!hasGlyph(ofWhole, code)) {
      // A drawn glyph that is missing rules the program out. A missing blank does so too, except
      // in TrueType, where it is passed over.
      if (isDrawn || !isTrueType) return false;
      continue;
    }
    if (isDrawn && !LooksLike(glyph, ofWhole.GetGlyph(code))) return false;
  }
  return true;
}

bool IsDownloaded(const GOFontResource& font) {
  return font.HasFont() && (font.GetFontRef().IsPurchased() || font.GetFontRef().IsDownloadPending());
}

// Clips count.
bool IsPainted(GOTextBase& text) {
  // A text that is no GOText counts as painted, as its paints aren't asked for.
  auto* const shown = dynamic_cast<GOText*>(&text);
  return !shown || GOVPaints(*shown).GetSides() != kGOVNoSide;
}

}  // namespace

GOVChangeEmbedFont::GOVChangeEmbedFont(Mode mode, bool reportFailures, bool writeGlyphSets)
    : GOVClass({.id = kEmbeddingWords[mode].id,
                .name = kName,
                .finding = kEmbeddingWords[mode].done,
                .certify = GOVCertify::kFont,
                .kinds = kGOVAllTexts}),
      mode_(mode),
      reportFailures_(reportFailures),
      writeGlyphSets_(writeGlyphSets) {}

void GOVChangeEmbedFont::VisitDocument(GODocument& document) {
  GSkyFontsToolSource* source = GSkyFontsToolSource::Current();
  // With no source the service is null, and MakePlan then doesn't choose a subset just because the
  // program is missing.
  state_->service = source ? source->GetTool(document, true) : nullptr;
}

GOVEdit::Result GOVChangeEmbedFont::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  // Other programs may find them elsewhere, as long as no font is embedded.
  if (font->GetFontSourceKind() == GOFontResource::kSourceInstalled && GOVLacksCharacters(text)) {
    const GString reason = kGOVFontLacksCharacters.ToString();
    if (reportFailures_) Report({.name = GOVGetFontName(*font)}, &reason);
    return kUnchanged;
  }
  const Plan& plan = state_->plans.Get(*font, [&] { return MakePlan(font); });
  if (plan.outcome == Plan::kLeave) return kUnchanged;
  // A copy, since the plan serves all texts in the font, while AddTextGlyphs may give a reason
  // that holds for this text alone.
  GString reason = plan.reason;
  // The glyphs go in before the text gets the font. If that fails, this text keeps its old font,
  // but others in the same font may still change theirs.
  if (plan.outcome == Plan::kFail || (plan.subsetOf && !AddTextGlyphs(text, plan, reason))) {
    if (reportFailures_) Report(plan, &reason);
    return kUnchanged;
  }
  text.SetFont(plan.replacement);
  // Kept by dictionary, by which WriteSubset asks for it later.
  if (plan.asksService && IsPainted(text)) state_->shown.insert(plan.replacement->GetDictionary());
  Report(plan, nullptr);
  return kChanged;
}

// A null `failure` means success; an empty one is a failure without a reason and takes the shorter
// wording. A plan that asked the service is worded as a download in either case, so that test
// comes first.
void GOVChangeEmbedFont::Report(const Plan& plan, const GString* failure) {
  const EmbeddingWords& words = kEmbeddingWords[mode_];
  if (failure) {
    const GText& message = plan.asksService     ? kGSkyFontsNotDownloaded
                           : failure->IsEmpty() ? words.failed
                                                : words.failedForReason;
    Failure(message).Value("Reason", *failure).Value("FontName", plan.name);
  } else if (plan.asksService) {
    Finding(kDownloaded).Value("FontName", plan.standIn);
  } else if (plan.subsetOf && !IsSubsetting()) {
    // A subset in a mode that wanted the whole program, as when kEmbed meets a Type 0 font.
    Finding(kCompositeFontSubset).Value("FontName", plan.name);
  } else if (!plan.standIn.IsEmpty()) {
    Finding(kStandInEmbedded).Value("ProgramName", plan.standIn).Value("FontName", plan.name);
  } else {
    Finding().Value("FontName", plan.name);
  }
}

void GOVChangeEmbedFont::NameStandIn(const GFFont& found, Plan& plan) {
  std::string own;
  found.GetPostScriptName(own);
  if (const GString name = GString::FromUTF8(own); name != plan.name) plan.standIn = name;
}

GOVChangeEmbedFont::Program& GOVChangeEmbedFont::GetProgram(const GFFont& font) {
  // The key is a pointer, and the entry holds the font it belongs to. An entry that exists is left
  // as it is. References into an unordered_map outlast later insertions, and plans and subsets
  // rely on that when they keep pointers to a Program.
  return state_->programs.try_emplace(font.GetImp().Get(), Program{font}).first->second;
}

GOVChangeEmbedFont::Plan GOVChangeEmbedFont::MakePlan(const GSharedObject<GOFontResource>& font) {
  // Type 3 fonts draw their glyphs with content streams and have no program to embed. An empty
  // plan means kLeave.
  if (font->GetFontKind() == GOFontResource::kType3) return {};
  const auto isMissing = [&] {
    return !font->HasFont() || font->GetFontSourceKind() == GOFontResource::kSourceSubstitute;
  };
  // With kEmbed, a simple font that lacks its program becomes a subset if there is a service, and
  // goes to PlanEmbedding if there is none.
  const bool subsets =
      IsSubsetting() || font->GetFontKind() == GOFontResource::kType0 || (state_->service && isMissing());
  if (!subsets && IsDownloaded(*font)) return {};  // as a subset, of which this machine has no whole
  if (font->IsMarked()) {  // an earlier fix will make it a subset, and it has the whole program until then
    if (subsets) return {};
    return {.outcome = Plan::kReplace, .replacement = GOVCopyFont(*font), .name = GOVGetFontName(*font)};
  }
  // What is already as wanted stays. When subsetting, that is a subset, while a completely
  // embedded font goes on; when embedding, it is a whole program, while an embedded subset goes on
  // to be replaced.
  if (subsets ? font->IsSubset() : font->IsEmbedded() && !font->IsSubset()) return {};
  // Starts as a failure, so that each early return of the two planning methods is one; they set
  // kReplace only at their end.
  Plan plan{.outcome = Plan::kFail, .name = GOVGetFontName(*font)};
  GOTryFontStep([&] { subsets ? PlanSubset(font, plan) : PlanEmbedding(*font, plan); }, plan.reason);
  // A font that stays as it is, such as a subset of one that this machine lacks, is embedded: unless all of it was
  // wanted, nothing has failed. Composite fonts never hold all.
  if (plan.outcome == Plan::kFail && (subsets ? !IsSubsetting() : mode_ != kEmbedCompletely) && font->IsEmbedded() &&
      font->HasFont())
    return {};
  return plan;
}

GString GOVChangeEmbedFont::ExplainRefusal(const GOFontResource& font, GOFontResource::EmbedRefusal refusal) {
  if (refusal == GOFontResource::kNotInstalled)
    return kFontVersionNotFound.Format(GOVGetFontKindName(font.GetFontKind()));
  // Other refusals have no text, and Report then uses the message without a reason.
  return refusal == GOFontResource::kLicenceForbids ? kFontLicenceForbids.ToString() : GString();
}

void GOVChangeEmbedFont::PlanEmbedding(const GOFontResource& font, Plan& plan) {
  // Checks come first and the font itself is never changed: only the copy made further down is
  // embedded.
  if (GOFontResource::EmbedRefusal refusal; !font.CanEmbed(refusal)) {
    plan.reason = ExplainRefusal(font, refusal);
    return;
  }
  GFFont installed;
  font.FindInstalledFont(installed);
  // A program found under a name that isn't the font's is refused in the same words as one that is
  // missing.
  if (!font.GoesByName(installed)) {
    plan.reason = ExplainRefusal(font, GOFontResource::kNotInstalled);
    return;
  }
  // The whole program may take the place of a subset only if the codes still show the same glyphs.
  // That can't be expected where the program itself gives the encoding, and is compared glyph by
  // glyph elsewhere.
  if (font.IsSubset() && (GOVIsEncodedByProgram(font) || !ShowsGlyphsOfSubset(installed, font))) {
    plan.reason = kFontNotReembedded.ToString();
    return;
  }
  NameStandIn(installed, plan);
  const GSharedObject<GOFontResource> copy = GOVCopyFontFor(font, installed);
  // The file of an old subset has to go before the whole program takes its place.
  copy->Unembed();
  Program& program = GetProgram(copy->GetFontRef());
  // The first font with this program writes the stream and leaves it in the entry; later ones
  // point to the same stream, so ten fonts add it once.
  if (program.whole.IsValid()) {
    copy->SetFontFile(program.whole);
  } else if (!copy->Embed() || !copy->GetFontFile(program.whole)) {
    return;
  }
  plan.replacement = copy;
  plan.outcome = Plan::kReplace;
}

bool GOVChangeEmbedFont::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kFixedTag = 12, kCompositeTag = 20;
  const EmbeddingWords& words = kEmbeddingWords[mode_];
  // An entry without the fixed tag is a failure. The composite tag changes the wording only in the
  // embedding modes, as subsetting ones wanted a subset anyway.
  return GOVForEachOldEntry(data, GetVisitorID(), [&](GOVOldEntry& entry) {
    const GString name = GOVGetOldFontName(entry);
    if (!entry.GetBool(kFixedTag)) return entry.PutAtObject(words.oldFailed.Format(name));
    entry.AsFixed().PutAtObject(
        (!IsSubsetting() && entry.GetBool(kCompositeTag) ? kOldCompositeFontSubset : words.oldDone).Format(name));
  });
}

const GOVRegistration<GOVChangeEmbedFont> kRegisterChangeEmbedFont([](auto add) {
  // Each mode is registered as a fix of its own. The loop runs between the first and last
  // enumerators, so a mode added after the last would be left out, and IsSubsetting depends on
  // their order, too.
  for (std::int32_t mode = GOVChangeEmbedFont::kEmbed; mode <= GOVChangeEmbedFont::kSubsetCompletelyEmbedded; ++mode)
    add(static_cast<GOVChangeEmbedFont::Mode>(mode));
});
