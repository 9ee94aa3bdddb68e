/*
 * Adds one check for the flag that a document needs repair, and one line that says so. It has no
 * settings and makes no fix.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckDocumentFlags.h"

namespace {

// Reports files that had to be repaired to be read.
class GpetDamaged final : public GpetItem<13> {
 public:
  GpetDamaged()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1000,
                  .oldItem = 3011}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The kind tells this general check which flag of the document to look at.
    list.Check<GOVCheckDocumentFlags>(GOVCheckDocumentFlags::Kind::kNeedsRepair);
  }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kNeedsRepair); }

  static inline const GText kName{204606, "Document is damaged"};
  static inline const GText kDescription{203415,
                                         "Parts of a damaged file may be missing, and other programs may refuse it."};
  static inline const GText kNeedsRepair{200251, "Document needs repair"};
};

// Stands below the class, whose static texts are therefore initialised before this object.
const GpetRegistration<GpetDamaged> kRegisterDamaged;

}  // namespace
