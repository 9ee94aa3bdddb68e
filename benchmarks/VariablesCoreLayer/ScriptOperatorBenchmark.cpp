#include <benchmark/benchmark.h>

#include "VariablesCoreLayer/GvModule.h"
#include "VariablesCoreLayer/engine/GvOperatorEngine.h"
#include "VariablesCoreLayer/operators/GvOperatorConstant.h"
#include "VariablesCoreLayer/operators/GvOperatorRegistry.h"

namespace {

// Each makes a script engine of its own; a thousand should take under half a second.
void ThousandScriptOperators(benchmark::State& state) {
  GvSetUpVariablesModule();
  GvOperatorGraph graph;
  const GvOperatorRef root = GvCreateSharedOperator("com.norvane.operator.contains"_name);
  for (const int slot : {0, 1})
    graph.SetChild(root, slot, GvOperatorRef(new GvOperatorConstant(GvValue(GString("A4")))));
  GvOperatorEngine engine;
  for (auto _ : state) {
    for (int i = 0; i < 1000; ++i) benchmark::DoNotOptimize(engine.Evaluate(graph, GString()));
  }
  GvTearDownVariablesModule();
}
BENCHMARK(ThousandScriptOperators)->Unit(benchmark::kMillisecond);

}  // namespace
