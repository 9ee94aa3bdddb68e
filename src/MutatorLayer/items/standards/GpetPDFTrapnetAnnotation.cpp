/*
 * Checks trap networks against the PDF/X variant that the user picks. The same version_ setting
 * gives the check its standard, the description its word and Matches its comparison, so the three
 * can't drift apart. There is no fix.
 */
#include "MutatorLayer/itemcore/GpetPDFXVersion.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXTrapnet.h"

namespace {

// Reports trap networks that a variant of PDF/X does not allow.
class GpetPDFTrapnetAnnotation final : public GpetItem<2> {
 public:
  GpetPDFTrapnetAnnotation()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1028,
                  .oldItem = 31002}) {}

 private:
  GpetPDFXVersion version_{this, 30054, 39001};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckPDFXTrapnet>(version_.GetStandard());
  }
  void Describe(GpetItemDescription& lines) const override {
    // The word for the variant goes between two texts, which together read as one sentence: "Trap
    // annotation does not conform to", the variant, "and its rules for trap networks".
    lines.Check(kNotAllowed, version_.GetWord(), kOfTrapnets);
  }
  bool Matches(const GpetOther& other) const override { return version_.IsSameIn(other); }

  static inline const GText kName{204617, "Trap annotation for PDF/X"};
  static inline const GText kDescription{203884, "PDF/X allows trap networks only under some conditions."};
  static inline const GText kNotAllowed{202819, "Trap annotation does not conform to"};
  static inline const GText kOfTrapnets{202820, "and its rules for trap networks"};
};

const GpetRegistration<GpetPDFTrapnetAnnotation> kRegisterPDFTrapnetAnnotation;

}  // namespace
