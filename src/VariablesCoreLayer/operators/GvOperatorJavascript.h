#pragma once

#include "VariablesCoreLayer/graph/GvOperator.h"

// An operator that is a function of a script.
class GvOperatorJavascript final : public GvOperator {
 public:
  GvOperatorJavascript(const GInternedName& identifier, const GString& function, const GString& source)
      : identifier_(identifier), function_(function), source_(source) {}

  GInternedName GetIdentifier() const override { return identifier_; }
  GInternedName GetEnvironmentIdentifier() const override;
  GvValue Evaluate(GvEnvironment& environment, GvArguments& arguments) const override;
  GvOperatorRef Clone() const override {
    return GvOperatorRef(new GvOperatorJavascript(identifier_, function_, source_));
  }

 private:
  GInternedName identifier_;
  GString function_, source_;
};
