/*
 * Selects 1-bit images with a forbidden filter and compresses them anew with ZIP or CCITT. The
 * selection is built up in steps on the list before the change is added, so the change applies to
 * what all the steps leave. Old profiles are read with keys that depend on the kind of standard.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/images/GpetCompressionTexts.h"
#include "MutatorLayer/standards/GpetStandardsSteps.h"
#include "PDFObjectActions/fixes/images/GOVChangeImageCompression.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"

namespace {

// Compresses 1-bit images anew whose filter the standard does not allow.
class GpetFix1BitImageCompression final : public GpetFixItem<kGpetFix1BitImageCompression> {
 public:
  GpetFix1BitImageCompression() : GpetItem({.name = kName}) {}

 private:
  enum Compression : std::int32_t { kZIP, kCCITT };

  GpetChoice<Compression> compression_{this, 30013, "Compression", "zip ccitt", kZIP};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    const GAFilter filter = compression_ == kZIP ? GAFlateFilterImp::Create() : GACCITTFilterImp::Create();
    // The forbidden filters are worked out from this item, so they follow its standard. The next
    // selector narrows the result to 1-bit images.
    list.Select<GOVSelectImageByFilterType>(GpetForbiddenImageFilters(*this));
    list.And<GOVSelectImageType>(GOVSelectImageType::kOneBit);
    AppendScopeSelectorsVariants4And5(list);
    // Of the five filters only the third is filled, and of the four switches only the third is on:
    // that is the place for 1-bit images, and the empty ones leave other images out.
    GpetFixInside<GOVChangeImageCompression>(list, GAFilter(), GAFilter(), filter, GAFilter(), GAFilter(), false, false,
                                             true, false);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // The first key stands for the fix as a whole, the second for the compression.
    return IsPDFX() ? ImportOldFix(old, {37216}, {{&compression_, 37217}})
                    : ImportOldFix(old, {40216}, {{&compression_, 40217}});
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Fix(kHeading);
    if (const GText word = compression_.Pick({kGpetToFlateLine, kGpetToCCITTLine})) lines.Fix(word);
  }

  static inline const GText kName{204571, "Compression of 1-bit images"};
  static inline const GText kHeading{204301, "Compress 1-bit images anew that use a forbidden filter"};
};

const GpetRegistration<GpetFix1BitImageCompression> kRegisterFix1BitImageCompression;

}  // namespace
