#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjRef.h"
#include "pdf-core/objects/GAStream.h"

// Makes the objects of one document. The handles' constructors call it; kind 2 makes an inline object.
class GAObjectFactory {
 public:
  GAObjectFactory();
  GAObjectFactory(const GAObjectFactory&) = delete;
  GAObjectFactory& operator=(const GAObjectFactory&) = delete;
  virtual ~GAObjectFactory();

  virtual GAObject CreateArray(std::int32_t kind) = 0;
  virtual GAObject CreateBool(bool value, std::int32_t kind) = 0;
  virtual GAObject CreateDict(std::int32_t kind) = 0;
  virtual GAObject CreateName(const GInternedName& name, std::int32_t kind) = 0;
  virtual GAObject CreateNumber(double value, std::int32_t kind) = 0;
  virtual GAObject CreateString(const GBuffer& bytes, std::int32_t kind) = 0;
  // In PDFDocEncoding where that holds the text, else in UTF-16.
  GAObject CreateStringFromText(const GString& text, std::int32_t kind);
  virtual GAObject CreateStream(const GADict& dict, GInStream& data, bool alreadyEncoded,
                                const GTable<GAFilter>& filters) = 0;

  // Inline objects: in memory only, naming this document.
  GAObject CreateInlineArray();
  GAObject CreateInlineBool(bool value);
  GAObject CreateInlineDict();
  GAObject CreateInlineName(const GInternedName& name);
  GAObject CreateInlineNumber(double value);
  GAObject CreateInlineString(const GBuffer& bytes);

  // A loaded indirect object of the document that equals the given one, or an empty handle.
  virtual GAObject FindEquivalent(const GAObject& object) = 0;
  virtual std::uint64_t GetObjectOffset(const GAObjRef& ref) = 0;
  virtual void ReleaseAll() = 0;
  // The object read afresh.
  virtual GAObject RefetchObject(const GAObjRef& ref) = 0;
  virtual GAObject GetObjectByKey(const GAObjRef& ref) = 0;
  // Tells this factory from those that its document had before a save or a close.
  std::uint32_t GetSerial() const { return serial_; }
  // Object keys count as references to their object.
  virtual void AddKeyReference(const GAObjRef& ref) = 0;
  virtual void ReleaseKeyReference(const GAObjRef& ref) = 0;

 protected:
  virtual GADoc GetDoc() const = 0;

 private:
  std::uint32_t serial_;
};
