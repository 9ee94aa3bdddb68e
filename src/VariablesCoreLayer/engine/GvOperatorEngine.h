#pragma once

#include <cstdint>
#include <memory>

#include "VariablesCoreLayer/engine/GvEnvironment.h"
#include "VariablesCoreLayer/graph/GvOperatorGraph.h"

// Evaluates graphs. Operators pull their arguments, and each node runs at most once for a graph. The engine owns the
// environments; they are made when an operator first asks for one.
class GvOperatorEngine : GNonCopyable {
 public:
  // Replaces one with the same identifier.
  void AddEnvironment(std::unique_ptr<GvEnvironment> environment);
  // Throws 4380102 for an unknown identifier.
  GvEnvironment& GetEnvironment(const GInternedName& identifier);

  // No value for an empty graph. Throws 4380110 for a cycle, and 4380111 with the name when operators are nested too
  // deeply, through other variables too.
  GvValue Evaluate(const GvOperatorGraph& graph, const GString& name);

 private:
  class Arguments;
  struct Evaluation;
  GvValue EvaluateNode(Evaluation& evaluation, const GvOperator& node);
  GvValue EvaluateOperator(const GvOperator& node, GvArguments& arguments);

  GDict<GInternedName, std::unique_ptr<GvEnvironment>> environments_;
  std::int32_t depth_ = 0;
};
