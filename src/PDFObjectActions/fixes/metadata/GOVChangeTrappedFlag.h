/*
 * Declares the fix that sets the trapped state, with a switch that spares documents that have
 * already decided on one.
 */
#pragma once

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets what a document says about its being trapped.
class GOVChangeTrappedFlag final : public GOVClass<GOVChangeTrappedFlag, GOVDefaultChange> {
 public:
  // The defaults are cautious: they write "unknown" only where the document's state is unknown and
  // Info or XMP doesn't yet say so.
  explicit GOVChangeTrappedFlag(GODocument::TrappedState state = GODocument::kTrappedUnknown,
                                bool onlyIfUnknown = true);
  GString GetDescription() const override;
  Result ChangeDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override {
    f("TrappedFlag", 2, state_);
    f("OnlyIfUnknown", 1, onlyIfUnknown_);
  }
  // Fills RequiredTrappedFlag in kFinding from state_.
  void CreateMessages() override;

  static inline const GText kName{471380, "Change trapped flag"};
  static inline const GText kDescription{471381, "Change trapped flag to "};
  static inline const GText kFinding{4309003, "Changed trapped flag to %RequiredTrappedFlag%"};

  GODocument::TrappedState state_;
  bool onlyIfUnknown_;
};
