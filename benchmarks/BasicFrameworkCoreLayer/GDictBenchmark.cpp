// GDict against std::unordered_map, with the keys that documents are full of: interned names, object numbers, bytes.
#include <algorithm>
#include <random>
#include <string>
#include <unordered_map>
#include <vector>

#include <benchmark/benchmark.h>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GInternedName.h"

namespace {

template <class K>
K KeyFrom(std::int64_t number) {
  // The branch not taken isn't instantiated, so integers needn't be constructible from a GBuffer.
  // Number 7 gives 7 or "Key7".
  if constexpr (std::is_integral_v<K>) {
    return static_cast<K>(number);
  } else {
    return K(GBuffer("Key" + std::to_string(number)));
  }
}

// Dict and Map offer the same Put and Find, so that Find and Fill below can take either as their
// Table.
template <class K>
struct Dict {
  GDict<K, std::int64_t> items;
  void Put(const K& key, std::int64_t value) { items.Put(key, value); }
  const std::int64_t* Find(const K& key) const { return items.Find(key); }
};

template <class K>
struct Map {
  std::unordered_map<K, std::int64_t> items;
  void Put(const K& key, std::int64_t value) { items.insert_or_assign(key, value); }
  const std::int64_t* Find(const K& key) const {
    const auto found = items.find(key);
    return found == items.end() ? nullptr : &found->second;
  }
};

template <class K>
std::vector<K> Keys(std::int64_t first, std::int64_t count) {
  std::vector<K> keys;
  for (std::int64_t i = 0; i < count; ++i) keys.push_back(KeyFrom<K>(first + i));
  // Shuffled so that keys don't arrive in counting order; the fixed seed repeats the same order
  // for both tables.
  std::shuffle(keys.begin(), keys.end(), std::minstd_rand(1));
  return keys;
}

template <class Table, class K>
void Find(benchmark::State& state) {
  const std::int64_t count = state.range(0);
  // The ranges don't overlap: for a count of 8, keys 0 to 7 are present and 8 to 15 absent, so
  // half of the 16 lookups miss.
  const std::vector<K> present = Keys<K>(0, count), absent = Keys<K>(count, count);
  Table table;
  for (const K& key : present) table.Put(key, 1);
  for (auto _ : state) {
    for (const K& key : present) benchmark::DoNotOptimize(table.Find(key));
    for (const K& key : absent) benchmark::DoNotOptimize(table.Find(key));
  }
  state.SetItemsProcessed(state.iterations() * 2 * count);
}

template <class Table, class K>
void Fill(benchmark::State& state) {
  const std::vector<K> keys = Keys<K>(0, state.range(0));
  for (auto _ : state) {
    // A new table in each turn, so its growth and destruction are timed as well.
    Table table;
    for (const K& key : keys) table.Put(key, 1);
    benchmark::DoNotOptimize(table.Find(keys[0]));
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

// Registers both tables at the same sizes, for results side by side. The last line leaves its
// semicolon to the use.
#define COMPARE(Work, K)                                               \
  BENCHMARK_TEMPLATE(Work, Dict<K>, K)->Arg(8)->Arg(1000)->Arg(80000); \
  BENCHMARK_TEMPLATE(Work, Map<K>, K)->Arg(8)->Arg(1000)->Arg(80000)

COMPARE(Find, GInternedName);
COMPARE(Fill, GInternedName);
COMPARE(Find, std::int32_t);
COMPARE(Fill, std::int32_t);
COMPARE(Find, GBuffer);
COMPARE(Fill, GBuffer);

}  // namespace
