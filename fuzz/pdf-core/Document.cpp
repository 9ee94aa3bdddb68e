// Any bytes as a PDF file: opened, walked, saved whole and as an update. What was saved opens again.

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <unordered_set>
#include <vector>

#include "pdf-core/GAModule.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/TestFolder.h"

namespace {

// The indirect objects that can be reached, without those behind a stream's codecs.
std::size_t Walk(const GADoc& doc) {
  std::unordered_set<std::uint64_t> seen;
  // A stack of its own instead of recursion, so deeply nested objects cannot exhaust the call
  // stack.
  std::vector<GAObject> open{doc.GetTrailer()};
  const auto push = [&](const GAObject& object) {
    // Direct objects are always followed; indirect ones only once, which ends the walk when
    // references form a circle. Number and generation share one key: object 5 of generation 0
    // gives 5 * 65536 = 327680.
    if (!object.IsIndirect() ||
        seen.insert(std::uint64_t{object.GetObjectNumber()} << 16 | object.GetGeneration()).second) {
      open.push_back(object);
    }
  };
  while (!open.empty()) {
    const GAObject object = open.back();
    open.pop_back();
    if (object.Is(kGAArray)) {
      const GAArray array = GAArray::FromObject(object);
      for (std::int32_t i = 0; i < array.GetCount(); ++i) push(array.GetAt(i));
    } else if (object.Is(kGADict) || object.Is(kGAStream)) {
      GADictIterator entries(object.Is(kGADict) ? GADict::FromObject(object) : GAStream::FromObject(object).GetDict());
      GInternedName key;
      for (GAObject value; entries.Next(key, value);) push(value);
    }
  }
  return seen.size();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool isStarted = GAModuleInitialize();
  static const TestFolder& folder = *new TestFolder("/dev/shm");
  if (!isStarted) std::abort();
  const GPathName given = folder / "given.pdf", saved = folder / "saved.pdf";
  WriteTestFile(given, std::string_view(reinterpret_cast<const char*>(data), size));
  // Each mode opens the given file anew, so the second does not start from the document that the
  // first has changed.
  for (const std::uint32_t mode : {0u, GADocSaveParams::kIncremental}) {
    try {
      GADoc doc(given);
      Walk(doc);
      // Gives the update something to write, and leaves a mark to look for in the saved file.
      doc.GetRoot().Put("Changed"_name, GABool(doc, true));
      doc.Save(GADocSaveParams(mode, saved));
      doc.Close();
    } catch (const GException&) {
      continue;  // refused
    }
    // Outside the try on purpose: once saving has succeeded, a file that does not open again is a
    // failure, not a refusal.
    const GADoc again(saved);
    Walk(again);
    if (!again.GetRoot().Contains("Changed"_name)) std::abort();
    again.Close();
  }
  return 0;
}
