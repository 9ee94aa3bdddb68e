#pragma once

#include <cstdint>
#include <memory>

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

class GOVTable;

// Writes the selectors, operators and settings around a visitor, in its ExpandInto or for a profile item:
//   GOVScopes(list).ClearLastAdded().Narrow(GOVSelectType(GOVKinds::kText)).AddClone(*this).Pop();
// Whatever opens something says by what it is closed.
class GOVScopes {
 public:
  GOVScopes(GOVisitorList& list) : list_(&list) {}
  GOVScopes(GOVTable& table) : table_(&table) {}

  // What the visitor expands into; a table gets a clone, and expands it when it runs.
  GOVScopes& Add(const GOVisitorBase& visitor);
  // For the visitor that is being expanded.
  GOVScopes& AddClone(const GOVisitorBase& visitor) { return Append(visitor.Clone()); }
  GOVScopes& Append(std::unique_ptr<GOVisitorBase> visitor);

  GOVScopes& All() { return Apply(GOVSelectOperator::kPushAll); }
  GOVScopes& None() { return Apply(GOVSelectOperator::kPushNone); }
  GOVScopes& Dup() { return Apply(GOVSelectOperator::kDup); }
  GOVScopes& And() { return Apply(GOVSelectOperator::kAnd); }
  GOVScopes& Or() { return Apply(GOVSelectOperator::kOr); }
  GOVScopes& Xor() { return Apply(GOVSelectOperator::kXor); }
  GOVScopes& Not() { return Apply(GOVSelectOperator::kNot); }
  GOVScopes& Pop() { return Apply(GOVSelectOperator::kPop); }

  // Up to Pop: what is selected and picked by the selector too, or not picked by it.
  GOVScopes& Narrow(const GOVisitorBase& selector) { return Dup().Add(selector).And(); }
  GOVScopes& Without(const GOVisitorBase& selector) { return Dup().Add(selector).Not().And(); }
  // Up to Pop: what is selected, and the pages on which some of it lies.
  GOVScopes& WithPagesOfSelection();

  // Nothing counts as added last any more. The selection stays.
  GOVScopes& ClearLastAdded();

  // Colour-management settings between these two hold only there.
  GOVScopes& PushColorLevel();
  GOVScopes& PopColorLevel();
  // Findings between these two are framed by the message, which has the placeholder "%Context%".
  GOVScopes& SetReportContext(std::int32_t message);
  GOVScopes& ResetReportContext();

 private:
  GOVScopes& Apply(GOVSelectOperator::Code code) { return Append(std::make_unique<GOVSelectOperator>(code)); }

  GOVisitorList* list_ = nullptr;
  GOVTable* table_ = nullptr;
};
