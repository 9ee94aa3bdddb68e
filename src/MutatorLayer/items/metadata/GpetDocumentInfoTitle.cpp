/*
 * Sets up GpetInfoTextItem for the title entry of a document and registers the result, with no
 * overrides.
 */
#include "MutatorLayer/itemcore/GpetInfoTextItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

class GpetDocumentInfoTitle final : public GpetItem<27, GpetInfoTextItem> {
 public:
  // Entry gets a sixth value here, the word "unknown", which the entries for author, subject,
  // creator and keywords leave at its default.
  GpetDocumentInfoTitle()
      : GpetItem({.name = kName,
                  .description = kGpetInfoDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1001,
                  .oldItem = 4000},
                 Entry{GOVMetadataSource::kTitle, 3020, 3021, 3032, 3033, "unknown"}, 4200, Texts{kEntry, kChange}) {}

 private:
  static inline const GText kName{204604, "Document title"};
  static inline const GText kEntry{200310, "Document title"};
  static inline const GText kChange{200382, "Change the title to"};
};

const GpetRegistration<GpetDocumentInfoTitle> kRegisterDocumentInfoTitle;

}  // namespace
