/*
 * Stores typed values in a PDF dictionary and reads them back, under a number or a name as the
 * key. Setters build an object with a Make function and put it into dict_; getters fetch the
 * object and give it to a Read function, which checks its type and tells by its result whether the
 * value was usable. SetDict must come first, as it supplies both the dictionary and the document
 * in which new objects are made. The Read functions need no store and can be used on any object.
 */
#include "pdf-core/settings/GSettingsStore.h"

#include <array>
#include <string>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

namespace {

// Tag 12 becomes the name "12". Tags and names share one dictionary, so tag 12 and the key "12"
// are the same entry.
GInternedName KeyOfTag(std::int32_t tag) { return GInternedName(std::string_view(std::to_string(tag))); }

// The order of the numbers is the only thing that tells them apart, so each Make function must
// list them as its Read function takes them.
GAObject MakeNumbers(const GADoc& doc, std::initializer_list<double> numbers) {
  const GAArray array(doc);
  for (const double number : numbers) array.Append(GANumber(doc, number));
  return array;
}

// Wants exactly kCount elements, each of them a number. After a failure numbers can be partly
// filled or not set at all, so callers use it only on true.
template <std::size_t kCount>
bool ReadNumbers(const GAObject& object, std::array<double, kCount>& numbers) {
  if (!object.Is(kGAArray)) return false;
  const GAArray array = GAArray::FromObject(object);
  if (array.GetCount() != kCount) return false;
  for (std::size_t i = 0; i < kCount; ++i) {
    if (!GSettingsStore::ReadDouble(array.GetAt(static_cast<std::int32_t>(i)), numbers[i])) return false;
  }
  return true;
}

}  // namespace

// Both change together, because the Make functions create objects in doc_ that are then put into
// dict_.
void GSettingsStore::SetDict(const GADict& dict) {
  dict_ = dict;
  doc_ = dict.GetDoc();
}

GAObject GSettingsStore::Get(std::int32_t tag) const { return dict_.Get(KeyOfTag(tag)); }
bool GSettingsStore::Contains(std::int32_t tag) const { return ContainsKey(KeyOfTag(tag)); }
void GSettingsStore::Remove(std::int32_t tag) { RemoveKey(KeyOfTag(tag)); }
bool GSettingsStore::GetObject(std::int32_t tag, GAObject& value) const { return GetObjectByKey(KeyOfTag(tag), value); }
void GSettingsStore::PutObject(std::int32_t tag, const GAObject& value) { PutObjectByKey(KeyOfTag(tag), value); }

// The getters by tag pass on the result of their Read function. Most of those reset value when the
// entry is missing or of another type, so a default set by the caller beforehand is lost.
bool GSettingsStore::GetBool(std::int32_t tag, bool& value) const { return ReadBool(Get(tag), value); }
void GSettingsStore::SetBool(std::int32_t tag, bool value) { PutObject(tag, MakeBoolValue(value)); }
bool GSettingsStore::GetLong(std::int32_t tag, std::int32_t& value) const { return ReadLong(Get(tag), value); }
void GSettingsStore::SetLong(std::int32_t tag, std::int32_t value) { PutObject(tag, MakeLongValue(value)); }
bool GSettingsStore::GetDouble(std::int32_t tag, double& value) const { return ReadDouble(Get(tag), value); }
void GSettingsStore::SetDouble(std::int32_t tag, double value) { PutObject(tag, MakeDoubleValue(value)); }
bool GSettingsStore::GetString(std::int32_t tag, GString& value) const { return ReadString(Get(tag), value); }
void GSettingsStore::SetString(std::int32_t tag, const GString& value) { PutObject(tag, MakeTextValue(value)); }
bool GSettingsStore::GetRect(std::int32_t tag, GRect& value) const { return ReadRect(Get(tag), value); }
void GSettingsStore::SetRect(std::int32_t tag, const GRect& value) { PutObject(tag, MakeRectValue(value)); }
bool GSettingsStore::GetSize(std::int32_t tag, GSize& value) const { return ReadSize(Get(tag), value); }
void GSettingsStore::SetSize(std::int32_t tag, const GSize& value) { PutObject(tag, MakeSizeValue(value)); }
bool GSettingsStore::GetPoint(std::int32_t tag, GPoint& value) const { return ReadPoint(Get(tag), value); }
void GSettingsStore::SetPoint(std::int32_t tag, const GPoint& value) { PutObject(tag, MakePointValue(value)); }
bool GSettingsStore::GetMatrix(std::int32_t tag, GMatrix& value) const { return ReadMatrix(Get(tag), value); }
void GSettingsStore::SetMatrix(std::int32_t tag, const GMatrix& value) { PutObject(tag, MakeMatrixValue(value)); }
bool GSettingsStore::GetLongArray(std::int32_t tag, GTable<std::int32_t>& value) const {
  return ReadLongArray(Get(tag), value);
}
void GSettingsStore::SetLongArray(std::int32_t tag, const GTable<std::int32_t>& value) {
  PutObject(tag, MakeLongArrayValue(value));
}
// Reads through ReadName, which may recode a marked string to UTF-8, while GetBytesByKey gives the
// bytes as they are stored.
bool GSettingsStore::GetBytes(std::int32_t tag, GBuffer& value) const { return ReadName(Get(tag), value); }
void GSettingsStore::SetBytes(std::int32_t tag, const GBuffer& value, bool asString) {
  PutObject(tag, MakeBytesValue(value, asString));
}

