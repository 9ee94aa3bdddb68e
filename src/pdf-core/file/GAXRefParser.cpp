/*
 * Adds the rows of one cross-reference section after another to the table given to the
 * constructor, following Prev from the newest section back. Parse drives that walk, and
 * ParseSectionAt tells by the first token whether a stream, which begins with an object number, or
 * a classic table stands at a position. Both kinds read their dictionary through TakeTrailer,
 * which also sets sectionEnd_, from where the end of the revision is then searched. Positions
 * handed between the methods count from the header, while Scanner, sectionEnd_ and the streams
 * opened on the file count from its first byte. Errors leave as exceptions, and rows already added
 * are not taken back.
 */
#include "pdf-core/file/GAXRefParser.h"

#include <algorithm>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/native/GANativeObjectParser.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// A trailer's members belong to it, and it belongs to no object.
constexpr std::uint32_t kTrailerNumber = GAObjRef::kNumberMask;

// A missing key and a value of another type both give 0, which callers read as "not there": no
// Prev, no XRefStm, no usable Length.
std::int64_t NumberOf(const GADict& dict, const GInternedName& key) {
  const GAObject value = dict.Get(key);
  return value.Is(kGANumber) ? GANumber::FromObject(value).GetInt64() : 0;
}

}  // namespace

// Reads the words and numbers of a classic section, and knows where it is.
class GAXRefParser::Scanner {
 public:
  // Takes a position from the start of the file, so the caller has already added the header
  // offset.
  Scanner(GAPDFFile& file, std::int64_t position)
      : stream_(file.OpenStreamAt(position)), source_(*stream_), position_(position) {}

  std::int64_t GetPosition() const { return position_; }

  // White space and comments; the white space goes to `spaces` when given.
  void SkipSpace(GBuffer* spaces = nullptr) {
    for (;;) {
      const int byte = source_.PeekByte();
      if (byte == '%') {
        int next;
        // The line end goes with the comment and is not added to `spaces`. After "\r\n" only the
        // "\r" is gone, and the next round takes the "\n" as white space.
        do next = Next();
        while (next >= 0 && next != '\n' && next != '\r');
      } else if (byte == ' ' || byte == '\n' || byte == '\r' || byte == '\t' || byte == '\f' || byte == 0) {
        if (spaces) spaces->AppendByte(static_cast<std::uint8_t>(byte));
        Next();
      } else {
        return;
      }
    }
  }
  bool ReadInteger(std::int64_t& value) {
    SkipSpace();
    return ReadDigits(value);
  }
  // Unlike ReadInteger it accepts no leading space. On failure `value` stays unset, and a sign
  // that stood there has been consumed.
  bool ReadDigits(std::int64_t& value) {
    const bool isNegative = source_.PeekByte() == '-';
    if (isNegative || source_.PeekByte() == '+') Next();
    if (!IsDigit(source_.PeekByte())) return false;
    for (value = 0; IsDigit(source_.PeekByte());) {
      const int digit = Next() - '0';
      // Once the value has reached 2^58, further digits are consumed but dropped. The largest
      // result is therefore below 2^58 * 10, about 2.9e18, so neither it nor the sum of two such
      // numbers overflows.
      if (value < (1LL << 58)) value = value * 10 + digit;
    }
    if (isNegative) value = -value;
    return true;
  }
  // Whether the word stands here; it is then behind us.
  bool TakeWord(std::string_view word) {
    // A mismatch does not go back: white space and the letters that did match stay consumed. Only
    // a word of one letter can be tried and then followed by another try at the same byte.
    SkipSpace();
    for (const char byte : word) {
      if (source_.PeekByte() != byte) return false;
      Next();
    }
    return true;
  }

