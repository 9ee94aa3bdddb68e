/*
 * Lists a metadata check and a metadata change, both set to page thumbnails. The two classes are
 * general ones that take a selector, and the overrides fix that selector so that the item has no
 * settings of its own.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetaData.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveMetaInfo.h"

namespace {

// Reports and removes page thumbnails.
class GpetOtherObjectsThumbnails final : public GpetItem<127, GpetCheckAndFixItem> {
 public:
  GpetOtherObjectsThumbnails()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1026,
                  .oldItem = 29001},
                 Switch{29001, 29201, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckMetaData>(GOVSelectMetaData::kThumbnails); }
  void CreateFix(GpetList& list) const override {
    // This selector belongs to the change and is not the value that the check takes. If one is
    // altered, alter the other too, or the item would repair something other than what it reports.
    list.Fix<GOVChangeRemoveMetaInfo>(GOVChangeRemoveMetaInfo::kThumbnails);
  }

  static inline const GText kName{204733, "Page thumbnails"};
  static inline const GText kDescription{203846, "Stored thumbnails may be outdated, and make the file larger."};
  static inline const GText kProblem{202712, "Document contains page thumbnails"};
  static inline const GText kRepair{202743, "Remove page thumbnails"};
};

const GpetRegistration<GpetOtherObjectsThumbnails> kRegisterOtherObjectsThumbnails;

}  // namespace
