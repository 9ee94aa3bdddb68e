/*
 * Adds a check for compressed object streams and, when the flag is set, a step that removes them.
 * Such streams came with PDF 1.5, so programs made for older versions can't find the objects
 * inside.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/document/GOVCheckComprObjStreams.h"
#include "PDFObjectActions/removals/document/GOVRemoveComprObjStreams.h"

namespace {

// Reports documents with compressed objects, and can write them plainly.
class GpetCompressedObjects final : public GpetItem<11> {
 public:
  GpetCompressedObjects()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1030,
                  .oldItem = 33002}) {}

 private:
  GpetBool fix_{this, 3019, "Fix", false, 33103};

  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckComprObjStreams>(); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Without the flag, which is off by default, such documents are only reported.
    if (fix_) list.Fix<GOVRemoveComprObjStreams>();
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kAreUsed);
    // Goes by the same flag as CreateFixes, so the text does not promise a fix that isn't made.
    lines.FixIf(fix_, kRemove);
  }

  static inline const GText kName{204609, "Compressed objects are used"};
  static inline const GText kDescription{203900, "Programs for PDF 1.4 and older can't read compressed objects."};
  static inline const GText kAreUsed{203310, "Compressed objects are used"};
  static inline const GText kRemove{203311, "Write objects without compression"};
};

const GpetRegistration<GpetCompressedObjects> kRegisterCompressedObjects;

}  // namespace
