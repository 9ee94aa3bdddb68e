/*
 * Puts graphics state dictionaries to a caller's function during a traversal, and reports whether
 * a call returned true. Both walks wrap the function in an adapter that is given to the detector;
 * they differ in where the traversal starts and in whether keys are selected for the strategy.
 */
#include "PDFObjectActions/support/state/GOVStateDictionaries.h"

#include "PDFObjectActions/support/GOPageTreeResources.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/visitors/GAVDetectUsedExtGState.h"

namespace {

class AnyStateFunction final : public GExtGStateFunction {
 public:
  explicit AnyStateFunction(const GOVStateDictionaryFunction& function) : function_(function) {}
  // With |= the function is called even after an earlier state answered true; a short circuit
  // would leave later states unchanged.
  void Apply(const GADict& state) override { any_ |= function_(state); }
  bool Any() const { return any_; }

 private:
  // Held by reference, so the function has to outlive the walk.
  const GOVStateDictionaryFunction& function_;
  bool any_ = false;
};

}  // namespace

bool GOVWalkAllStateDictionaries(GODocument& document, const GOVStateDictionaryFunction& function) {
  AnyStateFunction states(function);
  GAVDetectUsedExtGState detector(states);
  GAPartialProcessingStrategy strategy;
  document.GetGADocRef().GetRoot().Get("Pages"_name).Traverse(detector, strategy);
  return states.Any();
}

bool GOVWalkPrintedStateDictionaries(GODocument& document, const GOVStateDictionaryFunction& function) {
  AnyStateFunction states(function);
  GAVDetectUsedExtGState detector(states);
  GAPartialProcessingStrategy strategy;
  for (const GInternedName& key : {"JT"_name, "P"_name, "Parent"_name}) strategy.SelectKey(key);
  GOTraversePageTreeResources(document, detector, strategy);
  return states.Any();
}

bool GOVHasSecondTransfer(const GADict& state, GOVPurpose purpose) {
  const GAObject value = state.Get("TR2"_name);
  // A default name is left out only for kGOVForNonDefaultTransfers; otherwise a value that isn't
  // null is enough.
  return !value.IsNull() && !(purpose == kGOVForNonDefaultTransfers && GOIsDefaultName(value));
}
