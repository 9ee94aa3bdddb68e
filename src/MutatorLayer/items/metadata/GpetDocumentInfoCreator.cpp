/*
 * Sets up GpetInfoTextItem for the creator entry and registers the result, without overriding
 * anything.
 */
#include "MutatorLayer/itemcore/GpetInfoTextItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

class GpetDocumentInfoCreator final : public GpetItem<32, GpetInfoTextItem> {
 public:
  // The description is the item's own and not the shared kGpetInfoDescription, because here the
  // entry matters for a special reason: it can point to programs whose documents print badly.
  GpetDocumentInfoCreator()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1001,
                  .oldItem = 4015},
                 Entry{GOVMetadataSource::kCreator, 3030, 3031, 3041, 3042}, 4209, Texts{kEntry, kChange}) {}

 private:
  static inline const GText kName{204631, "Document creator"};
  static inline const GText kDescription{203435, "Documents of some programs are known to fail in print."};
  static inline const GText kEntry{200344, "Document creator"};
  static inline const GText kChange{200354, "Change the creator to"};
};

const GpetRegistration<GpetDocumentInfoCreator> kRegisterDocumentInfoCreator;

}  // namespace