bool GSettingsStore::GetRange(std::int32_t tag, GRangeSet& value) const {
  GString text;
  // Parse reports success with 0. If the entry is missing, value is not touched.
  if (!GetString(tag, text) || value.Parse(text) != 0) return false;
  // A lone dash is what SetRange writes for everything. It has no bounds to take from the text, so
  // the set is told explicitly.
  if (text == GString("-")) value.SetAll();
  return true;
}

void GSettingsStore::SetRange(std::int32_t tag, const GRangeSet& value) {
  // The dash stands for a set that holds everything; other sets are written out with commas
  // between ranges and dashes within them.
  GString text("-");
  if (!value.IsAll()) value.ToString(text, 0, GString(","), GString("-"));
  SetString(tag, text);
}

bool GSettingsStore::GetObjectByKey(const GInternedName& key, GAObject& value) const {
  // A null object counts as absent, but value is overwritten with it all the same.
  value = dict_.Get(key);
  return !value.IsNull();
}
bool GSettingsStore::GetBoolByKey(const GInternedName& key, bool& value) const {
  return ReadBool(dict_.Get(key), value);
}
void GSettingsStore::SetBoolByKey(const GInternedName& key, bool value) { dict_.Put(key, MakeBoolValue(value)); }
bool GSettingsStore::GetStringByKey(const GInternedName& key, GString& value) const {
  return ReadString(dict_.Get(key), value);
}
void GSettingsStore::SetStringByKey(const GInternedName& key, const GString& value) {
  dict_.Put(key, MakeTextValue(value));
}
bool GSettingsStore::GetBytesByKey(const GInternedName& key, GBuffer& value) const {
  return ReadBytes(dict_.Get(key), value);
}
void GSettingsStore::SetBytesByKey(const GInternedName& key, const GBuffer& value, bool asString) {
  dict_.Put(key, MakeBytesValue(value, asString));
}
bool GSettingsStore::GetDateByKey(const GInternedName& key, GDateTime& value) const {
  GBuffer text;
  // FromPDFString reports success with a value other than 0, the reverse of Parse in GetRange. An
  // entry that is no string or name ends the test before value is touched.
  return GetBytesByKey(key, text) && value.FromPDFString(text) != 0;
}
void GSettingsStore::SetDateByKey(const GInternedName& key, const GDateTime& value) {
  dict_.Put(key, MakeDateValue(value));
}

GAObject GSettingsStore::MakeBoolValue(bool value) const { return GABool(doc_, value); }
GAObject GSettingsStore::MakeLongValue(std::int32_t value) const { return GANumber(doc_, value); }
GAObject GSettingsStore::MakeDoubleValue(double value) const { return GANumber(doc_, value); }
GAObject GSettingsStore::MakeTextValue(const GString& value) const { return GAString(doc_, value); }
// Writes a string or a name. ReadBytes accepts both, so a reader need not know which was chosen.
GAObject GSettingsStore::MakeBytesValue(const GBuffer& value, bool asString) const {
  if (asString) return GAString(doc_, value);
  return GAName(doc_, value);
}
GAObject GSettingsStore::MakeRectValue(const GRect& value) const {
  return MakeNumbers(doc_, {value.x0, value.y0, value.x1, value.y1});
}
GAObject GSettingsStore::MakeSizeValue(const GSize& value) const {
  return MakeNumbers(doc_, {value.width, value.height});
}
GAObject GSettingsStore::MakePointValue(const GPoint& value) const { return MakeNumbers(doc_, {value.x, value.y}); }
GAObject GSettingsStore::MakeMatrixValue(const GMatrix& value) const {
  return MakeNumbers(doc_, {value.a, value.b, value.c, value.d, value.e, value.f});
}
GAObject GSettingsStore::MakeLongArrayValue(const GTable<std::int32_t>& value) const {
  // Made with kGAIndirect, unlike the short arrays of MakeNumbers, whose length is fixed.
  const GAArray array(doc_, kGAIndirect);
  for (const std::int32_t element : value) array.Append(MakeLongValue(element));
  return array;
}
GAObject GSettingsStore::MakeDateValue(const GDateTime& value) const {
  GBuffer text;
  value.ToPDFString(text);
  // Stored as bytes and not as text, matching GetDateByKey, which reads the bytes without any
  // decoding.
  return MakeByteStringValue(text);
}

