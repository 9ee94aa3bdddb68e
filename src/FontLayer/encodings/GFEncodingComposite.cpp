/*
 * Reads strings whose codes a CMap turns into CIDs, and finds the glyph of a CID, and the CID of a
 * glyph, in the font at hand. A code passes through the CMap to its CID, and from there through an
 * explicit map, by equal numbers, or by the character that the CID stands for. When another
 * program stands in for the producer's, CompareNumbers judges from texts and widths whether the
 * numbers still fit, and keeps its verdict for the same font, CMap and ToUnicode CMap.
 * FindGlyphByText uses that verdict for each CID, and BuildCIDToGIDMap writes the outcome into a
 * table.
 */
#include "FontLayer/encodings/GFEncodingComposite.h"

#include <unicode/uchar.h>
#include <unicode/unorm2.h>

#include <algorithm>
#include <cmath>
#include <map>

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFException.h"
#include "FontLayer/cmaps/GFCMapCIDIterator.h"

namespace {

constexpr const char* kEmptyCMap = "NrvFB-Empty-H";
constexpr const char* kEmptyRegistry = "Norvane";
constexpr const char* kEmptyOrdering = "EmptyFallback";
// A CID is kept in two bytes, so this is one more than the largest.
constexpr std::int32_t kCIDCount = 65536;
constexpr double kWidthTolerance = 5;  // some producers round

const GFCMapCID& GetEmptyCMap() {
  // It is looked up at the first use and kept until the process ends, so encodings that are
  // destroyed late can still share it.
  static const GFCMapCID& cmap = *new GFCMapCID(GFCMapCID::GFCMapCIDFromName(kEmptyCMap));
  return cmap;
}

GCharCode ToCode(std::int32_t cid) { return GCharCode(static_cast<std::uint16_t>(cid)); }

// The collections name some forms of a character by a variation selector behind it, which is no part of the text.
bool FindCollectionText(const GFCMapUnicode& cidToUnicode, std::int32_t cid, GBuffer& units) {
  if (cidToUnicode.IsEmpty() || !cidToUnicode.GetUnicodeForCode(ToCode(cid), units)) return false;
  const std::int32_t count = units.GetUnitCount();
  // A supplementary selector takes two units with DB40 as the lead: 9089 DB40 DD00 has three units
  // and is cut to one. Lengths are in bytes, hence the factor 2. At least one unit must be left,
  // which the counts see to.
  if (count > 2 && units.GetUnit(count - 2) == 0xDB40) {  // U+E0100 and on
    units.SetLength(2 * (count - 2));
  } else if (count > 1 && (units.GetUnit(count - 1) & 0xFFF0) == 0xFE00) {
    // U+FE00 to U+FE0F differ in their last four bits alone, which the mask takes away.
    units.SetLength(2 * (count - 1));
  }
  return true;
}

// The collections give the halfwidth space and bar characters of their own, which few fonts have. 0 for others.
std::uint16_t GetUsualForm(const GCharCode& utf16) {
  const std::uint32_t unit = utf16.ToNumber();
  return unit == 0x2002 ? ' ' : unit == 0xFFE8 ? '|' : 0;
}

// -1 for no glyph.
std::int32_t FindFontGlyph(const GFFont& font, const GCharCode& utf16) {
  std::int32_t gid;
  // The character itself is preferred; its usual form is tried only when the font lacks it.
  if (font.GetGlyphIndexForUnicode(utf16, 0, gid)) return gid;
  const std::uint16_t usual = GetUsualForm(utf16);
  return usual != 0 && font.GetGlyphIndexForUnicode(GCharCode(usual), 0, gid) ? gid : -1;
}

std::u16string GetText(const GBuffer& units) {
  std::u16string text;
  for (std::int32_t i = 0; i < units.GetUnitCount(); ++i) text += static_cast<char16_t>(units.GetUnit(i));
  return text;
}

// The character that stands for several letters; 0 for none.
std::uint16_t GetLigature(const GBuffer& units) {
  constexpr std::pair<std::u16string_view, std::uint16_t> kLigatures[] = {
      {u"ff", 0xFB00}, {u"fi", 0xFB01}, {u"fl", 0xFB02}, {u"ffi", 0xFB03}, {u"ffl", 0xFB04}, {u"st", 0xFB06}};
  // The whole text must be equal, so "ffi" finds U+FB03 and not the entry for "ff", whatever the
  // order of the table.
  const auto* found =
      std::ranges::find(kLigatures, GetText(units), [](const auto& ligature) { return ligature.first; });
  return found != std::end(kLigatures) ? found->second : std::uint16_t{0};
}

std::int32_t FindFontGlyph(const GFFont& font, const GBuffer& units) {
  GCharCode utf16;
  utf16.AssignUTF16Buffer(units);
  // A text of several letters has no glyph of its own in the font's character table, while the
  // ligature's character may have one.
  if (const std::uint16_t ligature = GetLigature(units)) utf16 = GCharCode(ligature);
  return FindFontGlyph(font, utf16);
}

// Whether a CID-keyed program numbers its glyphs by that collection.
bool IsOfCollection(const GFFont& font, const std::string& registry, const std::string& ordering) {
  std::string ownRegistry, ownOrdering;
  std::int32_t supplement;
  // What is no Type 1 font is opened as CFF, so the caller has to rule out TrueType fonts before,
  // as HasGlyphNumbers does.
  const bool isCIDKeyed = GFFontType1::CanHold(font)
                              ? GFFontType1(font).GetCIDSystemInfo(ownRegistry, ownOrdering, supplement)
                              : GFFontCFF(font).GetCIDSystemInfo(ownRegistry, ownOrdering, supplement);
  return isCIDKeyed && ownRegistry == registry && ownOrdering == ordering;
}

bool TellsCharacters(const GFFont& font) {
  GCharCode utf16;
  // Searches down from the last glyph and stops at the first one with a character. Glyph 0 does
  // not count, so a font that names no others, or has none, ends with false.
  std::int32_t gid = font.GetGlyphCount();
  while (--gid > 0 && !font.GetUnicodeForGlyph(gid, 0, utf16)) {
  }
  return gid > 0;
}

// Without case and form, as Arabic letters have them.
std::u16string GetBareText(std::u16string_view text) {
  UErrorCode status = U_ZERO_ERROR;
  std::u16string bare(18 * text.size(), u'\0');  // no character becomes more
  const std::int32_t count =
      unorm2_normalize(unorm2_getNFKCCasefoldInstance(&status), text.data(), static_cast<std::int32_t>(text.size()),
                       bare.data(), static_cast<std::int32_t>(bare.size()), &status);
  // The plain text still serves for a comparison, just a stricter one.
  if (U_FAILURE(status)) return std::u16string(text);
  bare.resize(static_cast<std::size_t>(count));
  return bare;
}

// Programs write others for glyphs that have no character.
bool IsCharacter(char16_t unit) {
  // Private use, control and unassigned characters say nothing about what a glyph looks like.
  return unit != 0xFFFD && (U_GET_GC_MASK(unit) & (U_GC_CO_MASK | U_GC_CC_MASK | U_GC_CN_MASK)) == 0;
}

// How what a glyph shows compares with a text.
enum class Likeness {
  // The order counts: CompareNumbers takes kForm and whatever follows it as a sign that the number
  // fits.
  kUntold,  // one of them does not say what it is
  kOther,
  kForm,  // may stand for it in a line: brackets are mirrored, digits and dashes exchanged
  kCapital,
  kSame
};

// Compares the glyph of that number with the text that the file gives for it. Numbers outside the
// font and empty texts give kUntold, so they are evidence for neither side.
Likeness CompareGlyph(const GFFont& font, std::int32_t gid, const GBuffer& units) {
  GCharCode own;
  if (units.GetUnitCount() < 1 || gid < 0 || gid >= font.GetGlyphCount()) return Likeness::kUntold;
  if (FindFontGlyph(font, units) == gid) return Likeness::kSame;
  // Two bytes are one unit; characters beyond U+FFFF are not compared.
  if (!font.GetUnicodeForGlyph(gid, 0, own) || own.GetLength() != 2) return Likeness::kUntold;
  const auto shown = static_cast<char16_t>(own.ToNumber()), told = static_cast<char16_t>(units.GetUnit(0));
  if (!IsCharacter(shown) || !IsCharacter(told)) return Likeness::kUntold;
  const std::u16string text = GetText(units), bare = GetBareText({&shown, 1}), bareText = GetBareText(text);
  // A glyph "A" told to be "a" is kCapital. The reverse, or a second glyph for the same character,
  // is kForm.
  if (bare == bareText) return shown != told && shown == u_toupper(told) ? Likeness::kCapital : Likeness::kForm;
  // The text of a cluster may stand at any of its glyphs, and some programs tell that of a whole word at one.
  if (text.size() > 1 && GetLigature(units) == 0) return Likeness::kUntold;
  // The value is -1 for what is no digit, so it is tested before the two are compared; U+0663 and
  // "3" both give 3. The soft hyphen U+00AD is no dash by its category and is named apart.
  const std::int32_t digit = u_charDigitValue(shown);
  const bool isForm =
      text.size() == 1 &&
      (u_charMirror(shown) == told || (digit >= 0 && digit == u_charDigitValue(told)) ||
       (u_charType(shown) == U_DASH_PUNCTUATION && (u_charType(told) == U_DASH_PUNCTUATION || told == 0xAD)));
  return isForm ? Likeness::kForm : Likeness::kOther;
}

// Whether a letter has other forms within words, as Arabic ones do.
bool IsJoined(const GBuffer& units) {
  // Texts of several units give 0, the type of letters that do not join.
  const std::int32_t type = units.GetUnitCount() == 1 ? u_getIntPropertyValue(units.GetUnit(0), UCHAR_JOINING_TYPE) : 0;
  return type == U_JT_DUAL_JOINING || type == U_JT_RIGHT_JOINING || type == U_JT_LEFT_JOINING;
}

// Writes two bytes for a CID, the high one first: CID 3 with glyph 0x0142 puts 01 and 42 at bytes
// 6 and 7. It checks no bounds and keeps a bare pointer, so the buffer must have room for the CIDs
// it is given, and must neither go nor be reallocated while this is in use.
class CIDToGIDCreator final : public GFEncodingComposite::CIDGIDProcessor {
 public:
  explicit CIDToGIDCreator(GBuffer& table) : table_(table.GetWritable()) {}
  void ProcessCIDGID(std::int32_t cid, std::int32_t gid) override {
    table_[2 * cid] = static_cast<std::uint8_t>(gid >> 8);
    table_[2 * cid + 1] = static_cast<std::uint8_t>(gid);
  }

