#pragma once

#include <cstdint>
#include <vector>

#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"

class GADict;
class GADoc;
class GAStream;
class GBuffer;
class GOContainer;
class GOContent;
class GOResourceManager;

// Turns the objects of a content back into the bytes of a content stream. One generator writes one content:
//   GBuffer bytes;
//   GOContentGenerator generator(bytes, resources);
//   generator.Write(content);
//   ... store the bytes ...
//   generator.Finish();
// Writing changes the model: changed forms and soft masks get new streams, and the content may be marked as modified,
// so ClearModified comes last. Buffer and manager are the caller's and outlive the generator.
class GOContentGenerator {
 public:
  // The manager names what the content uses.
  GOContentGenerator(GBuffer& output, GOResourceManager& resources);
  GOContentGenerator(const GOContentGenerator&) = delete;
  GOContentGenerator& operator=(const GOContentGenerator&) = delete;

  // Appends the whole stream, that of a glyph with its d0 or d1. After a failure the bytes are of no use.
  void Write(GOContent& content);
  // Of a page: where its objects begin in the bytes. The stream may be parted there.
  const std::vector<std::int32_t>& GetObjectStarts() const { return objectStarts_; }
  // Takes the resources away that the new stream does not use. Without it they keep all their entries, so that the old
  // stream still draws.
  void Finish();

  // Stores the bytes under these entries. Empty contents are never compressed: a compressor delivers nothing for them.
  static GAStream MakeStream(const GADoc& doc, const GADict& entries, const GBuffer& bytes, bool compress);

 private:
  GBuffer& output_;
  GOResourceManager& resources_;
  GOContainer* owner_ = nullptr;
  GODeviceFamilies needlessDefaults_, unshielded_;
  std::vector<std::int32_t> objectStarts_;
};
