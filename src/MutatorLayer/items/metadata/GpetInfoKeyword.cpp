/*
 * Sets up GpetInfoTextItem for the keywords entry and registers the result, with no overrides.
 */
#include "MutatorLayer/itemcore/GpetInfoTextItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

class GpetInfoKeyword final : public GpetItem<30, GpetInfoTextItem> {
 public:
  GpetInfoKeyword()
      : GpetItem({.name = kName,
                  .description = kGpetInfoDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1001,
                  .oldItem = 4009},
                 Entry{GOVMetadataSource::kKeywords, 3026, 3027, 3038, 3039}, 4206, Texts{kEntry, kChange}) {}

 private:
  static inline const GText kName{204630, "Document keywords"};
  static inline const GText kEntry{200330, "Document keywords"};
  static inline const GText kChange{200396, "Change the keywords to"};
};

// Stands after the class, so that the static texts above are initialised before the registration,
// which may need them.
const GpetRegistration<GpetInfoKeyword> kRegisterInfoKeyword;

}  // namespace
