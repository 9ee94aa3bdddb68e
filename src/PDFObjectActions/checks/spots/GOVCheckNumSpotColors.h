/*
 * Declares a check that gathers its state during a run: names_ grows with the colour spaces
 * visited, hasFailed_ records a failure, and the end of the document turns both into at most one
 * finding. number_ is the count asked for and goes into the description and, as a constant, into
 * the finding, while ignoreSuffixes_ decides which names fall together.
 */
#pragma once

#include <unordered_set>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document with another number of spot colours. Process colours, "All" and "None" are none.
class GOVCheckNumSpotColors final : public GOVClass<GOVCheckNumSpotColors, GOVDefaultCheck> {
 public:
  // Without suffixes "PANTONE 185 C" and "PANTONE 185 U" are one.
  explicit GOVCheckNumSpotColors(std::int32_t number = 0, bool ignoreSuffixes = false);
  GString GetDescription() const override { return kDescription.Format(number_); }
  // Both must start empty, or names and failures of an earlier run would count in this one.
  void BeginRun() override { names_.Reset(), hasFailed_.Reset(); }
  void OnFailure() override;
  void CheckColorSpace(GOColorSpaceResource& space) override;
  void CheckEndVisitDocument(GODocument&) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override { Constant("ReferenceNumberOfSpotColors", number_); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{410525, "Check number of spot colors"};
  static inline const GText kDescription{410526, "Check for %1 spot colors"};
  static inline const GText kFinding{4301094,
                                     "Document has %ActualNumberOfSpotColors% spot colors, document should have "
                                     "%ReferenceNumberOfSpotColors% spot colors"};
  static inline const GText kReadout{301094, "Document has %1 spot colors, document should have %2 spot colors"};

  std::int32_t number_;
  bool ignoreSuffixes_;
  GOVWork<std::unordered_set<GBuffer>> names_;
  GOVWork<bool> hasFailed_;
};
