/*
 * Supplies GpetCheckAndFixItem with a check for article threads and a step that removes them.
 * Neither override reads a setting; the numbers and texts in Switch are handed to the base class
 * for that.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetaData.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveMetaInfo.h"

namespace {

// Reports and removes article threads.
class GpetOtherObjectsArticleThreads final : public GpetItem<129, GpetCheckAndFixItem> {
 public:
  GpetOtherObjectsArticleThreads()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1026,
                  .oldItem = 29003},
                 Switch{29003, 29203, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckMetaData>(GOVSelectMetaData::kArticleThreads); }
  // The check and the fix name their target in two separate enums, as kArticleThreads and
  // kThreads. Both must mean the same thing, or the fix would remove something other than what was
  // reported.
  void CreateFix(GpetList& list) const override {
    list.Fix<GOVChangeRemoveMetaInfo>(GOVChangeRemoveMetaInfo::kThreads);
  }

  static inline const GText kName{204735, "Article threads"};
  static inline const GText kDescription{203848, "They lead readers on screen from column to column."};
  static inline const GText kProblem{202714, "Document contains article threads"};
  static inline const GText kRepair{202745, "Remove article threads"};
};

const GpetRegistration<GpetOtherObjectsArticleThreads> kRegisterOtherObjectsArticleThreads;

}  // namespace
