/*
 * Checks that colours are tints of a given set, and on request moves them to the nearest one. The
 * set is kept as one text, which is parsed wherever the colours are needed; storing, reading and
 * importing translate between that text and rows of numbered values. The item builds the required
 * colours from it, with inks from 0 to 1 and a rule for images, and hands them to both the check
 * and the fix. With images left out, gradients still follow a rule that depends on the image
 * choice, which is why the comparisons look at it as well.
 */
#include <algorithm>
#include <array>
#include <locale>
#include <sstream>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/colour/GpetColorTexts.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorSet.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorSet.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// The colours of a set, as a text like "0 20 60 20 Gold; 100 0 0 0": four inks in percent, and the name of a spot
// colour. A semicolon in a name is written twice. The stored form has a row of tags for each colour.
class GpetColorSetParam final : public GpetString {
 public:
  using GpetString::GpetValue;
  struct Color {
    std::array<double, 4> inks = {};
    GString spotName;  // empty for a process colour

    // The inks pass through text and back, so they are compared as nearly equal, but names must
    // agree exactly.
    bool operator==(const Color& other) const {
      return spotName == other.spotName &&
             std::ranges::equal(inks, other.inks, [](double a, double b) { return GDoubleEqual(a, b); });
    }
  };
  using Colors = std::vector<Color>;

  Colors GetColors() const { return Parse(**this); }
  Colors GetColorsOf(const GpetProfileItem& item) const { return Parse(Of(item)); }

  // The first colour has its mark in 11075, the inks in 11076 to 11079, the spot switch in 11080
  // and the name in 11081. The second begins at 11175, so the tags from 11082 on stay free for
  // other parameters.
  void Write(GSettingsStore& store) const override {
    std::int32_t tag = GetTag();
    for (const Color& color : GetColors()) {
      store.SetBool(tag, true);
      for (std::int32_t ink = 0; ink < 4; ++ink) store.SetDouble(tag + kInks + ink, color.inks[ink]);
      store.SetBool(tag + kIsSpot, !color.spotName.IsEmpty());
      store.SetString(tag + kName, color.spotName);
      tag += kNext;
    }
  }

  void Read(const GSettingsStore& store) override {
    Colors colors;
    bool isThere = false;
    // The first row whose mark is missing or false ends the list.
    for (std::int32_t tag = GetTag(); store.GetBool(tag, isThere) && isThere; tag += kNext) {
      Color& color = colors.emplace_back();
      for (std::int32_t ink = 0; ink < 4; ++ink) store.GetDouble(tag + kInks + ink, color.inks[ink]);
      if (bool isSpot; store.GetBool(tag + kIsSpot, isSpot) && isSpot) store.GetString(tag + kName, color.spotName);
    }
    Set(Show(colors));
  }

  // Old profiles have five places for colours, with the same order of values.
  void Import(const GmProfile& old, std::int32_t key) override {
    constexpr std::int32_t kPlaces = 5, kKeys = 7;
    Colors colors;
    // There are 35 keys, from 14002 to 14036. A place that is not set is passed over and does not
    // end the list, unlike in Read.
    for (const std::int32_t end = key + kPlaces * kKeys; key < end; key += kKeys) {
      if (!GmtIsOldKeySet(old, key)) continue;
      Color& color = colors.emplace_back();
      for (std::int32_t ink = 0; ink < 4; ++ink) color.inks[ink] = GmtGetOldKeyDouble(old, key + kInks + ink);
      if (GmtIsOldKeySet(old, key + kIsSpot)) color.spotName = old.GetOldKeyString(key + kName);
    }
    Set(Show(colors));
  }

  // Compares what the texts mean, so "0 20 60 20 Gold" equals "0 20 60 20, Gold,". The order of
  // the colours counts here.
  bool IsSameIn(const GpetProfileItem& other) const override { return GetColors() == GetColorsOf(other); }

