/*
 * Turns six independent switches into one encryption check each, and into the words that describe
 * them. Five switches name a single state, and the sixth stands for encryption of whatever kind.
 * That overlap is why the test for coverage treats it apart from the others.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckDocEncryption.h"

namespace {

// Reports documents by how they are encrypted.
class GpetSecurityUsage final : public GpetItem<18> {
 public:
  GpetSecurityUsage()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1002,
                  .oldItem = 5000}) {}

 private:
  GpetBool none_{this, 3044, "NotEncrypted", false, 5001};
  GpetBool rc4With40Bits_{this, 3045, "RC4With40Bits", false, 5002};
  GpetBool rc4With128Bits_{this, 3046, "RC4With128Bits", false, 5003};
  GpetBool rc4Filter_{this, 3056, "RC4Filter", false, 34000};
  GpetBool aes_{this, 3057, "AES", false, 34001};
  GpetBool any_{this, 3047, "AnyEncryption", false, 5004};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    using Type = GOVSelectByDocEncryption;
    // With mustBe false the check reports documents of the given type, with true those of another
    // type.
    const auto checkIf = [&](bool on, Type::Type type, bool mustBe) {
      if (on) list.Check<GOVCheckDocEncryption>(type, GBuffer(), mustBe);
    };
    checkIf(none_, Type::kNone, false);
    checkIf(rc4With40Bits_, Type::kAcrobat4, false);
    checkIf(rc4With128Bits_, Type::kAcrobat5, false);
    checkIf(rc4Filter_, Type::kAcrobat6, false);
    checkIf(aes_, Type::kAcrobat7, false);
    // Reporting all that is not kNone finds encryption of any kind, also kinds that have no switch
    // here.
    checkIf(any_, Type::kNone, true);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kEncryptionIs);
    lines.CheckIf(none_, kNone);
    lines.CheckIf(rc4With40Bits_, kRC4With40Bits);
    lines.CheckIf(rc4With128Bits_, kRC4With128Bits);
    lines.CheckIf(rc4Filter_, kRC4Filter);
    lines.CheckIf(aes_, kAES);
    lines.CheckIf(any_, kAny);
  }

  bool Matches(const GpetOther& other) const override {
    return SameParameters(other, none_, rc4With40Bits_, rc4With128Bits_, rc4Filter_, aes_, any_);
  }
  // Once any_ is on, the single kinds of the other item need no comparison: any_ here covers an
  // item that has only aes_ on. The other way round fails at the first test, and an any_ in the
  // other item is not covered by the four kinds together. The switch none_ is compared in each
  // case, since any_ says nothing about documents without encryption.
  bool IsMatchedBy(const GpetOther& other) const override {
    return CoversFlags(other, none_, any_) &&
           (any_ || CoversFlags(other, rc4With40Bits_, rc4With128Bits_, rc4Filter_, aes_));
  }

  static inline const GText kName{204636, "Document security: encryption"};
  static inline const GText kDescription{203460, "Workflows and standards may refuse documents that are encrypted."};
  static inline const GText kEncryptionIs{200410, "Encryption is"};
  static inline const GText kNone{200411, "not used"};
  static inline const GText kRC4With40Bits{200412, "RC4 with 40 bits"};
  static inline const GText kRC4With128Bits{200413, "RC4 with up to 128 bits"};
  static inline const GText kRC4Filter{200416, "RC4 by crypt filters"};
  static inline const GText kAES{200417, "AES"};
  static inline const GText kAny{200414, "used, in any way"};
};

const GpetRegistration<GpetSecurityUsage> kRegisterSecurityUsage;

}  // namespace
