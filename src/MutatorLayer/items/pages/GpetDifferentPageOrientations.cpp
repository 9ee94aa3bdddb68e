/*
 * Lists a check that the trim boxes of the pages share one orientation and, if asked, a fix that
 * turns the pages to landscape, portrait or the orientation found most. The check has no
 * condition, while the fix and its line in the description hang on the same switch. Old profiles
 * spread the wanted orientation over two keys, which the import folds into one choice.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "PDFObjectActions/checks/pages/GOVCheckPageOrientation.h"

namespace {

// Reports documents with upright pages beside others, and can turn them all one way.
class GpetDifferentPageOrientations final : public GpetItem<37> {
 public:
  GpetDifferentPageOrientations()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1004,
                  .oldItem = 7002,
                  .moreOldKeys = {kOldTarget, kOldOrientation}}) {}

 private:
  enum Wanted : std::int32_t { kLandscape, kPortrait, kMostFound };

  // The words, the enumerators and the lists given to Pick follow one order. The import compares
  // old numbers with the enumerators too, 0 for landscape and 1 for portrait, so they can't be
  // reordered.
  GpetChoice<Wanted> wanted_{this, 6027, "Orientation", "landscape portrait mostFound", kMostFound};
  GpetBool fix_{this, 6025, "Fix", false, 7306};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckPageOrientation>(GOVCheckPageOrientation::kAllSame, GOPage::kTrimBox);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using Fix = GOVChangePageOrientation;
    if (!fix_) return;
    GpetSetPageOrientation(list, wanted_.Pick({Fix::kLandscape, Fix::kPortrait, Fix::kMostFound}, Fix::kPortrait));
  }

  void ImportMoreOldKeys(GmProfile& old) override {
    enum OldTarget : std::int32_t { kOldMostFound, kOldGiven };
    const std::int32_t target = GmtGetOldKeyLong(old, kOldTarget), given = GmtGetOldKeyLong(old, kOldOrientation);
    // Target 0 gives mostFound whatever the second key holds. Target 1 with orientation 1 gives
    // portrait. Target 1 with orientation 5 changes nothing, and the choice keeps the value it
    // had.
    if (target == kOldMostFound) wanted_.Set(kMostFound);
    if (target == kOldGiven && (given == kLandscape || given == kPortrait)) wanted_.Import(old, kOldOrientation);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kDiffer);
    if (fix_) lines.Fix(kTurn, wanted_.Pick({kLandscapeWord, kPortraitWord, kMostFoundWord}));
  }

  static constexpr std::int32_t kOldTarget = 7307, kOldOrientation = 7308;
  static inline const GText kName{204641, "Page orientations differ"};
  static inline const GText kDescription{203701, "Some pages are upright and others are not."};
  static inline const GText kDiffer{200730, "Page orientations differ"};
  static inline const GText kTurn{200731, "Turn all pages to"};
  static inline const GText kLandscapeWord{200692, "landscape"};
  static inline const GText kPortraitWord{200693, "portrait"};
  static inline const GText kMostFoundWord{200732, "the orientation of most pages"};
};

const GpetRegistration<GpetDifferentPageOrientations> kRegisterDifferentPageOrientations;

}  // namespace
