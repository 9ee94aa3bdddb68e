// A stream dictionary and, behind the first zero byte, data that it is to decode; then the dictionary gets back the
// filters that were found.

#include <algorithm>

#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/native/GADocNativeFactory.h"
#include "pdf-core/native/GANativeObjectParser.h"
#include "pdf-core/native/GAObjectNativeImp.h"

// The text before the first zero byte is parsed as a dictionary, whose filters decode the bytes
// after it. The decoding stream is read, cloned, rewound and read again. The filters are then set
// on the dictionary, now copied into a document that lives across inputs, and used to encode. A
// GException at any step ends the input quietly.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  if (!GADocFactory::GetInstance()) GADocNativeFactory::Install();
  GADocFactory& factory = *GADocFactory::GetInstance();
  static GADoc doc = factory.CreateDocument();
  const std::size_t text = static_cast<std::size_t>(std::find(data, data + size, 0) - data);
  // Without a zero byte text equals size, and the minimum keeps the start of the data from passing
  // the end, leaving nothing to decode.
  const std::size_t rest = std::min(text + 1, size);
  try {
    GMemoryInStream source(data, static_cast<std::int32_t>(text));
    GAParsedObject parsed;
    GANativeObjectParser::Parse(source, parsed);
    GAObject object(GANativeObjectParser::MakeObject(parsed.value).Get());
    const GADict dict = GADict::FromObject(object);
    GTable<GAFilter> filters;
    factory.GetFilterChain(dict, filters);
    const std::unique_ptr<GInStream> stream = factory.CreateDecodingChain(
        std::make_unique<GMemoryInStream>(GBuffer::FromData(data + rest, static_cast<std::int32_t>(size - rest))),
        filters);
    GBuffer out;
    ReadAllOf(*stream, 100, out);
    if (const std::unique_ptr<GInStream> clone = stream->Clone()) ReadAllOf(*clone, 1000, out);
    stream->Rewind();
    ReadAllOf(*stream, 1000, out);
    object.CopyIntoDoc(doc, true);
    factory.SetFilterChain(GADict::FromObject(object), filters);
    // Encodes the whole input, dictionary text included, not the decoded data.
    GMemoryInStream plain(data, static_cast<std::int32_t>(size));
    ReadAllOf(*factory.CreateEncodingChain(plain, filters), 1000, out);
  } catch (const GException&) {
  }
  return 0;
}
