#pragma once

#include <cstdint>

class GADoc;
class GOContent;

// About how much memory the contents take that were read, but for those of pages. Each placement of a form, a glyph or
// an appearance has a content of its own, so a small file that draws one again and again would take all memory.
class GOHeldContents final {
 public:
  GOHeldContents() = delete;

  // Whether one more may be read. The more data the document's file has, the more there may be.
  static bool HaveRoom(const GADoc& doc);
  static void Add(const GOContent& content, const GADoc& doc, std::int64_t textBytes);
  static void Remove(const GOContent& content);
};
