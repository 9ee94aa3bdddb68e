/*
 * Decodes a run of JBIG2 segments into one page bitmap. ReadSegments takes the data from front to
 * back, and ReadSegment hands each segment to the reader for its type. Dictionaries, code tables
 * and intermediate regions are kept in `segments_` under their number, where later segments find
 * them through `uses`; other regions go through DrawRegion onto `page_`, which a page information
 * segment must have made before. Damage travels as an exception up to the nearest region, segment
 * or header loop, which notes it in `hasDamage_` and goes on with what there is. `work_` limits
 * the effort of one ReadSegments call.
 */
#include "BasicFrameworkCoreLayer/codecs/JBIG2Stream.h"

#include <algorithm>
#include <bit>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

// The low six bits of the flags in a segment header. A type that is not listed falls through the
// switch in ReadSegment: its data are passed over and do not count as damage.
enum SegmentType {
  kSymbolDictionary = 0,
  kIntermediateText = 4,
  kText = 6,
  kLosslessText = 7,
  kPatternDictionary = 16,
  kIntermediateHalftone = 20,
  kHalftone = 22,
  kLosslessHalftone = 23,
  kIntermediateGeneric = 36,
  kGeneric = 38,
  kLosslessGeneric = 39,
  kIntermediateRefinement = 40,
  kRefinement = 42,
  kLosslessRefinement = 43,
  kPageInformation = 48,
  kEndOfStripe = 50,
  kTables = 53
};

// Stands for a segment length or a page height that the writer did not know beforehand.
// ReadSegments then looks for an end marker, and ReadPageInformation makes a page that grows.
constexpr std::uint32_t kUnknown = 0xFFFFFFFF;
// Bounds the patterns of a dictionary too, and is checked before anything is made from a count in
// the data.
constexpr std::int64_t kMaxSymbols = 1 << 22;
constexpr int kSymbolCost = 1024;  // of a new one, beside its pixels
// Of a symbol taken over from another dictionary by pointer; also charged per round of the loops
// that could otherwise turn without using up data.
constexpr int kSharedSymbolCost = 64;

// Bits that tell that many things apart.
int GetCodeBits(std::int64_t count) { return count < 2 ? 0 : std::bit_width(static_cast<std::uint64_t>(count - 1)); }

}  // namespace

struct JBIG2Stream::Header {
  std::uint32_t number = 0;
  int type = 0;
  // Numbers of other segments, in the order of the data. The order matters: it decides the
  // numbering of symbols and which code table comes next.
  std::vector<std::uint32_t> uses;
  std::uint32_t length = 0;
};

// The size is unsigned and the place signed in the data, 32 bits each. Held in 64 bits, sums such
// as y + height cannot overflow.
struct JBIG2Stream::RegionInfo {
  std::int64_t width = 0, height = 0, x = 0, y = 0;
  JBIG2Bitmap::Operator how = JBIG2Bitmap::Operator::kOr;
};

// Numbers of whole bytes, the highest one first.
class JBIG2Stream::Reader {
 public:
  explicit Reader(std::span<const std::uint8_t> data) : data_(data) {}
  bool IsAtEnd() const { return data_.empty(); }
  std::span<const std::uint8_t> GetRest() const { return data_; }
  // Checks before it moves, so a throw leaves the reader where it was. The result points into the
  // caller's data, which must outlive it.
  std::span<const std::uint8_t> Take(std::size_t count) {
    if (count > data_.size()) JBIG2ThrowDamage();
    const std::span<const std::uint8_t> taken = data_.first(count);
    data_ = data_.subspan(count);
    return taken;
  }
  // At most four bytes, or the first ones are shifted out. The bytes 01 02 give 1 * 256 + 2 = 258.
  std::uint32_t Read(int bytes) {
    std::uint32_t number = 0;
    for (const std::uint8_t byte : Take(static_cast<std::size_t>(bytes))) number = number << 8 | byte;
    return number;
  }
  std::int32_t ReadSigned() { return static_cast<std::int32_t>(Read(4)); }
  // Reads x before y for the first `count` entries and leaves the others as they were; `count`
  // must not exceed the array. A byte of 0xFD becomes -3.
  template <std::size_t kCount>
  void ReadOffsets(std::array<JBIG2Offset, kCount>& offsets, std::size_t count = kCount) {
    for (std::size_t i = 0; i < count; ++i) {
      offsets[i].x = static_cast<std::int8_t>(Read(1));
      offsets[i].y = static_cast<std::int8_t>(Read(1));
    }
  }
  Header ReadHeader();
  RegionInfo ReadRegionInfo();

 private:
  std::span<const std::uint8_t> data_;
};

