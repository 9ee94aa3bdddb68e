#include "PDFObjectActions/support/GOVSelectionScope.h"

#include "PDFObjectLayer/core/GOObject.h"

GOVSelectionScope::GOVSelectionScope(GOObject& object, GOVSelect& selector)
    : object_(object), kinds_(selector.GetProcessingStrategy().GetTypeMask()) {
  Push(selector);
}

GOVSelectionScope::GOVSelectionScope(GOObject& object, const GOObjectTypeSet& kinds) : object_(object), kinds_(kinds) {
  GOVSelectOperator all(GOVSelectOperator::kPushAll);
  Push(all);
}

GOVSelectionScope::~GOVSelectionScope() {
  try {
    for (; depth_ > 0; --depth_) Apply(GOVSelectOperator::kPop);
  } catch (...) {  // an abort or a shortage of memory, which ends the run at its next step too
  }
}

void GOVSelectionScope::And(GOVSelect& selector) {
  Push(selector);
  Apply(GOVSelectOperator::kAnd);
  --depth_;
}

void GOVSelectionScope::AndNot(GOVSelect& selector) {
  Push(selector);
  Apply(GOVSelectOperator::kNot);
  Apply(GOVSelectOperator::kAnd);
  --depth_;
}

// Every step must meet the same objects, also resources and clips that the selector has seen before.
void GOVSelectionScope::Push(GOVSelect& selector) {
  GOProcessingStrategyDefault& strategy = selector.GetProcessingStrategy();
  strategy.ClearTables();
  strategy.RemoveObjectTypes(GOVKinds::kEverything);
  strategy.AddObjectTypes(kinds_);
  ++depth_;
  object_.Accept(selector);
}

void GOVSelectionScope::Apply(GOVSelectOperator::Code code) {
  GOVSelectOperator step(code);
  Push(step);
  --depth_;
}