  // A row as nearly every file writes it: 10 digits, 5 digits, "n" or "f", two more bytes.
  bool ReadFixedRow(std::int64_t& offset, std::int64_t& generation, char& kind) {
    // Looks at the buffered block without consuming anything until the whole row is accepted, so
    // after false the slower path starts at the same byte. A row cut by the end of the block also
    // takes that path.
    std::int32_t have;
    const std::uint8_t* row = source_.GetBlock(have);
    if (have < 20 || row[10] != ' ' || row[16] != ' ' || !IsBlank(row[18]) || !IsBlank(row[19])) return false;
    std::int64_t values[2] = {0, 0};
    // Indexes 0 to 9 go to values[0] and 11 to 15 to values[1]; index 10 is the space. "0000000017
    // 00002 n" gives offset 17 and generation 2.
    for (int i = 0; i < 16; ++i) {
      if (i == 10) continue;
      if (!IsDigit(row[i])) return false;
      std::int64_t& value = values[i > 10];
      value = value * 10 + (row[i] - '0');
    }
    offset = values[0];
    generation = values[1];
    kind = static_cast<char>(row[17]);
    if (kind != 'n' && kind != 'f') return false;
    source_.Advance(20);
    // Advance bypasses Next, so the position has to be moved by hand; ReadTrailer depends on it
    // being exact.
    position_ += 20;
    return true;
  }

 private:
  static bool IsDigit(int byte) { return byte >= '0' && byte <= '9'; }
  static bool IsBlank(int byte) { return byte == ' ' || byte == '\n' || byte == '\r'; }
  // Single bytes are consumed only through here, which keeps position_ in step with source_. The
  // end of the data does not count as a byte.
  int Next() {
    const int byte = source_.Next();
    if (byte >= 0) ++position_;
    return byte;
  }

  // Must stay declared before source_, which is built on *stream_: members are initialised in the
  // order of their declaration.
  std::unique_ptr<GInStream> stream_;
  GByteSource source_;
  std::int64_t position_;
};

GAXRefParser::GAXRefParser(GAXRefOriginal& table)
    : table_(table),
      file_(*table.GetFile()),
      headerOffset_(file_.GetHeaderOffset()),
      rowsLeft_(file_.GetLength() + (1 << 20)) {}

// The budget is shared by all sections, classic and stream. A file of 1000 bytes may have 1000 +
// 1048576 = 1049576 rows, and the next one throws. Rows whose numbers are too large to be stored
// count as well.
void GAXRefParser::CountRow() {
  if (--rowsLeft_ < 0) throw GASimpleException(GACode::kCorruptXRef);
}

void GAXRefParser::Parse() {
  std::unordered_set<std::int64_t> seen;
  for (std::int64_t position = file_.ReadStartXRef(table_.GetEndOffset()); position > 0;) {
    // A Prev that leads back to a section already read would otherwise go round forever.
    if (!seen.insert(position).second) throw GASimpleException(GACode::kNoXRef);
    const std::int64_t next = ParseSectionAt(position);
    // Only a section with its predecessor before it closes a revision. In a linearized file the
    // first section may stand at 500 with Prev 90000: it adds no end, while the one at 90000 with
    // Prev 0 does. This must happen before the next section overwrites sectionEnd_.
    if (next < position) revisionEnds_.push_back(FindRevisionEnd(sectionEnd_));
    position = next;
  }
  // The ends were collected from the newest section back; the table gets them in ascending order,
  // without the zeros that mean "not found".
  std::sort(revisionEnds_.begin(), revisionEnds_.end());
  for (const std::int64_t end : revisionEnds_) {
    if (end > 0) table_.AddRevisionEnd(end);
  }
  table_.BuildFreeList();
  CountNumbersWithoutRows();
}

// Numbers below "Size" belong to the file even if they have no row: new objects must not appear in their place.
void GAXRefParser::CountNumbersWithoutRows() {
  const GAObject trailer = table_.GetTrailer();
  if (!trailer.Is(kGADict)) return;
  // Looks at the entry as it is written: a Size that is a reference is ignored rather than
  // resolved.
  const GANativeValue* entry = GAGetNative(trailer).FindRaw("Size"_name);
  if (!entry || std::holds_alternative<GAObjRef>(*entry)) return;
  const std::int64_t size = NumberOf(GADict::FromObject(trailer), "Size"_name);
  constexpr std::int64_t kUsualLimit = 8388607;  // ISO 32000-1, annex C: a larger size is a mistake
  // Size is one more than the highest number, so 10 reserves the numbers up to 9. Zero, negative
  // and excessive sizes leave the table as it is.
  if (size >= 1 && size <= kUsualLimit) table_.RaiseHighestNumber(static_cast<std::uint32_t>(size - 1));
}

