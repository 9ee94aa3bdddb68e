/*
 * Tells the format of a stream by running tests over its first 4096 bytes, helped by its total
 * length and, for some formats, by offsets that must fit that length. A Probe clones the stream,
 * reads the prefix once and answers for one kind at a time. Detection asks it for the kinds in a
 * fixed order and takes the first that passes, while the question about a single kind runs just
 * that test. The file versions open the path as a stream and do the same.
 */
#include "BasicFrameworkCoreLayer/streams/GFileKind.h"

#include <memory>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GResourceFork.h"

namespace {

// Text marks and table directory entries that lie behind this many bytes are not found.
constexpr std::int32_t kPrefixLength = 4096;
constexpr std::size_t kNone = std::string_view::npos;

// The order settles overlaps: an EPS file begins like any PostScript, a multiple master font like any Type 1.
constexpr std::int32_t kOrder[] = {kResourceForkKind,
                                   kPDFKind,
                                   kCMapKind,
                                   kMMType1Kind,
                                   kWinType1Kind,
                                   kPSType1Kind,
                                   kMacType1SfntKind,
                                   kTrueTypeCollectionKind,
                                   kOpenTypeCFFKind,
                                   kTrueTypeKind,
                                   kOpenTypeCFFTrueTypeKind,
                                   kMacTrueTypeKind,
                                   kEPSKind,
                                   kPostScriptKind,
                                   kJPEGKind,
                                   kGIFKind,
                                   kTIFFKind,
                                   kBitmapKind,
                                   kICCProfileKind,
                                   kFontMetricsKind,
                                   kXMLKind};

// Holds what the tests share: the clone, the prefix and the length once it was needed. Tests may
// move the clone freely, as each one that reads from it positions it first or has no use for the
// position.
class Probe {
 public:
  explicit Probe(const GInStream& stream) : stream_(stream.Clone()) {
    if (!stream_) throw GSimpleException(GErrorCode::kInvalidData);
    // The clone starts where the caller's stream stands, but the formats are told from byte 0.
    stream_->Rewind();
    ReadFully(*stream_, prefix_, kPrefixLength);
  }

  bool IsEmpty() const { return prefix_.IsEmpty(); }

  // Kinds without a case, kEmptyKind among them, give false; emptiness is asked through IsEmpty.
  // The size checks come first in their conditions because the number readers index the prefix
  // without a check.
  bool Is(std::int32_t kind) {
    const std::string_view text = prefix_.View();
    switch (kind) {
      case kPDFKind:
        return Holds("%PDF-");
      case kPostScriptKind:
        return Holds("%!PS-Adobe");
      case kEPSKind:
        return IsEPS();
      case kJPEGKind:
        return text.starts_with("\xFF\xD8\xFF\xE0") || text.starts_with("\xFF\xD9\xFF\xE0");
      case kGIFKind:
        return text.starts_with("GIF87a") || text.starts_with("GIF89a");
      case kTIFFKind:
        // The explicit length keeps the zero byte: as plain C strings the marks would end after
        // "II*" and "MM".
        return text.starts_with(std::string_view("II*\0", 4)) || text.starts_with(std::string_view("MM\0*", 4));
      case kBitmapKind:
        // Bytes 2 to 5 state the file's size, low byte first, and must match exactly: 36 10 00 00
        // in hexadecimal means 4150 bytes.
        return text.size() >= 6 && LittleEndian(2) == GetLength();
      case kCMapKind: {
        const std::size_t header = text.find("%!PS-Adobe-");
        // The second search starts at the header, so a mark in front of it does not count.
        return header != kNone && text.find("Resource-CMap", header) != kNone;
      }
      case kMMType1Kind:
        return IsType1() && Holds("BlendDesignPositions");
      case kWinType1Kind:
      case kPSType1Kind:
        // Both kinds share this test and differ in the first byte: 0x80 opens the segmented
        // Windows form, anything else is taken as the plain one. IsType1 has found text by then,
        // so text[0] exists.
        return IsType1() && !Holds("%This file serves as a place holder in the Windows font registry") &&
               (text[0] == '\x80') == (kind == kWinType1Kind);
      case kOpenTypeCFFKind:
      case kTrueTypeKind:
      case kOpenTypeCFFTrueTypeKind:
        return GetSfntFontKind() == kind;
      case kTrueTypeCollectionKind:
        return text.size() >= 17 && text.starts_with("ttcf") && BigEndian(8, 4) < GetLength();
      case kMacType1SfntKind:
        return text.size() >= 7 && text.starts_with("typ1") && HasTableCount(1);
      case kMacTrueTypeKind:
        // Nine tables are required by name, so a smaller count is refused before the directory is
        // searched.
        return text.size() >= 13 && text.starts_with("true") && HasTableCount(9) &&
               HasTables({"cmap", "glyf", "head", "hhea", "hmtx", "loca", "maxp", "name", "post"});
      case kResourceForkKind:
        return IsResourceFork();
      case kICCProfileKind:
        // A profile begins with its own size, which has to equal the length of the stream.
        return text.size() > 126 && BigEndian(0, 4) == GetLength();
      case kFontMetricsKind:
        return Holds("StartFontMetrics");
      case kXMLKind:
        return text.starts_with("<?xml ");
      default:
        return false;
    }
  }