 private:
  std::uint8_t* table_;
};

}  // namespace

// A new encoding already has a CMap, so codes can be split before one is set.
GFEncodingComposite::GFEncodingComposite()
    : cmap_(GetEmptyCMap()), registry_(kEmptyRegistry), ordering_(kEmptyOrdering) {}

// The explicit map has one owner and is copied in depth. The verdict of CompareNumbers goes along
// with what it was drawn from, so a clone need not count again for the same font.
GFEncodingComposite::GFEncodingComposite(const GFEncodingComposite& other)
    : GFEncoding(other),
      cmap_(other.cmap_),
      registry_(other.registry_),
      ordering_(other.ordering_),
      supplement_(other.supplement_),
      map_(other.map_ ? std::make_unique<GFCIDToGIDMap>(*other.map_) : nullptr),
      cidToUnicode_(other.cidToUnicode_),
      unicodeToCID_(other.unicodeToCID_),
      listedWidths_(other.listedWidths_),
      comparedFont_(other.comparedFont_),
      comparedCMap_(other.comparedCMap_),
      comparedTexts_(other.comparedTexts_),
      agreement_(other.agreement_),
      doubted_(other.doubted_),
      widthSigns_(other.widthSigns_) {}

const GBuffer& GFEncodingComposite::GetName() const {
  static const GBuffer& name = *new GBuffer(GBuffer::FromLiteral("GFEncodingComposite"));
  return name;
}

