#pragma once

#include "pdf-core/graph/GAVisitor.h"

// What is to be done with an extended graphics state dictionary. It may get the same one more than once.
class GExtGStateFunction {
 public:
  virtual ~GExtGStateFunction();
  virtual void Apply(const GADict& state) = 0;
};

// Hands the function, which stays the caller's, every extended graphics state that a walk comes by: those that
// resources list, those of shading patterns, and all that say they are one.
class GAVDetectUsedExtGState final : public GAVisitor {
 public:
  explicit GAVDetectUsedExtGState(GExtGStateFunction& function) : function_(function) {}
  void VisitDictKey(const GInternedName& key) override { isInResources_ = key == "Resources"_name; }
  void VisitDict(const GADict& dict) override;

 private:
  void ApplyIfDict(const GAObject& state);

  GExtGStateFunction& function_;
  bool isInResources_ = false;  // the next dictionary is the value of a "Resources" entry
};
