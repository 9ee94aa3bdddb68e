/*
 * Evaluates an operator graph from its root. An operator asks for its children through Arguments,
 * which leads back into EvaluateNode, so a child runs only when it is asked for. The values are
 * kept for the length of one evaluation, so a node shared by two parents runs once; environments
 * and the depth belong to the engine and outlast it.
 */
#include "VariablesCoreLayer/engine/GvOperatorEngine.h"

#include <optional>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "VariablesCoreLayer/GvException.h"

namespace {

// Counts the operators that are running in the whole engine, so evaluations started from within
// others share the limit.
constexpr std::int32_t kDeepestOperator = 200;

}  // namespace

struct GvOperatorEngine::Evaluation {
  const GvOperatorGraph& graph;
  const GString& name;
  std::unordered_map<const GvOperator*, std::optional<GvValue>> memo;  // nothing yet while the node runs
};

class GvOperatorEngine::Arguments final : public GvArguments {
 public:
  Arguments(GvOperatorEngine& engine, Evaluation& evaluation, const GvOperator& node)
      : engine_(engine), evaluation_(evaluation), children_(evaluation.graph.GetChildren(node)) {}

  std::int32_t Count() const override { return static_cast<std::int32_t>(children_.size()); }
  GvValue At(std::int32_t index) override {
    // An index out of range or an empty place gives an empty value rather than a failure.
    if (index < 0 || index >= Count() || !children_[index]) return GvValue();
    return engine_.EvaluateNode(evaluation_, *children_[index]);
  }

 private:
  GvOperatorEngine& engine_;
  Evaluation& evaluation_;
  const GvOperatorGraph::Nodes& children_;
};

void GvOperatorEngine::AddEnvironment(std::unique_ptr<GvEnvironment> environment) {
  const GInternedName identifier = environment->GetIdentifier();
  environments_.Put(identifier, std::move(environment));
}

GvEnvironment& GvOperatorEngine::GetEnvironment(const GInternedName& identifier) {
  // An environment that was added to the engine is found before the registry is asked for a clone.
  if (const std::unique_ptr<GvEnvironment>* known = environments_.Find(identifier)) return **known;
  const GvEnvironmentRegistry* registry = GvEnvironmentRegistry::GetInstance();
  std::unique_ptr<GvEnvironment> made = registry ? registry->CreateEnvironment(identifier) : nullptr;
  if (!made) throw GvException(GvText::kUnknownEnvironment, identifier);
  return *environments_.Put(identifier, std::move(made));
}

GvValue GvOperatorEngine::Evaluate(const GvOperatorGraph& graph, const GString& name) {
  if (graph.IsEmpty()) return GvValue();
  const GvOperatorRef root = graph.GetRoot();
  if (!root) throw GvException(GvText::kCycle);
  Evaluation evaluation{graph, name, {}};
  return EvaluateNode(evaluation, *root);
}

GvValue GvOperatorEngine::EvaluateNode(Evaluation& evaluation, const GvOperator& node) {
  if (const auto known = evaluation.memo.find(&node); known != evaluation.memo.end()) {
    // An entry without a value belongs to a node that is still running and has been reached again
    // through its own arguments.
    if (!known->second) throw GvException(GvText::kCycle);
    return *known->second;
  }
  if (depth_ >= kDeepestOperator) throw GvException(GvText::kRecursion, evaluation.name);
  GProgressScope(0);
  // The reference stays valid while children add their entries, since an unordered_map does not
  // move its elements.
  std::optional<GvValue>& value = evaluation.memo[&node];
  try {
    Arguments arguments(*this, evaluation, node);
    return value.emplace(EvaluateOperator(node, arguments));
  } catch (...) {
    // Without this, a later request for the failed node would find the unfinished entry and report
    // a cycle.
    evaluation.memo.erase(&node);
    throw;
  }
}

GvValue GvOperatorEngine::EvaluateOperator(const GvOperator& node, GvArguments& arguments) {
  GvEnvironment& environment = GetEnvironment(node.GetEnvironmentIdentifier());
  environment.BeginOperator();
  // Its destructor runs on return and on a throw alike, so the depth and the environment are
  // restored in both cases.
  struct Leave {
    GvEnvironment& environment;
    std::int32_t& depth;
    ~Leave() {
      --depth;
      environment.EndOperator();
    }
  } const leave{environment, ++depth_};
  return node.Evaluate(environment, arguments);
}