// The width of later fields depends on earlier ones, so the order of the reads is fixed.
// Afterwards the reader stands at the first byte of the segment's data.
JBIG2Stream::Header JBIG2Stream::Reader::ReadHeader() {
  Header header;
  header.number = Read(4);
  const std::uint32_t flags = Read(1);
  header.type = flags & 63;
  std::uint32_t count = Read(1) >> 5;
  if (count == 7) {  // the long form: the count, and a bit for each
    count = Read(3);
    // One bit for each used segment and one for this segment itself, in whole bytes: 7 uses make 8
    // bits and 1 byte, 8 uses make 9 bits and 2 bytes.
    Take(count / 8 + 1);
  }
  // A segment refers to lower numbers than its own, so its own number tells how wide they are: up
  // to 256, the others are at most 255 and fit a byte.
  const int bytes = header.number <= 256 ? 1 : header.number <= 65536 ? 2 : 4;
  // Before the loop, so that a huge count fails at once instead of filling the vector first.
  // Dividing avoids a product that might overflow.
  if (count > data_.size() / static_cast<std::size_t>(bytes)) JBIG2ThrowDamage();
  for (std::uint32_t i = 0; i < count; ++i) header.uses.push_back(Read(bytes));
  Read(flags & 64 ? 4 : 1);  // the page
  header.length = Read(4);
  return header;
}

// Takes 17 bytes: four numbers of 4 bytes and one byte for the operator. ReadSegments relies on
// this when it looks for the flags of a generic region.
JBIG2Stream::RegionInfo JBIG2Stream::Reader::ReadRegionInfo() {
  RegionInfo info;
  info.width = Read(4);
  info.height = Read(4);
  info.x = ReadSigned();
  info.y = ReadSigned();
  const std::uint32_t how = Read(1) & 7;
  // Three bits can hold 5 to 7, for which there is no operator.
  if (how > 4) JBIG2ThrowDamage();
  info.how = static_cast<JBIG2Bitmap::Operator>(how);
  return info;
}

// Segments that an earlier ReadSegments call stored can be used here, since `segments_` is not
// cleared. The page is moved out, so an object gives it once.
JBIG2Bitmap JBIG2Stream::ReadPage(std::span<const std::uint8_t> data) {
  ReadSegments(data);
  return std::move(page_);
}

// There are two levels of recovery. A segment that fails is passed over, because the reader has
// moved behind its data before they are decoded. A header that fails ends the loop, because
// nothing tells where the next one starts.
void JBIG2Stream::ReadSegments(std::span<const std::uint8_t> data) {
  work_.emplace(static_cast<std::int64_t>(data.size()));
  Reader reader(data);
  std::span<const std::uint8_t> left;
  try {
    while (!reader.IsAtEnd()) {
      // Remembered before the header is read, so that the handler below can look at the bytes
      // where it failed.
      left = reader.GetRest();
      const Header header = reader.ReadHeader();
      std::size_t length = header.length;
      const std::span<const std::uint8_t> rest = reader.GetRest();
      // 17 bytes of region information and one of flags come before the coded data. Bit 0 of those
      // flags, at index 17, says whether the data are fax data, and with that which marker ends
      // them.
      if (header.length == kUnknown && header.type == kGeneric && rest.size() > 18) {
        // A marker ends it, then comes the number of rows.
        const std::uint8_t marker[2] = {rest[17] & 1 ? std::uint8_t{0} : std::uint8_t{0xFF},
                                        rest[17] & 1 ? std::uint8_t{0} : std::uint8_t{0xAC}};
        const auto found = std::search(rest.begin() + 18, rest.end(), marker, marker + 2);
        // Two bytes of marker and four of row count: a marker at 50 gives a length of 56. Without
        // a marker `found` is the end, so the length exceeds the rest, which the next lines note
        // as damage and cut.
        length = static_cast<std::size_t>(found - rest.begin()) + 6;
      }
      hasDamage_ = hasDamage_ || length > rest.size();
      length = std::min(length, rest.size());  // what is there may still show something
      try {
        ReadSegment(header, reader.Take(length));
      } catch (const GSimpleException&) {
        hasDamage_ = true;
      }
    }
  } catch (const GSimpleException&) {  // no header where one should be
    // A few writers add a line end.
    hasDamage_ = hasDamage_ || std::ranges::any_of(left, [](std::uint8_t byte) { return byte > ' '; });
  }
}

