/*
 * Supplies GpetCheckAndFixItem with a check for bookmarks and a step that removes them. Check and
 * removal are general classes, and only the enum values passed to them limit them to bookmarks.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetaData.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveMetaInfo.h"

namespace {

// Reports and removes bookmarks.
class GpetOtherObjectsBookmarks final : public GpetItem<128, GpetCheckAndFixItem> {
 public:
  // The number 29002 appears twice in separate roles, as oldItem and as the first value of Switch.
  // The two need not be equal: the item for actions has 31017 and 29007.
  GpetOtherObjectsBookmarks()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1026,
                  .oldItem = 29002},
                 Switch{29002, 29202, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckMetaData>(GOVSelectMetaData::kBookmarks); }
  void CreateFix(GpetList& list) const override {
    list.Fix<GOVChangeRemoveMetaInfo>(GOVChangeRemoveMetaInfo::kBookmarks);
  }

  static inline const GText kName{204734, "Bookmarks"};
  static inline const GText kDescription{203847, "They are of no use in print."};
  static inline const GText kProblem{202713, "Document contains bookmarks"};
  static inline const GText kRepair{202744, "Remove bookmarks"};
};

const GpetRegistration<GpetOtherObjectsBookmarks> kRegisterOtherObjectsBookmarks;

}  // namespace
