/*
 * Supplies GpetCheckAndFixItem with a check for form fields and a step that removes them. The
 * check is the general one for metadata, narrowed by kFormFields, while the removal has a class of
 * its own and takes no argument.
 */
#include "MutatorLayer/itemcore/GpetCheckAndFixItem.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetaData.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveFormFields.h"

namespace {

// Reports and removes form fields.
class GpetOtherObjectsFormFields final : public GpetItem<kGpetOtherObjectsFormFields, GpetCheckAndFixItem> {
 public:
  GpetOtherObjectsFormFields()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1026,
                  .oldItem = 29000},
                 Switch{29000, 29200, kProblem, kRepair}) {}

 private:
  void CreateCheck(GpetList& list) const override { list.Check<GOVCheckMetaData>(GOVSelectMetaData::kFormFields); }
  void CreateFix(GpetList& list) const override { list.Fix<GOVRemoveFormFields>(); }

  static inline const GText kName{204732, "Form fields"};
  static inline const GText kDescription{203844, "What readers enter in form fields may be printed, too."};
  static inline const GText kProblem{202710, "Document contains form fields"};
  static inline const GText kRepair{202740, "Remove form fields"};
};

const GpetRegistration<GpetOtherObjectsFormFields> kRegisterOtherObjectsFormFields;

}  // namespace
