/*
 * Declares a selector that can decide only after a page's content has gone by. The begin and
 * sub-path calls do nothing but keep the count, and the end call gives the answer. A failure is
 * passed on to the count, which the answer is taken from.
 */
#pragma once

#include <cstdint>

#include "PDFObjectActions/support/GOVObjectCount.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a page, but nothing on it, by the number of its sub-paths.
class GOVSelectPageByNumberOfPaths final : public GOVClass<GOVSelectPageByNumberOfPaths, GOVDefaultSelect>,
                                           public GOVLearnsFromSubPaths {
 public:
  explicit GOVSelectPageByNumberOfPaths(GComparatorBase::Operator op = GComparatorBase::Greater,
                                        std::int32_t value = 0);

  // Empty for a number that is no operator.
  static GString GetOperatorText(std::int32_t op);
  GString GetDescription() const override;
  void OnFailure() override { count_->Fail(); }
  bool SelectBeginPage(GOPage&) override;
  bool SelectSubPath(GOSubPath&) override;
  bool SelectEndPage(GOPage&) override;

 private:
  void Fields(GOVFields& f) override {
    f("CompareOperator", 1, operator_);
    f("CompareValue", 2, value_);
  }

  static inline const GText kName{473630, "Select page by number of paths"};
  static inline const GText kDescription{473631, "Select page if number of paths is %1 %2"};
  // The order must follow the operators from Less to Greater, since GetOperatorText finds a text
  // by its distance from Less.
  static inline const GText kOperators[] = {
      {440000, "less than"},    {440001, "less than or equal to"}, {440002, "equal to"},
      {440003, "not equal to"}, {440004, "more than or equal to"}, {440005, "more than"}};

  // The operator is held as a plain number, so a setting may carry a value that is no operator.
  std::int32_t operator_, value_;
  GOVWork<GOVObjectCount> count_;
};