std::int64_t GAXRefParser::ParseSectionAt(std::int64_t position) {
  Scanner scanner(file_, position + headerOffset_);
  std::int64_t number;
  // The number only identifies the kind of section. ReadXRefStream opens the file again at the
  // same position and parses the object from its start.
  if (scanner.ReadInteger(number)) return ReadXRefStream(position);
  if (!scanner.TakeWord("xref")) throw GASimpleException(GACode::kNoXRef);
  table_.SetHasClassicSection(true);
  // Free rows are held back here until the stream of a hybrid file has been read, while rows in
  // use go straight to the table.
  std::vector<FreeRow> freeRows;
  ReadSubsections(scanner, freeRows);
  std::int64_t xrefStm = 0;
  // The scanner now stands right behind the word "trailer". Its position counts from the start of
  // the file, so the header offset comes off again.
  std::int64_t next = ReadTrailer(scanner.GetPosition() - headerOffset_, xrefStm);
  // Reading the XRefStm stream overwrites sectionEnd_, but the "%%EOF" of this revision follows
  // the classic trailer, so that end is kept and restored below.
  const std::int64_t end = sectionEnd_;
  if (xrefStm > 0) {
    // Its own predecessor knows only what older readers don't see.
    const std::int64_t streamNext = ReadXRefStream(xrefStm);
    if (next == 0) next = streamNext;
  }
  sectionEnd_ = end;
  // Last: a hybrid file lists as free what its stream defines.
  for (const FreeRow& row : freeRows) table_.AddEntry(row.number, row.generation, row.next, false, false, false);
  return next;
}

// Returns only at the word "trailer", after handing the table what it noted about the layout: the
// white space behind "xref" and whether the subsection headers are well formed.
void GAXRefParser::ReadSubsections(Scanner& scanner, std::vector<FreeRow>& freeRows) {
  GAXRefOriginal::ClassicSection section;
  scanner.SkipSpace(&section.spaceBehindKeyword);
  for (;; scanner.SkipSpace()) {
    std::int64_t first, count;
    // No digit here means that the subsections are over, and then nothing but "trailer" is
    // accepted.
    if (!scanner.ReadDigits(first)) {
      if (scanner.TakeWord("trailer")) return table_.AddClassicSection(std::move(section));
      throw GASimpleException(GACode::kCorruptXRef);
    }
    GBuffer separator;
    scanner.SkipSpace(&separator);
    if (!scanner.ReadDigits(count)) throw GASimpleException(GACode::kCorruptXRef);
    // One header whose two numbers are not separated by exactly one space makes this false for the
    // whole section.
    section.hasWellFormedHeaders = section.hasWellFormedHeaders && separator == " ";
    if (count < 0 || first < 0) throw GASimpleException(GACode::kBadXRefCount);
    scanner.SkipSpace();
    // The count is only a claim, so the reservation is capped by the rows of 20 bytes that fit
    // into the file. A header "0 4000000000" in a file of 2000 bytes reserves 101 entries.
    table_.Reserve(static_cast<std::size_t>(std::min(first + count, file_.GetLength() / 20 + 1)));
    for (std::int64_t i = 0; i < count; ++i) {
      CountRow();
      std::int64_t offset, generation;
      char kind;
      if (!scanner.ReadFixedRow(offset, generation, kind)) {
        if (!scanner.ReadInteger(offset) || offset < 0 || !scanner.ReadInteger(generation)) {
          throw GASimpleException(GACode::kBadXRefCount);
        }
        kind = scanner.TakeWord("n") ? 'n' : scanner.TakeWord("f") ? 'f' : 0;
        if (kind == 0) throw GASimpleException(GACode::kBadXRefCount);
        // ReadFixedRow skips no white space, so the next row has to begin at the current byte.
        scanner.SkipSpace();
      }
      // The row is dropped but has been consumed, so that the rows and headers behind it are still
      // found.
      if (first + i > GAObjRef::kNumberMask) continue;
      const std::uint32_t number = static_cast<std::uint32_t>(first + i);
      if (kind == 'n') {
        table_.AddEntry(number, static_cast<std::uint16_t>(generation), offset, true, false, false);
      } else {
        // In a free row the first column is no offset but the number of the next free object.
        freeRows.push_back({number, static_cast<std::uint16_t>(generation), offset});
      }
    }
  }
}

