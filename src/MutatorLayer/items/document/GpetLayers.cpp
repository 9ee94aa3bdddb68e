/*
 * Appends a check for optional content, which is the PDF term for layers, and one line that
 * describes it. There is nothing to set, so the profile passed to CreateChecks is ignored.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/layers/GOVCheckOptionalContent.h"

namespace {

// Reports documents with layers.
class GpetLayers final : public GpetItem<119> {
 public:
  GpetLayers()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1031,
                  .oldItem = 33003}) {}

 private:
  // The check takes no arguments, so it makes no difference between layers that are shown and
  // hidden ones.
  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckOptionalContent>(); }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204728, "Layers"};
  static inline const GText kDescription{203902, "What is printed depends on which layers are shown."};
  static inline const GText kLine{204010, "Document uses layers"};
};

const GpetRegistration<GpetLayers> kRegisterLayers;

}  // namespace
