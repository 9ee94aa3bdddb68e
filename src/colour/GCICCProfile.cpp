/*
 * Reads an ICC profile from its file on demand and answers questions about its header and tags.
 * Header fields need just the first 128 bytes, while tags, hashes and digests load the whole file.
 * Each getter triggers the reading it needs, so callers need no order, and const getters fill
 * caches as they go. Data that is missing, cut short or inconsistent gives empty or default
 * answers instead of exceptions. Two profiles are compared either byte for byte, by digest, or as
 * editions that describe the same colours.
 */
#include "colour/GCICCProfile.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/GMD5.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr std::int32_t kHeaderLength = 128;

// Checks no bounds: callers must make sure that all the bytes lie inside the data. The bytes 01 02
// give 258.
std::uint32_t ReadBigEndian(std::string_view data, std::size_t offset, int bytes) {
  std::uint32_t value = 0;
  for (int i = 0; i < bytes; ++i) value = value << 8 | static_cast<unsigned char>(data[offset + i]);
  return value;
}

// Empty when the range does not lie inside the data.
std::string_view Slice(std::string_view data, std::uint64_t offset, std::uint64_t length) {
  // The offset is tested first so that the subtraction can't wrap; adding offset and length
  // instead could overflow.
  if (offset > data.size() || length > data.size() - offset) return {};
  return data.substr(offset, length);
}

// Cuts a text at its terminator.
std::string_view UpToZero(std::string_view text) { return text.substr(0, text.find('\0')); }

GString FromUTF16(std::string_view units) {
  GBuffer text;
  // An odd byte at the end is ignored, and a zero unit ends the text early.
  for (std::size_t i = 0; i + 1 < units.size(); i += 2) {
    const std::uint16_t unit = static_cast<std::uint16_t>(ReadBigEndian(units, i, 2));
    if (unit == 0) break;
    text.AppendUInt16(unit);
  }
  return GString(text, GUnicodeEncoding::GetInstance());
}

GString FromBytes(std::string_view text) {
  const bool ascii = std::all_of(text.begin(), text.end(), [](unsigned char byte) { return byte < 0x80; });
  // Bytes from 0x80 up are read as Windows ANSI; below that both encodings agree.
  return ascii ? GString::FromUTF8(text) : GString(GBuffer(text), GWinAnsiEncoding::GetInstance());
}

// Version 2: an ASCII text, a Unicode text and one in a script of the classic Mac OS, any of which may be empty.
GString ReadTextDescription(std::string_view tag) {
  if (tag.size() < 12) return {};
  const std::uint64_t asciiLength = ReadBigEndian(tag, 8, 4);
  const std::string_view ascii = UpToZero(Slice(tag, 12, asciiLength));
  if (!ascii.empty()) return FromBytes(ascii);
  // Uses the stated length and not that of the text found: a lone terminator counts 1, so this
  // part starts at 13. In 64 bits the sum can't wrap, and a length beyond the tag fails the next
  // check.
  const std::uint64_t unicode = 12 + asciiLength;  // language code, count of units, units
  if (Slice(tag, unicode, 8).empty()) return {};
  const std::uint64_t unicodeLength = 2 * std::uint64_t{ReadBigEndian(tag, unicode + 4, 4)};
  const GString text = FromUTF16(Slice(tag, unicode + 8, unicodeLength));
  if (!text.IsEmpty()) return text;
  const std::uint64_t script = unicode + 8 + unicodeLength;  // script code, length, 67 bytes
  if (Slice(tag, script, 3).empty()) return {};
  const std::string_view bytes = UpToZero(Slice(tag, script + 3, ReadBigEndian(tag, script + 2, 1)));
  const bool japanese = ReadBigEndian(tag, script, 2) == 1;
  if (japanese) return GString(GBuffer(bytes), GPlatformEncoding::GetMacJapaneseEncoding());
  return GString(GBuffer(bytes), GMacRomanEncoding::GetInstance());
}

// Version 4: one text a language and country.
GString ReadMultiLocalizedText(std::string_view tag) {
  if (tag.size() < 16) return {};
  const std::uint32_t count = ReadBigEndian(tag, 8, 4);
  const std::uint32_t recordLength = ReadBigEndian(tag, 12, 4);
  // A shorter record couldn't hold locale, length and offset, and a length of 0 would keep the
  // loop on one spot.
  if (recordLength < 12) return {};
  std::string_view best;
  int bestRank = -1;
  for (std::uint64_t i = 0, at = 16; i < count; ++i, at += recordLength) {
    const std::string_view record = Slice(tag, at, 12);
    // Ends the loop at the end of the tag, however large the stated count is.
    if (record.empty()) break;
    const std::string_view locale = record.substr(0, 4);
    const int rank = locale == "enUS" ? 2 : locale.starts_with("en") ? 1 : 0;
    // The first record gets in because the rank starts at -1, and among equals the earlier one
    // stays: deDE, enGB, enUS ends with enUS, but frFR, deDE with frFR.
    if (rank <= bestRank) continue;
    // The record holds length before offset, and the offset counts from the start of the tag.
    best = Slice(tag, ReadBigEndian(record, 8, 4), ReadBigEndian(record, 4, 4));
    bestRank = rank;
  }
  return FromUTF16(best);
}

}  // namespace