// The new reader sees this segment's data alone, so a decoder cannot run on into the next header.
// Intermediate regions take the same way as the others until DrawRegion tells them apart.
void JBIG2Stream::ReadSegment(const Header& header, std::span<const std::uint8_t> data) {
  Reader reader(data);
  switch (header.type) {
    case kSymbolDictionary:
      return ReadSymbols(header, reader);
    case kIntermediateText:
    case kText:
    case kLosslessText:
      return ReadText(header, reader);
    case kPatternDictionary:
      return ReadPatterns(header, reader);
    case kIntermediateHalftone:
    case kHalftone:
    case kLosslessHalftone:
      return ReadHalftone(header, reader);
    case kIntermediateGeneric:
    case kGeneric:
    case kLosslessGeneric:
      return ReadGeneric(header, reader);
    case kIntermediateRefinement:
    case kRefinement:
    case kLosslessRefinement:
      return ReadRefinement(header, reader);
    case kPageInformation:
      return ReadPageInformation(reader);
    case kEndOfStripe:
      return ReadEndOfStripe(reader);
    case kTables: {
      JBIG2BitReader bits(data);
      Segment& segment = segments_[header.number];
      segment.type = header.type;
      // If this throws, the entry stays without a table; those who gather tables test the pointer
      // and pass over it.
      segment.table = std::make_shared<JBIG2HuffmanTable>(JBIG2HuffmanTable::Read(bits));
    }
  }
}

// The first page information wins; later ones are ignored, so what is drawn already stays.
void JBIG2Stream::ReadPageInformation(Reader& data) {
  if (hasPage_) return;
  const std::uint32_t width = data.Read(4), height = data.Read(4);
  data.Take(8);  // resolution
  black_ = data.Read(1) & 4;
  const std::uint32_t striping = data.Read(2);
  // A page of unknown height starts with the largest stripe size, from the low 15 bits: striping
  // 0x8040 gives 64 rows. GrowPage sets the height later.
  grows_ = height == kUnknown;
  JBIG2Bitmap page(width, grows_ ? striping & 0x7FFF : height);
  if (black_) FillBlack(page);
  page_ = std::move(page);
  // Set last: if the bitmap cannot be made, there is no page, and DrawRegion drops what would go
  // there.
  hasPage_ = true;
}

// Makes a new bitmap with the page's background and copies the old one into it. The height may
// also go down, when a stripe ends above the current last row.
void JBIG2Stream::GrowPage(std::int64_t height) {
  if (height == page_.GetHeight()) return;
  // Each change of height copies the whole page, so many small steps would cost far more than
  // their data.
  work_->Spend(page_.GetPixelCount() / 8);
  JBIG2Bitmap page(page_.GetWidth(), height);
  if (black_) FillBlack(page);
  // Must replace: on a black background, combining with "or" would lose the white pixels of the
  // old page.
  page.Draw(page_, 0, 0, JBIG2Bitmap::Operator::kReplace);
  page_ = std::move(page);
}

void JBIG2Stream::ReadEndOfStripe(Reader& data) {
  // The data hold the stripe's last row, so row 63 means a height of 64. In 64 bits the highest
  // row number does not wrap to 0.
  if (hasPage_ && grows_) GrowPage(std::int64_t{data.Read(4)} + 1);
}

// Runs `draw` on a new bitmap; what it drew before damage counts.
template <class Draw>
void JBIG2Stream::DrawRegion(const Header& header, const RegionInfo& info, Draw draw) {
  // Outside the try: when the region itself is too big, nothing is stored or drawn, and
  // ReadSegments notes the damage.
  auto region = std::make_shared<JBIG2Bitmap>(info.width, info.height);
  work_->Spend(region->GetPixelCount() / 8);
  try {
    draw(*region);
  } catch (const GSimpleException&) {
    hasDamage_ = true;
  }
  // These are kept for a later refinement and do not touch the page.
  const bool intermediate = header.type == kIntermediateText || header.type == kIntermediateHalftone ||
                            header.type == kIntermediateGeneric || header.type == kIntermediateRefinement;
  if (intermediate) {
    Segment& segment = segments_[header.number];
    segment.type = header.type;
    segment.region = std::move(region);
  } else if (hasPage_) {
    // Here the page can just grow: on a page of 128 rows, a region at y = 100 with 50 rows makes
    // it 150. A page whose height was given keeps it.
    if (grows_ && info.y + info.height > page_.GetHeight()) GrowPage(info.y + info.height);
    page_.Draw(*region, info.x, info.y, info.how);
  }
}

void JBIG2Stream::FillBlack(JBIG2Bitmap& bitmap) {
  work_->Spend(bitmap.GetPixelCount() / 2);  // it takes its memory at once
  bitmap.Fill(true);
}