std::int32_t GFEncodingComposite::CStringLength(const char* text) const {
  // Codes of a Unicode-based CMap can contain zero bytes, as 00 41 for "A" does, so a single zero
  // byte must not end the string.
  return cmap_.IsUnicodeBased() ? GUnicodeEncoding::GetInstance()->CStringLength(text)
                                : GFEncoding::CStringLength(text);
}

GSharedObject<GFEncoding> GFEncodingComposite::Clone() const { return GMakeShared<GFEncodingComposite>(*this); }

void GFEncodingComposite::Reset() {
  GFEncoding::Reset();
  cmap_ = GFCMapCID();
  map_.reset();
  listedWidths_ = nullptr;
  // Forgetting what was compared makes CompareNumbers count anew. The listed widths are not among
  // the things that it checks for a change, so dropping them alone would leave the old verdict in
  // force.
  comparedFont_.Reset();
  comparedCMap_.Reset();
  comparedTexts_.Reset();
  SetCharacterCollectionOnly("", "", -1);
}

void GFEncodingComposite::SetCharacterCollection(const GFCMapUnicode& cidToUnicode, const GFCMapCID& unicodeToCID,
                                                 const std::string& registry, const std::string& ordering,
                                                 std::int32_t supplement) {
  // The two CMaps and the names are replaced together, since ConvertFromSameClass trusts equal
  // names to mean equal CIDs.
  cidToUnicode_ = cidToUnicode;
  unicodeToCID_ = unicodeToCID;
  registry_ = registry;
  ordering_ = ordering;
  supplement_ = supplement;
}

bool GFEncodingComposite::IsEmptyFallbackCollection() const {
  return registry_ == kEmptyRegistry && ordering_ == kEmptyOrdering && supplement_ == 0;
}

bool GFEncodingComposite::UsesEmptyFallbackCMap() const {
  std::string name;
  // Without a CMap the name stays empty and the answer is no.
  if (!cmap_.IsEmpty()) cmap_.GetCMapName(name);
  return name == kEmptyCMap;
}

bool GFEncodingComposite::SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const {
  return cmap_.SplitCodes(bytes, codes);
}

void GFEncodingComposite::GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const { cmap_.GetCodeSpaceRanges(ranges); }

