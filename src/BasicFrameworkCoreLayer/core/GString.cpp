/*
 * Keeps a text as bytes with their encoding and brings it to 16-bit units when characters count or
 * encodings differ. Character operations go through MakeUnicode, which rewrites bytes_ and
 * encoding_ even in a const string. Their arguments go through Units, which leaves the other
 * string as it is and converts into a scratch buffer. Positions count units, so offsets into
 * bytes_ are twice as large.
 */
#include "BasicFrameworkCoreLayer/core/GString.h"

#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

const GUnicodeEncoding* Unicode() { return GUnicodeEncoding::GetInstance(); }

// Reads the buffer as 16-bit units, so the callers run MakeUnicode first.
template <class Change>
void ChangeUnits(GBuffer& units, Change change) {
  const std::int32_t count = units.GetUnitCount();
  std::uint16_t* unit = reinterpret_cast<std::uint16_t*>(units.GetWritable());
  for (std::int32_t i = 0; i < count; ++i) unit[i] = change(unit[i]);
}

}  // namespace

GString::GString(const char* text) : bytes_(text), encoding_(GEncoding::GetDefault()) {}

GString::GString(GBuffer bytes, const GEncoding* encoding, bool keep) : bytes_(std::move(bytes)), encoding_(encoding) {
  ResolveEncoding(keep);
}

const GString& GString::EmptyString() {
  // Never destroyed, so the reference stays good while static objects are torn down.
  static const GString& empty = *new GString;
  return empty;
}

GString GString::GStringFromCStringEncoding(const char* text, const GEncoding* encoding, bool keep) {
  GString result;
  result.AssignCString(text, encoding, keep);
  return result;
}

GString GString::GStringFromDataEncoding(const void* data, std::int32_t length, const GEncoding* encoding, bool keep) {
  GString result;
  result.AssignData(data, length, encoding, keep);
  return result;
}

GString GString::FromUTF8(std::string_view text) { return GString(GBuffer(text), GUTF8Encoding::GetInstance()); }

std::string GString::ToUTF8() const { return ToStdString(GUTF8Encoding::GetInstance()); }

GString GString::FromStdString(const std::string& text, const GEncoding* encoding) {
  return GString(GBuffer::FromStdString(text), encoding);
}

std::string GString::ToStdString(const GEncoding* encoding) const { return ToBuffer(encoding).ToStdString(); }

void GString::AssignData(const void* data, std::int32_t length, const GEncoding* encoding, bool keep) {
  bytes_.AssignData(data, static_cast<std::size_t>(std::max(length, 0)));
  encoding_ = GSharedObject<const GEncoding>(encoding);
  ResolveEncoding(keep);
}

void GString::AssignBuffer(const GBuffer& bytes, const GEncoding* encoding, bool keep) {
  bytes_ = bytes;
  encoding_ = GSharedObject<const GEncoding>(encoding);
  ResolveEncoding(keep);
}

void GString::AssignCString(const char* text, const GEncoding* encoding, bool keep) {
  // The length depends on the encoding, whose terminator may be wider than a byte. A null text or
  // a missing encoding counts as length 0.
  AssignData(text, text && encoding ? encoding->CStringLength(text) : 0, encoding, keep);
}

void GString::Clear() {
  bytes_.Clear();
  encoding_.Reset();
}

// Bytes without an encoding stay as they are. With `keep` the encoding itself prepares them;
// without it they become units, and bytes already in Unicode are left alone.
void GString::ResolveEncoding(bool keep) {
  if (!encoding_) return;
  if (keep) {
    encoding_->PrepareString(bytes_);
  } else if (encoding_ != Unicode()) {
    GBuffer units;
    encoding_->ToUnicode(bytes_, units);
    bytes_ = std::move(units);
    encoding_ = GSharedObject<const GEncoding>(Unicode());
  }
}

