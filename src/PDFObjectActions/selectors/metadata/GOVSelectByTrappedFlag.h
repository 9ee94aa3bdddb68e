/*
 * Judges a document by testing its trapped state, read from the chosen location, against the
 * wanted one; only kYes selects it.
 */
#pragma once

#include "PDFObjectActions/support/metadata/GOVMetadataSource.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document by whether it says that it is trapped, and all that it holds.
class GOVSelectByTrappedFlag final : public GOVClass<GOVSelectByTrappedFlag, GOVDocumentAnswer> {
 public:
  explicit GOVSelectByTrappedFlag(GODocument::TrappedState state = GODocument::kTrappedUnknown,
                                  GOVMetadataSource::Location readFrom = GOVMetadataSource::kMostRecent);
  bool Judge(GODocument& document) override {
    return GOVMetadataSource::TestTrapped(document, readFrom_, state_) == GOVMetadataSource::kYes;
  }
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override {
    f("TrappedFlagCondition", 1, state_);
    f("ReadFrom", 2, readFrom_, 2);
  }

  static inline const GText kName{405070, "Select by trapped flag"};
  static inline const GText kDescription{405071, "Select if trapped flag is set to %1"};
  // Ordered by state from kTrappedUnknown to kNotTrapped, as GetDescription uses the difference as
  // index. The text numbers do not follow that order, so sorting by them would swap trapped and
  // not trapped.
  static inline const GText kStates[] = {{405073, "unknown"}, {405075, "trapped"}, {405074, "not trapped"}};

  GODocument::TrappedState state_;
  GOVMetadataSource::Location readFrom_;
};
