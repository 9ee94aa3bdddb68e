/*
 * Collects the compressions that are unwanted for colour and greyscale images, checks for them and
 * can compress such images anew. GetUnwanted serves both the check and the fix, so they agree on
 * which images are wrong. MakeFilter turns the choice and the quality into a filter, and
 * Recompress adds the fix if it is on and the filter is valid. Depending on the choice, Recompress
 * runs from CreateFixes or from CreateLastFixes, never from both.
 */
#include <array>

#include "MutatorLayer/itemcore/GpetImageSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/images/GpetCompressionTexts.h"
#include "PDFObjectActions/support/images/GOVJPXRules.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

// Reports colour and greyscale images that are compressed in an unwanted way, or not at all, and can compress them
// anew.
class GpetImagesColorGrayCmpr final : public GpetItem<111> {
 public:
  GpetImagesColorGrayCmpr()
      : GpetItem({.name = kName, .description = kGpetCompressionDescription, .oldSection = 1023, .oldItem = 26000}) {}
  std::int32_t GetSettingsVersion() const override { return 2; }

 private:
  enum Compression : std::int32_t { kJPEG, kFlate, kJPEG2000 };
  // Used as an index: the words of the setting, the lists for Pick and the texts in Describe
  // follow this order. kLossless must stay last, because it is the value that those number lists
  // leave out.
  enum Quality : std::int32_t { kMaximum, kHigh, kMedium, kLow, kMinimum, kLossless };

  GpetBool jpeg_{this, 26001, "JPEG", false, 26001};
  GpetBool lzw_{this, 26002, "LZW", false, 26002};
  GpetBool flate_{this, 26003, "Flate", false, 26003};
  GpetBool runLength_{this, 26004, "RunLength", false, 26004};
  GpetBool jpx_{this, 26005, "JPEG2000", false, 33001};
  GpetBool none_{this, 26006, "Uncompressed", false, 26005};
  GpetBool fix_{this, 26013, "Fix", false, 26200};
  GpetChoice<Compression> compression_{this, 26014, "Compression", "jpeg flate jpeg2000", kFlate, 26201};
  // The last one is for JPEG 2000.
  GpetChoice<Quality> quality_{this, 26015, "Quality", "maximum high medium low minimum lossless", kMaximum, 26202};

  // Holds pointers to the flags of this item, not copies, so it is for use while the item exists.
  std::array<GPair<const GpetBool*, std::int32_t>, 5> GetFilters() const {
    return {{{&jpeg_, kGADCTFilter},
             {&lzw_, kGALZWFilter},
             {&flate_, kGAFlateFilter},
             {&runLength_, kGARunLengthFilter},
             {&jpx_, kGAJPXFilter}}};
  }
  GpetUnwantedFilters GetUnwanted() const {
    GpetUnwantedFilters unwanted{{}, none_};
    for (const auto& [isUnwanted, filter] : GetFilters()) {
      // With jpeg_ and jpx_ on, this gives kGADCTFilter, kGAJPXFilter, in the order of the table.
      if (*isUnwanted) unwanted.types.push_back(filter);
    }
    return unwanted;
  }
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    GpetCheckColorImageFilters(list, GetUnwanted());
  }
  GAFilter MakeFilter() const {
    constexpr std::int32_t kBest = 100, kNoLoss = -1;
    if (compression_ == kFlate) return GAFlateFilterImp::Create();
    // kMedium gives 50. The list has five numbers, so kLossless, which is 5, falls outside it and
    // gets kBest, the nearest that JPEG offers.
    if (compression_ == kJPEG) return GADCTFilterImp::Create(-1, 0, 0, 1, quality_.Pick({kBest, 75, 50, 25, 5}, kBest));
    // Here kLossless falls outside the list on purpose and becomes kNoLoss, while kMinimum gives 0
    // and not the 5 used for JPEG. An unknown compression ends in an empty filter.
    return compression_ == kJPEG2000 ? MakeJPXFilter(quality_.Pick({kBest, 75, 50, 25, 0}, kNoLoss)) : GAFilter();
  }

  void Recompress(const GmProfile& profile, GpetList& list) const {
    const GAFilter filter = MakeFilter();
    // The test for a valid filter stops an unknown compression from adding a fix that has nothing
    // to compress with.
    if (fix_ && filter.IsValid()) GpetRecompressColorImages(list, GetUnwanted(), filter, GpetMakeASCIIFilter(profile));
  }
  // Other items write images anew, with the losses of the filter that they have. Without any they are free of these;
  // those that are wanted come once, at the end.
  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    // This condition and the one in CreateLastFixes are exact opposites; if they overlapped, the
    // images would be compressed twice.
    if (compression_ == kFlate) Recompress(profile, list);
  }
  void CreateLastFixes(const GmProfile& profile, GpetList& list) const override {
    // Only the compression is asked for, so JPEG 2000 without loss also waits until the end.
    if (compression_ != kFlate) Recompress(profile, list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kColorAndGray);
    lines.CheckIf(jpeg_, kJPEGWord);
    lines.CheckIf(flate_, kGpetFlateLine);
    lines.CheckIf(lzw_, kGpetLZWLine);
    lines.CheckIf(runLength_, kGpetRunLengthLine);
    lines.CheckIf(jpx_, kJPXWord);
    lines.CheckIf(none_, kGpetUncompressedLine);
    if (!fix_) return;
    lines.Fix(kGpetRecompressLine);
    if (compression_ == kFlate) lines.Fix(kGpetToFlateLine);
    const GText qualities[] = {kMaximumWord, kHighWord, kMediumWord, kLowWord, kMinimumWord, kLosslessWord};
    // Six texts count for JPEG 2000 but five for JPEG, which has no mode without loss here.
    const std::size_t known = compression_ == kJPEG2000 ? kLossless + 1 : kLossless;
    // Without a sign, a negative value becomes a very large one, so the single test against known
    // catches both ends of the range.
    const auto quality = static_cast<std::uint32_t>(*quality_);
    if (compression_ == kJPEG || compression_ == kJPEG2000) {
      // With JPEG and kLossless, 5 is not below 5 and the quality is left empty; with JPEG 2000, 5
      // is below 6 and gives "without loss".
      lines.Fix(compression_ == kJPEG ? kGpetToJPEGLine : kToJPX, quality < known ? qualities[quality] : GText());
    }
  }

  bool Matches(const GpetOther& other) const override {
    return SameParameters(other, jpeg_, flate_, lzw_, runLength_, jpx_, none_);
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    // Compares sets of unwanted compressions, so the settings of the fix have no say here.
    return CoversFlags(other, jpeg_, flate_, lzw_, runLength_, jpx_, none_);
  }

  static inline const GText kName{204720, "Compression of color and grayscale images"};
  static inline const GText kColorAndGray{202210, "Color and grayscale images are"};
  static inline const GText kJPEGWord{202211, "compressed with JPEG"};
  static inline const GText kJPXWord{202261, "compressed with JPEG 2000"};
  static inline const GText kToJPX{202243, "with JPEG 2000"};
  static inline const GText kMaximumWord{202272, "in maximum quality"};
  static inline const GText kHighWord{202273, "in high quality"};
  static inline const GText kMediumWord{202274, "in medium quality"};
  static inline const GText kLowWord{202275, "in low quality"};
  static inline const GText kMinimumWord{202276, "in minimum quality"};
  static inline const GText kLosslessWord{202286, "without loss"};
};

const GpetRegistration<GpetImagesColorGrayCmpr> kRegisterImagesColorGrayCmpr;

}  // namespace
