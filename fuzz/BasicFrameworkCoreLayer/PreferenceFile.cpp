// Any bytes as a preference file. What was read and written once stays the same from then on.

#include <cstdio>
#include <cstdlib>
#include <map>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

using Content = std::map<std::pair<std::string, std::string>, std::string>;

// Flattens a module into a sorted map, so that two readings compare with == whatever order their
// sections and keys came in. If a key turns up twice in a section, the later value replaces the
// earlier one.
Content GetContent(const GPrefModule& module) {
  Content content;
  GTable<GBuffer> sections;
  module.GetSectionNames(sections);
  for (const GBuffer& section : sections) {
    for (const auto& pair : module.GetSection(section.View())) {
      content[{section.ToStdString(), pair.key.ToStdString()}] = pair.value.ToUTF8();
    }
  }
  return content;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  // Each pass starts from a new module and reads and writes with the same encoding, the first one
  // with none given.
  for (const GEncoding* encoding : std::initializer_list<const GEncoding*>{nullptr, GUnicodeEncoding::GetInstance(),
                                                                           GUTF8Encoding::GetInstance()}) {
    GPrefMemoryModule module;
    GMemoryInStream source(data, static_cast<std::int32_t>(size));
    // The result is not looked at: bytes that are refused are fine, and whatever the module holds
    // afterwards must still survive the rounds.
    module.ReadFrom(source, encoding);
    Content before;
    // Round 0 only has to be readable and sets the reference. Rounds 1 and 2 must each give
    // exactly the content of the round before.
    for (int round = 0; round < 3; ++round) {
      GBuffer written;
      GMemoryOutStream target(written);
      module.WriteTo(target, encoding);
      GMemoryInStream again(written);
      const bool understood = module.ReadFrom(again, encoding);
      Content content = GetContent(module);
      // The first round replaces what the encoding cannot hold, and line ends.
      if (!understood || (round > 0 && content != before)) {
        std::fprintf(stderr, "round %d, %s: %zu values, then %zu\n", round, understood ? "changed" : "not understood",
                     before.size(), content.size());
        std::abort();
      }
      before = std::move(content);
    }
  }
  return 0;
}
