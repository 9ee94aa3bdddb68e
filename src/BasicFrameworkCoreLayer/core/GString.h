#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/text/GEncoding.h"

template <class T>
class GTable;

// Text: bytes and the encoding they are read in. Equal texts compare and hash alike whatever their encodings. The
// character operations count 16-bit Unicode units and turn the string into Unicode in place, also when they only
// search: never hold GetBytes() or CStr() across one. A `keep` flag keeps the given encoding; without it the text is
// converted to Unicode at once.
class GString {
 public:
  GString() = default;  // no text, no encoding
  // In the default encoding (ASCII); use FromUTF8 for anything else.
  explicit GString(const char* text);
  GString(GBuffer bytes, const GEncoding* encoding, bool keep = true);

  static const GString& EmptyString();
  static GString GStringFromCString(const char* text) { return GString(text); }
  static GString GStringFromCStringEncoding(const char* text, const GEncoding* encoding, bool keep = true);
  static GString GStringFromDataEncoding(const void* data, std::int32_t length, const GEncoding* encoding,
                                         bool keep = true);
  static GString GStringFromBufferEncoding(GBuffer bytes, const GEncoding* encoding, bool keep = true) {
    return GString(std::move(bytes), encoding, keep);
  }
  static GString FromUTF8(std::string_view text);
  std::string ToUTF8() const;
  static GString FromStdString(const std::string& text, const GEncoding* encoding);
  std::string ToStdString(const GEncoding* encoding) const;

  // The text of bytes whose encoding nobody told: byte-order marks count first, then the candidates in order, of which
  // the first wins that reads everything. Without candidates: the default encoding, WinAnsi, MacRoman, the system's,
  // PDFDoc and Mac Japanese, or Unicode where zero bytes lie between others. False, and no text, when none fits.
  static bool FromBytesDetectEncoding(const GBuffer& bytes, GString& out, const GTable<const GEncoding*>& candidates);
  static GString FromBytesDetectEncoding(const GBuffer& bytes, const GTable<const GEncoding*>& candidates);
  static GString FromBytesDetectEncoding(const GBuffer& bytes);
  // The bytes in the first candidate (by default those above, then Unicode) that holds all of the text.
  bool ConvertToFirstEncoding(GBuffer& out, const GTable<const GEncoding*>& candidates) const;

  void AssignData(const void* data, std::int32_t length, const GEncoding* encoding, bool keep = true);
  void AssignBuffer(const GBuffer& bytes, const GEncoding* encoding, bool keep = true);
  void AssignCString(const char* text, const GEncoding* encoding, bool keep = true);
  void Clear();

  bool IsEmpty() const { return bytes_.IsEmpty(); }
  const GBuffer& GetBytes() const { return bytes_; }
  const GEncoding* GetEncoding() const { return encoding_.Get(); }
  const char* CStr() const { return bytes_.CStr(); }

  // Result of GEncoding conversions; 1 when nothing was lost.
  std::int32_t ConvertTo(GBuffer& out, const GEncoding* target) const;
  GBuffer ToBuffer(const GEncoding* target) const;
  GBuffer ToUnicodeBuffer() const;
  const GString& MakeUnicode() const;
  // Whether the bytes are wholly valid in that encoding.
  bool IsValidInEncoding(const GEncoding* encoding) const;

  void Append(const GString& other);
  static GString Concat(const GString& a, const GString& b);
  friend GString operator+(const GString& a, const GString& b) { return Concat(a, b); }
  GString& operator+=(const GString& other) {
    Append(other);
    return *this;
  }

  bool operator==(const GString& other) const;
  // Order of the Unicode bytes, not for people: CompareLocalized sorts for them.
  bool operator<(const GString& other) const;
  std::uint32_t Hash() const;

  // Positions and counts in 16-bit units, -1 for none.
  std::int32_t GetCharCount() const;
  std::uint16_t GetChar(std::int32_t index) const;
  std::int32_t Find(const GString& other, std::int32_t start = 0) const;
  std::int32_t FindChar(std::uint16_t unit, std::int32_t start = 0) const;
  std::int32_t FindLastChar(std::uint16_t unit, std::int32_t limit = 0x7FFFFFFF) const;
  std::int32_t FindFirstOf(const std::uint16_t* units, std::int32_t count, std::int32_t start = 0) const;
  std::int32_t FindFirstNotOf(const std::uint16_t* units, std::int32_t count, std::int32_t start = 0) const;
  bool Replace(std::int32_t start, const GString& from, const GString& to);
  bool ReplaceChar(std::int32_t start, std::uint16_t from, std::uint16_t to);
  void Insert(std::int32_t position, const GString& other);
  void InsertChar(std::int32_t position, std::uint16_t unit);
  void Remove(std::int32_t position, std::int32_t count);
  // A count of -1, or one past the end, runs to the end; 0 gives an empty text.
  GString Mid(std::int32_t start, std::int32_t count = -1) const;
  void MidInto(GString& target, std::int32_t start, std::int32_t count) const;
  void ToUpper();  // ASCII letters only
  void ToLower();

  // White space is that of IsWhiteSpace. A text of nothing else ends without encoding.
  void TrimLeft();
  void TrimRight();
  void Split(const GString& separator, GTable<GString>& pieces, bool keepEmpty) const;
  static void Join(const GTable<GString>& pieces, const GString& separator, GString& out);
  // The pairs (search text, replacement) in order; each sees what the ones before it put in, but not its own.
  void ReplaceAll(const GTable<GPair<GString, GString>>& pairs);
  // Tabs, line ends, double quotes and backslashes become escapes; Quote also puts the text between double quotes.
  void EscapeForQuotes();
  void Quote();
  static bool EqualsIgnoreCase(const GString& a, const GString& b);
  // -1, 0 or 1 in the order that people expect, the same on every machine.
  static std::int32_t CompareLocalized(const GString& a, const GString& b, bool caseSensitive);

  // Fills "%1" to "%9" by position and "%s" in turn; placeholders without an argument stay.
  void FormatArgs(const GTable<const GString*>& arguments);
  void FormatList(std::initializer_list<const GString*> arguments);
  void Format1(const GString& a) { FormatList({&a}); }
  void Format2(const GString& a, const GString& b) { FormatList({&a, &b}); }
  void Format3(const GString& a, const GString& b, const GString& c) { FormatList({&a, &b, &c}); }

  // In the default encoding, in the forms of the GBuffer functions.
  static GString GStringFromLong(std::int32_t value);
  static GString GStringFromULong(std::uint32_t value);
  static GString GStringFromInt64(std::int64_t value);
  static GString GStringFromDouble(double value, std::int32_t digits);
  static GString GStringFromDoubleFormat(double value, const GBuffer& format);
  // A length in points, shown in the user's unit.
  static GString FromLength(double points, std::int32_t decimals);
  void AssignLong(std::int32_t value) { *this = GStringFromLong(value); }
  void AssignLongDigits(std::int32_t value, std::int32_t digits);
  void AssignDouble(double value, std::int32_t digits) { *this = GStringFromDouble(value, digits); }
  void AssignDoubleAuto(double value);
  std::int32_t ToLong() const;
  std::int32_t ToInt() const;
  double ToDouble() const;

 private:
  void ResolveEncoding(bool keep);
  const GBuffer& Units(GBuffer& scratch) const;

  mutable GBuffer bytes_;
  mutable GSharedObject<const GEncoding> encoding_;
};

template <>
struct std::hash<GString> {
  std::size_t operator()(const GString& text) const noexcept { return text.Hash(); }
};
