#pragma once

#include <vector>

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// A selector that judges nothing and works on the selection stack itself, once for each object.
class GOVStackOperator : public GOVDefaultSelect {
 public:
  virtual void Apply(GOObject& object) = 0;

  GOV_OPENING_OPERATIONS(GOV_OVERRIDE_VISIT)
  GOV_CLOSING_OPERATIONS(GOV_IGNORE_VISIT)

 protected:
  using GOVDefaultSelect::GOVDefaultSelect;
};

// "Select all", AND, OR, NOT and the others, which make a list of selectors an expression in postfix form.
class GOVSelectOperator final : public GOVClass<GOVSelectOperator, GOVStackOperator> {
 public:
  // kClearAll empties the stack; it is not registered.
  enum Code : std::int32_t { kPushAll = 1, kPushNone, kOr, kAnd, kNot, kXor, kPop, kDup, kClearAll };

  explicit GOVSelectOperator(Code code);
  Code GetOperatorCode() const { return code_; }
  // Null for any other visitor.
  static const GOVSelectOperator* From(const GOVisitorBase& visitor);
  static void Apply(Code code, GOObject& object);

  void Apply(GOObject& object) override { Apply(code_, object); }
  std::int32_t GetSelectionInputs() const override;
  std::int32_t GetSelectionRemovals() const override;

 private:
  void Fields(GOVFields& f) override;
  void FieldsChanged() override;

  Code code_;
};

// Operators that follow each other, as one visitor of a list that is about to run.
class GOVCombinedSelectOperators final : public GOVClass<GOVCombinedSelectOperators, GOVStackOperator> {
 public:
  // PushAll, Pop and Dup. The others end an expression, and jumps must be able to find them.
  static bool CanCombine(const GOVisitorBase& visitor);

  explicit GOVCombinedSelectOperators(const GOVSelectOperator& first);
  void Append(const GOVSelectOperator& next) { codes_.push_back(next.GetOperatorCode()); }
  void Apply(GOObject& object) override;

 private:
  std::vector<GOVSelectOperator::Code> codes_;
};

// The bits of GOUserFlags that selectors know. The last one marks parts of a path for which the path has answered.
enum GOVUserFlag : std::uint32_t { kGOVSelectedByUser = 1, kGOVLastAdded = 2, kGOVSelectedWithPath = 8 };

// Selects what the user has selected.
class GOVSelectFromUser final : public GOVClass<GOVSelectFromUser, GOVDefaultSelect> {
 public:
  bool SelectObject(GOObject& object) override;
};

// Selects what the last addition or fix has added.
class GOVSelectLastAdded final : public GOVClass<GOVSelectLastAdded, GOVDefaultSelect> {
 public:
  GOVSelectLastAdded();
  bool SelectObject(GOObject& object) override;
};
