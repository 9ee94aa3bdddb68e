/*
 * Compares the compression ratio of JPEG images with one limit, which also appears in the
 * description and decides how two such items relate.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/images/GOVCheckImages.h"

namespace {

// Reports JPEG images that are compressed more than a ratio.
class GpetImageJPEGCompRatio final : public GpetItem<107> {
 public:
  GpetImageJPEGCompRatio()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1023,
                  .oldItem = 26013}) {}

 private:
  GpetDouble limit_{this, 26000, "Ratio", 0, 26014};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The comparison states what is accepted, the opposite of the description: with a limit of 10,
    // a ratio of 10 passes and 12 is reported.
    list.Check<GOVCheckImageCompression>(kGADCTFilter, GComparatorBase::LessOrEqual, *limit_);
  }

  void Describe(GpetItemDescription& lines) const override { lines.Check(kRatio, kIsMore, limit_.ToText()); }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, limit_); }
  // The lower limit is the stricter one. With 10 here and 20 in the other, a ratio of 15 is
  // reported only here and 25 by both. Equal limits give false and are left to Matches.
  bool IsMatchedBy(const GpetOther& other) const override { return limit_ < limit_.Of(other); }

  static inline const GText kName{204713, "JPEG compression ratio"};
  static inline const GText kDescription{203630, "Strong JPEG compression shows as blocks and blurred edges."};
  static inline const GText kRatio{202225, "Compression ratio of a JPEG image"};
  static inline const GText kIsMore{202226, "is more than"};
};

const GpetRegistration<GpetImageJPEGCompRatio> kRegisterImageJPEGCompRatio;

}  // namespace
