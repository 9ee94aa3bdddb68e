/*
 * Scans a string file word by word through one text stream. Parse looks for the word "StringTable"
 * and hands the stream to ReadTable, which takes the language and encoding and then passes on
 * entries until a word does not fit. The helpers deal with comments and platform conditions in the
 * same stream, so each must leave it just behind what it has used up. The language and encoding
 * are set before BeginTable, because GStringFileReader picks its message table by the language.
 */
#include "BasicFrameworkCoreLayer/text/GStringFile.h"

#include <cstddef>
#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr std::int32_t kChunk = 1 << 19;
constexpr const char* kPlatformSymbol = "NV_OS_LINUX";

// Names that older files have for the codes.
constexpr std::pair<const char*, const char*> kLanguageNames[] = {
    {"English", "enUS"}, {"French", "frFR"}, {"German", "deDE"}, {"Spanish", "esES"}, {"\"Neutral\"", "Neutral"}};

bool Is(const GString& word, const char* text) { return word.ToBuffer(GEncoding::GetDefault()) == text; }

// The opening condition has been read already, so the depth starts at 1. Only the first word of a
// line counts, as the rest of the line is dropped each time. A nested condition raises the depth
// to 2 whatever its symbol is, and its "#endif" brings it back to 1. The end of the text also ends
// the block.
void SkipConditionalBlock(GBin2TextStream& text) {
  GString word;
  for (int depth = 1; depth > 0;) {
    if (!text.ReadWord(word)) return;
    if (Is(word, "#ifdef") || Is(word, "#ifndef")) ++depth;
    if (Is(word, "#endif")) --depth;
    text.ReadLine(word);
  }
}

// Up to the word that ends the comment; what follows the end in it is read again.
bool SkipComment(GBin2TextStream& text) {
  const bool wide = text.GetEncoding() == GUnicodeEncoding::GetInstance();
  const GBuffer end = GString("*/").ToBuffer(text.GetEncoding());
  for (GString word; text.ReadWord(word);) {
    const GBuffer& bytes = word.GetBytes();
    const std::int32_t at = bytes.Find(end, 0, wide);
    if (at < 0) continue;
    text.Unread(bytes.GetLength() - (wide ? 2 * at : at) - end.GetLength());
    return true;
  }
  return false;
}

// Comments and conditions. False for anything else.
bool HandleOtherToken(const GString& word, GBin2TextStream& text) {
  const GBuffer bytes = word.ToBuffer(GEncoding::GetDefault());
  GString rest;
  // An "#endif" gets here only from a block that was read, since SkipConditionalBlock uses up its
  // own.
  if (bytes.View().starts_with("//") || bytes == "#endif") {
    text.ReadLine(rest);
    return true;
  }
  if (bytes.View().starts_with("/*")) return SkipComment(text);
  if (bytes != "#ifdef" && bytes != "#ifndef") return false;
  text.ReadWord(rest);
  // Both sides true means "#ifdef" with our symbol, both false "#ifndef" with another one; in
  // either case the block is read on. Otherwise it is skipped.
  if (Is(rest, kPlatformSymbol) == (bytes == "#ifdef")) {
    text.ReadLine(rest);
  } else {
    SkipConditionalBlock(text);
  }
  return true;
}

}  // namespace

void GStringFileReaderBase::Parse(const GPathName& path) {
  GFileInStream file(path);
  GBufferedInStreamDecorator buffered(file, kChunk);
  Parse(buffered);
}

void GStringFileReaderBase::Parse(GBufferedInStream& bytes) {
  GBin2TextStream text(bytes, nullptr);
  for (GString word; text.ReadWord(word);) {
    if (Is(word, "StringTable")) ReadTable(text);
  }
}

void GStringFileReaderBase::ReadTable(GBin2TextStream& text) {
  GString word, rest;
  text.ReadWord(language_);
  for (const auto& [name, code] : kLanguageNames) {
    if (Is(language_, name)) language_ = GString(code);
  }
  text.ReadWord(word);
  encoding_ = GEncodingFromName(word.ToBuffer(GEncoding::GetDefault()));
  text.SetEncoding(encoding_);
  text.ReadLine(rest);

  BeginTable();
  std::uint32_t number = 0;
  while (text.ReadWord(word)) {
    if (!Is(word, "String")) {
      // "EndStringTable" has no case of its own: it ends the table here like any other word that
      // is not known. Parse then goes on to look for the next table.
      if (!HandleOtherToken(word, text)) return;
      continue;
    }
    text.ReadWord(word);
    // "Next," counts on from the entry before: after 2450 it gives 2451, and as the first entry of
    // a table it gives 1.
    number = Is(word, "Next,") ? number + 1 : static_cast<std::uint32_t>(word.ToLong());
    GString content;
    // Joins quoted pieces that stand on lines of their own. Dropping the rest of the line behind a
    // piece brings the next one within reach; the first thing that is not quoted is left for the
    // outer loop.
    for (;;) {
      GString piece;
      text.SkipSpaces(false);
      if (!text.ReadQuotedString(piece)) break;
      content += piece;
      text.ReadLine(rest);
    }
    AddString(number, content);
  }
}

void GStringFileReader::BeginTable() { table_ = &GetOrCreateMessageTable(GetLanguage()); }

void GStringFileReader::AddString(std::uint32_t number, const GString& text) {
  table_->Set(number, text, GetEncoding());
}