GBuffer GCICCProfile::ReadData(GInStream& stream) {
  GBuffer data;
  std::int32_t wanted = kHeaderLength;
  while (AppendFrom(stream, data, wanted) > 0) {
    // A profile that is too long is given up entirely, not cut off.
    if (data.GetLength() > kMaxLength) return {};
    // The header begins with the length, which may be wrong.
    const std::int64_t told = data.GetLength() < 4 ? 0 : ReadBigEndian(data.View(), 0, 4);
    // The stated length sets just the size of the next request; reading goes on until the stream
    // gives nothing. If 560 is stated and 128 bytes are there, 432 are missing, which is raised to
    // 4096. The upper bound keeps a false length from claiming much memory at once.
    wanted = static_cast<std::int32_t>(std::clamp<std::int64_t>(told - data.GetLength(), 4096, 1 << 20));
  }
  return GBuffer(data.View());  // profiles are kept for long: no room to spare
}

std::int32_t GCICCProfile::GetColorSpace() const {
  switch (GetHeaderWord(16)) {
    case GCSignature("GRAY"):
      return kGCGray;
    case GCSignature("RGB "):
      return kGCRGB;
    case GCSignature("CMYK"):
      return kGCCMYK;
    case GCSignature("Lab "):
      return kGCLab;
    case GCSignature("XYZ "):
      return kGCXYZ;
    default:
      return 0;
  }
}

const GBuffer& GCICCProfile::GetData() const {
  Read(kComplete);
  return head_;
}

const GString& GCICCProfile::GetDescription() const {
  if (hasDescription_) return description_;
  const std::string_view tag = FindTag(GCSignature("desc"));
  // The first four bytes of the tag name its format, so this decides how to read it and not the
  // profile version.
  if (tag.starts_with("desc")) {
    description_ = ReadTextDescription(tag);
  } else if (tag.starts_with("mluc")) {
    description_ = ReadMultiLocalizedText(tag);
  } else if (tag.starts_with("text") && tag.size() > 8) {
    description_ = FromBytes(UpToZero(tag.substr(8)));
  }
  // Set even when nothing was found, so that the search isn't repeated.
  hasDescription_ = true;
  return description_;
}

std::uint32_t GCICCProfile::GetDeviceClass() const {
  const std::uint32_t value = GetHeaderWord(12);
  switch (value) {
    case GCSignature("abst"):
    case GCSignature("link"):
    case GCSignature("mntr"):
    case GCSignature("nmcl"):
    case GCSignature("prtr"):
    case GCSignature("scnr"):
    case GCSignature("spac"):
      return value;
    default:
      return 0;
  }
}

std::uint32_t GCICCProfile::GetVersion() const { return GetHeaderWord(8); }

std::int32_t GCICCProfile::GetMajorVersion() const {
  const std::uint32_t version = GetVersion();
  // The top byte holds two decimal digits of four bits each: 0x04200000 is major 4, and the next
  // four bits give minor 2.
  return static_cast<std::int32_t>((version >> 28) * 10 + (version >> 24 & 15));
}

std::int32_t GCICCProfile::GetMinorVersion() const { return static_cast<std::int32_t>(GetVersion() >> 20 & 15); }

std::int32_t GCICCProfile::GetBugFixVersion() const { return static_cast<std::int32_t>(GetVersion() >> 16 & 15); }

const GBuffer& GCICCProfile::GetMD5() const {
  if (md5_.IsEmpty()) GMD5Digest(GetData(), md5_);
  return md5_;
}

std::uint32_t GCICCProfile::GetDataHash() const {
  if (!dataHash_) dataHash_ = GetData().Hash();
  return *dataHash_;
}

GBuffer GCICCProfile::GetProfileID(bool compute) const {
  const std::string_view header = GetHeader();
  if (header.size() < 100) return {};
  const std::string_view stored = header.substr(84, 16);
  // Without compute the stored ID is returned even if it is all zeros, which is how a profile says
  // that it has none.
  if (!compute || stored.find_first_not_of('\0') != stored.npos) return GBuffer(stored);
  if (computedID_.IsEmpty()) {
    // Works on a copy because the digest needs fields cleared that the profile must keep. The ID
    // field needs no clearing, as it is already zero here.
    GBuffer copy = GetData();
    std::fill_n(copy.GetWritable() + 44, 4, 0);  // flags and rendering intent may change without making another profile
    std::fill_n(copy.GetWritable() + 64, 4, 0);
    GMD5Digest(copy, computedID_);
  }
  return computedID_;
}