  // The 871 of "PANTONE 871 C" would be taken for an ink.
  GString FindMistake(const GString& text) const override {
    // Gives the message for the first bad entry, or an empty text if there is none. Blank entries
    // do not get here, so an empty set is no mistake.
    for (const std::string& entry : Split(text)) {
      std::size_t count = 0;
      const Color color = ParseColor(entry, &count);
      if (count < color.inks.size() ||
          !std::ranges::all_of(color.inks, [](double ink) { return ink >= 0 && ink <= 100; }))
        return kNoInks.Format(GString::FromUTF8(entry));
      if (HoldsColor(color.spotName.ToUTF8())) return kNoSemicolon.Format(GString::FromUTF8(entry));
    }
    return GString();
  }

 private:
  enum Offset : std::int32_t { kInks = 1, kIsSpot = 5, kName = 6, kNext = 100 };

  static inline const GText kNoInks{201830,
                                    "\"%1\" does not begin with four inks in percent, as \"0 20 60 20 Gold\" does"};
  static inline const GText kNoSemicolon{201831, "\"%1\" has no semicolon between its colors"};

  // Does not complain: "50 Gold" becomes 50 0 0 0 with the name Gold. Only FindMistake tells that
  // inks are missing.
  static Colors Parse(const GString& text) {
    Colors colors;
    for (const std::string& entry : Split(text)) colors.push_back(ParseColor(entry));
    return colors;
  }

  static std::vector<std::string> Split(const GString& text) {
    std::vector<std::string> entries;
    // The added semicolon closes the last entry, so that it needs no code of its own after the
    // loop.
    const std::string all = text.ToUTF8() + ';';
    std::string entry;
    for (std::size_t i = 0; i < all.size(); ++i) {
      const bool isEnd = all[i] == ';' || all[i] == '\n';  // job tickets have a line for each
      // Two semicolons become one in the name. The test of `i + 2` keeps the added one out of such
      // a pair: in "0 0 0 100;" the user's own semicolon ends the entry, and the added one ends a
      // blank entry, which is dropped.
      if (all[i] == ';' && i + 2 < all.size() && all[i + 1] == ';') {
        entry += all[i++];
        continue;
      }
      if (!isEnd) {
        entry += all[i];
        continue;
      }
      if (entry.find_first_not_of(" \t\r") != std::string::npos) entries.push_back(entry);
      entry.clear();
    }
    return entries;
  }

  // Four numbers in a name are the next colour, as in "Gold, 0 0 0 100".
  static bool HoldsColor(const std::string& name) {
    // Counts numbers in a row, and any other word sets the count back. "Gold, 0 0 0 100" gets to
    // four, while "PANTONE 871 C" gets to one and falls back to zero.
    std::istringstream words(name);
    std::size_t count = 0;
    for (std::string word; count < std::size(Color().inks) && words >> word;) {
      count = word.find_first_not_of("0123456789.,%") == std::string::npos ? count + 1 : 0;
    }
    return count == std::size(Color().inks);
  }

  // What follows the inks is the name. `inkCount` may be null, and gets how many of them are there.
  static Color ParseColor(const std::string& entry, std::size_t* inkCount = nullptr) {
    Color color;
    std::istringstream words(entry);
    // Under the user's locale a comma could be read as part of a number, as in "20, Gold".
    words.imbue(std::locale::classic());
    // The count is tested before reading, so a fifth number is left for the name. A comma between
    // inks stops the loop: "0, 20, 60, 20" gives one ink, which FindMistake then reports.
    std::size_t count = 0;
    while (count < color.inks.size() && words >> color.inks[count]) ++count;
    if (inkCount) *inkCount = count;
    // A failed or finished read leaves the stream in a state where nothing more could be read, and
    // the name is still to come.
    words.clear();
    while (words.peek() == ',' || words.peek() == '%') words.get();  // as in "0 20 60 20, Gold,"
    std::string name;
    std::getline(words >> std::ws, name);
    name.erase(name.find_last_not_of(" \t\r,") + 1);
    color.spotName = GString::FromUTF8(name);
    return color;
  }

