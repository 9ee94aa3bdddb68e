#pragma once

#include <cstdint>

#include "pdf-core/objects/GADoc.h"

class GDateTime;
class GRangeSet;
struct GMatrix;
struct GPoint;
struct GRect;
struct GSize;

// Typed access to the entries of one PDF dictionary, in which visitors and profile items keep their settings. It is a
// view: the dictionary lives in a document, and new values are made there. A tag is the key that its decimal text
// spells.
//
// A getter answers false for an absent or mistyped entry and then writes false, 0, the empty text, zeros or the
// identity; those for bytes, lists, ranges and dates leave their target alone.
class GSettingsStore {
 public:
  GSettingsStore() = default;  // good for nothing but SetDict
  explicit GSettingsStore(const GADict& dict) { SetDict(dict); }
  void SetDict(const GADict& dict);
  const GADict& GetDict() const { return dict_; }
  const GADoc& GetDoc() const { return doc_; }

  bool Contains(std::int32_t tag) const;
  void Remove(std::int32_t tag);
  bool GetObject(std::int32_t tag, GAObject& value) const;
  // The null object removes the entry.
  void PutObject(std::int32_t tag, const GAObject& value);

  bool GetBool(std::int32_t tag, bool& value) const;
  void SetBool(std::int32_t tag, bool value);
  bool GetLong(std::int32_t tag, std::int32_t& value) const;
  void SetLong(std::int32_t tag, std::int32_t value);
  // A saved file keeps five decimals.
  bool GetDouble(std::int32_t tag, double& value) const;
  void SetDouble(std::int32_t tag, double value);
  bool GetString(std::int32_t tag, GString& value) const;
  void SetString(std::int32_t tag, const GString& value);
  bool GetBytes(std::int32_t tag, GBuffer& value) const;
  // A PDF name, unless a string is asked for, as text, empty and binary data need.
  void SetBytes(std::int32_t tag, const GBuffer& value, bool asString = false);
  bool GetRect(std::int32_t tag, GRect& value) const;
  void SetRect(std::int32_t tag, const GRect& value);
  bool GetSize(std::int32_t tag, GSize& value) const;
  void SetSize(std::int32_t tag, const GSize& value);
  bool GetPoint(std::int32_t tag, GPoint& value) const;
  void SetPoint(std::int32_t tag, const GPoint& value);
  bool GetMatrix(std::int32_t tag, GMatrix& value) const;
  void SetMatrix(std::int32_t tag, const GMatrix& value);
  // At an element that is no number: false, with those before it.
  bool GetLongArray(std::int32_t tag, GTable<std::int32_t>& value) const;
  void SetLongArray(std::int32_t tag, const GTable<std::int32_t>& value);
  // As the text "1-3,5"; the set of everything is "-".
  bool GetRange(std::int32_t tag, GRangeSet& value) const;
  void SetRange(std::int32_t tag, const GRangeSet& value);

  bool ContainsKey(const GInternedName& key) const { return dict_.Contains(key); }
  void RemoveKey(const GInternedName& key) { dict_.Remove(key); }
  bool GetObjectByKey(const GInternedName& key, GAObject& value) const;
  void PutObjectByKey(const GInternedName& key, const GAObject& value) { dict_.Put(key, value); }
  bool GetBoolByKey(const GInternedName& key, bool& value) const;
  void SetBoolByKey(const GInternedName& key, bool value);
  bool GetStringByKey(const GInternedName& key, GString& value) const;
  void SetStringByKey(const GInternedName& key, const GString& value);
  bool GetBytesByKey(const GInternedName& key, GBuffer& value) const;
  void SetBytesByKey(const GInternedName& key, const GBuffer& value, bool asString = false);
  bool GetDateByKey(const GInternedName& key, GDateTime& value) const;
  void SetDateByKey(const GInternedName& key, const GDateTime& value);

  // The stored forms one by one, for callers that keep values in arrays or dictionaries of their own.
  GAObject MakeBoolValue(bool value) const;
  GAObject MakeLongValue(std::int32_t value) const;
  GAObject MakeDoubleValue(double value) const;
  GAObject MakeTextValue(const GString& value) const;
  GAObject MakeBytesValue(const GBuffer& value, bool asString = false) const;
  GAObject MakeByteStringValue(const GBuffer& value) const { return MakeBytesValue(value, true); }
  GAObject MakeRectValue(const GRect& value) const;
  GAObject MakeSizeValue(const GSize& value) const;
  GAObject MakePointValue(const GPoint& value) const;
  GAObject MakeMatrixValue(const GMatrix& value) const;
  GAObject MakeLongArrayValue(const GTable<std::int32_t>& value) const;
  GAObject MakeDateValue(const GDateTime& value) const;

  static bool ReadBool(const GAObject& object, bool& value);
  static bool ReadLong(const GAObject& object, std::int32_t& value);
  static bool ReadDouble(const GAObject& object, double& value);
  static bool ReadString(const GAObject& object, GString& value);
  static bool ReadBytes(const GAObject& object, GBuffer& value);
  // Without the mark that says how a text is written, which is no part of a name.
  static bool ReadName(const GAObject& object, GBuffer& value);
  static bool ReadRect(const GAObject& object, GRect& value);
  static bool ReadSize(const GAObject& object, GSize& value);
  static bool ReadPoint(const GAObject& object, GPoint& value);
  static bool ReadMatrix(const GAObject& object, GMatrix& value);
  static bool ReadLongArray(const GAObject& object, GTable<std::int32_t>& value);

 private:
  GAObject Get(std::int32_t tag) const;

  GADict dict_;
  GADoc doc_;
};
