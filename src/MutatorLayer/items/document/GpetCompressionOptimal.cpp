/*
 * Checks how the data of a document is compressed and can compress it anew as one of the late
 * fixes. The flag for uncompressed data goes to both the check and the fix, so that they treat
 * such data by the same setting. The encoding is no field here but is taken from the profile when
 * the fix is created, so the result depends on more than this item's own settings.
 */
#include "MutatorLayer/itemcore/GpetDocumentSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckModernCompression.h"

namespace {

// Reports documents whose data could be compressed better, and does so.
class GpetCompressionOptimal final : public GpetItem<10> {
 public:
  GpetCompressionOptimal()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1000,
                  .oldItem = 3007}) {}

 private:
  GpetBool ignoreUncompressed_{this, 3018, "IgnoreUncompressed", false, 35000};
  GpetBool fix_{this, 3011, "Fix", false, 3200};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckModernCompression>(ignoreUncompressed_);
  }

  // In step with the item for the document's encoding, and behind those that go by the filters that images have.
  void CreateLastFixes(const GmProfile& profile, GpetList& list) const override {
    // Leaves before All(), so without the fix the list is not touched at all.
    if (!fix_) return;
    list.All();
    GpetCompressStreams(list, GpetGetFixedEncoding(profile), ignoreUncompressed_);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsNotOptimal);
    lines.CheckIf(ignoreUncompressed_, kIgnore);
    lines.FixIf(fix_, kCompress);
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, ignoreUncompressed_); }
  // Ignoring data narrows what the check reports, so the flag is compared as an exemption and not
  // as a plain value.
  bool IsMatchedBy(const GpetOther& other) const override { return CoversExemptions(other, ignoreUncompressed_); }

  static inline const GText kName{204601, "Compression is not optimal"};
  static inline const GText kDescription{203411, "The file is larger than it need be."};
  static inline const GText kIsNotOptimal{200245, "Compression of the document is not optimal"};
  static inline const GText kIgnore{200293, "Ignore data that is not compressed"};
  static inline const GText kCompress{200280, "Compress the document anew"};
};

const GpetRegistration<GpetCompressionOptimal> kRegisterCompressionOptimal;

}  // namespace