  // The reverse of Parse. A name like "Gold;" followed by another colour gives three semicolons in
  // a row: Split takes the first two as one in the name, and the third as the end.
  static GString Show(const Colors& colors) {
    std::string text;
    for (const Color& color : colors) {
      if (!text.empty()) text += "; ";
      for (std::size_t ink = 0; ink < color.inks.size(); ++ink) {
        text += (ink == 0 ? "" : " ") + std::string(GBuffer::FromDouble(color.inks[ink]).CStr());
      }
      if (!color.spotName.IsEmpty()) text += ' ';
      for (const char each : color.spotName.ToUTF8()) text.append(each == ';' ? 2 : 1, each);
    }
    return GString::FromUTF8(text);
  }
};

// Reports whatever is not painted in a tint of a set of colours, and can bring it to the nearest one.
class GpetColorWrongTint final : public GpetItem<69> {
 public:
  GpetColorWrongTint()
      : GpetItem({.name = kName,
                  .description = kGpetWrongColorDescription,
                  .oldSection = 1011,
                  .oldItem = 14000,
                  .moreOldKeys = GetOldColorKeys()}) {}

 private:
  static std::vector<std::int32_t> GetOldColorKeys() {
    std::vector<std::int32_t> keys;
    // These are the keys that the import of the colours goes through; 14037 already belongs to the
    // switch for images.
    for (std::int32_t key = 14002; key < 14037; ++key) keys.push_back(key);
    return keys;
  }

  // From 0 on it is the index of a colour in the set, which has to be a spot colour.
  enum ImageColor : std::int32_t { kCMYK = GOVRequiredColors::kCMYKImages, kBlack = GOVRequiredColors::kGrayImages };

  GpetBool allowBlack_{this, 11074, "AllowBlack", false, 14001};
  GpetColorSetParam colors_{this, 11075, "Colors", {}, 14002};
  GpetBool withImages_{this, 11082, "WithImages", false, 14037};
  // The words after black=-1 go on from 0, so color1 is the first colour of the set and color9 has
  // index 8.
  GpetChoice<ImageColor> imageColor_{
      this,   11083, "ImageColor", "cmyk=-2 black=-1 color1 color2 color3 color4 color5 color6 color7 color8 color9",
      kBlack, 14038};
  GpetBool fix_{this, 11084, "Fix", false, 14200};

  // Without a set only gradients would turn black.
  bool AsksForNothing() const { return !withImages_ && !GetRequiredColors().IsLimited(); }

  void Select(GpetList& list) const {
    // Otherwise the images are selected and the selection is then reversed, which leaves whatever
    // is no image.
    if (withImages_) return list.All();
    GpetSelectImages(list);
    list.Not();
  }

  GOVRequiredColors GetRequiredColors() const {
    GOVRequiredColors set;
    set.allowBlack = allowBlack_;
    set.images = imageColor_;
    for (const auto& color : colors_.GetColors()) {
      const auto& [cyan, magenta, yellow, black] = color.inks;
      // The text has percent, the set has parts of one: 20 becomes 0.2. Only spot colours get a
      // name.
      GrSnapColor& entry = set.colors.Append(GrSnapColor({cyan / 100, magenta / 100, yellow / 100, black / 100}));
      if (!color.spotName.IsEmpty()) entry.SetName(GBuffer(color.spotName.ToUTF8()));
    }
    // Comes last, when the choice for images and the colours are both in place, as the rule for
    // gradients depends on the two.
    if (!withImages_) set.LeaveImagesOut();
    return set;
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    if (AsksForNothing()) return;
    Select(list);
    list.Check<GOVCheckColorSet>(GetRequiredColors());
    if (GetRequiredColors().IsLimited()) GpetCheckGroupsOfFewInks(list);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_ || AsksForNothing()) return;
    // The marks have to be dealt with before the change below, which would already have moved them
    // to some tint of the set.
    if (GetRequiredColors().IsLimited()) GpetPutMarksOnAllPlates(list);
    Select(list);
    GOVRequiredColors set = GetRequiredColors();
    // Such a set is limited but lists no colour, so an index would point at nothing, and gray is
    // taken instead.
    if (!withImages_ && set.colors.IsEmpty()) set.images = GOVRequiredColors::kGrayImages;
    list.Fix<GOVChangeColorSet>(set);
    if (set.IsLimited()) GpetFixGroupsOfFewInks(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    const auto colors = colors_.GetColors();
    lines.Check(kNotInSet);
    lines.CheckIf(allowBlack_, kBlackWord);
    if (withImages_) DescribeImageColor(colors, lines);
    for (const auto& color : colors) {
      lines.Check(kGpetColorsLine);
      GpetAppendInks(lines.checkLines, kCyanWord, color.inks);
      if (!color.spotName.IsEmpty()) lines.Check(kSpotWord, color.spotName);
    }
    lines.FixIf(fix_, kSnap);
  }

