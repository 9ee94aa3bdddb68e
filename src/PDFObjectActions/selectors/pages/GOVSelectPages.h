#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects pages by their number, with all that lies on them. Pages count from 1, as the document stood when it reached
// this visitor. It has two IDs: one for a range, and one for the other rules.
class GOVSelectPages final : public GOVClass<GOVSelectPages, GOVPageAnswer> {
 public:
  enum PageType : std::int32_t { kAllOfRange = 1, kEvenOfRange, kOddOfRange };
  // The third and the fourth take even pages, odd pages or, at first, both.
  enum SpecialPageType : std::int32_t { kNoPage, kFirstPage, kLastPage, kAllPages, kPageRange, kByPageCount };
  // Of the page count; all pages are selected when it holds.
  enum Condition : std::int32_t {
    kLess = 1,
    kLessOrEqual,
    kEqual,
    kNotEqual,
    kMore,
    kMoreOrEqual,
    kOdd,
    kEven,
    kNoMultiple
  };

  explicit GOVSelectPages(const GRangeSet& range);
  explicit GOVSelectPages(SpecialPageType type);
  // For kNoMultiple the number is the divisor.
  GOVSelectPages(Condition condition, std::int32_t number);

  // From 1, for the visitor that is running.
  static std::int32_t GetPageNumber(const GOPage& page);

  GString GetDescription() const override;
  bool Judge(GOPage& page) override;
  bool SelectDocument(GODocument& document) override;
  bool SelectEndVisitDocument(GODocument& document) override { return SelectDocument(document); }

 private:
  static constexpr std::int32_t kRangeID = 2043, kSpecialID = 1231;

  GOVSelectPages(std::int32_t id, const GRangeSet& range, SpecialPageType type);
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void SpecialFields(GOVFields& f);
  bool IsByRange() const { return GetVisitorID() == kRangeID; }
  bool HasWantedParity(std::int32_t number) const;
  bool HoldsForPageCount(std::int32_t count) const;
  const GText* GetSpecialWord() const;

  GRangeSet range_;
  PageType pageType_ = kAllOfRange;
  SpecialPageType special_;
  bool even_ = true, odd_ = true;
  Condition condition_ = kLess;
  std::int32_t number_ = 1, divisor_ = 2;
};
