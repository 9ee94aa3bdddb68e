/*
 * Sets up GpetInfoTextItem for the author entry of a document and registers the result. The class
 * overrides nothing: source, numbers and texts passed to the constructor are all that it adds, so
 * a change of behaviour belongs in the base.
 */
#include "MutatorLayer/itemcore/GpetInfoTextItem.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

class GpetDocumentInfoAuthor final : public GpetItem<29, GpetInfoTextItem> {
 public:
  GpetDocumentInfoAuthor()
      : GpetItem({.name = kName,
                  .description = kGpetInfoDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1001,
                  .oldItem = 4006},
                 Entry{GOVMetadataSource::kAuthor, 3024, 3025, 3036, 3037}, 4204, Texts{kEntry, kChange}) {}

 private:
  static inline const GText kName{204626, "Document author"};
  static inline const GText kEntry{200323, "Document author"};
  static inline const GText kChange{200392, "Change the author to"};
};

const GpetRegistration<GpetDocumentInfoAuthor> kRegisterDocumentInfoAuthor;

}  // namespace
