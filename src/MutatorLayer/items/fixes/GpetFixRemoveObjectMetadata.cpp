/*
 * Runs a single repair step over the whole document for XMP metadata that is not well formed. The
 * one parameter decides what happens to metadata that resists repair, and Describe mentions
 * removal only if it is on.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeRemoveNonWellFormedMetadata.h"

namespace {

// Mends XMP metadata that can't be read, and can remove what can't be mended.
class GpetFixRemoveObjectMetadata final : public GpetFixItem<kGpetFixRemoveObjectMetadata> {
 public:
  GpetFixRemoveObjectMetadata() : GpetItem({.name = kName}) {}

 private:
  // On by default, and without an old key that an older profile could set it from.
  GpetBool remove_{this, 30061, "RemoveIfUnfixable", true, kNoOldKey, 2, true};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    list.All();
    list.Fix<GOVChangeRemoveNonWellFormedMetadata>(*remove_);
  }
  void Describe(GpetItemDescription& lines) const override {
    lines.Fix(kMend);
    lines.FixIf(remove_, kRemove);
  }

  static inline const GText kName{204751, "XMP metadata of objects"};
  static inline const GText kMend{474150, "Fix non well-formed XMP metadata"};
  static inline const GText kRemove{474151, "Remove XMP metadata if unfixable"};
};

const GpetRegistration<GpetFixRemoveObjectMetadata> kRegisterFixRemoveObjectMetadata;

}  // namespace