// All those of the dictionaries of a kind that a segment uses.
JBIG2Symbols JBIG2Stream::GetSymbols(const Header& header, int type) {
  // A symbol's number is its place in this joined list: after a dictionary of 10 symbols, the
  // first one of the next is number 10. The bitmaps are shared, not copied.
  JBIG2Symbols symbols;
  for (const std::uint32_t number : header.uses) {
    const auto found = segments_.find(number);
    if (found == segments_.end() || found->second.type != type) continue;
    const JBIG2Symbols& more = found->second.symbols;
    // Before the insertion, since a few bytes of header can name a large dictionary many times.
    work_->Spend(static_cast<std::int64_t>(more.size()) * kSharedSymbolCost);
    if (static_cast<std::int64_t>(symbols.size() + more.size()) > kMaxSymbols) JBIG2ThrowDamage();
    symbols.insert(symbols.end(), more.begin(), more.end());
  }
  return symbols;
}

namespace {

// Chooses tables: from the standard ones, or the next one of those that the segment uses.
class TableChooser {
 public:
  // The chosen pointers outlive the chooser, because `segments_` shares the ownership of these
  // tables.
  void Add(std::shared_ptr<const JBIG2HuffmanTable> table) { own_.push_back(std::move(table)); }
  // `own` is the choice that means a table of the segment's own: 3 in fields of two bits, 1 in
  // fields of one bit. Each such choice uses up a table, so callers must ask in the order of the
  // format. With {6, 7}, choice 1 gives standard table 7 and choice 2 is damage.
  const JBIG2HuffmanTable* Choose(std::uint32_t choice, std::initializer_list<int> standard, std::uint32_t own = 3) {
    if (choice == own) {
      if (next_ >= own_.size()) JBIG2ThrowDamage();
      return own_[next_++].get();
    }
    if (choice >= standard.size()) JBIG2ThrowDamage();
    return &JBIG2HuffmanTable::GetStandard(standard.begin()[choice]);
  }

 private:
  std::vector<std::shared_ptr<const JBIG2HuffmanTable>> own_;
  std::size_t next_ = 0;
};

// The lengths of the symbols' codes are themselves coded, with runs.
JBIG2HuffmanTable ReadSymbolCodes(JBIG2BitReader& bits, std::size_t count) {
  std::vector<JBIG2HuffmanTable::Line> runs;
  // First come the code lengths of the 35 run codes, 4 bits each; the table made of them then
  // decodes the lengths of the symbols.
  for (std::int32_t i = 0; i < 35; ++i) runs.push_back({i, static_cast<std::uint8_t>(bits.ReadBits(4)), 0});
  const JBIG2HuffmanTable runTable(std::move(runs));
  std::vector<JBIG2HuffmanTable::Line> lines;
  while (lines.size() < count) {
    const std::int32_t run = runTable.Decode(bits).value_or(0);
    std::uint8_t length = 0;
    std::uint32_t repeat = 1;
    // 0 to 31 is a length itself, 32 repeats the last length 3 to 6 times, 33 gives 3 to 10 zeros
    // and 34 gives 11 to 138. So two bits of value 2 after a 32 repeat it 5 times.
    if (run < 32) {
      length = static_cast<std::uint8_t>(run);
    } else if (run == 32) {
      // There is no length before the first one to repeat.
      if (lines.empty()) JBIG2ThrowDamage();
      length = lines.back().codeBits;
      repeat = bits.ReadBits(2) + 3;
    } else {
      repeat = run == 33 ? bits.ReadBits(3) + 3 : bits.ReadBits(7) + 11;
    }
    // A run that goes beyond the last symbol is cut there. As a run adds at least one line, the
    // outer loop comes to an end.
    for (; repeat > 0 && lines.size() < count; --repeat) {
      lines.push_back({static_cast<std::int32_t>(lines.size()), length, 0});
    }
  }
  bits.TakeBytes(0);
  return JBIG2HuffmanTable(std::move(lines));
}

}  // namespace

