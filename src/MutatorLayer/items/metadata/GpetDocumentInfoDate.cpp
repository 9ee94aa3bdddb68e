/*
 * Adds a check on the document dates and, while fix_ is on, a step that fills in missing ones.
 * Both work on the whole document, as the two kAll scopes say, and the only setting is fix_.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/metadata/GOVCheckDocumentDates.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentDates.h"

namespace {

// Reports documents without the dates of their creation and last change, or adds these.
class GpetDocumentInfoDate final : public GpetItem<33> {
 public:
  GpetDocumentInfoDate()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1001,
                  .oldItem = 4018}) {}

 private:
  GpetBool fix_{this, 3043, "Fix", false, 4211};

  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckDocumentDates>(); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // The step is added whether or not a date is missing, since nothing is known of the document
    // when the list is built. kMostRecent names the source that it works with.
    if (fix_) list.Fix<GOVChangeDocumentDates>(GOVMetadataSource::kMostRecent);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsMissing);
    lines.FixIf(fix_, kAdd);
  }

  static inline const GText kName{204628, "Document dates"};
  static inline const GText kDescription{203436, "Without dates nobody can tell which version of a document is newer."};
  static inline const GText kIsMissing{200351, "Date of creation or of last change is missing"};
  static inline const GText kAdd{200355, "Add missing dates"};
};

const GpetRegistration<GpetDocumentInfoDate> kRegisterDocumentInfoDate;

}  // namespace