std::int32_t GString::ConvertTo(GBuffer& out, const GEncoding* target) const {
  if (!encoding_) {
    out.SetLength(0);
    return GEncoding::kComplete;
  }
  // Encodings are compared by address. The bytes are copied unchecked, so kComplete means here
  // that nothing had to be converted, not that the bytes are valid.
  if (encoding_ == target) {
    out = bytes_;
    return GEncoding::kComplete;
  }
  const std::int32_t result = target->ConvertFrom(bytes_, *encoding_, out);
  if (target == Unicode()) Unicode()->Normalize(out);
  return result;
}

GBuffer GString::ToBuffer(const GEncoding* target) const {
  GBuffer result;
  ConvertTo(result, target);
  return result;
}

GBuffer GString::ToUnicodeBuffer() const { return ToBuffer(Unicode()); }

const GString& GString::MakeUnicode() const {
  if (encoding_ == Unicode()) return *this;
  // ToUnicodeBuffer reads the old encoding_, so this must come before the field changes; otherwise
  // ConvertTo would copy the old bytes as if they were units. Without an encoding the bytes stay
  // and are merely declared Unicode.
  if (encoding_) bytes_ = ToUnicodeBuffer();
  encoding_ = GSharedObject<const GEncoding>(Unicode());
  return *this;
}

// The result is either bytes_ itself or `scratch`, so it is good only while both live and stay
// unchanged.
const GBuffer& GString::Units(GBuffer& scratch) const {
  if (encoding_ == Unicode()) return bytes_;
  ConvertTo(scratch, Unicode());
  return scratch;
}

bool GString::IsValidInEncoding(const GEncoding* encoding) const {
  const GEncoding* const known[] = {GASCIIEncoding::GetInstance(),   GMacRomanEncoding::GetInstance(),
                                    GPDFDocEncoding::GetInstance(),  GUnicodeEncoding::GetInstance(),
                                    GWinAnsiEncoding::GetInstance(), GUTF8Encoding::GetInstance()};
  // An encoding outside this list is answered with true, without a look at the bytes. For the
  // others the raw bytes are tested, whatever encoding the string itself has.
  if (std::find(std::begin(known), std::end(known), encoding) == std::end(known)) return true;
  GBuffer units;
  return encoding->ToUnicode(bytes_, units) == GEncoding::kComplete;
}

void GString::Append(const GString& other) {
  // An empty string takes over the other one together with its encoding.
  if (!encoding_ || IsEmpty()) {
    *this = other;
  } else if (other.encoding_ && !other.IsEmpty()) {
    // ASCII followed by UTF-8 ends as Unicode, even when both hold plain letters. Where the other
    // string is Unicode already, the encodings agree after this and its bytes are appended
    // directly.
    if (encoding_ != other.encoding_) MakeUnicode();
    GBuffer scratch;
    bytes_.AppendBuffer(encoding_ == other.encoding_ ? other.bytes_ : other.Units(scratch));
  }
}

GString GString::Concat(const GString& a, const GString& b) {
  GString result = a;
  result.Append(b);
  return result;
}

bool GString::operator==(const GString& other) const {
  if (encoding_ == other.encoding_) return bytes_ == other.bytes_;
  GBuffer scratch, otherScratch;
  return Units(scratch) == other.Units(otherScratch);
}

// Compares units even when the encodings agree, so that the order does not depend on how a text is
// stored.
bool GString::operator<(const GString& other) const {
  GBuffer scratch, otherScratch;
  return Units(scratch) < other.Units(otherScratch);
}

std::uint32_t GString::Hash() const {
  GBuffer scratch;
  return Units(scratch).Hash();
}

// Leaves the string in Unicode. Insert, InsertChar, Remove and MidInto rely on that when they use
// bytes_ right after the call.
std::int32_t GString::GetCharCount() const { return MakeUnicode().bytes_.GetUnitCount(); }

std::uint16_t GString::GetChar(std::int32_t index) const { return MakeUnicode().bytes_.GetUnit(index); }

std::int32_t GString::Find(const GString& other, std::int32_t start) const {
  GBuffer scratch;
  return MakeUnicode().bytes_.Find(other.Units(scratch), start, true);
}