// The fixed fields must be read in this order, and some are there only for certain flags. What
// remains after the instance count is the coded data that `reader` gets.
void JBIG2Stream::ReadText(const Header& header, Reader& data) {
  const RegionInfo info = data.ReadRegionInfo();
  const std::uint32_t flags = data.Read(2);
  const bool huffman = flags & 1;
  JBIG2TextCoding coding;
  coding.refines = flags & 2;
  coding.logStrips = flags >> 2 & 3;
  coding.corner = static_cast<JBIG2TextCoding::Corner>(flags >> 4 & 3);
  coding.transposed = flags & 64;
  coding.how = static_cast<JBIG2Bitmap::Operator>(flags >> 7 & 3);
  const bool black = flags & 512;
  // A signed number of five bits, with bit 14 as its sign: 31 becomes -1, 16 becomes -16, and 15
  // stays.
  coding.gap = static_cast<int>(flags >> 10 & 31) - (flags & 1 << 14 ? 32 : 0);
  coding.refinement.shape = flags >> 15 & 1;
  const std::uint32_t tables = huffman ? data.Read(2) : 0;
  if (coding.refines && coding.refinement.shape == 0) data.ReadOffsets(coding.refinement.free);
  coding.instances = data.Read(4);

  const JBIG2Symbols symbols = GetSymbols(header, kSymbolDictionary);
  JBIG2SymbolReader reader(data.GetRest(), huffman, GetCodeBits(static_cast<std::int64_t>(symbols.size())));
  // Out here because `coding.symbol` points into it while DrawRegion runs.
  std::optional<JBIG2HuffmanTable> codes;
  if (huffman) {
    TableChooser chooser;
    for (const std::uint32_t number : header.uses) {
      const auto found = segments_.find(number);
      if (found != segments_.end() && found->second.table) chooser.Add(found->second.table);
    }
    // The order of these calls is that in which the segment's own tables are handed out; changing
    // it would give a field the wrong table.
    coding.firstX = chooser.Choose(tables & 3, {6, 7});
    coding.nextX = chooser.Choose(tables >> 2 & 3, {8, 9, 10});
    coding.stripY = chooser.Choose(tables >> 4 & 3, {11, 12, 13});
    coding.width = chooser.Choose(tables >> 6 & 3, {14, 15});
    coding.height = chooser.Choose(tables >> 8 & 3, {14, 15});
    coding.offsetX = chooser.Choose(tables >> 10 & 3, {14, 15});
    coding.offsetY = chooser.Choose(tables >> 12 & 3, {14, 15});
    coding.size = chooser.Choose(tables >> 14 & 1, {1}, 1);
    // Read through the reader's own bits, so that the text goes on where these codes end.
    coding.symbol = &codes.emplace(ReadSymbolCodes(reader.bits, symbols.size()));
  }
  DrawRegion(header, info, [&](JBIG2Bitmap& region) {
    if (black) FillBlack(region);
    JBIG2DrawText(coding, symbols, reader, *work_, region);
  });
}

