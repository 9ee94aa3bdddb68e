/*
 * Turns the wanted side into a check for the opposite one and, if its flag is set, a fix that sets
 * the wanted one. The field holds the side that a document should have, so the check and the fix
 * get contrary values from the same choice. Whoever changes the sides has to keep the check, the
 * fix and both texts in step.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckBinding.h"
#include "PDFObjectActions/fixes/document/GOVChangeBinding.h"

namespace {

// Reports documents that are bound on the wrong side, or binds them on the other.
class GpetBinding final : public GpetItem<15> {
 public:
  GpetBinding()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1000,
                  .oldItem = 3012}) {}

 private:
  enum Side : std::int32_t { kRight, kLeft };

  GpetChoice<Side> side_{this, 3007, "MustBe", "right left", kRight, 3013};
  GpetBool fix_{this, 3015, "Fix", false, 3202};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The check is given the binding to report, not the one to keep: with left wanted it looks for
    // kRightBinding, and the fix below sets kLeftBinding.
    list.Check<GOVCheckBinding>(side_ == kLeft ? GODocument::kRightBinding : GODocument::kLeftBinding);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) list.Fix<GOVChangeBinding>(side_ == kLeft ? GODocument::kLeftBinding : GODocument::kRightBinding);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsNot);
    // The words stand in the order of Side, right first, and a side without a word adds no line.
    if (const GText word = side_.Pick({kRightWord, kLeftWord}); word) lines.Check(word);
    if (const GText change = side_.Pick({kToRight, kToLeft}); fix_ && change) lines.Fix(change);
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, side_); }

  static inline const GText kName{204614, "Binding"};
  static inline const GText kDescription{203416, "A document that is bound on the wrong side is read from its end."};
  static inline const GText kIsNot{200252, "Binding is not"};
  static inline const GText kRightWord{200253, "right"};
  static inline const GText kLeftWord{200254, "left"};
  static inline const GText kToRight{200284, "Set the binding to right"};
  static inline const GText kToLeft{200283, "Set the binding to left"};
};

const GpetRegistration<GpetBinding> kRegisterBinding;

}  // namespace
