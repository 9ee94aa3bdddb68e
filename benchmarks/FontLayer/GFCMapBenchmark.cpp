/*
 * Times loading character maps from the installed poppler data and looking up codes and CIDs in
 * them. ReadFileOnly reads the same file as LoadCIDs without parsing it, so the difference between
 * them is the cost of the parser.
 */
#include <benchmark/benchmark.h>

#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/cmaps/GFCMap.h"

namespace {

const GPathName kLargest("/usr/share/poppler/cMap/Adobe-CNS1/UniCNS-UCS2-H");
const GPathName kTexts("/usr/share/poppler/cMap/Adobe-Japan1/Adobe-Japan1-UCS2");

void ReadFileOnly(benchmark::State& state) {
  for (auto _ : state) {
    GFileInStream file(kLargest);
    GBuffer bytes;
    GInStreamReadAll(file, bytes);
    benchmark::DoNotOptimize(bytes.GetData());
  }
}
BENCHMARK(ReadFileOnly);

void LoadCIDs(benchmark::State& state) {
  for (auto _ : state) {
    GFileInStream file(kLargest);
    benchmark::DoNotOptimize(GFCMapCID(file));
  }
}
BENCHMARK(LoadCIDs);

void LoadTexts(benchmark::State& state) {
  for (auto _ : state) {
    GFileInStream file(kTexts);
    benchmark::DoNotOptimize(GFCMapUnicode(file));
  }
}
BENCHMARK(LoadTexts);

// A thousand characters.
void MapString(benchmark::State& state) {
  GFileInStream file(kLargest);
  const GFCMapCID cmap(file);
  GBuffer string;
  for (int i = 0; i < 1000; ++i) {
    // High bytes run from 0x4E to 0x4E + 79 = 0x9D; low bytes step by 7 and wrap at 256, which
    // spreads the codes.
    string.AppendByte(static_cast<std::uint8_t>(0x4E + i % 80));
    string.AppendByte(static_cast<std::uint8_t>(i * 7));
  }
  GTable<std::int32_t> cids;
  for (auto _ : state) benchmark::DoNotOptimize(cmap.GetCIDsForString(string, cids));
}
BENCHMARK(MapString);

void FirstCodeOfCID(benchmark::State& state) {
  for (auto _ : state) {
    // A first lookup needs a map that hasn't been asked before, so each turn loads one with the
    // clock stopped.
    state.PauseTiming();
    GFileInStream file(kLargest);
    const GFCMapCID cmap(file);
    state.ResumeTiming();
    GCharCode code;
    benchmark::DoNotOptimize(cmap.GetCodeForCID(1000, code));
  }
}
BENCHMARK(FirstCodeOfCID);

}  // namespace
