#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

// Within a visit: while it lives, an object and all in it have one more entry on their selection stacks, for a visitor
// that this one runs itself. The entry goes on every way out.
//   const GOVSelectionScope visible(page, selector);
//   page.Accept(remover);
// Objects that are added meanwhile lose an entry that they never got.
class GOVSelectionScope : GNonCopyable {
 public:
  // The answers of the selector.
  GOVSelectionScope(GOObject& object, GOVSelect& selector);
  // Everything is selected, as far as a visitor of these kinds gets.
  explicit GOVSelectionScope(GOObject& object, const GOObjectTypeSet& kinds = GOVKinds::kEverything);
  ~GOVSelectionScope();

  // Narrows the entry to what this selector picks too, or to what it does not.
  void And(GOVSelect& selector);
  void AndNot(GOVSelect& selector);

 private:
  void Push(GOVSelect& selector);
  void Apply(GOVSelectOperator::Code code);

  GOObject& object_;
  GOObjectTypeSet kinds_;
  int depth_ = 0;
};