// New symbols are appended to those of the used dictionaries, so that a later symbol can be built
// from an earlier one, old or new. They come in classes of equal height. At the end, runs pick
// from the joined list what this dictionary passes on.
void JBIG2Stream::ReadSymbols(const Header& header, Reader& data) {
  const std::uint32_t flags = data.Read(2);
  const bool huffman = flags & 1, refines = flags & 2;
  JBIG2GenericCoding generic;
  generic.shape = flags >> 10 & 3;
  JBIG2RefinementCoding refinement;
  refinement.shape = flags >> 12 & 1;
  if (!huffman) data.ReadOffsets(generic.free, generic.shape == 0 ? 4 : 1);
  if (refines && refinement.shape == 0) data.ReadOffsets(refinement.free);
  const std::int64_t exportedCount = data.Read(4), newCount = data.Read(4);

  JBIG2Symbols symbols = GetSymbols(header, kSymbolDictionary);
  const std::size_t oldCount = symbols.size();
  const std::int64_t allCount = static_cast<std::int64_t>(oldCount) + newCount;
  if (allCount > kMaxSymbols || exportedCount > allCount) JBIG2ThrowDamage();
  // Counts the new symbols as well, since they can be referred to as soon as they are made: 3 old
  // and 6 new ones need 4 bits. Huffman codes take at least one bit, even for a single symbol.
  const int codeBits = GetCodeBits(allCount);
  JBIG2SymbolReader reader(data.GetRest(), huffman, huffman ? std::max(codeBits, 1) : codeBits);

  const JBIG2HuffmanTable *heights = nullptr, *widths = nullptr, *sizes = nullptr, *instances = nullptr;
  std::shared_ptr<const JBIG2Contexts> lastGeneric, lastRefinement;
  TableChooser chooser;
  for (const std::uint32_t number : header.uses) {
    const auto found = segments_.find(number);
    if (found == segments_.end()) continue;
    if (found->second.table) chooser.Add(found->second.table);
    // The last dictionary with kept contexts wins. The two kinds are stored together below, so
    // when the first is there, the second is too.
    if (found->second.generic) lastGeneric = found->second.generic, lastRefinement = found->second.refinement;
  }
  if (huffman) {
    heights = chooser.Choose(flags >> 2 & 3, {4, 5});
    widths = chooser.Choose(flags >> 4 & 3, {2, 3});
    sizes = chooser.Choose(flags >> 6 & 1, {1}, 1);
    instances = chooser.Choose(flags >> 7 & 1, {1}, 1);
  }
  JBIG2Contexts genericContexts = JBIG2GenericCoding::MakeContexts();
  // Copies, because decoding changes the contexts and other segments may start from the same kept
  // ones.
  if (flags & 256 && lastGeneric) genericContexts = *lastGeneric, reader.refinement = *lastRefinement;

  // A symbol made of others is a small region of text.
  JBIG2TextCoding text;
  text.refines = true;
  text.refinement = refinement;
  if (huffman) {
    text.firstX = &JBIG2HuffmanTable::GetStandard(6);
    text.nextX = &JBIG2HuffmanTable::GetStandard(8);
    text.stripY = &JBIG2HuffmanTable::GetStandard(11);
    text.width = text.height = text.offsetX = text.offsetY = &JBIG2HuffmanTable::GetStandard(15);
    text.size = &JBIG2HuffmanTable::GetStandard(1);
  }

  JBIG2SymbolReader::Contexts heightContexts{}, widthContexts{}, instanceContexts{}, exportContexts{};
  std::int64_t height = 0;
  while (static_cast<std::int64_t>(symbols.size()) < allCount) {
    work_->Spend(kSharedSymbolCost);  // there may be no symbol of this height, for ever
    // Heights and widths are coded as differences. Height adds up over the classes, while width
    // starts from 0 in each: differences 10 and 2 give widths 10 and 12.
    height += reader.ReadNumber(heights, heightContexts);
    std::int64_t width = 0, totalWidth = 0;
    std::vector<std::int64_t> classWidths;  // of symbols whose pixels follow together
    // The class ends where the number reader gives no value.
    while (const std::optional<std::int32_t> more = reader.Read(widths, widthContexts)) {
      // Symbols of this class that still wait for their pixels count too, as they are not in
      // `symbols` yet.
      if (static_cast<std::int64_t>(symbols.size() + classWidths.size()) >= allCount) JBIG2ThrowDamage();
      width += *more;
      totalWidth += width;
      work_->Spend(kSymbolCost);
      // Here the pixels of the whole class come after its widths, in one strip, so just the width
      // is noted.
      if (huffman && !refines) {
        classWidths.push_back(width);
        continue;
      }
      auto symbol = std::make_shared<JBIG2Bitmap>(width, height);
      if (!refines) {
        JBIG2DrawGeneric(generic, reader.arithmetic, genericContexts, *work_, *symbol);
      } else if (const std::int32_t count = reader.ReadNumber(instances, instanceContexts); count == 1) {
        // A single instance has a shorter form than a text region. In both cases `symbols` holds
        // what was decoded so far, so a symbol can refer only to those before it.
        JBIG2DrawRefinedSymbol(text, symbols, reader, *work_, *symbol);
      } else {
        text.instances = static_cast<std::uint32_t>(count);
        JBIG2DrawText(text, symbols, reader, *work_, *symbol);
      }
      symbols.push_back(std::move(symbol));
    }
    // Also so when the symbols of the class were drawn one by one above.
    if (classWidths.empty()) continue;
    // Reached with Huffman coding alone, so the table is used and the contexts just fill the
    // parameter.
    const std::int32_t size = reader.ReadNumber(sizes, heightContexts);
    JBIG2Bitmap all(totalWidth, height);
    // A size of 0 means rows that are not compressed, in whole bytes. The copy relies on the
    // bitmap's rows lying directly one after another.
    if (size == 0) {
      const std::span<const std::uint8_t> pixels = reader.bits.TakeBytes(std::int64_t{all.GetRowBytes()} * height);
      std::copy(pixels.begin(), pixels.end(), all.GetRow(0));
    } else {
      JBIG2DrawFax(reader.bits.TakeBytes(size), *work_, all);
    }
    // Cuts the strip at the running sum of the widths: 5, 7 and 4 start at 0, 5 and 12.
    std::int64_t x = 0;
    for (const std::int64_t each : classWidths) {
      symbols.push_back(std::make_shared<JBIG2Bitmap>(all.Cut(x, 0, each, height)));
      x += each;
    }
  }

  Segment segment;
  segment.type = header.type;
  const JBIG2HuffmanTable* runs = huffman ? &JBIG2HuffmanTable::GetStandard(1) : nullptr;
  // Runs take turns, starting with one that is not exported. With 3 old and 2 new symbols, the
  // runs 3 and 2 pass on the new ones. A run of 0 just switches over, and the charge in the loop
  // limits how many there can be.
  bool exported = false;
  for (std::size_t at = 0; at < symbols.size(); exported = !exported) {
    work_->Spend(kSharedSymbolCost);
    const std::int32_t run = reader.ReadNumber(runs, exportContexts);
    if (run < 0 || static_cast<std::size_t>(run) > symbols.size() - at) JBIG2ThrowDamage();
    const auto first = symbols.begin() + static_cast<std::ptrdiff_t>(at);
    if (exported) segment.symbols.insert(segment.symbols.end(), first, first + run);
    at += static_cast<std::size_t>(run);
  }
  // After the last symbol, so a later dictionary goes on from the final state.
  if (flags & 512) {
    segment.generic = std::make_shared<JBIG2Contexts>(std::move(genericContexts));
    segment.refinement = std::make_shared<JBIG2Contexts>(std::move(reader.refinement));
  }
  // Stored at the very end: a dictionary that fails on the way leaves no half-filled entry.
  segments_[header.number] = std::move(segment);
}