// Reduced to 0 or 1, as the other methods compare with 1.
std::int32_t GFEncodingComposite::GetWritingMode() const { return cmap_.GetWMode() != 0 ? 1 : 0; }

bool GFEncodingComposite::IsPublicCollection() const {
  constexpr std::string_view kOrderings[] = {"GB1", "CNS1", "Japan1", "Korea1"};
  return registry_ == "Adobe" && std::ranges::find(kOrderings, ordering_) != std::end(kOrderings);
}

bool GFEncodingComposite::HasGlyphNumbers() const {
  // Throws without a font, so callers make sure first that there is one.
  const GFFont& font = GetFont();
  if (IsIdentityCollection()) return !HasForeignProgram() || CompareNumbers() == kAllAgree;
  return !GFFontTrueType::CanHold(font) && (!HasForeignProgram() || IsOfCollection(font, registry_, ordering_));
}

// The CIDs of the Identity collection are the glyph numbers of the font that the producer had. Another one numbers its
// glyphs alike when most characters say so: other forms of a letter stand for the same character. Fonts of one name may
// still number their accented letters and signs differently. Glyphs without a character, as most forms of Arabic and
// Indian letters are, and texts without one are known by their widths alone.
GFEncodingComposite::Agreement GFEncodingComposite::CompareNumbers() const {
  const GFFont& font = GetFont();
  GFCMapUnicode texts;
  QueryToUnicodeCMap(texts);
  // Comparing takes a walk through the whole CMap and the font's widths, so the verdict is kept
  // while font, CMap and ToUnicode CMap are the same objects. doubted_ and widthSigns_ belong to
  // that verdict, too.
  if (comparedFont_ == font.GetImp() && comparedCMap_ == cmap_.GetImp() && comparedTexts_ == texts.GetImp())
    return agreement_;
  std::int32_t same = 0, moved = 0, absent = 0;
  std::map<std::int32_t, bool> signs;  // whether that number is the producer's, where it shows
  std::vector<std::int32_t> capitals;
  bool hasSmallCapitals = false;
  GBuffer units;
  // Without a ToUnicode CMap the loop does not run, and the widths alone decide.
  for (GFCMapCIDIterator i(cmap_); HasToUnicodeCMap() && i.Next();) {
    if (!FindMappedText(i.GetCode(), units)) continue;
    const std::int32_t cid = i.GetCID();
    const Likeness likeness = CompareGlyph(font, cid, units);
    // Only clear answers become signs; forms and glyphs that cannot be told would make a neighbour
    // seem confirmed or wrong without proof.
    if (likeness == Likeness::kSame || likeness == Likeness::kOther) signs[cid] = likeness == Likeness::kSame;
    if (likeness == Likeness::kCapital) {
      capitals.push_back(cid);
      // When even an ASCII letter shows its capital, the font draws small letters as capitals, and
      // a capital is then no sign of shifted numbers.
      hasSmallCapitals = hasSmallCapitals || units.GetUnit(0) < 0x80;
    }
    // Counts texts of one unit: absent when the font has no glyph for the character, same when
    // this number shows it or a form of it, and moved when the font has it but this number does
    // not show it.
    if (units.GetUnitCount() == 1)
      ++(FindFontGlyph(font, units) < 0 ? absent : likeness >= Likeness::kForm ? same : moved);
  }
  // Fonts have the capital of an accented letter beside it.
  if (!hasSmallCapitals) {
    for (const std::int32_t cid : capitals) signs[cid] = false;
  }
  // This also fills widthSigns_, which IsDoubted needs later.
  const bool areAllAsWide = CompareWidths(font);
  doubted_.clear();
  std::int32_t lastSame = 0;
  bool isDoubted = false;
  // The signs come in the order of their CIDs, and a range runs from the last good one before a
  // bad one to the next good one. With 10 good, 15 bad and 20 good it is (10, 20); without a good
  // one at the start it begins at 0.
  for (const auto& [cid, isSame] : signs) {
    if (isSame && isDoubted) doubted_.emplace_back(lastSame, cid);
    if (isSame) lastSame = cid;
    isDoubted = !isSame;
  }
  // No good number followed the last bad one, so the rest is in doubt up to the largest CID.
  if (isDoubted) doubted_.emplace_back(lastSame, kCIDCount);
  // With no texts at all the counts are 0 and this holds, leaving the verdict to the widths. With
  // nothing the same and characters absent it fails, unless the font names no characters and so
  // could not have shown them.
  const bool doMostAgree = same >= moved && (same > 0 || absent == 0 || !TellsCharacters(font));
  agreement_ = !doMostAgree ? kFewAgree : !doubted_.empty() || !areAllAsWide ? kMostAgree : kAllAgree;
  comparedFont_ = font.GetImp();
  comparedCMap_ = cmap_.GetImp();
  comparedTexts_ = texts.GetImp();
  return agreement_;
}