  void DescribeImageColor(const GpetColorSetParam::Colors& colors, GpetItemDescription& lines) const {
    lines.Check(kImagesIn);
    if (imageColor_ == kCMYK) lines.Check(kCMYKWord);
    if (imageColor_ == kBlack) lines.Check(kBlackWord);
    const std::int32_t index = imageColor_;
    // A choice may point past the end of the set, as color3 does with two colours, or at a process
    // colour. No name is added then.
    if (index >= 0 && index < std::ssize(colors) && !colors[index].spotName.IsEmpty())
      lines.Check(colors[index].spotName);
  }

  static bool HasAllOf(const GpetColorSetParam::Colors& set, const GpetColorSetParam::Colors& part) {
    // Order and repeated colours do not matter, and an empty `part` is always contained.
    return std::ranges::all_of(part, [&](const auto& color) { return std::ranges::count(set, color) > 0; });
  }
  // Gradients are judged by it, too, also where images are left out.
  bool IsSameImageColor(const GpetProfileItem& other) const {
    const auto getChoice = [&](const GpetProfileItem& item, bool hasColors) {
      const std::int32_t choice = imageColor_.Of(item);
      // Two items with different choices may still treat gradients alike when images are left out,
      // so the rule that results is compared and not the stored choice.
      return withImages_.Of(item) ? choice : GOVRequiredColors::GetGradientsWithoutImages(choice, hasColors);
    };
    const auto own = colors_.GetColors(), theirs = colors_.GetColorsOf(other);
    // An index means little without its set, as color1 of one item may be color2 of the other. So
    // the colours go along with it.
    return GpetChooseSame(own, getChoice(*this, !own.empty()), theirs, getChoice(other, !theirs.empty()));
  }
  bool Matches(const GpetOther& other) const override {
    const auto own = colors_.GetColors(), theirs = colors_.GetColorsOf(other);
    // The sets are compared both ways and not as a parameter, because their order makes no
    // difference to what is reported.
    return SameParameters(other, allowBlack_, withImages_) && IsSameImageColor(other) && HasAllOf(own, theirs) &&
           HasAllOf(theirs, own);
  }
  // The fewer colours are allowed, the more is reported; without any, other rules hold.
  bool IsMatchedBy(const GpetOther& other) const override {
    if (!allowBlack_.IsSameIn(other) || !IsSameImageColor(other)) return false;
    // The other item would report images that this one does not look at.
    if (withImages_.Of(other) && !withImages_) return false;
    const auto own = colors_.GetColors(), theirs = colors_.GetColorsOf(other);
    // If this item allows only Gold and the other Gold and Silver, whatever the other reports is
    // reported here too. An empty set would pass as part of any other, so it is ruled out first
    // unless both are empty.
    return own.empty() == theirs.empty() && HasAllOf(theirs, own);
  }

  static inline const GText kName{204667, "Color is not in the color set"};
  static inline const GText kNotInSet{201810, "Color is no tint of"};
  static inline const GText kBlackWord{201811, "Black"};
  static inline const GText kImagesIn{201890, "Images must be in"};
  static inline const GText kCMYKWord{201892, "CMYK"};
  static inline const GText kCyanWord{201893, "cyan"};
  static inline const GText kSpotWord{201820, "as the spot color"};
  static inline const GText kSnap{201880, "Change to the nearest tint of the color set"};
};

const GpetRegistration<GpetColorWrongTint> kRegisterColorWrongTint;

}  // namespace
