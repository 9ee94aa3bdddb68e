#include "BasicFrameworkCoreLayer/text/GDictText.h"

#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"

void GWriteDictText(const GDict<GString, GString>& map, GText2BinStream& writer) {
  writer.WriteCText("#BEGINDICT");
  writer.WriteLineEnd();
  for (const auto& entry : map) {
    writer.WriteQuotedString(entry.key);
    writer.WriteCText(" ");
    writer.WriteQuotedString(entry.value);
    writer.WriteLineEnd();
  }
  writer.WriteCText("#ENDDICT");
  writer.WriteLineEnd();
}

bool GReadDictText(GDict<GString, GString>& map, GBin2TextStream& reader) {
  map.RemoveAll();
  GString word, key, value;
  if (!reader.ReadWord(word) || word != GString("#BEGINDICT")) return false;
  reader.SkipSpaces(true);
  for (; reader.ReadQuotedString(key); reader.SkipSpaces(false)) {
    reader.SkipSpaces(false);
    if (!reader.ReadQuotedString(value)) return false;
    reader.ReadLine(word);
    map.Put(key, value);
  }
  if (!reader.ReadWord(word) || word.IsEmpty() || word.GetChar(0) != '#') return false;
  reader.ReadLine(word);
  return true;
}