// Whether the program's glyph of that number is as wide as the file says; nothing where that tells nothing. Spaces are
// stretched by some producers.
std::optional<bool> GFEncodingComposite::IsAsWide(const GFFont& font, std::int32_t cid) const {
  // Glyph 0 is left out, as are numbers beyond the font.
  const bool canTell = listedWidths_ && cid > 0 && cid < font.GetGlyphCount();
  const std::optional<double> width = canTell ? listedWidths_(cid) : std::nullopt;
  if (!width) return std::nullopt;
  const GFGlyphRef glyph = font.GetGlyph(cid);
  // With 500 listed, a glyph 504 wide passes and one 506 wide does not.
  if (std::fabs(*width - glyph.GetWidth()) <= kWidthTolerance) return true;
  const GRect& box = glyph.GetBBox();
  // A glyph with an empty box shows nothing, as a space does, so its width proves nothing when it
  // differs.
  return box.x0 < box.x1 ? std::optional(false) : std::nullopt;
}

// Many producers list glyphs that the text doesn't use, too, with nothing, or with the width of the glyph before them.
bool GFEncodingComposite::CompareWidths(const GFFont& font) const {
  widthSigns_.clear();
  bool areAllAsWide = true;
  std::optional<double> last;
  for (std::int32_t cid = 1; listedWidths_ && cid < std::min(font.GetGlyphCount(), kCIDCount); ++cid) {
    const std::optional<double> width = listedWidths_(cid);
    const std::optional<bool> isAsWide = width ? IsAsWide(font, cid) : std::nullopt;
    // A width that repeats the one before, or is 0, may be mere filling and leaves no sign: of
    // 500, 500, 600 the second is passed over. The signs are added by rising CID, as the search in
    // IsDoubted needs them.
    if (isAsWide && width != last && *width != 0) widthSigns_.emplace_back(cid, *isAsWide);
    // Here glyphs with filled-in widths count as well, so one of them can cost the verdict
    // kAllAgree; widths that tell nothing count as fitting.
    areAllAsWide = areAllAsWide && isAsWide.value_or(true);
    last = width;
  }
  return areAllAsWide;
}

// A number stands for the producer's glyph where its width is the same, and those of most others near it are: versions
// of a font redraw some signs, but where they number glyphs differently, most differ from there on.
bool GFEncodingComposite::IsDoubted(std::int32_t cid) const {
  // Uses what CompareNumbers left behind and must come after it; FindGlyphByText sees to that by
  // asking for the verdict first.
  constexpr std::ptrdiff_t kNear = 4;
  if (cid == 0) return false;
  // Finds the first range that ends above the CID. Both ends are outside the doubt: for (10, 20)
  // it covers 11 to 19.
  const auto range = std::ranges::upper_bound(doubted_, cid, {}, &std::pair<std::int32_t, std::int32_t>::second);
  if (range != doubted_.end() && range->first < cid) return true;
  // A width that cannot be judged raises no doubt by itself.
  if (!IsAsWide(GetFont(), cid).value_or(true)) return true;
  const auto others = [](auto from, auto to) {
    // Half is enough: with 4 neighbours, 2 that differ raise doubt and 1 does not. A side without
    // neighbours raises none.
    return from != to && 2 * std::count_if(from, to, [](const auto& sign) { return !sign.second; }) >= to - from;
  };
  const auto below = std::ranges::lower_bound(widthSigns_, cid, {}, &std::pair<std::int32_t, bool>::first);
  // The CID's own sign was judged above and is not counted among its neighbours.
  const auto above = below != widthSigns_.end() && below->first == cid ? below + 1 : below;
  // Each side is judged alone, because a shift begins at some number: close behind that point the
  // signs below may still fit while those above do not. Near the ends of the list fewer than four
  // are taken.
  return others(below - std::min(kNear, below - widthSigns_.begin()), below) ||
         others(above, above + std::min(kNear, widthSigns_.end() - above));
}

bool GFEncodingComposite::FindGlyphByText(const GFFont& font, std::int32_t cid, std::int32_t& gid) const {
  GBuffer units;
  GCharCode code;
  // From here on -1 means not found; the result is set below or the method fails.
  gid = -1;
  if (IsIdentityCollection()) {
    const bool hasText = GetCodeForCID(cid, code) && FindMappedText(code, units);
    // In most fonts that agree the number is kept where nothing speaks against it, even if the
    // text could be found, since the number also keeps special forms of a character.
    if (CompareNumbers() == kMostAgree && !IsDoubted(cid)) {
      gid = cid;
      return true;
    }
    // Looking up a joining letter would give its isolated form, which breaks the word, so such a
    // letter gets no glyph instead.
    if (hasText && !IsJoined(units)) gid = FindFontGlyph(font, units);
  } else if (cmap_.IsUnicodeBased()) {
    GTable<GCharCode> codes;
    cmap_.GetCodesForCID(cid, codes);
    // The codes of such a CMap are the characters themselves. Several can lead to one CID, and the
    // first that the font has is taken.
    for (std::int32_t i = 0; i < codes.GetCount() && gid < 0; ++i) gid = FindFontGlyph(font, codes[i]);
  } else if (FindCollectionText(cidToUnicode_, cid, units)) {
    gid = FindFontGlyph(font, units);
  }
  if (gid < 0) return false;
  // The character leads to the horizontal glyph, while vertical text needs the form for it.
  if (GetWritingMode() == 1) gid = font.GetVerticalGlyph(gid);
  return true;
}