 private:
  bool Holds(std::string_view text) const { return prefix_.View().find(text) != kNone; }

  // The caller makes sure that `at + count` stays within the prefix. Bytes 00 00 01 02 give 258.
  std::int64_t BigEndian(std::int32_t at, std::int32_t count) const {
    std::int64_t value = 0;
    for (std::int32_t i = 0; i < count; ++i) value = value << 8 | prefix_[at + i];
    return value;
  }
  // Reads four bytes from the last to the first, as the last is the highest.
  std::int64_t LittleEndian(std::int32_t at) const {
    std::int64_t value = 0;
    for (std::int32_t i = 3; i >= 0; --i) value = value << 8 | prefix_[at + i];
    return value;
  }

  // Decoding streams have to go through all their data for this, so it is asked only when it matters.
  std::int64_t GetLength() {
    if (length_ >= 0) return length_;
    // A prefix shorter than asked for means that the stream ended within it, so its length is the
    // whole length and nothing more is read.
    if (prefix_.GetLength() < kPrefixLength) {
      length_ = prefix_.GetLength();
    } else if (const auto* file = dynamic_cast<const GFileInStream*>(stream_.get())) {
      length_ = file->GetLength();
    } else {
      length_ = GInStreamGetLength(*stream_);
    }
    return length_;
  }

  bool IsEPS() {
    GBuffer section;
    std::string_view text = prefix_.View();
    if (text.size() >= 9 && text.starts_with("\xC5\xD0\xD3\xC6")) {  // a preview and the PostScript, by offsets
      // The constructor left the clone behind the prefix, and the offset counts from the start of
      // the file.
      stream_->Rewind();
      const std::int64_t start = LittleEndian(4);
      // An offset behind the end leaves the section empty; no header is found in it and the answer
      // is false.
      if (stream_->Skip(start) == start) ReadFully(*stream_, section, kPrefixLength);
      text = section.View();
    }
    const std::size_t header = text.find("%!PS-Adobe");
    const std::size_t end = text.find_first_of("\r\n");
    // "EPSF" has to stand on the first line, behind the header. In "%!PS-Adobe-3.0 EPSF-3.0" with
    // a CR after it, the header is at 0, the end at 23, and the mark lies between them. A header
    // after the first line end fails.
    return header != kNone && end != kNone && end > header && text.substr(header, end - header).find("EPSF") != kNone;
  }

  bool IsType1() const { return Holds("%!PS-AdobeFont") || Holds("%!FontType1"); }

  // Fonts of tables: a directory of 16 bytes a table begins at byte 12.
  bool HasTableCount(std::int64_t least) {
    const std::int64_t count = BigEndian(4, 2);
    return count >= least && 16 * count < GetLength();
  }
  bool HasTables(std::initializer_list<std::string_view> tags) {
    for (const std::string_view tag : tags) {
      if (!HasTable(tag)) return false;
    }
    return true;
  }
  // Walks the directory entries, 16 bytes each: the tag comes first and the table's offset at byte
  // 8. The first entry with the tag decides, and its offset must lie inside the stream. Entries
  // that the prefix does not hold completely are passed over, which leaves room for 255.
  bool HasTable(std::string_view tag) {
    const std::int32_t end = static_cast<std::int32_t>(12 + 16 * BigEndian(4, 2));
    for (std::int32_t at = 12; at < end && at + 16 <= prefix_.GetLength(); at += 16) {
      if (prefix_.View().substr(static_cast<std::size_t>(at), 4) == tag) return BigEndian(at + 8, 4) < GetLength();
    }
    return false;
  }
  // Gives one kind at most, so the three font kinds that compare with it exclude each other.
  std::int32_t GetSfntFontKind() {
    const std::string_view text = prefix_.View();
    if (text.size() < 13) return kUnknownKind;
    const bool isCFF = text.starts_with("OTTO");
    // Without the "OTTO" tag the major version, the first two bytes, has to be 1.
    if (!isCFF && BigEndian(0, 2) != 1) return kUnknownKind;
    if (!HasTableCount(8) || !HasTables({"cmap", "head", "hhea", "hmtx", "maxp", "post"})) return kUnknownKind;
    const bool hasCFF = HasTable("CFF "), hasGlyphs = HasTables({"glyf", "loca"});
    // The outlines that the header promises must be there; those of the other sort may come in
    // addition, and then the font counts as the combined kind.
    if (!(isCFF ? hasCFF : hasGlyphs)) return kUnknownKind;
    return hasCFF && hasGlyphs ? kOpenTypeCFFTrueTypeKind : isCFF ? kOpenTypeCFFKind : kTrueTypeKind;
  }

