#include "VariablesCoreLayer/operators/GvOperatorRegistry.h"

#include <string>

#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/operators/GvOperatorConstant.h"

namespace {

class GvOperatorUnknown final : public GvOperator {
 public:
  explicit GvOperatorUnknown(const GInternedName& identifier) : identifier_(identifier) {}
  GInternedName GetIdentifier() const override { return identifier_; }
  GvOperatorRef Clone() const override { return GvOperatorRef(new GvOperatorUnknown(identifier_)); }
  GvValue Evaluate(GvEnvironment&, GvArguments&) const override {
    throw GvException(GvText::kUnknownOperator, identifier_);
  }

 protected:
  bool ReadData(const _xmlNode*, std::int32_t) override { return true; }

 private:
  GInternedName identifier_;
};

// Behind "com.norvane." and "com.norvane.operator.".
constexpr struct {
  const char *older, *current;
} kOlderIdentifiers[] = {
    {"operator.javascript.beginswith", "beginswith"},
    {"operator.javascript.contains", "contains"},
    {"operator.javascript.endswith", "endswith"},
    {"operator.javascript.equals", "equals"},
    {"operator.javascript.greaterthan", "greaterthan"},
    {"operator.javascript.lessthan", "lessthan"},
    {"operator.javascript.matchregexp", "matchregexp"},
    {"operator.javascript.multipleof", "multipleof"},
    {"operator.javascript.AND", "and"},
    {"operator.javascript.OR", "or"},
    {"operator.javascript.NOT", "not"},
    {"operator.javascript.IF", "if"},
    {"operator.javascript.first", "first"},
    {"operator.javascript.tolowercase", "tolowercase"},
    {"operator.javascript.touppercase", "touppercase"},
    {"javascript.substring.after", "substring.after"},
    {"javascript.substring.before", "substring.before"},
    {"operator.javascript.SearchRegExp", "searchregexp"},
};

std::unique_ptr<GvOperatorRegistry>& TheOperators() {
  static auto& registry = *new std::unique_ptr<GvOperatorRegistry>;
  return registry;
}

}  // namespace

void GvOperatorRegistry::Create() { TheOperators() = std::make_unique<GvOperatorRegistry>(); }
void GvOperatorRegistry::Destroy() { TheOperators().reset(); }
GvOperatorRegistry* GvOperatorRegistry::Instance() { return TheOperators().get(); }

GvOperatorRef GvOperatorRegistry::CreateOperator(const GInternedName& identifier) const {
  const GvOperatorRef* prototype = prototypes_.Find(identifier);
  return prototype ? (*prototype)->Clone() : GvOperatorRef(new GvOperatorUnknown(identifier));
}

GvOperatorRef GvCreateSharedOperator(const GInternedName& identifier) {
  return TheOperators() ? TheOperators()->CreateOperator(identifier) : GvOperatorRegistry().CreateOperator(identifier);
}

void GvRegisterOperators() {
  GvOperatorRegistry& registry = *TheOperators();
  GvRegisterScriptOperators(registry);
  GvRegisterBuiltInOperators(registry);
  GvRegisterVariableOperators(registry);
  registry.Register(GvOperatorRef(new GvOperatorConstant));
  for (const auto& pair : kOlderIdentifiers) {
    registry.RegisterAs(GInternedName(std::string("com.norvane.") + pair.older),
                        registry.CreateOperator(GInternedName(std::string("com.norvane.operator.") + pair.current)));
  }
}
