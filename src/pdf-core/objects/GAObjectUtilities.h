#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/objects/GAStream.h"

class GACloneStrategy;
struct GMatrix;
struct GRect;

// Conventions of PDF that everybody applies alike.

// Rectangles and matrices as number arrays. An infinite coordinate stands as 1000000000 with its sign.
double GAReadRectCoordinate(const GAArray& array, std::int32_t index);
void GAReadRectFromArray(const GAArray& array, GRect& rect);  // corners in order
void GAReadMatrixFromArray(const GAArray& array, GMatrix& matrix);
void GASetArrayNumber(double value, std::int32_t index, const GAArray& array);
void GAWriteRectToArray(const GRect& rect, const GAArray& array);
void GAWriteMatrixToArray(const GMatrix& matrix, const GAArray& array);

// A dictionary itself, or that of a stream; throws 1000000 for other objects.
inline GADict GAGetDictOf(const GAObject& object) {
  return object.Is(kGAStream) ? GAStream::FromObject(object).GetDict() : GADict::FromObject(object);
}

// Whether the object is this name.
bool GAIsName(const GAObject& object, const GInternedName& name);

// Bytes whose encoding nobody told, such as those of a name: by their byte-order mark, else UTF-8, else the first
// 8-bit encoding that reads them all.
void GADecodeTextBytes(GString& out, const GBuffer& bytes);

// Typed entries. The getters answer whether there is a value of that type, the setters whether they had to write.
bool GADictGetBool(const GADict& dict, const GInternedName& key, bool& out);
bool GADictSetBool(const GADict& dict, const GInternedName& key, bool value);
bool GADictGetText(const GADict& dict, const GInternedName& key, GString& out);
bool GADictGetBytes(const GADict& dict, const GInternedName& key, GBuffer& out);
bool GADictSetText(const GADict& dict, const GInternedName& key, const GString& text);
bool GADictGetStreamData(const GADict& dict, const GInternedName& key, GBuffer& out);
bool GADictGetStreamReader(const GADict& dict, const GInternedName& key, std::unique_ptr<GInStream>& out);

// New streams without filters.
GAStream GANewStreamFromReader(GInStream& source, const GADoc& doc);
GAStream GANewStreamFromBuffer(const GBuffer& data, const GADoc& doc);

// Makes the target hold copies of exactly the entries of the source; the strategy decides for what is below them.
void GACopyDictEntries(const GADict& source, const GADict& target, GACloneStrategy& strategy);

// Names without their solidus, with and without the escapes of PDF syntax; the second appends.
void GAEscapeName(const GBuffer& name, GBuffer& out);
void GAUnescapeName(const GBuffer& raw, GBuffer& out);

// -1 when the object does not tell.
std::int32_t GAColorSpaceComponentCount(const GAObject& colorSpace);
// Bytes of the samples of an image, at least 1; the largest number when they are more than that.
std::int64_t GAImageDataSize(std::int32_t width, std::int32_t height, std::int32_t components,
                             std::int32_t bitsPerComponent);