  // Classic Macintosh resources: a header, then data and a map of them, all consistent with each other.
  bool IsResourceFork() {
    if (prefix_.GetLength() < 16) return false;
    const std::int64_t data = BigEndian(0, 4), map = BigEndian(4, 4);
    const std::int64_t dataEnd = data + BigEndian(8, 4), mapEnd = map + BigEndian(12, 4);
    // Refuses ranges that overlap; touching is allowed. Data from 256 to 356 and a map that starts
    // at 356 pass.
    if (dataEnd > map && data < mapEnd) return false;
    if (dataEnd > GetLength() || mapEnd > GetLength()) return false;
    try {
      if (dynamic_cast<const GFileInStream*>(stream_.get())) return HasResources(*stream_, data, dataEnd, map, mapEnd);
      // The structure is read back and forth, which other streams are slow at.
      GBuffer all;
      GInStreamReadAll(*stream_, all);
      return HasResources(GMemoryInStream(all), data, dataEnd, map, mapEnd);
    } catch (const GSimpleException&) {
      return false;
    }
  }
  bool HasResources(const GInStream& stream, std::int64_t data, std::int64_t dataEnd, std::int64_t map,
                    std::int64_t mapEnd) {
    const std::int64_t length = GetLength();
    GResourceFork fork(stream);
    const GResourceForkMap& lists = fork.GetMap();
    const std::int64_t types = lists.typeListPosition, names = lists.nameListPosition;
    // An entry of the type list takes 8 bytes.
    const std::int64_t typesEnd = types + 8 * lists.typeCount;
    if (names > length || typesEnd > length || map >= types || types >= mapEnd || map >= names || names > mapEnd ||
        (types <= names && typesEnd > names)) {
      return false;
    }
    // Bounds the loops below whatever the counts claim. A map of 1200 bytes has room for 100
    // entries, so types with 60 and 50 resources bring this to -10 and end the test.
    std::int64_t left = (mapEnd - map) / 12;  // entries that the map has room for
    for (std::int32_t i = 0; i < lists.typeCount; ++i) {
      const GResourceType type = fork.GetType(static_cast<std::uint16_t>(i));
      const std::int64_t references = type.referenceListPosition;
      if (type.resourceCount >= length || references > length || map >= references || references >= mapEnd ||
          (typesEnd > references && types <= references) || references == names || dataEnd >= length) {
        return false;
      }
      left -= type.resourceCount;
      if (left < 0) return false;
      for (std::uint32_t j = 0; j < type.resourceCount; ++j) {
        const GResourceEntry resource = fork.GetResource(type, j);
        if (resource.dataPosition < data || data + resource.dataLength > dataEnd) return false;
      }
    }
    return true;
  }

  std::unique_ptr<GInStream> stream_;
  GBuffer prefix_;
  // -1 until GetLength is first asked.
  std::int64_t length_ = -1;
};

}  // namespace

// One probe serves all tests, so prefix and length are fetched once. Empty streams are sorted out
// first, as no test would name them.
std::int32_t DetectStreamKind(const GInStream& stream) {
  Probe probe(stream);
  if (probe.IsEmpty()) return kEmptyKind;
  for (const std::int32_t kind : kOrder) {
    if (probe.Is(kind)) return kind;
  }
  return kUnknownKind;
}

// The order plays no part here, so a stream can pass for several kinds.
bool IsStreamOfKind(const GInStream& stream, std::int32_t kind) { return Probe(stream).Is(kind); }

std::int32_t DetectFileKind(const GPathName& path) {
  return GFileSystem::FileExists(path) ? DetectStreamKind(GFileInStream(path)) : kUnknownKind;
}

bool IsFileOfKind(const GPathName& path, std::int32_t kind) {
  return GFileSystem::FileExists(path) && IsStreamOfKind(GFileInStream(path), kind);
}