// The dictionary at a position, which joins the table's trailers while those are still missing.
GADict GAXRefParser::TakeTrailer(std::int64_t position, GAObjRef& ref, std::int64_t& dataPosition) {
  // Parses a bare trailer dictionary as well as a whole stream object. For the former
  // `dataPosition` becomes -1; otherwise it is absolute: position 1000, header offset 10 and
  // stream offset 80 give 1090.
  const std::unique_ptr<GInStream> in = file_.OpenStreamAt(position + headerOffset_);
  GAParsedObject parsed;
  GANativeObjectParser::Parse(*in, parsed);
  ref = parsed.ref;
  dataPosition = parsed.streamOffset < 0 ? -1 : position + headerOffset_ + parsed.streamOffset;
  sectionEnd_ = position + headerOffset_ + parsed.length;
  const GSharedObject<GAObjectNativeImp> object = GANativeObjectParser::MakeObject(std::move(parsed.value));
  if (!object || object->GetType() != kGADict) throw GASimpleException(GACode::kNoXRef);
  // This also replaces the number of a cross-reference stream, which therefore had to be saved in
  // `ref` before.
  object->SetObjectRef({kTrailerNumber, 0});
  const GADict dict = GADict::FromObject(GAObject(object.Get()));
  // Sections come newest first, so the first dictionary becomes the trailer and the second the
  // previous one. Later ones are only returned.
  if (!table_.GetTrailer().IsValid()) {
    table_.SetTrailer(dict);
  } else if (!table_.GetPreviousTrailer().IsValid()) {
    table_.SetPreviousTrailer(dict);
  }
  return dict;
}

std::int64_t GAXRefParser::ReadTrailer(std::int64_t position, std::int64_t& xrefStm) {
  GAObjRef ref;
  std::int64_t dataPosition;
  const GADict dict = TakeTrailer(position, ref, dataPosition);
  xrefStm = NumberOf(dict, "XRefStm"_name);
  return NumberOf(dict, "Prev"_name);
}

std::int64_t GAXRefParser::ReadXRefStream(std::int64_t position) {
  GAObjRef ref;
  std::int64_t dataPosition;
  const GADict dict = TakeTrailer(position, ref, dataPosition);
  // A section of this kind must be a numbered object with data behind its dictionary.
  if (dataPosition < 0 || ref.IsDirect()) throw GASimpleException(GACode::kNoXRef);
  // The codecs and the number of rows end the data; a wrong Length does no harm.
  GTable<GAFilter> filters;
  GADocFactory& factory = *GADocFactory::GetInstance();
  factory.GetFilterChain(dict, filters);
  const std::unique_ptr<GInStream> data = factory.CreateDecodingChain(file_.OpenStreamAt(dataPosition), filters);
  ReadXRefStreamRows(*data, dict);
  // Comes after the rows, so that an entry which the stream has for itself is already in the table
  // and is not replaced.
  RegisterXRefStream(ref, position);
  const std::int64_t length = NumberOf(dict, "Length"_name);
  // Length is used only to move the end of the section, and only if it is positive and stays
  // inside the file. With data at 1000 in a file of 5000 bytes, 300 gives 1300, while 4000 leaves
  // the end that the parser found.
  if (length > 0 && length < file_.GetLength() - dataPosition) sectionEnd_ = dataPosition + length;
  return NumberOf(dict, "Prev"_name);
}

