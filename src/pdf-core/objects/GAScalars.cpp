/*
 * Implements the typed handles on leaf objects. Constructors let the document's factory create the
 * object; FromObject checks an existing one and puts it under a typed handle; getters ask the
 * object for its typed interface again at each call. The larger part decodes strings whose
 * encoding is not stated: GAString::GetText tries the stricter readings first and ends with
 * ReadLatinText, which accepts whatever is left.
 */
#include "pdf-core/objects/GAScalars.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectFactory.h"

namespace {

// The typed interface, or 1000000.
template <class T>
T& Require(T* interface) {
  if (!interface) throw GAExWrongObjectType();
  return *interface;
}

// The same object under a typed handle.
template <class Handle>
Handle As(const GAObject& object) {
  Handle handle;
  // Assigning through the base class skips any check of the type, so callers must have called
  // Require before.
  static_cast<GAObject&>(handle) = object;
  return handle;
}

// What PDFDocEncoding has no character for stands for itself: line breaks of presentations, soft hyphens.
GString ReadLatinText(const GBuffer& bytes) {
  const GPDFDocEncoding& encoding = *GPDFDocEncoding::GetInstance();
  GBuffer known, units;
  encoding.ToUnicode(bytes, known);
  for (std::int32_t i = 0; i < bytes.GetLength(); ++i) {
    // Byte i is paired with unit i, which relies on ToUnicode giving one unit for each byte. A
    // byte without a code is widened: 0xAD would become U+00AD.
    units.AppendUInt16(encoding.HasCode(bytes[i]) ? known.GetUnit(i) : bytes[i]);
  }
  return GString(std::move(units), GUnicodeEncoding::GetInstance());
}

// Only a letter can tell that a writer meant Japanese, and no half-width one that stands alone among Latin letters.
bool ReadJapaneseText(const GBuffer& bytes, GString& text) {
  const GPDFDocEncoding& latin = *GPDFDocEncoding::GetInstance();
  // At least one byte must be 0x80 or above and unknown to PDFDocEncoding; otherwise the Japanese
  // reading is not even tried.
  if (std::none_of(bytes.begin(), bytes.end(),
                   [&](std::uint8_t byte) { return byte >= 0x80 && !latin.HasCode(byte); }) ||
      !GString::FromBytesDetectEncoding(bytes, text, {GPlatformEncoding::GetMacJapaneseEncoding()})) {
    return false;
  }
  const GBuffer units = text.ToUnicodeBuffer();
  const std::int32_t count = units.GetUnitCount();
  const auto isEastern = [&](std::int32_t i) { return i >= 0 && i < count && units.GetUnit(i) >= 0x3000; };
  for (std::int32_t i = 0; i < count; ++i) {
    const bool isHalfWidth = units.GetUnit(i) >= 0xFF61 && units.GetUnit(i) <= 0xFF9F;
    // One neighbour from U+3000 up is enough, and another half-width letter counts: U+FF71 U+FF72
    // passes, U+FF71 between "a" and "b" does not. `text` has been filled by then, so callers must
    // ignore it when the result is false.
    if (isHalfWidth && !isEastern(i - 1) && !isEastern(i + 1)) return false;
  }
  return true;
}

}  // namespace

GABool::GABool(const GADoc& doc, bool value, std::int32_t kind)
    : GAObject(doc.GetObjectFactory().CreateBool(value, kind)) {}
GABool GABool::FromObject(const GAObject& object) {
  // An empty handle is treated like an object of the wrong type and throws as well.
  Require(object.IsValid() ? object.GetImp()->AsBool() : nullptr);
  return As<GABool>(object);
}
bool GABool::GetValue() const { return Require(imp_->AsBool()).GetValue(); }

GANumber::GANumber(const GADoc& doc, double value, std::int32_t kind)
    : GAObject(doc.GetObjectFactory().CreateNumber(value, kind)) {}
GANumber GANumber::FromObject(const GAObject& object) {
  Require(object.IsValid() ? object.GetImp()->AsNumber() : nullptr);
  return As<GANumber>(object);
}
double GANumber::GetDouble() const { return Require(imp_->AsNumber()).GetDouble(); }
std::int32_t GANumber::GetInteger() const { return Require(imp_->AsNumber()).GetInteger(); }
std::int64_t GANumber::GetInt64() const { return Require(imp_->AsNumber()).GetInt64(); }
bool GANumber::IsInteger() const { return Require(imp_->AsNumber()).IsInteger(); }

GAName::GAName(const GADoc& doc, const GInternedName& name, std::int32_t kind)
    : GAObject(doc.GetObjectFactory().CreateName(name, kind)) {}
GAName::GAName(const GADoc& doc, const GBuffer& bytes, std::int32_t kind) : GAName(doc, GInternedName(bytes), kind) {}
GAName GAName::FromObject(const GAObject& object) {
  Require(object.IsValid() ? object.GetImp()->AsName() : nullptr);
  return As<GAName>(object);
}
const GInternedName& GAName::GetName() const { return Require(imp_->AsName()).GetName(); }

GAString::GAString(const GADoc& doc, const GBuffer& bytes, std::int32_t kind)
    : GAObject(doc.GetObjectFactory().CreateString(bytes, kind)) {}
GAString::GAString(const GADoc& doc, const GString& text, std::int32_t kind)
    : GAObject(doc.GetObjectFactory().CreateStringFromText(text, kind)) {}
GAString GAString::FromObject(const GAObject& object) {
  Require(object.IsValid() ? object.GetImp()->AsString() : nullptr);
  return As<GAString>(object);
}
const GBuffer& GAString::GetBytes() const { return Require(imp_->AsString()).GetBytes(); }
// The order matters: each attempt runs only when those before it failed, and the Latin reading at
// the end cannot fail. Trailing zeros are dropped from a copy, the object keeps its bytes.
GString GAString::GetText() const {
  static const GTable<const GEncoding*> latin{GPDFDocEncoding::GetInstance()}, wide{GUnicodeEncoding::GetInstance()},
      utf8{GUTF8Encoding::GetInstance()};
  GString text;
  if (GString::FromBytesDetectEncoding(GetBytes(), text, latin)) return text;
  // Without a byte-order mark it is PDFDocEncoding, unless its writer did not know.
  GBuffer bytes = GetBytes();
  TrimTrailingZeros(bytes, false);
  // A zero that remains inside after trimming hints at 16-bit units.
  const bool isWide = bytes.View().find('\0') != std::string_view::npos;
  // Decodes the untrimmed bytes, as the last zero may be half of a unit: 00 41 01 00 would be cut
  // to three bytes.
  if (isWide && GString::FromBytesDetectEncoding(GetBytes(), text, wide)) return text;
  if (GString::FromBytesDetectEncoding(bytes, text, utf8)) return text.MakeUnicode();
  return ReadJapaneseText(bytes, text) ? text : ReadLatinText(bytes);
}
void GAString::SetHex(bool hex) const { Require(imp_->AsString()).SetHex(hex); }
bool GAString::IsHex() const { return Require(imp_->AsString()).IsHex(); }

// Checks the type, but returns a handle on the shared null and not on the object it was given.
GANull GANull::FromObject(const GAObject& object) {
  Require(object.IsValid() ? object.GetImp()->AsNull() : nullptr);
  return GANull();
}
