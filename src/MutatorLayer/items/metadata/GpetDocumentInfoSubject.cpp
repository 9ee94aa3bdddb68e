/*
 * Sets up GpetInfoTextItem for the subject entry of a document and registers the result. Nothing
 * is overridden, so kSubject, the numbers beside it and the two texts must all belong to the same
 * entry; the compiler cannot notice a mix-up.
 */
#include "MutatorLayer/itemcore/GpetInfoTextItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

class GpetDocumentInfoSubject final : public GpetItem<28, GpetInfoTextItem> {
 public:
  GpetDocumentInfoSubject()
      : GpetItem({.name = kName,
                  .description = kGpetInfoDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1001,
                  .oldItem = 4003},
                 Entry{GOVMetadataSource::kSubject, 3022, 3023, 3034, 3035}, 4202, Texts{kEntry, kChange}) {}

 private:
  static inline const GText kName{204627, "Document subject"};
  static inline const GText kEntry{200316, "Document subject"};
  static inline const GText kChange{200387, "Change the subject to"};
};

const GpetRegistration<GpetDocumentInfoSubject> kRegisterDocumentInfoSubject;

}  // namespace
