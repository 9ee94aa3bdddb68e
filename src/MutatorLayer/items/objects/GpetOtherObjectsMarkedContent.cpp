/*
 * Lists a metadata check that is set to look for marked content, and beside it a change that
 * strips such marks. The base class gets the texts and numbers, so the overrides have nothing to
 * decide and add one entry each.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetaData.h"
#include "PDFObjectActions/fixes/document/GOVRemoveMarkedContent.h"

namespace {

// Reports and removes marked content.
class GpetOtherObjectsMarkedContent final : public GpetItem<131, GpetCheckAndFixItem> {
 public:
  GpetOtherObjectsMarkedContent()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1026,
                  .oldItem = 29005},
                 Switch{29005, 29205, kProblem, kRepair}) {}

 private:
  // The item for page thumbnails uses the same check class. The selector alone tells the two
  // apart, so a wrong value here would report something else under this item's texts.
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckMetaData>(GOVSelectMetaData::kMarkedContent); }
  void CreateFix(GpetList& list) const override { list.Fix<GOVRemoveMarkedContent>(); }

  static inline const GText kName{204737, "Marked content"};
  static inline const GText kDescription{203850, "Marks in contents serve other programs, and make the file larger."};
  static inline const GText kProblem{202716, "Document contains marked content"};
  static inline const GText kRepair{202747, "Remove marked content"};
};

const GpetRegistration<GpetOtherObjectsMarkedContent> kRegisterOtherObjectsMarkedContent;

}  // namespace