bool GFEncodingComposite::LookupGlyphIDForCID(std::int32_t cid, std::int32_t& gid) const {
  GFFont font;
  if (!QueryFont(font)) return false;
  // An explicit map decides alone: what it lacks is not looked for by number or text.
  if (map_) {
    if (!map_->GetGlyphID(cid, gid)) return false;
  } else if (HasGlyphNumbers()) {
    gid = cid;
  } else if (!FindGlyphByText(font, cid, gid)) {
    return false;
  }
  // Maps and numbers may point beyond the end of the font, so the range is checked for all three
  // ways.
  return gid >= 0 && gid < font.GetGlyphCount();
}

bool GFEncodingComposite::GetGlyphIDForCID(std::int32_t cid, std::int32_t& gid) const {
  return LookupGlyphIDForCID(cid, gid);
}

bool GFEncodingComposite::LookupCIDForGlyphID(std::int32_t gid, std::int32_t& cid) const {
  GFFont font;
  if (!QueryFont(font)) return false;
  // The order is that of LookupGlyphIDForCID, so that both directions agree.
  if (map_) return map_->GetCID(gid, cid);
  if (HasGlyphNumbers()) {
    cid = gid;
    return true;
  }
  GCharCode utf16;
  GBuffer bytes;
  GTable<std::int32_t> cids;
  // Without map or equal numbers the way back is the glyph's character, if it is a single unit,
  // then its code, then the CID of that code.
  if (!font.GetUnicodeForGlyph(gid, 0, utf16) || utf16.GetLength() != 2) return false;
  if (!UnicodeToCode(static_cast<std::uint16_t>(utf16.ToNumber()), bytes)) return false;
  // The bytes must make up one code, so that there is no choice between CIDs.
  if (!cmap_.GetCIDsForString(bytes, cids) || cids.GetCount() != 1) return false;
  cid = cids[0];
  return true;
}

bool GFEncodingComposite::GetGlyphID(const GCharCode& code, std::int32_t& gid) const {
  std::int32_t cid;
  return GetCIDForCode(code, cid) && LookupGlyphIDForCID(cid, gid);
}

bool GFEncodingComposite::GetCodeForGlyphID(std::int32_t gid, GCharCode& code) const {
  std::int32_t cid, back;
  // The code is taken only if it leads back to the same glyph. Several glyphs can share a
  // character, and going by that character may end at another one of them.
  return LookupCIDForGlyphID(gid, cid) && GetCodeForCID(cid, code) && GetGlyphID(code, back) && back == gid;
}

bool GFEncodingComposite::FindGlyphForCID(std::int32_t cid, GFGlyphRef& glyph) const {
  GFFont font;
  std::int32_t gid;
  if (!QueryFont(font)) return false;
  glyph = font.GetGlyph(LookupGlyphIDForCID(cid, gid) ? gid : 0);
  return true;
}

GFGlyphRef GFEncodingComposite::GetGlyphForCID(std::int32_t cid) const {
  GFGlyphRef glyph;
  if (!FindGlyphForCID(cid, glyph)) throw GFException(GFErrorCode::kGlyphNotFound);
  return glyph;
}

bool GFEncodingComposite::GetUnicodeForCID(std::int32_t cid, GBuffer& units) const {
  GCharCode code;
  // A CID that no code of the CMap reaches has no text here, even if the collection knows one.
  return GetCodeForCID(cid, code) && CodeToUnicode(code, units);
}

