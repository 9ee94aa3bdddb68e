/*
 * Reads typed values out of the tagged dictionaries of old reports. The public getters turn a tag
 * into its key, look it up and leave the conversion to the Decode overload that fits the type of
 * the output. Locations, range sets and OPI data are arrays led by a version name, and that name
 * is compared before the elements behind it are decoded. Nothing is cached or shared between
 * calls.
 */
#include "ReportDatabaseLayer/version1/GOTaggedSource.h"

#include <array>
#include <string>
#include <type_traits>

#include "PDFObjectLayer/images/GOOpiInfo.h"

namespace {

// The place of a character is its value: 0 to 9, then A is 10 and a is 36. Stored keys depend on
// this order.
constexpr std::string_view kTagDigits = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
constexpr auto kTagBase = static_cast<std::uint32_t>(kTagDigits.size());

// A version, four whole numbers, a rectangle.
constexpr std::int32_t kLocationLength = 9, kLocationRectStart = 5;
constexpr const char *kLocationVersion = "1", *kRangeSetVersion = "0", *kOpiVersion = "3";

void Decode(const GAObject& stored, bool& out) { out = GABool::FromObject(stored).GetValue(); }
void Decode(const GAObject& stored, double& out) { out = GANumber::FromObject(stored).GetDouble(); }
void Decode(const GAObject& stored, std::int32_t& out) { out = GANumber::FromObject(stored).GetInteger(); }
// Such numbers are stored as names in the notation of the keys, not as PDF numbers.
void Decode(const GAObject& stored, std::uint32_t& out) {
  out = GrDecodeTagNumber(GAName::FromObject(stored).GetName());
}
void Decode(const GAObject& stored, GString& out) { out = GAString::FromObject(stored).GetText(); }
void Decode(const GAObject& stored, GBuffer& out) { out = GAString::FromObject(stored).GetBytes(); }

template <class Enumeration>
requires std::is_enum_v<Enumeration>
void Decode(const GAObject& stored, Enumeration& out) {
  // There is no range check: a number without an enumerator is carried over as it is, so a switch
  // over the result needs a default.
  out = static_cast<Enumeration>(GANumber::FromObject(stored).GetInteger());
}

template <class Element>
void Decode(const GAObject& stored, GTable<Element>& out) {
  const GAArray array = GAArray::FromObject(stored);
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    // A fresh element for each round, because nested tables append to what they are given.
    Element element;
    Decode(array.GetAt(i), element);
    out.Append(std::move(element));
  }
}

template <class Element, std::size_t kCount>
void Decode(const GAObject& stored, std::array<Element, kCount>& out) {
  const GAArray array = GAArray::FromObject(stored);
  // The length comes from the field's type, not from the stored array; surplus elements are
  // ignored.
  for (std::size_t i = 0; i < kCount; ++i) Decode(array.GetAt(static_cast<std::int32_t>(i)), out[i]);
}

// The elements behind the version, one for each field.
template <class... Fields>
void DecodeFields(const GAArray& array, Fields&... fields) {
  // Raised before each use, so the first field gets element 1 and the version at 0 is skipped. The
  // comma fold runs from left to right, which ties the order of the arguments to the order in the
  // array.
  std::int32_t index = 0;
  (Decode(array.GetAt(++index), fields), ...);
}

GAObject GetTagged(const GADict& entry, std::int32_t tag) {
  return entry.Get(GrTagKey(static_cast<std::uint32_t>(tag)));
}

template <class Value>
bool ReadTagged(const GADict& entry, std::int32_t tag, Value& out) {
  const GInternedName key = GrTagKey(static_cast<std::uint32_t>(tag));
  // Asked first so that an absent tag leaves the output alone; callers can preset a default.
  if (!entry.Contains(key)) return false;
  Decode(entry.Get(key), out);
  return true;
}

// An empty handle when the tag is absent.
GAArray GetTaggedArray(const GADict& entry, std::int32_t tag) {
  const GAObject value = GetTagged(entry, tag);
  return value.IsNull() ? GAArray() : GAArray::FromObject(value);
}

bool HasVersion(const GAArray& array, const char* version) {
  // The handle is tested first, since an absent tag arrives here as an empty one.
  return array.IsValid() && array.GetNameAt(0).EqualsCString(version);
}

bool IsWholeNumber(const GAObject& value) { return value.Is(kGANumber) && GANumber::FromObject(value).IsInteger(); }

}  // namespace

GInternedName GrTagKey(std::uint32_t number) {
  std::string digits;
  // The loop runs at least once, so 0 becomes "0" and not an empty name. 29 becomes "T", and 62
  // becomes "01": remainder 0 first, then 1.
  do {
    digits += kTagDigits[number % kTagBase];
    number /= kTagBase;
  } while (number != 0);
  return GInternedName(digits);
}

std::uint32_t GrDecodeTagNumber(const GInternedName& key) {
  const std::string_view digits = key.View();
  std::uint32_t number = 0;
  // The most significant digit stands last, so reading starts at the back: "01" gives 1, then 1 *
  // 62 + 0 = 62.
  for (auto at = digits.rbegin(); at != digits.rend(); ++at) {
    const auto c = static_cast<std::uint8_t>(*at);
    const char first = c >= '0' && c <= '9' ? '0' : c >= 'A' && c <= 'Z' ? 'A' : 'a';
    // The value is that of the first character in its group plus the distance from it: T is 10 +
    // 19 = 29. Unsigned arithmetic wraps for keys that are too long.
    number =
        number * kTagBase + static_cast<std::uint32_t>(kTagDigits.find(first)) + static_cast<std::uint32_t>(c - first);
  }
  return number;
}