// A missing or wrong object sets value to false, so only the result tells a stored false from
// none. ReadLong and ReadDouble do the same with 0.
bool GSettingsStore::ReadBool(const GAObject& object, bool& value) {
  const bool found = object.Is(kGABool);
  value = found && GABool::FromObject(object).GetValue();
  return found;
}

bool GSettingsStore::ReadLong(const GAObject& object, std::int32_t& value) {
  const bool found = object.Is(kGANumber);
  value = found ? GANumber::FromObject(object).GetInteger() : 0;
  return found;
}

bool GSettingsStore::ReadDouble(const GAObject& object, double& value) {
  const bool found = object.Is(kGANumber);
  value = found ? GANumber::FromObject(object).GetDouble() : 0;
  return found;
}

// Accepts strings and names. A string is decoded by GetText, while the bytes of a name are taken
// in the default encoding; anything else clears value.
bool GSettingsStore::ReadString(const GAObject& object, GString& value) {
  if (object.Is(kGAString)) {
    value = GAString::FromObject(object).GetText();
  } else if (object.Is(kGAName)) {
    value.AssignBuffer(GAName::FromObject(object).GetName().GetText(), GEncoding::GetDefault());
  } else {
    value.Clear();
    return false;
  }
  return true;
}

// Leaves value as it was when the object is neither string nor name, unlike ReadString, which
// clears it.
bool GSettingsStore::ReadBytes(const GAObject& object, GBuffer& value) {
  if (object.Is(kGAString)) {
    GAString::FromObject(object).GetString(value);
  } else if (object.Is(kGAName)) {
    GAName::FromObject(object).GetString(value);
  } else {
    return false;
  }
  return true;
}

// Like ReadBytes, but a string that starts with the mark of UTF-8 or of big-endian UTF-16 is
// decoded and given as UTF-8. Names keep their bytes even with such a mark.
bool GSettingsStore::ReadName(const GAObject& object, GBuffer& value) {
  if (!ReadBytes(object, value)) return false;
  // Older lists of make-profile have names of inks in UTF-16.
  const bool isMarked = value.View().starts_with("\xEF\xBB\xBF") || value.View().starts_with("\xFE\xFF");
  if (isMarked && object.Is(kGAString)) value = GBuffer(GAString::FromObject(object).GetText().ToUTF8());
  return true;
}

bool GSettingsStore::ReadRect(const GAObject& object, GRect& value) {
  // Not initialized, so n may be read only when found is true; otherwise a default GRect is given.
  // ReadSize, ReadPoint and ReadMatrix work the same way.
  std::array<double, 4> n;
  const bool found = ReadNumbers(object, n);
  value = found ? GRect{n[0], n[1], n[2], n[3]} : GRect();
  return found;
}

bool GSettingsStore::ReadSize(const GAObject& object, GSize& value) {
  std::array<double, 2> n;
  const bool found = ReadNumbers(object, n);
  value = found ? GSize{n[0], n[1]} : GSize();
  return found;
}

bool GSettingsStore::ReadPoint(const GAObject& object, GPoint& value) {
  std::array<double, 2> n;
  const bool found = ReadNumbers(object, n);
  value = found ? GPoint{n[0], n[1]} : GPoint();
  return found;
}

bool GSettingsStore::ReadMatrix(const GAObject& object, GMatrix& value) {
  std::array<double, 6> n;
  const bool found = ReadNumbers(object, n);
  // The six numbers are taken in the order a to f in which MakeMatrixValue writes them.
  value = found ? GMatrix{n[0], n[1], n[2], n[3], n[4], n[5]} : GMatrix();
  return found;
}

// An object that is no array leaves value untouched, while an empty array gives an empty table and
// true.
bool GSettingsStore::ReadLongArray(const GAObject& object, GTable<std::int32_t>& value) {
  if (!object.Is(kGAArray)) return false;
  value.Clear();
  GAObject element;
  for (GAArrayIterator i(GAArray::FromObject(object)); i.Next(element);) {
    std::int32_t number = 0;
    // One element that is no number makes the whole array fail, but those before it stay in value:
    // for 1, 2 and a name, the result is false and value holds 1 and 2.
    if (!ReadLong(element, number)) return false;
    value.Append(number);
  }
  return true;
}