bool GFEncodingComposite::MapCodeToUnicode(const GCharCode& code, GBuffer& units) const {
  std::int32_t cid, gid;
  // The code must have a CID even where it is itself the character, as codes outside the CMap are
  // not part of the encoding.
  if (!GetCIDForCode(code, cid)) return false;
  if (cmap_.IsUnicodeBased()) {
    code.ToUTF16Buffer(units);
    return true;
  }
  if (FindCollectionText(cidToUnicode_, cid, units)) return true;
  GCharCode utf16;
  // As the last source, the character comes from the font's glyph.
  if (!LookupGlyphIDForCID(cid, gid)) return false;
  const GFFont& font = GetFont();
  const bool isKnown = font.GetUnicodeForGlyph(gid, 0, utf16);
  // Forms for vertical text have no characters, or such as nobody looks for.
  if (!isKnown || (utf16.ToNumber() >= 0xFE10 && utf16.ToNumber() < 0xFE50)) {
    // U+FE10 to U+FE4F hold such forms; a vertical bracket at U+FE35 should read as the ordinary
    // one. In vertical mode the glyph that it was made from is asked, and if that has no
    // character, the form's own is kept.
    const std::int32_t source = GetWritingMode() == 1 ? font.GetHorizontalGlyph(gid) : -1;
    GCharCode usual;
    if (source >= 0 && font.GetUnicodeForGlyph(source, 0, usual)) {
      utf16 = usual;
    } else if (!isKnown) {
      return false;
    }
  }
  utf16.ToUTF16Buffer(units);
  return true;
}

bool GFEncodingComposite::FindCIDOfFontGlyph(const GCharCode& utf16, std::int32_t& cid) const {
  GFFont font;
  if (!QueryFont(font)) return false;
  std::int32_t gid = FindFontGlyph(font, utf16);
  if (gid < 0) return false;
  // The forms for vertical text have glyph numbers of their own, so the swap must come before the
  // number is turned into a CID.
  if (GetWritingMode() == 1) gid = font.GetVerticalGlyph(gid);
  if (map_) return map_->GetCID(gid, cid);
  if (HasGlyphNumbers()) {
    cid = gid;
    return true;
  }
  GCharCode own;
  // Other fonts need the collection's CMap; the character is read again from the glyph, as the
  // vertical form may have another than the one asked for.
  return !unicodeToCID_.IsEmpty() && font.GetUnicodeForGlyph(gid, 0, own) && unicodeToCID_.GetCIDForCode(own, cid);
}

bool GFEncodingComposite::MapUnicodeToCode(std::uint16_t unit, GBuffer& bytes) const {
  return MapPairToCode(GCharCode(unit), bytes);
}

bool GFEncodingComposite::MapPairToCode(const GCharCode& utf16, GBuffer& bytes) const {
  GCharCode code = utf16;
  std::int32_t cid;
  // The CMap itself goes first, then the collection, then the font. The last step starts from
  // utf16 again, because GetCodeForCID may have written to the code in the step before.
  const bool isFound =
      (cmap_.IsUnicodeBased() && GetCIDForCode(code, cid)) ||
      (!unicodeToCID_.IsEmpty() && unicodeToCID_.GetCIDForCode(code, cid) && GetCodeForCID(cid, code)) ||
      (FindCIDOfFontGlyph(utf16, cid) && GetCodeForCID(cid, code));
  if (isFound) code.ToBuffer(bytes);
  return isFound;
}

bool GFEncodingComposite::MapCodeToGlyphName(const GCharCode& code, GBuffer& name) const {
  GBuffer units;
  // A glyph name is looked up by one unit, so ligatures told as several letters and surrogate
  // pairs have none here.
  if (!CodeToUnicode(code, units) || units.GetUnitCount() != 1) return false;
  FindGlyphName(units.GetUnit(0), name);
  return !name.IsEmpty();
}

void GFEncodingComposite::MapGlyphNameToCode(const GBuffer& name, GCharCode& code) const {
  code.Clear();
  GCharCode utf16, found;
  GBuffer bytes;
  GUnicodeEncoding::GetInstance()->GetCodeForGlyphName(name, utf16);
  // UnicodeToCode also writes the default code when it fails, so its result must be checked, or an
  // unknown name would become a question mark.
  if (utf16.GetLength() != 2 || !UnicodeToCode(static_cast<std::uint16_t>(utf16.ToNumber()), bytes)) return;
  if (GetSingleCode(bytes, found)) code = found;
}

std::int32_t GFEncodingComposite::ConvertFromSameClass(const GBuffer& source, const GFEncoding& sourceEncoding,
                                                       GBuffer& out) const {
  const GFEncodingComposite& other = static_cast<const GFEncodingComposite&>(sourceEncoding);
  // Identity CIDs are glyph numbers of one particular font, so equal names do not make them
  // comparable; those strings go by glyphs or text.
  if (IsIdentityCollection() || registry_ != other.registry_ || ordering_ != other.ordering_) {
    return ConvertFromOther(source, other, out);
  }
  if (cmap_.IsSame(other.cmap_)) {
    out = source;
    return kComplete;
  }
  GTable<GCharCode> codes;
  if (!other.SplitCodes(source, codes)) return kInvalid;
  GBuffer result, single, converted;
  std::int32_t state = kComplete;
  for (const GCharCode& code : codes) {
    std::int32_t cid;
    GCharCode own;
    // The collections are the same, so the CID means the same character shape on both sides and
    // just needs the code of this CMap.
    if (other.GetCIDForCode(code, cid) && GetCodeForCID(cid, own)) {
      AppendCode(own, result);
      continue;
    }
    single.Clear();
    other.AppendCode(code, single);
    // This CMap has no code for the CID, so that single code goes by glyph or text. The call
    // clears its output, hence a buffer apart from the collected result.
    const std::int32_t part = ConvertFromOther(single, other, converted);
    if (part != kComplete && part != kReplaced) {
      // What was converted before the bad code is still handed over.
      state = kInvalid;
      break;
    }
    result.AppendBuffer(converted);
    if (part == kReplaced) state = kReplaced;
  }
  out = std::move(result);
  return state;
}