bool GOGetTaggedBool(const GADict& entry, std::int32_t tag, bool& out) { return ReadTagged(entry, tag, out); }
bool GOGetTaggedDouble(const GADict& entry, std::int32_t tag, double& out) { return ReadTagged(entry, tag, out); }
bool GOGetTaggedInteger(const GADict& entry, std::int32_t tag, std::int32_t& out) {
  return ReadTagged(entry, tag, out);
}
bool GOGetTaggedText(const GADict& entry, std::int32_t tag, GString& out) { return ReadTagged(entry, tag, out); }
bool GOGetTaggedString(const GADict& entry, std::int32_t tag, GBuffer& out) { return ReadTagged(entry, tag, out); }
bool GOGetTaggedName(const GADict& entry, std::int32_t tag, std::uint32_t& out) { return ReadTagged(entry, tag, out); }
bool GOGetTaggedIntegerArray(const GADict& entry, std::int32_t tag, GTable<std::int32_t>& out) {
  return ReadTagged(entry, tag, out);
}
bool GOGetTaggedDoubleArray(const GADict& entry, std::int32_t tag, GTable<double>& out) {
  return ReadTagged(entry, tag, out);
}
bool GOGetTaggedStringList(const GADict& entry, std::int32_t tag, GTable<GBuffer>& out) {
  return ReadTagged(entry, tag, out);
}
bool GOIsTaggedBool(const GADict& entry, std::int32_t tag) { return GetTagged(entry, tag).Is(kGABool); }
bool GOIsTaggedInteger(const GADict& entry, std::int32_t tag) { return IsWholeNumber(GetTagged(entry, tag)); }

bool GOCheckTaggedArray(const GADict& entry, std::int32_t tag) {
  const GAObject value = GetTagged(entry, tag);
  if (!value.Is(kGAArray)) return false;
  const GAArray array = GAArray::FromObject(value);
  if (array.GetCount() != kLocationLength || !array.GetAt(0).Is(kGAName)) return false;
  // An unknown version passes, because GOGetTaggedLocation turns it down before it decodes
  // anything.
  if (!HasVersion(array, kLocationVersion)) return true;
  for (std::int32_t i = 1; i < kLocationLength; ++i) {
    // Elements 1 to 4 go into integers and must be whole; 5 to 8 are the rectangle and may have
    // fractions.
    if (i < kLocationRectStart ? !IsWholeNumber(array.GetAt(i)) : !array.GetAt(i).Is(kGANumber)) return false;
  }
  return true;
}

bool GOGetTaggedLocation(const GADict& entry, std::int32_t tag, GrReportField& out) {
  const GAArray array = GetTaggedArray(entry, tag);
  if (!array.IsValid() || array.GetCount() != kLocationLength || !HasVersion(array, kLocationVersion)) return false;
  // Read into a local first, so that a failure halfway leaves the caller's location unchanged.
  GrReportField read;
  DecodeFields(array, read.pageIndex, read.second, read.third, read.fourth, read.rect.x0, read.rect.y0, read.rect.x1,
               read.rect.y1);
  out = read;
  return true;
}

bool GOGetEntryLocation(const GADict& entry, GrReportField& out) {
  // The check looks at the form only. A well-formed array of an unknown version under kLocation is
  // therefore still chosen, and the answer is false without a look at the other tag.
  return GOGetTaggedLocation(
      entry, GOCheckTaggedArray(entry, GrTag::kLocation) ? GrTag::kLocation : GrTag::kOtherLocation, out);
}

bool GOGetTaggedRangeSet(const GADict& entry, std::int32_t tag, GRangeSet& out) {
  out.Clear();
  const GAArray array = GetTaggedArray(entry, tag);
  if (!HasVersion(array, kRangeSetVersion)) return false;
  // The numbers behind the version go in pairs. In an array of six, the pairs are at 1 and 3, and
  // the last element, having no partner, is left out.
  for (std::int32_t i = 1; i + 1 < array.GetCount(); i += 2) {
    out.AddCount(array.GetNumberAt(i).GetInteger(), array.GetNumberAt(i + 1).GetInteger());
  }
  return true;
}

bool GOGetTaggedOPIInfo(const GADict& entry, std::int32_t tag, GOOpiInfo& out) {
  const GAArray array = GetTaggedArray(entry, tag);
  if (!HasVersion(array, kOpiVersion)) return false;
  // The order of the arguments is the stored format, from element 1 for the kind to element 25 for
  // isAPR. Moving or dropping one shifts those behind it.
  DecodeFields(array, out.kind, out.cropRect, out.cropFixed, out.colorValues, out.colorName, out.colorType, out.tint,
               out.comments, out.samplesPerPixel, out.bitsPerSample, out.overprint, out.position, out.resolution,
               out.size, out.transparency, out.filePath, out.proxySize, out.cropRect20, out.includedImageDimensions,
               out.includedImageQuality, out.inks, out.mainImage, out.overprint20, out.filePath20, out.isAPR);
  return true;
}