std::int32_t GString::FindChar(std::uint16_t unit, std::int32_t start) const {
  return MakeUnicode().bytes_.FindUnit(unit, start);
}

std::int32_t GString::FindLastChar(std::uint16_t unit, std::int32_t limit) const {
  return MakeUnicode().bytes_.FindLastUnit(unit, limit);
}

std::int32_t GString::FindFirstOf(const std::uint16_t* units, std::int32_t count, std::int32_t start) const {
  return MakeUnicode().bytes_.FindFirstOfUnits(units, count, start);
}

std::int32_t GString::FindFirstNotOf(const std::uint16_t* units, std::int32_t count, std::int32_t start) const {
  return MakeUnicode().bytes_.FindFirstNotOfUnits(units, count, start);
}

bool GString::Replace(std::int32_t start, const GString& from, const GString& to) {
  GBuffer fromScratch, toScratch;
  const GBuffer& pattern = from.Units(fromScratch);
  const GBuffer& by = to.Units(toScratch);
  // The loop moves on by the pattern's length, so an empty pattern would keep it in place.
  if (pattern.IsEmpty()) return false;
  const GBuffer& text = MakeUnicode().bytes_;
  std::int32_t at = text.Find(pattern, start, true);
  if (at < 0) return false;
  GBuffer result;
  std::int32_t copied = 0;
  // Goes on behind the match, so replacements are not searched and matches do not overlap: "aa" to
  // "b" makes "ba" of "aaa". As `copied` began at 0, the text before `start` is kept.
  for (; at >= 0; at = text.Find(pattern, copied, true)) {
    result.Append(text.GetData() + 2 * copied, 2 * (at - copied));
    result.AppendBuffer(by);
    copied = at + pattern.GetUnitCount();
  }
  result.Append(text.GetData() + 2 * copied, text.GetLength() - 2 * copied);
  // Only now, because `text` refers to bytes_, and so may `pattern` and `by` when this string is
  // passed as an argument.
  bytes_ = std::move(result);
  return true;
}

bool GString::ReplaceChar(std::int32_t start, std::uint16_t from, std::uint16_t to) {
  const std::int32_t first = FindChar(from, start);
  if (first < 0) return false;
  // FindChar has turned the string into units, so the pointer must be fetched after it.
  std::uint16_t* units = reinterpret_cast<std::uint16_t*>(bytes_.GetWritable());
  std::replace(units + first, units + bytes_.GetUnitCount(), from, to);
  return true;
}

void GString::Insert(std::int32_t position, const GString& other) {
  GBuffer scratch;
  const GBuffer& units = other.Units(scratch);
  // A position equal to the count appends; one outside the text changes nothing.
  if (position >= 0 && position <= GetCharCount()) bytes_.ReplaceRange(2 * position, 0, units);
}

void GString::InsertChar(std::int32_t position, std::uint16_t unit) {
  if (position >= 0 && position <= GetCharCount()) bytes_.Splice(2 * position, 0, &unit, 2);
}

void GString::Remove(std::int32_t position, std::int32_t count) {
  const std::int32_t length = GetCharCount();
  if (position < 0 || position >= length || count < 1) return;
  // Limits the count by what is left instead of adding it to the position, which could overflow.
  bytes_.Remove(2 * position, 2 * std::min(count, length - position));
}

GString GString::Mid(std::int32_t start, std::int32_t count) const {
  GString result;
  MidInto(result, start, count);
  return result;
}

void GString::MidInto(GString& target, std::int32_t start, std::int32_t count) const {
  const std::int32_t length = GetCharCount();
  const std::int32_t rest = start < 0 || start > length ? 0 : length - start;
  // For "Hello" from 3 with a count of 10, `rest` is 2 and so is `taken`: 4 bytes from offset 6.
  // Negative counts other than -1 give nothing.
  const std::int32_t taken = count == -1 ? rest : std::clamp(count, 0, rest);
  // With nothing to take, the offset stays 0, since `start` may lie outside the buffer.
  target = GString(GBuffer::FromData(bytes_.GetData() + (taken ? 2 * start : 0), 2 * taken), Unicode());
}

