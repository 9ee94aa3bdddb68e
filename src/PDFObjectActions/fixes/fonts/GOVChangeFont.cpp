#include "PDFObjectActions/fixes/fonts/GOVChangeFont.h"

#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/fonts/GFFontNames.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVPageMatrix.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "PDFObjectActions/support/text/GOVTextLine.h"
#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextIterator.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"

namespace {

// Wingdings, Webdings and Symbol say that their signs are letters, by the names or the numbers of their codes.
bool ShowsSignsForLetters(const GOTextBase& text) {
  if (!text.GetFont()) return false;
  const GOFontResource& font = *text.GetFont();
  std::string name = GFNormalizeFontNameUTF8(GOVGetFontName(font).ToUTF8());
  for (const std::string_view style : {"regular", "italic", "oblique", "bold"}) {  // as in "Symbol,BoldItalic"
    if (name.ends_with(style)) name.resize(name.size() - style.size());
  }
  const bool isSymbol = name == "symbol" || name == "symbolmt" || name.starts_with("standardsym");
  if (!isSymbol && (!GFIsNameOfSymbols(name) || name.find("symbol") != name.npos)) return false;
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  return GOVAnyCode(text, [&](const GCharCode& code) {
    GBuffer units;
    if (!encoding->CodeToUnicode(code, units) || units.GetUnitCount() != 1) return false;
    const std::uint16_t unit = units.GetUnit(0);
    const bool isLetter = (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z');
    // Symbol has digits and brackets of its own, and a PostScript program calls its other signs by their names.
    if (isSymbol) return isLetter || (unit > 0xA0 && unit <= 0xFF && font.GetFontKind() != GOFontResource::kType1);
    return unit > ' ' && unit <= 0xFF && unit != 0xA0;
  });
}

// Some producers name a collection, but write the numbers that the embedded program happens to give its glyphs. These
// show then that they are others than the collection says, by their characters or by being blank.
bool ShowsOtherCharacters(const GOTextBase& text) {
  if (!text.GetFont() || text.GetFont()->GetFontKind() != GOFontResource::kType0 || !text.GetFont()->IsEmbedded())
    return false;
  const auto encoding = static_cast<const GOType0FontResource&>(*text.GetFont()).GetCompositeEncoding();
  std::string name;
  encoding->GetCMap().GetCMapName(name);
  if (!GOIsIdentityCMapName(name) || encoding->HasToUnicodeCMap() || !encoding->HasFont()) return false;
  const GFFont& program = encoding->GetFont();
  const auto isAnother = [&](const GCharCode& code) {
    std::int32_t gid, named;
    GBuffer units;
    GCharCode character, own;
    if (encoding->CheckGlyph(code) != GFEncoding::kGlyphPresent || !encoding->GetGlyphID(code, gid) ||
        !encoding->MapCodeToUnicode(code, units))
      return false;
    character.AssignUTF16Buffer(units);
    if (program.GetUnicodeForGlyph(gid, 0, own))
      return !(own == character) && !(program.GetGlyphIndexForUnicode(character, 0, named) && named == gid);
    constexpr std::int32_t kVisible = 0, kWhite = 2;
    return encoding->IsWhitespaceCode(code) == (program.GetGlyph(gid).GetOutline().IsEmpty() ? kVisible : kWhite);
  };
  const GCharCode space(std::uint16_t{1});  // in every collection
  return isAnother(space) || GOVAnyCode(text, isAnother);
}

// Arabic letters take other shapes beside others, as do Indic ones that a virama joins, and Hebrew ones that share a
// glyph are read from its right end. The codes of the new font would show them as each stands alone, from the left.
bool ShowsJoinedLetters(const GOTextBase& text) {
  if (!text.GetFont()) return false;
  const GSharedObject<GFEncoding> encoding = text.GetFont()->GetEncoding();
  return GOVAnyCode(text, [&](const GCharCode& code) {
    GBuffer units;
    if (!encoding->CodeToUnicode(code, units)) return false;
    icu::UnicodeString letters;
    for (std::int32_t i = 0; i < units.GetUnitCount(); ++i) letters.append(char16_t{units.GetUnit(i)});
    const bool sharesGlyph = letters.countChar32() > 1;
    std::int32_t fromRight = 0;
    for (std::int32_t i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
      const UChar32 letter = letters.char32At(i);
      const std::int32_t joining = u_getIntPropertyValue(letter, UCHAR_JOINING_TYPE);
      if (joining == U_JT_DUAL_JOINING || joining == U_JT_RIGHT_JOINING || joining == U_JT_LEFT_JOINING) return true;
      if (sharesGlyph && u_hasBinaryProperty(letter, UCHAR_GRAPHEME_LINK)) return true;
      fromRight += u_charDirection(letter) == U_RIGHT_TO_LEFT;
    }
    return fromRight > 1;
  });
}

// What the codes for private use stand for is up to each font: the magnifying glass of one is a ligature in the next.
// Adobe's names, which many fonts share, have theirs behind these.
bool ShowsPrivateSigns(const GOTextBase& text, const GString& newName) {
  constexpr std::uint16_t kFirst = 0xE000, kFirstOfAdobe = 0xF600;
  if (!text.GetFont()) return false;
  const GSharedObject<GFEncoding> encoding = text.GetFont()->GetEncoding();
  const bool hasSigns = GOVAnyCode(text, [&](const GCharCode& code) {
    GBuffer units;
    if (!encoding->CodeToUnicode(code, units)) return false;
    for (std::int32_t i = 0; i < units.GetUnitCount(); ++i) {
      if (units.GetUnit(i) >= kFirst && units.GetUnit(i) < kFirstOfAdobe) return true;
    }
    return false;
  });
  return hasSigns &&
         GFNormalizeFontNameUTF8(GOVGetFontName(*text.GetFont()).ToUTF8()) != GFNormalizeFontNameUTF8(newName.ToUTF8());
}

double GetLength(const GOTextBase& text) {
  GPoint start, end;
  return text.GetBaseline(start, end) ? std::hypot(end.x - start.x, end.y - start.y) : 0;
}

// Spaces the letters so that the text ends where it did, as far as they neither touch nor seem to be words.
bool KeepLength(GOTextBase& text, double length) {
  constexpr double kTightest = -0.12, kWidest = 0.05, kSlight = 0.001;  // of the font size
  const GMatrix toContent = text.GetTextMatrix().Then(text.GetMatrix());
  const double unit =
      std::fabs(text.GetFontSize() * text.GetHorizontalScaling()) * std::hypot(toContent.a, toContent.b);
  const double change = unit > 0 ? (length - GetLength(text)) / unit : 0;
  const std::int32_t gaps = text.GetGlyphCount() - 1;
  if (std::fabs(change) <= kSlight) return true;
  if (gaps < 1) return false;
  const double spacing = std::clamp(change / gaps, kTightest, kWidest);
  text.SetCharSpacingPerFontSize(text.GetCharSpacingPerFontSize() + spacing);
  return spacing == change / gaps;
}

// Where the first letter of each string of a vertical text stands along its line, in font sizes.
std::vector<double> FindPlacesOnLine(const GOTextBase& text) {
  std::vector<double> places;
  if (!text.IsVertical() || text.GetFontSize() == 0 || text.GetTextMatrix().GetDeterminant() == 0) return places;
  const GMatrix toText = text.GetTextMatrix().GetInverse();
  for (GOTextIterator glyph(text); glyph.Next();) {
    const std::size_t count = glyph.GetStringIndex() + 1;
    if (count > places.size()) places.resize(count, glyph.GetGlyphMatrix().Then(toText).f / text.GetFontSize());
  }
  return places;
}

// Most fonts hang vertical letters on their top, but those of Ghostscript hang them below their foot. In another font
// they would end up a letter lower.
bool HangsOtherwise(const GOFontResource& font, const GOFontResource& other) {
  constexpr double kNoticeable = 250;
  const auto getHeight = [](const GOFontResource& vertical) {
    return static_cast<const GOType0FontResource&>(vertical).GetDefaultVerticalOrigin();
  };
  return font.IsVertical() && other.IsVertical() && std::fabs(getHeight(font) - getHeight(other)) > kNoticeable;
}

void KeepPlacesOnLine(GOTextBase& text, const std::vector<double>& oldPlaces) {
  const std::vector<double> places = FindPlacesOnLine(text);
  if (places.size() != oldPlaces.size()) return;
  double shift = 0;
  for (std::size_t i = 0; i < places.size(); ++i) {
    const double last = std::exchange(shift, (places[i] - oldPlaces[i]) / GOTextImp::kAdjustmentUnit);
    const std::int32_t index = static_cast<std::int32_t>(i);
    text.SetAdjustment(index, text.GetAdjustment(index) + shift - last);
  }
}

}  // namespace

GOVChangeFont::GOVChangeFont()
    : GOVClass({.id = 1019, .name = kName, .certify = GOVCertify::kPageContent, .kinds = kGOVAllTexts, .version = 2}) {
  Ready();
}

GOVChangeFont::GOVChangeFont(const GString& name) : GOVChangeFont() {
  settings_.mode = kByName;
  settings_.name = name;
  Ready();
}

void GOVChangeFont::Fields(GOVFields& f) {
  if (f.IsReading()) settings_ = Settings();
  f("Mode", 0, settings_.mode);
  f("FontByName_Name", 1, settings_.name);
  f("FontByName_Type", 2, settings_.type);
  f("FontByName_SubType", 3, settings_.outlines);
  f("FontByName_Embed", 4, settings_.embed);
  f("FontResource", settings_.font);
  f("SubsetEmbeddedComposite", 5, settings_.subsetEmbeddedComposite);
  if (f.IsReading() || settings_.mode == kByResource) GOVSettingsCarrier(f, GetVisitorID()).Font(0, settings_.font);
}

GString GOVChangeFont::GetRequiredName() const {
  if (settings_.mode == kByName) return settings_.name;
  return settings_.mode == kByResource && settings_.font ? GOVGetFontName(*settings_.font) : GString();
}

GString GOVChangeFont::GetDescription() const {
  const GString name = GetRequiredName();
  return kDescription.Format(name.IsEmpty() ? GString("...") : name);
}

bool GOVChangeFont::CheckSettings(GString& message) const {
  if (settings_.mode != kByName && settings_.mode != kByResource) return false;
  if (settings_.mode == kByName ? !settings_.name.IsEmpty() : static_cast<bool>(settings_.font)) return true;
  message = kNoFont.ToString();
  return false;
}

GOVChangeEmbedFont GOVChangeFont::MakeSubsetter() {
  GOVChangeEmbedFont subsetter(GOVChangeEmbedFont::kSubset);
  subsetter.SetFailureMode(GrWarningLevel::kIgnore);  // the whole font does as well
  return subsetter;
}

void GOVChangeFont::ExpandInto(GOVisitorList& list) const {
  if (!settings_.subsetEmbeddedComposite) return GOVDefaultChange::ExpandInto(list);
  GOVScopes(list).Dup().AddClone(*this).Add(MakeSubsetter()).Pop();
}

void GOVChangeFont::ExpandBelowInto(GOVisitorList& list) const {
  auto change = std::make_unique<GOVChangeFont>(*this);
  change->SetSelectedBelow();
  list.Append(std::move(change));
  // It goes by the top, from which the change has taken the texts that need no subset.
  if (settings_.subsetEmbeddedComposite) MakeSubsetter().ExpandInto(list);
}

bool GOVChangeFont::FindFont(GFFont& font) const {
  const auto find = [&](FontType unless, Outlines unlessOutlines, GOFontResourceKind kind) {
    return settings_.type != unless && settings_.outlines != unlessOutlines &&
           GOObjectFactory::GetInstance()->FindFontByName(settings_.name, kind, font);
  };
  return find(kComposite, kTrueType, GOFontResourceKind::kType1) ||
         find(kSimple, kTrueType, GOFontResourceKind::kCIDFontType0) ||
         find(kSimple, kPostScript, GOFontResourceKind::kCIDFontType2) ||
         find(kComposite, kPostScript, GOFontResourceKind::kTrueType);
}

std::unique_ptr<GOVFontReplacer> GOVChangeFont::MakeReplacer() const {
  if (settings_.mode == kByResource) return GOVFontReplacer::CreateForFontResource(settings_.font, true, true, false);
  if (settings_.mode != kByName) return nullptr;
  GFFont font;
  if (!FindFont(font)) return std::make_unique<GOVFailingFontReplacer>(kNotCreated.ToString());
  const GOVFontReplacer::Encodings encodings = settings_.type == kSimple      ? GOVFontReplacer::kSimpleOnly
                                               : settings_.type == kComposite ? GOVFontReplacer::kCompositeOnly
                                                                              : GOVFontReplacer::kAnyEncoding;
  return GOVFontReplacer::CreateForFontName(settings_.name, font, settings_.embed, encodings, true, false);
}

// Browsers cut a line wherever letters are kerned, and most programs where some words are bold. Each piece has its own
// place, where it stays.
bool GOVChangeFont::SharesLine(GOText& text) {
  constexpr double kWidestGap = 1;  // in font sizes: justified lines
  const auto known = sharesLine_->find(text.GetCreationNumber());
  if (known != sharesLine_->end()) return known->second;
  for (const GOVTextLine& line : GOVGetTextLines(text, kWidestGap)) {
    for (const GOVTextLine::Piece& piece : line.pieces) {
      sharesLine_->emplace(piece.text->GetCreationNumber(), line.pieces.size() > 1);
    }
  }
  return sharesLine_->at(text.GetCreationNumber());
}

bool GOVChangeFont::Replace(GOTextBase& text, double length) {
  const GSharedObject<GOFontResource> oldFont = text.GetFont();
  const std::vector<double> oldPlaces = FindPlacesOnLine(text);
  GOVFontReplacer* replacer = replacer_->get();
  if (!replacer || !replacer->NeedsReplacement(text)) return false;
  GString remark;
  const GString newName = GetRequiredName();
  const bool getsLetters = !GFIsNameOfSymbols(newName.ToUTF8());
  const bool isUnreadable = (getsLetters && ShowsSignsForLetters(text)) || ShowsOtherCharacters(text);
  const bool isBound = !isUnreadable && (ShowsJoinedLetters(text) || (getsLetters && ShowsPrivateSigns(text, newName)));
  if (isUnreadable) remark = GOTextBase::GetFontErrorText(GOTextBase::kCodesToUnicode);
  if (isBound) remark = GOTextBase::GetFontErrorText(GOTextBase::kUnicodeToCodes);
  const double oldUp = text.GetFont() ? text.GetFont()->GetFontMatrix().d : 0;
  const bool isReplaced = !isUnreadable && !isBound && replacer->ReplaceFont(text, remark);
  // Ghostscript keeps the bitmap letters of old LaTeX files upside down, and mirrored texts turn them up. Those of
  // browsers are drawn downwards, and stand upright with such a font matrix alone.
  if (isReplaced && oldUp * text.GetFont()->GetFontMatrix().d < 0 &&
      GOVPageMatrix(text.AsContentObject(), kGOUserSpace).IsMirrored()) {
    text.SetTextMatrix(GMatrix::Scaling(1, -1).Then(text.GetTextMatrix()));
    text.SetRise(-text.GetRise());
  }
  if (isReplaced && HangsOtherwise(*oldFont, *text.GetFont())) KeepPlacesOnLine(text, oldPlaces);
  if (isReplaced && length > 0 && KeepLength(text, length) &&
      remark == GOTextBase::GetFontErrorText(GOTextBase::kWidthChanged)) {
    remark = GString();
  }
  const GOVMessage message = isReplaced ? Message(remark.IsEmpty() ? kChangedFont : kChangedWithRemark)
                                        : FailureMessage(remark.IsEmpty() ? kFailed : kFailedForReason);
  File(message, false).Value("ExtraInfo", remark).Value("RequiredFontName", newName);
  return isReplaced;
}

GOVEdit::Result GOVChangeFont::ChangeText(GOText& text) {
  return Change(text, !text.IsVertical() && SharesLine(text) ? GetLength(text) : 0);
}

GOVEdit::Result GOVChangeFont::Change(GOTextBase& text, double length) {
  const bool isReplaced = Replace(text, length);
  const bool wantsSubset =
      isReplaced && text.GetFont()->GetFontKind() == GOFontResource::kType0 && text.GetFont()->IsEmbedded();
  if (settings_.subsetEmbeddedComposite && !wantsSubset) text.AsContentObject().InvertSelection();
  return isReplaced ? kChanged : kUnchanged;
}

bool GOVChangeFont::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    entry.AsFixed().PutCounted(kReadout.Format(GOVGetOldFontName(entry)));
  });
}

const GOVRegistration<GOVChangeFont> kRegisterChangeFont;