// The patterns lie side by side in one wide bitmap, which is decoded in one go and then cut. The
// field holds the highest number, so 15 means 16 patterns, which at a width of 4 make 64 columns.
void JBIG2Stream::ReadPatterns(const Header& header, Reader& data) {
  const std::uint32_t flags = data.Read(1);
  const std::int64_t width = data.Read(1), height = data.Read(1);
  const std::int64_t count = std::int64_t{data.Read(4)} + 1;
  if (count > kMaxSymbols) JBIG2ThrowDamage();
  JBIG2Bitmap all(count * width, height);
  if (flags & 1) {
    JBIG2DrawFax(data.GetRest(), *work_, all);
  } else {
    JBIG2GenericCoding coding;
    coding.shape = flags >> 1 & 3;
    // The first free pixel lies one pattern width to the left, at the same place in the pattern
    // before.
    coding.free = {{{static_cast<std::int8_t>(-width), 0}, {-3, -1}, {2, -2}, {-2, -2}}};
    JBIG2ArithmeticDecoder decoder(data.GetRest());
    JBIG2Contexts contexts = JBIG2GenericCoding::MakeContexts();
    JBIG2DrawGeneric(coding, decoder, contexts, *work_, all);
  }
  Segment segment;
  // GetSymbols finds dictionaries by this type, which keeps patterns and text symbols apart.
  segment.type = header.type;
  for (std::int64_t i = 0; i < count; ++i) {
    work_->Spend(kSymbolCost);
    segment.symbols.push_back(std::make_shared<JBIG2Bitmap>(all.Cut(i * width, 0, width, height)));
  }
  segments_[header.number] = std::move(segment);
}

// Decodes a grid of pattern numbers and draws a pattern for each cell. The grid may be turned: its
// place and steps are in 1/256 of a pixel, and a step along a row is at right angles to one along
// a column.
void JBIG2Stream::ReadHalftone(const Header& header, Reader& data) {
  const RegionInfo info = data.ReadRegionInfo();
  const std::uint32_t flags = data.Read(1);
  const std::int64_t columns = data.Read(4), rows = data.Read(4);
  const std::int64_t left = data.ReadSigned(), top = data.ReadSigned();
  const std::int64_t stepX = data.Read(2), stepY = data.Read(2);
  const std::uint32_t how = flags >> 4 & 7;
  const JBIG2Symbols patterns = GetSymbols(header, kPatternDictionary);
  if (patterns.empty() || how > 4) JBIG2ThrowDamage();
  const std::int64_t width = patterns[0]->GetWidth(), height = patterns[0]->GetHeight();
  // The shift drops the fraction, rounding down for negative values too. With left 0 and stepX
  // 1024, column 3 of row 0 lies at 3072 >> 8 = 12.
  const auto getX = [&](std::int64_t row, std::int64_t column) { return (left + row * stepY + column * stepX) >> 8; };
  const auto getY = [&](std::int64_t row, std::int64_t column) { return (top + row * stepX - column * stepY) >> 8; };

  DrawRegion(header, info, [&](JBIG2Bitmap& region) {
    if (flags & 128) FillBlack(region);
    JBIG2Bitmap skip;
    JBIG2GenericCoding coding;
    coding.shape = flags >> 1 & 3;
    coding.free = {{{static_cast<std::int8_t>(coding.shape <= 1 ? 3 : 2), -1}, {-3, -1}, {2, -2}, {-2, -2}}};
    if (flags & 8) {
      skip = JBIG2Bitmap(columns, rows);
      work_->Spend(skip.GetPixelCount());
      for (std::int32_t row = 0; row < rows; ++row) {
        for (std::int32_t column = 0; column < columns; ++column) {
          const std::int64_t x = getX(row, column), y = getY(row, column);
          // Cells whose pattern would lie wholly outside the region have no coded pixel, so this
          // must agree with the positions used for drawing below.
          const bool outside = x + width <= 0 || x >= info.width || y + height <= 0 || y >= info.height;
          // The leftmost pixel is the highest bit: column 10 is bit 0x20 of byte 1.
          if (outside) skip.GetRow(row)[column / 8] |= static_cast<std::uint8_t>(0x80 >> column % 8);
        }
      }
      coding.skip = &skip;
    }

    // A bitmap for each bit of the patterns' numbers, from the highest one on, in a code where neighbours differ by
    // one.
    std::span<const std::uint8_t> rest = data.GetRest();
    JBIG2ArithmeticDecoder decoder(rest);
    JBIG2Contexts contexts = JBIG2GenericCoding::MakeContexts();
    std::vector<JBIG2Bitmap> planes;
    // 16 patterns need 4 planes. A single pattern needs none, and each cell then has number 0.
    for (int plane = GetCodeBits(static_cast<std::int64_t>(patterns.size())); plane > 0; --plane) {
      JBIG2Bitmap bits(columns, rows);
      if (flags & 1) {
        // Fax planes follow one another, so the bytes used tell where the next one starts. The
        // arithmetic decoder and its contexts instead run on through the planes.
        rest = rest.subspan(static_cast<std::size_t>(JBIG2DrawFax(rest, *work_, bits)));
      } else {
        JBIG2DrawGeneric(coding, decoder, contexts, *work_, bits);
      }
      // Undoes the code with the plane above, which is decoded already: 110 becomes 1, 1^1 = 0,
      // 0^0 = 0, that is 100 or 4.
      if (!planes.empty()) bits.Draw(planes.back(), 0, 0, JBIG2Bitmap::Operator::kXor);
      planes.push_back(std::move(bits));
    }
    for (std::int64_t row = 0; row < rows; ++row) {
      // Also pays for rows without columns, whose number comes straight from the data.
      work_->Spend(16);
      for (std::int64_t column = 0; column < columns; ++column) {
        std::size_t number = 0;
        for (const JBIG2Bitmap& bits : planes) number = number << 1 | bits.Get(column, row);
        // The planes can hold more numbers than there are patterns: with 5 patterns and 3 bits, a
        // 7 takes the last one, 4.
        const JBIG2Bitmap& pattern = *patterns[std::min(number, patterns.size() - 1)];
        work_->Spend(16 + pattern.GetPixelCount() / 8);
        region.Draw(pattern, getX(row, column), getY(row, column), static_cast<JBIG2Bitmap::Operator>(how));
      }
    }
  });
}