void GString::ToUpper() {
  if (!encoding_ || IsEmpty()) return;
  MakeUnicode();
  ChangeUnits(bytes_, [](std::uint16_t u) { return u >= 'a' && u <= 'z' ? static_cast<std::uint16_t>(u - 32) : u; });
}

void GString::ToLower() {
  if (!encoding_ || IsEmpty()) return;
  MakeUnicode();
  ChangeUnits(bytes_, [](std::uint16_t u) { return u >= 'A' && u <= 'Z' ? static_cast<std::uint16_t>(u + 32) : u; });
}

void GString::FormatArgs(const GTable<const GString*>& arguments) {
  // Placeholders are sought in this copy only, so a "%1" inside an argument is not filled. The
  // string itself changes last and may be one of its own arguments.
  const GBuffer text = ToUnicodeBuffer();
  const std::int32_t count = text.GetUnitCount();
  GBuffer result, scratch;
  std::int32_t copied = 0, inTurn = 0;
  for (std::int32_t i = 0; i + 1 < count; ++i) {
    if (text.GetUnit(i) != '%') continue;
    const std::uint16_t kind = text.GetUnit(i + 1);
    // Numbered placeholders do not use up a turn: "%2-%s-%s" with A and B gives "B-A-B". A doubled
    // percent sign is no escape, so "%%1" becomes a percent sign and the first argument.
    const std::int32_t number = kind >= '1' && kind <= '9' ? kind - '1' : kind == 's' ? inTurn : -1;
    if (number < 0 || number >= arguments.GetCount()) continue;
    if (kind == 's') ++inTurn;
    result.Append(text.GetData() + 2 * copied, 2 * (i - copied));
    result.AppendBuffer(arguments[number]->Units(scratch));
    // Steps onto the kind character, which the loop then passes; copying resumes behind it.
    copied = ++i + 1;
  }
  result.Append(text.GetData() + 2 * copied, text.GetLength() - 2 * copied);
  *this = GString(std::move(result), Unicode());
}

void GString::FormatList(std::initializer_list<const GString*> arguments) {
  FormatArgs(GTable<const GString*>(arguments));
}

GString GString::GStringFromLong(std::int32_t value) {
  return GString(GBuffer::FromLong(value), GEncoding::GetDefault());
}

GString GString::GStringFromULong(std::uint32_t value) {
  return GString(GBuffer::FromULong(value), GEncoding::GetDefault());
}

GString GString::GStringFromInt64(std::int64_t value) {
  return GString(GBuffer::FromInt64(value), GEncoding::GetDefault());
}

GString GString::GStringFromDouble(double value, std::int32_t digits) {
  GBuffer text;
  text.AssignDouble(value, digits);
  return GString(std::move(text), GEncoding::GetDefault());
}

GString GString::GStringFromDoubleFormat(double value, const GBuffer& format) {
  return GString(GBuffer::FromDoubleFormat(value, format), GEncoding::GetDefault());
}

void GString::AssignLongDigits(std::int32_t value, std::int32_t digits) {
  bytes_.AssignLongDigits(value, digits);
  // bytes_ was written directly, so the encoding of the former text must be replaced as well.
  encoding_ = GSharedObject<const GEncoding>(GEncoding::GetDefault());
}

void GString::AssignDoubleAuto(double value) {
  bytes_.AssignDoubleAuto(value);
  encoding_ = GSharedObject<const GEncoding>(GEncoding::GetDefault());
}

// The parsers read single bytes, while "12" in Unicode has a zero byte in each unit; hence the
// conversion first.
std::int32_t GString::ToLong() const { return ToBuffer(GEncoding::GetDefault()).ToLong(); }
std::int32_t GString::ToInt() const { return ToBuffer(GEncoding::GetDefault()).ToInt32(); }
double GString::ToDouble() const { return ToBuffer(GEncoding::GetDefault()).ToDouble(); }
