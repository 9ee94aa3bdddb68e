/*
 * Adds a check on objects that carry OPI information and, while fix_ is on, a step that removes
 * it. The fix and its description read the same fix_, so the text speaks of a removal just where
 * one is added.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"
#include "PDFObjectActions/fixes/images/GOVChangeRemoveOPI.h"
#include "PDFObjectActions/selectors/images/GOVSelectObjectsWithOPI.h"

namespace {

// Reports images and forms with OPI information, or removes it.
class GpetImagesOPI final : public GpetItem<108> {
 public:
  GpetImagesOPI() : GpetItem({.name = kName, .description = kDescription, .oldSection = 1024, .oldItem = 27000}) {}

 private:
  GpetBool fix_{this, 26018, "Fix", false, 27200};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // CreateFixes starts from the same selector. A change here belongs there too, or the fix would
    // no longer work on the objects that the check looks at.
    list.Select<GOVSelectObjectsWithOPI>();
    list.Check<GOVCheckOPIType>(GOOpiInfo::kNone);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    list.Select<GOVSelectObjectsWithOPI>();
    GpetFixInside<GOVChangeRemoveOPI>(list);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsUsed);
    lines.FixIf(fix_, kRemove);
  }

  static inline const GText kName{204714, "OPI is used"};
  static inline const GText kDescription{203655, "The image may be a preview that a server must replace before print."};
  static inline const GText kIsUsed{202310, "OPI is used"};
  static inline const GText kRemove{202330, "Remove OPI information"};
};

const GpetRegistration<GpetImagesOPI> kRegisterImagesOPI;

}  // namespace
