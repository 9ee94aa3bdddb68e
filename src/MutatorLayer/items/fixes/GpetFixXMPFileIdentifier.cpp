/*
 * Pairs a selector for the state of the XMP file identifiers with the step that sets them, so the
 * step reaches what the selector picks and nothing else. There are no parameters, hence the fixed
 * description.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeXMPFileIdentifiers.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectXMPFileIdentifiers.h"

namespace {

// Gives a document the file identifiers that its XMP metadata lack.
class GpetFixXMPFileIdentifier final : public GpetFixItem<kGpetFixXMPFileIdentifier> {
 public:
  GpetFixXMPFileIdentifier() : GpetItem({.name = kName}) {}

 private:
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    list.Select<GOVSelectXMPFileIdentifiers>();
    list.Fix<GOVChangeXMPFileIdentifiers>();
  }
  // One key serves here whatever the variant, and no parameters come with it.
  Imported ImportOldKeys(GmProfile& old) override { return ImportOldFix(old, {39202}); }
  void Describe(GpetItemDescription& lines) const override { lines.Fix(kLine); }

  static inline const GText kName{204716, "XMP file identifiers"};
  static inline const GText kLine{433305, "Set XMP file identifiers"};
};

const GpetRegistration<GpetFixXMPFileIdentifier> kRegisterFixXMPFileIdentifier;

}  // namespace
