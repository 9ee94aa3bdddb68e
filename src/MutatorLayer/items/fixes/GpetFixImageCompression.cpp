/*
 * Builds the steps that recompress grey and colour images whose filter the standard forbids.
 * CreateFixes makes two passes with the same set of forbidden filters: the first gives the images
 * the filter from MakeFilter, the second turns to their soft masks. The second pass has to follow
 * the first, since it takes what its selector still finds to be there for a mask alone. The two
 * parameters feed MakeFilter and Describe alike.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/images/GpetCompressionTexts.h"
#include "MutatorLayer/standards/GpetStandardsSteps.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXJPXImage.h"
#include "PDFObjectActions/fixes/images/GOVChangeImageCompression.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"

namespace {

// Compresses grey and colour images anew whose filter the standard does not allow.
class GpetFixImageCompression final : public GpetFixItem<kGpetFixImageCompression> {
 public:
  GpetFixImageCompression() : GpetItem({.name = kName}) {}

 private:
  // The enumerators number the words in the choice below: kZIP is 1 and belongs to the second
  // word, zip. Reordering one without the other would pair a word with the wrong filter.
  enum Compression : std::int32_t { kJPEG, kZIP };
  enum Quality : std::int32_t { kMaximum, kHigh, kMedium, kLow, kMinimum };

  GpetChoice<Compression> compression_{this, 30011, "Compression", "jpeg zip", kZIP};
  GpetChoice<Quality> quality_{this, 30012, "Quality", "maximum high medium low minimum", kMaximum};

  GAFilter MakeFilter() const {
    constexpr std::int32_t kBest = 100, kOwnTransform = -1;
    if (compression_ == kZIP) return GAFlateFilterImp::Create();
    // A value that is neither kZIP nor kJPEG gives an empty filter instead of falling through to
    // JPEG.
    if (compression_ != kJPEG) return GAFilter();
    // Pick goes by position, so the list has to keep the order of Quality: kMedium is 2 and gives
    // 50. The second argument serves a value outside the list.
    return GADCTFilterImp::Create(kOwnTransform, 0, 0, 1, quality_.Pick({kBest, 75, 50, 25, 5}, kBest));
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    const GAFilter filter = MakeFilter();
    const std::uint32_t forbidden = GpetForbiddenImageFilters(*this);
    // The steps combine to (forbidden filter or forbidden JPX) and (grayscale or color). And()
    // joins the two groups, so it has to come after both.
    list.Select<GOVSelectImageByFilterType>(forbidden);
    list.Or<GOVSelectForbiddenJPXImage>();
    list.Select<GOVSelectImageType>(GOVSelectImageType::kGrayscale);
    list.Or<GOVSelectImageType>(GOVSelectImageType::kColor);
    list.And();
    AppendScopeSelectorsVariants4And5(list);
    GpetFixInside<GOVChangeImageCompression>(list, filter, filter, GAFilter(), GAFilter(), GAFilter(), true, true,
                                             false, false);
    // The images that are left have only a soft mask with such a filter.
    list.Select<GOVSelectImageByFilterType>(forbidden, /*withSoftMasks=*/true);
    AppendScopeSelectorsVariants4And5(list);
    // Masks get Flate whatever compression_ says, and the image filters stay empty in this pass.
    GpetFixInside<GOVChangeImageCompression>(list, GAFilter(), GAFilter(), GAFilter(), GAFlateFilterImp::Create(),
                                             GAFilter(), false, false, false, true);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // PDF/X has old keys of its own, but the parameters behind them are the same.
    if (IsPDFX()) return ImportOldFix(old, {37213}, {{&compression_, 37214}, {&quality_, 37215}});
    return ImportOldFix(old, {40213}, {{&compression_, 40214}, {&quality_, 40215}});
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Fix(kHeading);
    if (compression_ == kJPEG) {
      lines.Fix(
          kGpetToJPEGLine, kQuality,
          quality_.Pick({kQualities[0], kQualities[1], kQualities[2], kQualities[3], kQualities[4]}, kQualities[0]));
    }
    lines.FixIf(compression_ == kZIP, kGpetToFlateLine);
  }

  static inline const GText kName{204570, "Compression of gray and color images"};
  static inline const GText kHeading{204293, "Compress gray and color images anew that use a forbidden filter"};
  static inline const GText kQuality{204294, "and a quality that is"};
  static inline const GText kQualities[] = {
      {202281, "maximum"}, {202282, "high"}, {202283, "medium"}, {202284, "low"}, {202285, "minimum"}};
};

const GpetRegistration<GpetFixImageCompression> kRegisterFixImageCompression;

}  // namespace
