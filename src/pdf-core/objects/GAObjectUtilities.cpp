/*
 * Holds the shared rules for moving values between PDF objects and plain C++ types: rectangles,
 * matrices, typed dictionary entries, escaped names and image sizes. The typed getters test the
 * type before they convert, and give an empty or false result when it does not fit. The setters
 * for bools and texts build on them to leave an equal entry untouched. Rectangles pass through one
 * pair of helpers for their coordinates, so that infinity is read and written alike.
 */
#include "pdf-core/objects/GAObjectUtilities.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();
constexpr double kStoredInfinity = 1000000000;

// Setting bit 0x20 makes capital letters small, so one range check does for both: 'F' is 0x46,
// becomes 0x66 and gives 15. Digits must be tested before that. -1 means no hex digit.
int HexValue(std::uint8_t byte) {
  if (byte >= '0' && byte <= '9') return byte - '0';
  const int letter = byte | 0x20;
  return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

}  // namespace

double GAReadRectCoordinate(const GAArray& array, std::int32_t index) {
  const GANumber number = array.GetNumberAt(index);
  const double value = number.GetDouble();
  // Both the value and IsInteger must agree before a number counts as infinite; -1000000000 then
  // gives minus infinity.
  return std::fabs(value) == kStoredInfinity && number.IsInteger() ? std::copysign(kInfinity, value) : value;
}

void GAReadRectFromArray(const GAArray& array, GRect& rect) {
  rect.x0 = GAReadRectCoordinate(array, 0);
  rect.y0 = GAReadRectCoordinate(array, 1);
  rect.x1 = GAReadRectCoordinate(array, 2);
  rect.y1 = GAReadRectCoordinate(array, 3);
  rect.Normalize();
}

void GAReadMatrixFromArray(const GAArray& array, GMatrix& matrix) {
  double* const values[] = {&matrix.a, &matrix.b, &matrix.c, &matrix.d, &matrix.e, &matrix.f};
  for (std::int32_t i = 0; i < 6; ++i) *values[i] = array.GetNumberAt(i).GetDouble();
}

void GASetArrayNumber(double value, std::int32_t index, const GAArray& array) {
  if (std::isinf(value)) value = std::copysign(kStoredInfinity, value);
  array.SetAt(index, GANumber(array.GetDoc(), value));
}

// Surplus elements go from the end, so none has to move up; the four coordinates are then set in
// place.
void GAWriteRectToArray(const GRect& rect, const GAArray& array) {
  while (array.GetCount() > 4) array.RemoveAt(array.GetCount() - 1);
  std::int32_t index = 0;
  for (const double value : {rect.x0, rect.y0, rect.x1, rect.y1}) GASetArrayNumber(value, index++, array);
}

void GAWriteMatrixToArray(const GMatrix& matrix, const GAArray& array) {
  array.RemoveAll();
  for (const double value : {matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f}) {
    array.Append(GANumber(array.GetDoc(), value));
  }
}

// The type is tested first because FromObject throws for anything but a name.
bool GAIsName(const GAObject& object, const GInternedName& name) {
  return object.Is(kGAName) && GAName::FromObject(object).GetName() == name;
}

void GADecodeTextBytes(GString& out, const GBuffer& bytes) {
  GString text;
  // The system's encoding is UTF-8 too, and would make no text at all of the names that older programs write.
  if (!GString::FromBytesDetectEncoding(bytes, text, {GUTF8Encoding::GetInstance()}) &&
      !GString::FromBytesDetectEncoding(bytes, text, {})) {
    text = GString(bytes, GPDFDocEncoding::GetInstance());
  }
  out = std::move(text);
}

// Without a bool under the key `out` is false, so only the result tells a missing entry from a
// stored false.
bool GADictGetBool(const GADict& dict, const GInternedName& key, bool& out) {
  const GAObject value = dict.Get(key);
  out = value.Is(kGABool) && GABool::FromObject(value).GetValue();
  return value.Is(kGABool);
}

bool GADictSetBool(const GADict& dict, const GInternedName& key, bool value) {
  bool old;
  // A missing entry is written even when `value` is false: the getter's own result has to be true
  // before the old value counts.
  if (GADictGetBool(dict, key, old) && old == value) return false;
  dict.Put(key, GABool(dict.GetDoc(), value));
  return true;
}

bool GADictGetText(const GADict& dict, const GInternedName& key, GString& out) {
  const GAObject value = dict.Get(key);
  out = value.Is(kGAString) ? GAString::FromObject(value).GetText() : GString();
  return value.Is(kGAString);
}

bool GADictGetBytes(const GADict& dict, const GInternedName& key, GBuffer& out) {
  const GAObject value = dict.Get(key);
  out = value.Is(kGAString) ? GBuffer(GAString::FromObject(value).GetBytes().View()) : GBuffer();
  return value.Is(kGAString);
}

bool GADictSetText(const GADict& dict, const GInternedName& key, const GString& text) {
  GString old;
  // As with bools, an empty text is still written where there was no string.
  if (GADictGetText(dict, key, old) && old == text) return false;
  dict.Put(key, GAString(dict.GetDoc(), text));
  return true;
}

