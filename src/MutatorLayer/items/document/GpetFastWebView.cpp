/*
 * Appends one check on a document flag and one line that describes it. The item has no parameters,
 * so its check and its description are the same in every profile.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckDocumentFlags.h"

namespace {

// Reports documents that are not optimized for Fast Web View.
class GpetFastWebView final : public GpetItem<16> {
 public:
  GpetFastWebView()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1000,
                  .oldItem = 3010}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The flag names the wanted state, while kLine tells of its absence: a document is reported
    // for lacking Fast Web View, not for having it.
    list.Check<GOVCheckDocumentFlags>(GOVSelectDocumentFlags::kFastWebView);
  }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204607, "Fast Web View"};
  static inline const GText kDescription{203414, "The first page does not show before the whole file has arrived."};
  static inline const GText kLine{200250, "Document is not optimized for Fast Web View"};
};

const GpetRegistration<GpetFastWebView> kRegisterFastWebView;

}  // namespace
