// Any bytes as a language file: it is read, and messages made of its texts are shown.

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GStringFile.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  GMemoryInStream memory(data, static_cast<std::int32_t>(size));
  GBufferedInStreamDecorator buffered(memory, static_cast<std::int32_t>(1 + size % 64));
  GStringFileReader reader;
  reader.Parse(buffered);
  for (const auto& table : GetMessageTables()) {
    if (table.key == GString("enUS")) continue;  // has many texts of its own
    for (const GMessageEntry& entry : table.value->GetEntries()) {
      GString text;
      GLngMessage(static_cast<std::int32_t>(entry.number))
          .AddArgString(entry.text)
          .AddArgInteger(-1)
          .FormatForLanguage(table.key, text);
    }
  }
  TerminateMessageTables();
  return 0;
}
