/*
 * Declares handles for bools, numbers, names, strings and nulls. They add no fields to GAObject:
 * the value lives in the object behind the handle, and the getters fetch it from there. Except for
 * null, a new object needs a document and is direct unless `kind` says otherwise.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "pdf-core/objects/GAObject.h"

// Handles on the leaf objects. FromObject throws 1000000 when the object is of another type.

class GABool : public GAObject {
 public:
  // A handle made this way has no value yet; assign an object before calling the getters.
  GABool() = default;
  GABool(const GADoc& doc, bool value, std::int32_t kind = kGADirect);
  static GABool FromObject(const GAObject& object);
  bool GetValue() const;
};

class GANumber : public GAObject {
 public:
  GANumber() = default;
  GANumber(const GADoc& doc, double value, std::int32_t kind = kGADirect);
  static GANumber FromObject(const GAObject& object);
  double GetDouble() const;
  std::int32_t GetInteger() const;
  std::int64_t GetInt64() const;
  bool IsInteger() const;
};

class GAName : public GAObject {
 public:
  GAName() = default;
  GAName(const GADoc& doc, const GInternedName& name, std::int32_t kind = kGADirect);
  GAName(const GADoc& doc, const GBuffer& bytes, std::int32_t kind = kGADirect);
  static GAName FromObject(const GAObject& object);
  const GInternedName& GetName() const;
  void GetString(GBuffer& out) const { out = GetName().GetText(); }  // without the solidus
  bool Equals(const GBuffer& bytes) const { return GetName().GetText() == bytes; }
  bool Equals(const GInternedName& name) const { return GetName() == name; }
  bool NotEquals(const GBuffer& bytes) const { return !Equals(bytes); }
  // Compares up to the terminating zero of `text`, so a name that contains a zero byte never
  // matches.
  bool EqualsCString(const char* text) const { return GetName().View() == text; }
};

class GAString : public GAObject {
 public:
  GAString() = default;
  GAString(const GADoc& doc, const GBuffer& bytes, std::int32_t kind = kGADirect);
  // As a PDF text string.
  GAString(const GADoc& doc, const GString& text, std::int32_t kind = kGADirect);
  static GAString FromObject(const GAObject& object);
  const GBuffer& GetBytes() const;
  void GetString(GBuffer& out) const { out = GetBytes(); }
  void GetText(GString& out) const { out = GetText(); }
  // Decoded as a PDF text string; always a text.
  GString GetText() const;
  // Const applies to the handle only: the object itself changes, for other handles on it too.
  void SetHex(bool hex) const;
  bool IsHex() const;
};

class GANull : public GAObject {
 public:
  // Needs no document, since all these handles share one null object.
  GANull() : GAObject(GANullImp::GetShared()) {}
  static GANull FromObject(const GAObject& object);
};
