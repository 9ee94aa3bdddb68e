// Any bytes as text: tokens, and lines, words and quoted strings in the encoding that a mark tells.

#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GTokenizer.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "fuzz/BasicFrameworkCoreLayer/FuzzCodec.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const GMemoryInStream source(data, static_cast<std::int32_t>(size));
  GTokenizer tokenizer(source, GTokenizer::KeywordTable(), GTokenizer::GetDefaultDelimiters());
  while (tokenizer.NextToken() != GTokenizer::kEnd) {
  }
  if (tokenizer.GetOffset() != static_cast<std::int64_t>(size)) std::abort();

  GBufferedInStreamDecorator buffered(source.Clone(), 17);
  GBin2TextStream reader(buffered, nullptr);
  GString text;
  while (reader.ReadWord(text)) {
    reader.SkipSpaces(false);
    reader.ReadQuotedString(text);
    reader.ReadLine(text);
    reader.ReadNextLine(text);
  }
  return 0;
}
