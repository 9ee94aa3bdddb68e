/*
 * Works on the selection stacks of objects with operators, and selects by flags of the objects. A
 * table row gives an operator its ID, name, barrier and stack use; the code of the operator picks
 * the row and also the case in the static Apply. Single operators and combined ones both end in
 * that Apply, while the two flag selectors answer through SelectObject.
 */
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

#include "VisitorFrameworkLayer/kinds/GOVObjects.h"

namespace {

struct OperatorRow {
  std::int32_t id;
  GText name;
  GOVBarrier barrier;
  // The entry that an operator pushes as its result is not counted: OR takes two off and puts one
  // back, so the stack gets one shorter, and NOT keeps its depth.
  std::int32_t inputs, removals;
};

// By code, from kPushAll.
const OperatorRow kOperatorRows[] = {
    {1215, {400035, "Select all"}, GOVBarrier::kShares, 0, 0},
    {4198, {400051, "CLEAR"}, GOVBarrier::kShares, 0, -1},
    {1216, {400040, "OR"}, GOVBarrier::kShares, 2, 2},
    {1217, {400045, "AND"}, GOVBarrier::kShares, 2, 2},
    {1218, {400050, "NOT"}, GOVBarrier::kLeads, 1, 1},
    {4200, {400052, "XOR"}, GOVBarrier::kShares, 2, 2},
    {1219, {400058, "Remove top of selection stack"}, GOVBarrier::kShares, 0, 1},
    {4199, {400057, "Duplicate top of selection stack"}, GOVBarrier::kShares, 1, 0},
    {4198, {}, GOVBarrier::kAlone, 0, -1},
};

// The rows must stand in the order of the enum, which starts at 1: kAnd is 4 and finds row 3.
const OperatorRow& RowOf(GOVSelectOperator::Code code) { return kOperatorRows[code - GOVSelectOperator::kPushAll]; }

const GText kCombinedOperatorsName{474300, "Combined Select Operators"};
const GText kSelectLastAddedName{410580, "Select last added objects"};

const GOVRegistration<GOVSelectOperator> kRegisterSelectOperator([](auto add) {
  // Stops before kClearAll, whose row has the same ID as that of kPushNone. Fields has the same
  // bound, so a stored 4198 is read as kPushNone.
  for (std::int32_t code = GOVSelectOperator::kPushAll; code < GOVSelectOperator::kClearAll; ++code) {
    add(static_cast<GOVSelectOperator::Code>(code));
  }
});
const GOVRegistration<GOVSelectLastAdded> kRegisterSelectLastAdded;

}  // namespace

// These visits replace those of GOVSelect, so PushAnswer adds no entry of its own and a path does
// not answer for its parts. Apply alone decides what happens to the stack.
#define GOV_ROUTE(visit, name, Type, gate) \
  void GOVStackOperator::visit(Type& object) { Apply(object); }
GOV_OPENING_OPERATIONS(GOV_ROUTE)
#undef GOV_ROUTE

GOVSelectOperator::GOVSelectOperator(Code code) : GOVClass({.certify = GOVCertify::kNothing}), code_(code) { Ready(); }

const GOVSelectOperator* GOVSelectOperator::From(const GOVisitorBase& visitor) {
  return dynamic_cast<const GOVSelectOperator*>(&visitor);
}

// The stored ID is all of its settings.
void GOVSelectOperator::Fields(GOVFields& f) {
  for (std::int32_t code = kPushAll; f.IsReading() && code < kClearAll; ++code) {
    // An ID that is in no row leaves the code as it was.
    if (RowOf(static_cast<Code>(code)).id == GetVisitorID()) code_ = static_cast<Code>(code);
  }
}

void GOVSelectOperator::FieldsChanged() {
  const OperatorRow& row = RowOf(code_);
  SetVisitorID(row.id);
  SetName(row.name);
  SetGroupBarrier(row.barrier);
}

std::int32_t GOVSelectOperator::GetSelectionInputs() const { return RowOf(code_).inputs; }
std::int32_t GOVSelectOperator::GetSelectionRemovals() const { return RowOf(code_).removals; }

void GOVSelectOperator::Apply(Code code, GOObject& object) {
  switch (code) {
    case kPushAll:
      return object.PushSelection(true);
    case kPushNone:
      return object.PushSelection(false);
    case kOr:
      return object.PopOr();
    case kAnd:
      return object.PopAnd();
    case kNot:
      return object.InvertSelection();
    case kXor:
      return object.PopXor();
    case kPop:
      return object.PopSelection();
    case kDup:
      return object.DupSelection();
    case kClearAll:
      return object.ClearSelection();
  }
}

bool GOVCombinedSelectOperators::CanCombine(const GOVisitorBase& visitor) {
  const GOVSelectOperator* single = GOVSelectOperator::From(visitor);
  if (!single) return false;
  const GOVSelectOperator::Code code = single->GetOperatorCode();
  return code == GOVSelectOperator::kPushAll || code == GOVSelectOperator::kPop || code == GOVSelectOperator::kDup;
}

GOVCombinedSelectOperators::GOVCombinedSelectOperators(const GOVSelectOperator& first)
    : GOVClass({.name = kCombinedOperatorsName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kShares}) {
  // The list of codes is so never empty.
  Append(first);
}

void GOVCombinedSelectOperators::Apply(GOObject& object) {
  // The order of the calls to Append counts: Pop, then PushAll replaces the top entry by a yes,
  // while the reverse leaves the stack as it was.
  for (const GOVSelectOperator::Code code : codes_) GOVSelectOperator::Apply(code, object);
}

// Other bits have no say: flags of 3 select the object, flags of 2 do not.
bool GOVSelectFromUser::SelectObject(GOObject& object) { return (object.GetFlags() & kGOVSelectedByUser) != 0; }

GOVSelectLastAdded::GOVSelectLastAdded()
    : GOVClass(
          {.id = 2082, .name = kSelectLastAddedName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kShares}) {
}

bool GOVSelectLastAdded::SelectObject(GOObject& object) { return (object.GetFlags() & kGOVLastAdded) != 0; }