// `out` is cleared before the type is tested, so it holds nothing old when the result is false.
bool GADictGetStreamData(const GADict& dict, const GInternedName& key, GBuffer& out) {
  out.Clear();
  const GAObject value = dict.Get(key);
  if (!value.Is(kGAStream)) return false;
  GAStream::FromObject(value).GetDecodedData(out);
  return true;
}

bool GADictGetStreamReader(const GADict& dict, const GInternedName& key, std::unique_ptr<GInStream>& out) {
  out.reset();
  const GAObject value = dict.Get(key);
  if (!value.Is(kGAStream)) return false;
  out = GAStream::FromObject(value).GetInStream(true);
  return true;
}

GAStream GANewStreamFromReader(GInStream& source, const GADoc& doc) { return GAStream(doc, GADict(doc), source, {}); }
GAStream GANewStreamFromBuffer(const GBuffer& data, const GADoc& doc) { return GAStream(doc, GADict(doc), data, {}); }

// The target is emptied only after the last entry was copied; an exception while copying leaves
// its old entries in place.
void GACopyDictEntries(const GADict& source, const GADict& target, GACloneStrategy& strategy) {
  if (source == target) return;
  // All copies first: the source may share objects with the target.
  GDict<GInternedName, GAObject> copies;
  GADictIterator entries(source);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    value.ReplaceWithCopy(strategy, target.GetDoc());
    copies.Put(key, value);
  }
  target.RemoveAll();
  for (const auto& copy : copies) target.Put(copy.key, copy.value);
}

// Printable ASCII from 33 to 126 stays, except for the characters with a meaning in PDF syntax.
// Those get capital hex digits, all other bytes small ones: "/" becomes #2F, the byte 0xAF becomes
// #af. As "#" is escaped too, GAUnescapeName restores the same bytes.
void GAEscapeName(const GBuffer& name, GBuffer& out) {
  out.Clear();
  constexpr std::string_view kSpecial = "\t\n\f\r #%()/<>[]{}";
  for (const std::uint8_t byte : name) {
    const bool isSpecial = kSpecial.find(static_cast<char>(byte)) != std::string_view::npos;
    if (!isSpecial && byte >= 33 && byte <= 126) {
      out.AppendByte(byte);
      continue;
    }
    const char* digits = isSpecial ? "0123456789ABCDEF" : "0123456789abcdef";
    out.AppendByte('#');
    out.AppendByte(static_cast<std::uint8_t>(digits[byte >> 4]));
    out.AppendByte(static_cast<std::uint8_t>(digits[byte & 15]));
  }
}

void GAUnescapeName(const GBuffer& raw, GBuffer& out) {
  // What is no escape is copied as it stands; a "#" in it may begin the next one.
  for (std::int32_t i = 0; i < raw.GetLength(); ++i) {
    // Both digits must lie within the buffer, so "#4" at the end is copied. In "##41" the first
    // "#" is no escape and is copied alone, then #41 gives "A".
    if (raw[i] == '#' && i + 2 < raw.GetLength() && HexValue(raw[i + 1]) >= 0 && HexValue(raw[i + 2]) >= 0) {
      out.AppendByte(static_cast<std::uint8_t>(HexValue(raw[i + 1]) * 16 + HexValue(raw[i + 2])));
      i += 2;
    } else {
      out.AppendByte(raw[i]);
    }
  }
}

std::int32_t GAColorSpaceComponentCount(const GAObject& colorSpace) {
  if (colorSpace.Is(kGAName)) {
    const GAName name = GAName::FromObject(colorSpace);
    if (name.EqualsCString("DeviceRGB")) return 3;
    if (name.EqualsCString("DeviceCMYK")) return 4;
    return name.EqualsCString("DeviceGray") ? 1 : -1;
  }
  if (!colorSpace.Is(kGAArray)) return -1;
  try {
    const GAArray array = GAArray::FromObject(colorSpace);
    // Only spaces of a name and one parameter are known here; an Indexed space, an array of four,
    // gives -1.
    if (array.GetCount() != 2) return -1;
    const GAName name = array.GetNameAt(0);
    if (name.EqualsCString("CalRGB") || name.EqualsCString("Lab")) return 3;
    if (name.EqualsCString("CalGray")) return 1;
    if (!name.EqualsCString("ICCBased")) return -1;
    // An ICC profile's stream states its number of components under N.
    return array.GetStreamAt(1).GetDict().GetNumber("N"_name).GetInteger();
  } catch (const GException&) {
    return -1;
  }
}

std::int64_t GAImageDataSize(std::int32_t width, std::int32_t height, std::int32_t components,
                             std::int32_t bitsPerComponent) {
  // Each row is padded to whole bytes: 10 samples of 1 bit take (10 + 7) / 8 = 2 bytes, so 3 rows
  // take 6. The product of four 32-bit numbers can exceed 64 bits but not 128, so the clamp sees
  // the true size.
  const __int128 row = (static_cast<__int128>(width) * components * bitsPerComponent + 7) / 8;
  return static_cast<std::int64_t>(std::clamp<__int128>(row * height, 1, std::numeric_limits<std::int64_t>::max()));
}
