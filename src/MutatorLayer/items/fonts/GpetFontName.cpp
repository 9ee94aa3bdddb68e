/*
 * Looks for one font by name and, if asked, replaces it by another. Older profiles held up to
 * eight such fonts in one section, so each call of ImportOldKeys takes over one entry, which
 * becomes an item of its own. The name serves the check and is also the key of the table for the
 * replacement.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetTextSteps.h"
#include "PDFObjectActions/checks/fonts/GOVCheckByFontName.h"

namespace {

// Reports texts in a font of one name, and can put another font in its place. A profile may have several.
class GpetFontName final : public GpetItem<92> {
 public:
  GpetFontName() : GpetItem({.name = kItemName, .description = kDescription}) {}

 private:
  GpetString name_{this, 18020, "Name"};
  GpetBool fix_{this, 18021, "Fix"};
  GpetString substitute_{this, 18022, "Substitute"};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The constructor names no scope, so the selector is added here, ahead of the check that it
    // limits.
    GpetCreateScopeSelector(GpetScope::kTextAndClips, list);
    list.Check<GOVCheckByFontName>(*name_);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    GOVChangeSubstituteFont::RemapTable table;
    // The table holds one pair, from the name looked for to the substitute, both in UTF-8.
    table.Put(GBuffer((*name_).ToUTF8()), GBuffer((*substitute_).ToUTF8()));
    GpetSubstituteFonts(list, table);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    constexpr std::int32_t kSection = 1016, kFirstCheck = 19000, kFirstFix = 19200, kEntries = 8;
    // Each entry has two keys in a row, hence the step of 2. For entry 2 these are 19002 for the
    // check, 19003 for the name, 19202 for the fix and 19203 for the substitute.
    for (std::int32_t entry = 0; entry < 2 * kEntries; entry += 2) {
      if (!GmtIsOldKeySet(old, kSection) || !GmtIsOldKeySet(old, kFirstCheck + entry)) continue;
      ImportOldState(old, kFirstCheck + entry);
      name_.Import(old, kFirstCheck + entry + 1);
      fix_.Import(old, kFirstFix + entry);
      substitute_.Import(old, kFirstFix + entry + 1);
      // Marks the entry as done. Without this, a further call would find the same entry again and
      // never reach the next.
      old.RemoveOldKey(kFirstCheck + entry);
      return kOneOfSeveral;
    }
    // No entry is left that is switched on, so the keys of all eight go, including names and
    // substitutes of entries that were off.
    for (std::int32_t key = 0; key < 2 * kEntries; ++key) GmtRemoveOldKeys(old, {kFirstCheck + key, kFirstFix + key});
    return kNothing;
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kFontIs, *name_);
    if (fix_) lines.Fix(kSubstitute, *substitute_);
  }

  // The name alone decides: two items for one font match even if their substitutes differ.
  bool Matches(const GpetOther& other) const override { return SameParameters(other, name_); }

  static inline const GText kItemName{204692, "Font name"};
  static inline const GText kDescription{203508, "Text is set in a font that the job must not use."};
  static inline const GText kFontIs{200910, "Text uses the font"};
  static inline const GText kSubstitute{200970, "Replace it by the font"};
};

const GpetRegistration<GpetFontName> kRegisterFontName;

}  // namespace
