/*
 * Collects the compressions that are unwanted for 1-bit images and hands them to shared steps that
 * check for them and, if asked, compress anew with Flate or CCITT. GetFilters pairs each flag with
 * its filter, and GetUnwanted turns the flags that are on into a list. The check and the fix both
 * call GetUnwanted, so they treat the same images as wrong.
 */
#include <array>

#include "MutatorLayer/itemcore/GpetImageSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/images/GpetCompressionTexts.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

// Reports 1-bit images that are compressed in an unwanted way, or not at all, and can compress them anew.
class GpetImagesBlackWhiteCmpr final : public GpetItem<112> {
 public:
  GpetImagesBlackWhiteCmpr()
      : GpetItem({.name = kName, .description = kGpetCompressionDescription, .oldSection = 1023, .oldItem = 26006}) {}

 private:
  // The numbers follow the words "flate ccitt" in the setting below.
  enum Compression : std::int32_t { kFlate, kCCITT };

  GpetBool jbig2_{this, 26007, "JBIG2", false, 26007};
  GpetBool lzw_{this, 26010, "LZW", false, 26010};
  GpetBool ccitt_{this, 26008, "CCITT", false, 26008};
  GpetBool flate_{this, 26009, "Flate", false, 26009};
  GpetBool runLength_{this, 26011, "RunLength", false, 26011};
  GpetBool none_{this, 26012, "Uncompressed", false, 26012};
  GpetBool fix_{this, 26016, "Fix", false, 26203};
  GpetChoice<Compression> compression_{this, 26017, "Compression", "flate ccitt", kCCITT, 26204};

  // The pointers lead to members of this item, so the result must not outlive it. A new
  // compression needs a flag, a row here, and a place in the description and both comparisons.
  std::array<GPair<const GpetBool*, std::int32_t>, 5> GetFilters() const {
    return {{{&jbig2_, kGAJBIG2Filter},
             {&lzw_, kGALZWFilter},
             {&ccitt_, kGACCITTFilter},
             {&flate_, kGAFlateFilter},
             {&runLength_, kGARunLengthFilter}}};
  }
  GpetUnwantedFilters GetUnwanted() const {
    // An image without compression has no filter to list, so none_ travels beside the types.
    GpetUnwantedFilters unwanted{{}, none_};
    for (const auto& [isUnwanted, filter] : GetFilters()) {
      // With jbig2_ and runLength_ on, the list becomes kGAJBIG2Filter, kGARunLengthFilter. With
      // all flags off it stays empty.
      if (*isUnwanted) unwanted.types.push_back(filter);
    }
    return unwanted;
  }
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    GpetCheckOneBitImageFilters(list, GetUnwanted());
  }
  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    // Any value but kFlate leads to CCITT, which is also the default of the setting.
    const GAFilter filter = compression_ == kFlate ? GAFlateFilterImp::Create() : GACCITTFilterImp::Create();
    // The ASCII filter is empty unless the document is to be ASCII, so it is passed on in either
    // case.
    if (fix_) GpetRecompressOneBitImages(list, GetUnwanted(), filter, GpetMakeASCIIFilter(profile));
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kOneBitImages);
    lines.CheckIf(jbig2_, kJBIG2);
    lines.CheckIf(ccitt_, kCCITTWord);
    lines.CheckIf(flate_, kGpetFlateLine);
    lines.CheckIf(lzw_, kGpetLZWLine);
    lines.CheckIf(runLength_, kGpetRunLengthLine);
    lines.CheckIf(none_, kGpetUncompressedLine);
    lines.FixIf(fix_, kGpetRecompressLine);
    lines.FixIf(fix_ && compression_ == kFlate, kGpetToFlateLine);
    lines.FixIf(fix_ && compression_ == kCCITT, kGpetToCCITTLine);
  }

  bool Matches(const GpetOther& other) const override {
    // Looks at what is reported; fix_ and compression_ may differ between items that match.
    return SameParameters(other, jbig2_, ccitt_, flate_, lzw_, runLength_, none_);
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    return CoversFlags(other, jbig2_, ccitt_, flate_, lzw_, runLength_, none_);
  }

  static inline const GText kName{204721, "Compression of 1-bit images"};
  static inline const GText kOneBitImages{202215, "1-bit images are"};
  static inline const GText kJBIG2{202216, "compressed with JBIG2"};
  static inline const GText kCCITTWord{202217, "compressed with CCITT"};
};

const GpetRegistration<GpetImagesBlackWhiteCmpr> kRegisterImagesBlackWhiteCmpr;

}  // namespace