void GAXRefParser::ReadXRefStreamRows(GInStream& data, const GADict& dict) {
  const GAArray widthArray = dict.GetArray("W"_name);
  std::int32_t widths[3];
  std::int32_t rowLength = 0;
  for (std::int32_t i = 0; i < 3; ++i) {
    widths[i] = widthArray.GetNumberAt(i).GetInteger();
    // A field is collected in 64 bits, so more than 8 bytes can't be held.
    if (widths[i] < 0 || widths[i] > 8) throw GASimpleException(GACode::kCorruptXRef);
    rowLength += widths[i];
  }
  // Rows without bytes could be read without end, since the data would never run out.
  if (rowLength == 0) throw GASimpleException(GACode::kCorruptXRef);

  std::vector<std::int64_t> index;
  const GAObject given = dict.Get("Index"_name);
  if (given.Is(kGAArray)) {
    GAArrayIterator numbers(GAArray::FromObject(given));
    for (GAObject number; numbers.Next(number);) index.push_back(GANumber::FromObject(number).GetInt64());
  }
  // Without Index there is one part, which begins at 0 and has Size rows.
  if (index.empty()) index = {0, dict.GetNumber("Size"_name).GetInt64()};

  GByteSource bytes(data);
  std::uint64_t fields[3];
  // Joins the bytes of each field with the highest first. Widths 1 2 1 and the bytes 01 02 10 00
  // give type 1, offset 2 * 256 + 16 = 528 and generation 0. A type of width 0 counts as 1, an
  // object in use. False when the data end within the row.
  const auto readRow = [&] {
    for (int field = 0; field < 3; ++field) {
      fields[field] = field == 0 && widths[0] == 0 ? 1 : 0;
      for (std::int32_t k = 0; k < widths[field]; ++k) {
        const int byte = bytes.Next();
        if (byte < 0) return false;
        fields[field] = fields[field] << 8 | static_cast<std::uint64_t>(byte);
      }
    }
    return true;
  };
  // The rows of all parts follow each other in the data without a gap. A last number without its
  // partner is ignored.
  for (std::size_t part = 0; part + 1 < index.size(); part += 2) {
    for (std::int64_t i = 0; i < index[part + 1]; ++i) {
      CountRow();
      // Objects without their row would pass for missing ones.
      if (!readRow() || fields[0] > 2) throw GASimpleException(GACode::kCorruptXRef);
      const std::int64_t number = index[part] + i;
      if (number < 0 || number > GAObjRef::kNumberMask) continue;
      // For type 2 the second field is the number of the object stream and the third the index in
      // it, passed in the places of offset and generation.
      table_.AddEntry(static_cast<std::uint32_t>(number), static_cast<std::uint16_t>(fields[2]),
                      static_cast<std::int64_t>(fields[1]), fields[0] != 0, fields[0] == 2, true);
    }
  }
  // So would those whose rows nobody counted. Where no row tells its type, what follows may be no row.
  if (widths[0] > 0 && readRow() && (fields[0] == 1 || fields[0] == 2)) throw GASimpleException(GACode::kCorruptXRef);
}

void GAXRefParser::RegisterXRefStream(const GAObjRef& ref, std::int64_t position) {
  // A stream that its own rows leave out still has to be found by its number. The position counts
  // from the header.
  if (!table_.IsObjectInUse(ref)) table_.AddEntry(ref.GetNumber(), ref.generation, position, true, false, true);
  table_.AddXRefStream(ref);
}

// A revision ends behind the "%%EOF" that follows its section, with the line end there; 0 where there is none near.
std::int64_t GAXRefParser::FindRevisionEnd(std::int64_t from) {
  constexpr std::int32_t kStep = 4096;
  constexpr std::string_view kMark = "%%EOF";
  std::uint8_t block[kStep];
  // Blocks overlap by 16 bytes, so a mark cut by the end of one stands whole in the next. At most
  // five blocks are read.
  for (std::int64_t at = from; at < from + 4 * kStep; at += kStep - 16) {
    const std::int32_t have = file_.ReadAt(at, block, kStep);
    if (have < static_cast<std::int32_t>(kMark.size())) return 0;
    const std::string_view text(reinterpret_cast<const char*>(block), static_cast<std::size_t>(have));
    std::size_t found = text.find(kMark);
    // In a full block, a mark this close to the end may have its line end cut off, so it is left
    // to the next block: found at 4085, it turns up there at 4085 - 4080 = 5.
    if (found == std::string_view::npos || (found + 16 > text.size() && have == kStep)) continue;
    found += kMark.size();
    std::int64_t end = at + static_cast<std::int64_t>(found);
    for (; found < text.size(); ++found) {
      const char byte = text[found];
      if (byte == '\n' || byte == '\r') {
        ++end;
      } else if (byte != ' ' && byte != '\t' && byte != '\f' && byte != 0) {
        break;
      }
    }
    return end;
  }
  return 0;
}
