/*
 * Declares the change with its repairs as bits that can be combined, and keeps the chosen set in
 * one number.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Repairs the configurations of a document's layers, as the standards want them.
class GOVChangeOptionalContent final : public GOVClass<GOVChangeOptionalContent, GOVDefaultChange> {
 public:
  enum Repair : std::uint32_t {
    kAddNames = 1,
    kMakeNamesUnique = 2,
    kRemoveIncompleteOrder = 4,
    kRemoveUsageApplication = 8,
    kRemoveAlternates = 16
  };

  // The default adds up to 15 and leaves out kRemoveAlternates, which drops whole configurations
  // and must be asked for.
  explicit GOVChangeOptionalContent(std::uint32_t repairs = kAddNames | kMakeNamesUnique | kRemoveIncompleteOrder |
                                                            kRemoveUsageApplication);
  Result ChangeDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override;

  std::uint32_t repairs_;
};