bool GFEncodingComposite::GetDefaultCode(GCharCode& code) const {
  constexpr std::uint16_t kQuestionMark = 0x3F;
  GBuffer bytes;
  std::int32_t cid;
  // Tries the question mark in turn as a Unicode code, through the collection and through the
  // ToUnicode CMap, and ends with code 0 of two bytes. There is thus a default code in each case.
  code = GCharCode(kQuestionMark);
  if (cmap_.IsUnicodeBased()) return true;
  if (!unicodeToCID_.IsEmpty() && unicodeToCID_.GetCIDForCode(code, cid) && GetCodeForCID(cid, code)) return true;
  if (FindMappedCode(kQuestionMark, bytes) && GetSingleCode(bytes, code)) return true;
  code = GCharCode(std::uint16_t{0});
  return true;
}

void GFEncodingComposite::AdjustCodesForWritingMode(GBuffer& bytes) const {
  GFFont font;
  // The CMaps of other collections know the forms for vertical text.
  if ((!map_ && !IsIdentityCollection()) || GetWritingMode() != 1 || !QueryFont(font)) return;
  GTable<GCharCode> codes;
  SplitCodes(bytes, codes);
  bool isChanged = false;
  for (GCharCode& code : codes) {
    std::int32_t gid;
    GCharCode vertical;
    if (!GetGlyphID(code, gid)) continue;
    const std::int32_t form = font.GetVerticalGlyph(gid);
    // The horizontal code stays where the font has no other form or where no code reaches it.
    if (form == gid || !GetCodeForGlyphID(form, vertical)) continue;
    code = vertical;
    isChanged = true;
  }
  // The bytes are rewritten only after a change, so a string without vertical forms keeps its
  // bytes exactly.
  if (!isChanged) return;
  bytes.Clear();
  AppendCodes(codes, bytes);
}

void GFEncodingComposite::ProcessCIDGIDPairs(CIDGIDProcessor& processor) const {
  GFFont font;
  if (!QueryFont(font)) return;
  const std::int32_t count = font.GetGlyphCount();
  const bool isTable = map_ && !map_->IsIdentity();
  if (!isTable && (map_ || HasGlyphNumbers())) {
    // Equal numbers need no search. Glyph 0 is not reported, as it is what a CID without an entry
    // gets anyway.
    for (std::int32_t gid = 1; gid < count; ++gid) processor.ProcessCIDGID(gid, gid);
    return;
  }
  // No source could tell a character for a CID, so the walk over 65536 of them would find nothing.
  if (!isTable && !IsIdentityCollection() && !cmap_.IsUnicodeBased() && cidToUnicode_.IsEmpty()) return;
  // A table is walked to its own end, while a search by text has to try the whole range of CIDs.
  for (std::int32_t cid = 0; cid < (isTable ? map_->GetCount() : kCIDCount); ++cid) {
    std::int32_t gid;
    const bool isFound = isTable ? map_->GetGlyphID(cid, gid) : FindGlyphByText(font, cid, gid);
    if (isFound && gid > 0 && gid < count) processor.ProcessCIDGID(cid, gid);
  }
}

void GFEncodingComposite::BuildCIDToGIDMap() {
  // An existing map is kept, whatever font it was made for; without a font there are no glyphs to
  // point to.
  if (map_ || !HasFont()) return;
  if (IsIdentityCollection() && HasGlyphNumbers()) {
    // A map built without a table stands for equal numbers and saves the 131072 bytes.
    map_ = std::make_unique<GFCIDToGIDMap>();
    return;
  }
  GBuffer table;
  table.SetLength(2 * kCIDCount);
  // CIDs that are not reported below keep 0 and so show glyph 0.
  std::fill_n(table.GetWritable(), table.GetLength(), std::uint8_t{0});
  CIDToGIDCreator creator(table);
  // This must run before map_ is set, as ProcessCIDGIDPairs would otherwise read the map instead
  // of searching by number or text. The creator's pointer is not used after the table is moved
  // away.
  ProcessCIDGIDPairs(creator);
  map_ = std::make_unique<GFCIDToGIDMap>(std::move(table));
}
