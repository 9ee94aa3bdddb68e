#include "pdf-core/objects/GAScalars.h"

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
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
  static_cast<GAObject&>(handle) = object;
  return handle;
}

}  // namespace

GABool::GABool(const GADoc& doc, bool value, std::int32_t kind)
    : GAObject(doc.GetObjectFactory().CreateBool(value, kind)) {}
GABool GABool::FromObject(const GAObject& object) {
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
GString GAString::GetText() const {
  // Texts without a byte-order mark are PDFDocEncoding, unless their writer did not know.
  static const GTable<const GEncoding*> encodings{
      GPDFDocEncoding::GetInstance(), GPlatformEncoding::GetMacJapaneseEncoding(), GUnicodeEncoding::GetInstance()};
  GString text;
  const GBuffer& bytes = GetBytes();
  if (!GString::FromBytesDetectEncoding(bytes, text, encodings)) text = GString(bytes, GPDFDocEncoding::GetInstance());
  return text;
}
void GAString::SetHex(bool hex) const { Require(imp_->AsString()).SetHex(hex); }
bool GAString::IsHex() const { return Require(imp_->AsString()).IsHex(); }

GANull GANull::FromObject(const GAObject& object) {
  Require(object.IsValid() ? object.GetImp()->AsNull() : nullptr);
  return GANull();
}
