#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document whose number of pages does not meet a requirement, whatever pages the run is for.
class GOVCheckNumPages final : public GOVClass<GOVCheckNumPages, GOVDefaultCheck> {
 public:
  // The first six are those of GComparatorBase. Any other value is always met.
  enum Requirement : std::int32_t { kLess = 1, kAtMost, kEqual, kNotEqual, kAtLeast, kMore, kOdd, kEven, kMultiple };
  explicit GOVCheckNumPages(Requirement requirement = kLess, std::int32_t number = 1);
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override {
    f("NumOfPages", 1, number_);
    f("CompareOperator", 2, requirement_);
  }
  void FieldsChanged() override;
  void CreateMessages() override;
  void InterpretEntry(GOVOldEntry& entry) override;
  bool IsMetBy(std::int32_t count) const;

  Requirement requirement_;
  std::int32_t number_;
};
