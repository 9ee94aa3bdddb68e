/*
 * Declares the check on the number of paths on a page. It stores the requirement as an operator
 * and a count, and GetFailing derives the violation whenever the selector or the message needs it.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports pages whose number of sub-paths does not meet a requirement.
class GOVCheckNumberOfPathsOnPage final : public GOVClass<GOVCheckNumberOfPathsOnPage, GOVFindSelected<GOVAt::kPage>> {
 public:
  explicit GOVCheckNumberOfPathsOnPage(GComparatorBase::Operator required = GComparatorBase::Less,
                                       std::int32_t count = 1);
  GString GetDescription() const override;

 private:
  void Fields(GOVFields& f) override {
    // Holds the required operator, although the message constant of the same name, set in
    // CreateMessages, is the negated one.
    f("CompareOperator", 1, required_);
    f("CompareValue", 2, count_);
  }
  void FieldsChanged() override;
  void CreateMessages() override;
  GComparatorBase::Operator GetFailing() const {
    // The operator is kept as a plain integer, hence the cast before it can be negated.
    return GComparatorBase::NegateOperator(static_cast<GComparatorBase::Operator>(required_));
  }

  static inline const GText kName{473632, "Check number of paths on page"};
  static inline const GText kDescription{473633, "Number of paths on page must be %1 %2"};
  static inline const GText kFinding{4310740, "Number of paths on page is %CompareOperator% %CompareValue%"};

  std::int32_t required_, count_;
};
