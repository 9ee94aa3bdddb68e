/*
 * Makes a file of random streams, saves it without and with a workflow started, and sets the extra
 * processor time against md5sum, and a count of the sessions against pdfsig. The steps share no
 * state but the two files in a temporary folder, because each forked child sets the module up,
 * does its step and shuts the module down again.
 */
#include <benchmark/benchmark.h>

#include <filesystem>
#include <random>

#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VeltracePDFCoreLayer/tools/GvwtCertifyWorkflowCoreImp.h"
#include "benchmarks/ProcessCost.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/SourceFolder.h"

// What a history costs a large file: its save beside md5sum, which reads the file as often, and the question for its
// sessions beside pdfsig, which checks the same signature. Each runs in a process of its own.

namespace {

// Called in each child anew: the parent never fills these registries, so a child inherits none of
// it.
void StartCertification() {
  GPrefRegistry::Register(kPrefSystemModule, std::make_unique<GPrefMemoryModule>());
  GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "KeyFolder", GString::FromUTF8(GetBuildPath("Resources")));
  GflFlavorData::Values product;
  product.applicationName = GString("Benchmark");
  product.bundleIdentifier = GString("com.example.benchmark");
  GflFlavorData::Set(std::make_unique<GflFlavorData>(product));
  StartCertifyWorkflowModule();
}

void MakeFile(const GPathName& path, std::int64_t megabytes) {
  GADoc doc;
  doc.Open();
  GODocument document(doc, false);
  document.EnsureCatalogStructure();
  document.InsertBlankPage(0, {0, 0, 500, 500});
  // The default seed gives the same bytes on every run. Random bytes hardly compress, so the file
  // keeps about the size asked for, one stream of 1 MiB for each megabyte.
  std::mt19937_64 random;
  GBuffer bytes;
  bytes.SetLength(1 << 20);
  const GAArray images(doc, kGAIndirect);
  for (std::int64_t i = 0; i < megabytes; ++i) {
    for (std::int32_t at = 0; at < bytes.GetLength(); at += 8) {
      const std::uint64_t value = random();
      std::memcpy(bytes.GetWritable() + at, &value, 8);
    }
    images.Append(GAStream(doc, GADict(doc), bytes, {}));
  }
  // Makes the streams reachable from the catalog.
  doc.GetRoot().Put("Images"_name, images);
  doc.Save(GADocSaveParams(0, path));
}

void SaveAndAsk(benchmark::State& state) {
  std::string folder = std::filesystem::temp_directory_path() / "history-XXXXXX";
  // Replaces the X's in place, so the paths below must be built after it.
  if (!mkdtemp(folder.data())) return state.SkipWithError("no folder");
  const GPathName in(folder + "/in.pdf"), out(folder + "/out.pdf");
  const auto run = [](auto&& step) {
    return Measure([&] {
      StartCertification();
      step();
      StopCertifyWorkflowModule();
      return 0;
    });
  };
  const auto save = [&](bool withHistory) {
    return run([&] {
      const GADoc doc(in);
      if (withHistory) GvwCertifyWorkflowInterface::Instance()->StartWorkflow(doc);
      GvwCertifyWorkflowInterface::Instance()->SaveDocument(doc, GString(), GvwCertifyWorkflowInterface::kSaveInFull,
                                                            out);
      doc.Close();
    });
  };
  run([&] { MakeFile(in, state.range(0)); });
  for (auto _ : state) {
    // Initialised from left to right, and both saves write to the same path. The certified one
    // must come second, so that md5sum, the count and pdfsig read the file with the history.
    const Cost plain = save(false), certified = save(true), sum = Run("md5sum " + out.GetNative());
    const Cost ask = run([&] {
      const GADoc doc(out);
      // Ends the child with a status other than 0, which makes the step count as failed.
      if (GvwCertifyWorkflowInterface::Instance()->GetSessionCount(doc) != 2) _exit(1);
      doc.Close();
    });
    const Cost signature = Run("pdfsig -nocert " + out.GetNative());
    if (!(plain.succeeded && certified.succeeded && sum.succeeded && ask.succeeded && signature.succeeded)) {
      state.SkipWithError("a run failed");
    }
    state.SetIterationTime(certified.seconds);
    state.counters["plain_s"] = plain.seconds;
    // Setting up the module is in both saves and cancels out here, but it stays in the time for
    // asking. With 2 s plain, 4.5 s certified and 1 s for md5sum, this gives 2.5.
    state.counters["its history: md5sum <= 5"] = (certified.seconds - plain.seconds) / sum.seconds;
    state.counters["asking for sessions: pdfsig <= 2"] = ask.seconds / signature.seconds;
  }
  std::filesystem::remove_all(folder);
}
BENCHMARK(SaveAndAsk)->Arg(1)->Arg(500)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