void JBIG2Stream::ReadGeneric(const Header& header, Reader& data) {
  RegionInfo info = data.ReadRegionInfo();
  const std::uint32_t flags = data.Read(1);
  JBIG2GenericCoding coding;
  coding.shape = flags >> 1 & 3;
  coding.repeatsRows = flags & 8;
  if (flags & 16) JBIG2ThrowDamage();  // contexts with twelve free pixels, which nobody writes
  // Fax data have no contexts, and so no free pixels in the header.
  if (!(flags & 1)) data.ReadOffsets(coding.free, coding.shape == 0 ? 4 : 1);
  if (header.length == kUnknown && data.GetRest().size() >= 4) {
    Reader rows(data.GetRest().last(4));
    // The row count behind the marker can lower the height but not raise it: 1000 rows announced
    // and 640 counted give 640.
    info.height = std::min<std::int64_t>(info.height, rows.Read(4));
  }
  DrawRegion(header, info, [&](JBIG2Bitmap& region) {
    if (flags & 1) {
      JBIG2DrawFax(data.GetRest(), *work_, region);
    } else {
      JBIG2ArithmeticDecoder decoder(data.GetRest());
      JBIG2Contexts contexts = JBIG2GenericCoding::MakeContexts();
      JBIG2DrawGeneric(coding, decoder, contexts, *work_, region);
    }
  });
}

// Of a region that was kept for that, or of the page as it is.
void JBIG2Stream::ReadRefinement(const Header& header, Reader& data) {
  const RegionInfo info = data.ReadRegionInfo();
  const std::uint32_t flags = data.Read(1);
  JBIG2RefinementCoding coding;
  coding.shape = flags & 1;
  coding.repeatsPixels = flags & 2;
  if (coding.shape == 0) data.ReadOffsets(coding.free);
  // Holds the bitmap by shared ownership while it is read. If several used segments have a region,
  // the last one counts.
  std::shared_ptr<const JBIG2Bitmap> kept;
  for (const std::uint32_t number : header.uses) {
    const auto found = segments_.find(number);
    if (found != segments_.end() && found->second.region) kept = found->second.region;
  }
  DrawRegion(header, info, [&](JBIG2Bitmap& region) {
    JBIG2ArithmeticDecoder decoder(data.GetRest());
    JBIG2Contexts contexts = JBIG2RefinementCoding::MakeContexts();
    // A kept region starts at the corner of the new one. The page starts at its own corner, which
    // seen from a region at x = 30 lies at -30. The page is read while the result goes to a
    // separate bitmap, so it does not change underway.
    JBIG2DrawRefined(coding, kept ? *kept : page_, kept ? 0 : -info.x, kept ? 0 : -info.y, decoder, contexts, *work_,
                     region);
  });
}