bool GCICCProfile::HasTag(std::uint32_t signature) const { return !FindTag(signature).empty(); }

void GCICCProfile::GetWhitePoint(double (&xyz)[3]) const {
  if (!ReadXYZTag(GCSignature("wtpt"), xyz)) xyz[0] = 0.9505, xyz[1] = 1, xyz[2] = 1.089;
}

void GCICCProfile::GetBlackPoint(double (&xyz)[3]) const {
  if (!ReadXYZTag(GCSignature("bkpt"), xyz)) xyz[0] = xyz[1] = xyz[2] = 0;
}

bool GCICCProfile::IsEqual(const GCICCProfile& other) const {
  if (this == &other) return true;
  // Headers come first because they are cheap: a difference there ends the comparison before a
  // whole file is read. The test for empty data keeps two unreadable profiles from being equal.
  return GetHeader() == other.GetHeader() && !GetData().IsEmpty() && GetMD5() == other.GetMD5();
}

// Accepts profiles that differ elsewhere, for example in the tables from colour values back to
// device values. Without A2B1 only equal profiles pass.
bool GCICCProfile::IsEditionOf(const GCICCProfile& other) const {
  if (IsEqual(other)) return true;
  if (!HasTag(GCSignature("A2B1")) || GetHeader() != other.GetHeader() || GetDescription() != other.GetDescription())
    return false;
  constexpr std::uint32_t kColors[] = {GCSignature("wtpt"), GCSignature("A2B0"), GCSignature("A2B1"),
                                       GCSignature("A2B2")};
  // A tag that both profiles lack compares equal, since both searches give an empty view.
  return std::ranges::all_of(kColors, [&](std::uint32_t tag) { return FindTag(tag) == other.FindTag(tag); });
}

// The view points into the buffer that a later full read replaces, so it must not be used after a
// call to GetData. It is shorter than 128 bytes when the data is.
std::string_view GCICCProfile::GetHeader() const {
  Read(kHeader);
  return head_.View().substr(0, kHeaderLength);
}

std::uint32_t GCICCProfile::GetHeaderWord(std::size_t offset) const {
  const std::string_view header = GetHeader();
  // Zero matches none of the signatures, so a short header leads to colour space 0 and device
  // class 0.
  return header.size() < offset + 4 ? 0 : ReadBigEndian(header, offset, 4);
}

// After the count at 128 come entries of 12 bytes with signature, offset and length; the second
// starts at 144. The loop runs on after a match, so the last entry with the signature decides,
// even if its range is invalid and gives an empty view.
std::string_view GCICCProfile::FindTag(std::uint32_t signature) const {
  const std::string_view data = GetData().View();
  if (data.size() < kHeaderLength + 4) return {};
  const std::uint32_t count = ReadBigEndian(data, kHeaderLength, 4);
  std::string_view tag;
  for (std::uint64_t i = 0; i < count; ++i) {
    const std::string_view entry = Slice(data, kHeaderLength + 4 + 12 * i, 12);
    if (entry.empty()) break;
    if (ReadBigEndian(entry, 0, 4) == signature)
      tag = Slice(data, ReadBigEndian(entry, 4, 4), ReadBigEndian(entry, 8, 4));
  }
  return tag;
}

bool GCICCProfile::ReadXYZTag(std::uint32_t signature, double (&xyz)[3]) const {
  const std::string_view tag = FindTag(signature);
  // Eight bytes of type and reserved space plus three numbers of four bytes make 20. Nothing is
  // written before this check, so callers can fill in defaults on false.
  if (!tag.starts_with("XYZ ") || tag.size() < 20) return false;
  for (int i = 0; i < 3; ++i) {
    // The numbers are signed with 16 fractional bits: 0x0000F6D6 is 63190 / 65536, about 0.9642,
    // and the cast makes 0xFFFF0000 come out as -1.
    xyz[i] = static_cast<std::int32_t>(ReadBigEndian(tag, 8 + 4 * i, 4)) / 65536.0;
  }
  return true;
}

void GCICCProfile::Read(State state) const {
  // States are ordered, so complete data also answers for the header.
  if (state_ >= state) return;
  try {
    GFileInStream file(path_);
    if (state == kHeader) {
      ReadFully(file, head_, kHeaderLength);
    } else {
      head_ = ReadData(file);
    }
  } catch (const GException&) {
    // A failed full read also drops a header that was read before, so header fields then turn to
    // 0.
    head_.Release();
  }
  // Advances after a failure too, so the file isn't opened again for every question; after a
  // failed header read, a full read is still tried once.
  state_ = state;
}
