/*
 * Appends PDF syntax to the caller's buffer as a traversal visits each object. Containers write
 * their opening mark when visited and their closing mark at the end call, and what lies between
 * comes from the visits to their children. A dictionary with K set to true thus becomes "<< /K
 * true", a line feed and ">>".
 */
#include "pdf-core/objects/GAInlineGenerator.h"

#include "pdf-core/objects/GAObjectUtilities.h"

void GAInlineGenerator::VisitNull(const GANull&) { out_.AppendView("null\n"); }
void GAInlineGenerator::VisitBool(const GABool& object) { out_.AppendView(object.GetValue() ? "true\n" : "false\n"); }

void GAInlineGenerator::VisitNumber(const GANumber& object) {
  out_.AppendBuffer(GBuffer::FromDouble(object.GetDouble()));
  out_.AppendByte('\n');
}

void GAInlineGenerator::VisitName(const GAName& object) {
  // A name is written just like a key, with a slash, the escaped text and a space. That last space
  // is then replaced by a line feed, so VisitDictKey must go on ending in exactly one separator
  // byte.
  VisitDictKey(object.GetName());
  out_.GetWritable()[out_.GetLength() - 1] = '\n';
}

void GAInlineGenerator::VisitString(const GAString& object) {
  const GBuffer& bytes = object.GetBytes();
  if (object.IsHex()) {
    constexpr char kDigits[] = "0123456789abcdef";
    out_.AppendByte('<');
    for (const std::uint8_t byte : bytes) {
      // The high half of the byte goes first: 0x4f becomes "4f".
      out_.AppendByte(static_cast<std::uint8_t>(kDigits[byte >> 4]));
      out_.AppendByte(static_cast<std::uint8_t>(kDigits[byte & 15]));
    }
    out_.AppendByte('>');
    return;
  }
  out_.AppendByte('(');
  for (const std::uint8_t byte : bytes) {
    if (byte == '\r' || byte == '\n') {  // some readers take the first for the second, or two of the second for one
      out_.AppendView(byte == '\r' ? "\\r" : "\\n");
      continue;
    }
    // A backslash or parenthesis would otherwise change where the string ends, so a(b is written
    // as (a\(b). Other bytes, including those above 127, go out as they are.
    if (byte == '\\' || byte == '(' || byte == ')') out_.AppendByte('\\');
    out_.AppendByte(byte);
  }
  out_.AppendView(")\n");
}

void GAInlineGenerator::VisitArray(const GAArray&) { out_.AppendView("[ "); }
void GAInlineGenerator::EndArray(const GAArray&) { out_.AppendView("]\n"); }
void GAInlineGenerator::VisitDict(const GADict&) { out_.AppendView("<< "); }
void GAInlineGenerator::EndDict(const GADict&) { out_.AppendView(">>\n"); }

void GAInlineGenerator::VisitDictKey(const GInternedName& key) {
  GBuffer escaped;
  GAEscapeName(key.GetText(), escaped);
  out_.AppendByte('/');
  out_.AppendBuffer(escaped);
  out_.AppendByte(' ');
}
