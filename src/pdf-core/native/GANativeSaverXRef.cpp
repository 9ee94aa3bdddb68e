/*
 * Gathers one row for each number that a save has to tell about and writes them as a table with a
 * trailer or as a compressed stream. BuildXRefEntries collects rows from the old file and from the
 * plan, where later ones overrule earlier ones, then links the free numbers. WriteXRef picks the
 * form and must run after the objects are written, since their records hold the offsets. The
 * linearized save builds its own rows and uses just WriteXRefTable and WriteTrailer.
 */
#include <algorithm>
#include <charconv>
#include <utility>

#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeSaver.h"

// The cross-reference of a saved file: a classic table with its trailer, or a stream.

namespace {

constexpr std::int64_t kHighestClassicOffset = 9999999999;  // a row has ten digits
constexpr std::uint16_t kNeverAgain = 65535;                // the generation of a number that stays free

// Sorts rows by number; of several for one number the last counts.
void Settle(std::vector<GAXRefEntry>& entries) {
  const auto isBefore = [](const GAXRefEntry& a, const GAXRefEntry& b) { return a.number < b.number; };
  // Has to be stable: the order in which rows of one number were added decides which of them
  // counts.
  if (!std::is_sorted(entries.begin(), entries.end(), isBefore))
    std::stable_sort(entries.begin(), entries.end(), isBefore);
  std::size_t kept = 0;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    // Of the numbers 3, 5, 5, 7 the second 5 stays. `kept` never passes `i`, so the rows can move
    // within the same vector.
    if (i + 1 == entries.size() || entries[i + 1].number != entries[i].number) entries[kept++] = entries[i];
  }
  entries.resize(kept);
}

// Calls visit(first, count) for every run of rows whose numbers follow one another.
template <class F>
void ForEachRun(const std::vector<GAXRefEntry>& entries, F&& visit) {
  // `first` is an index into the rows, not an object number: the numbers 0, 1, 2, 7, 8 give
  // visit(0, 3) and visit(3, 2).
  for (std::size_t at = 0; at < entries.size();) {
    const std::size_t first = at;
    do ++at;
    while (at < entries.size() && entries[at].number == entries[at - 1].number + 1);
    visit(first, at - first);
  }
}

// Pads with zeros, so 482 in ten digits is 0000000482. Higher digits that don't fit are dropped,
// so callers must keep to values that do.
void PutDigits(GANativeWriter& writer, std::int64_t value, int width) {
  char digits[20];
  for (int i = width; i-- > 0; value /= 10) digits[i] = static_cast<char>('0' + value % 10);
  writer.Put(std::string_view(digits, static_cast<std::size_t>(width)));
}

// Bytes needed for a value, at least one: 0 and 255 take 1, 256 takes 2.
int GetWidth(std::uint64_t value) {
  int width = 1;
  while (value >>= 8) ++width;
  return width;
}

void AppendBigEndian(GBuffer& out, std::uint64_t value, int width) {
  for (int i = width; i-- > 0;) out.AppendByte(static_cast<std::uint8_t>(value >> (8 * i)));
}

// A table that stands alone has a row for every number (ISO 32000-1, 7.5.4), also for missing objects that others name.
void FillGaps(std::vector<GAXRefEntry>& entries) {
  // Needs settled rows that begin with number 0; then the highest number tells whether any is
  // missing. Rows 0, 1, 4 get free rows for 2 and 3.
  if (entries.back().number + 1LL == static_cast<std::int64_t>(entries.size())) return;
  std::vector<GAXRefEntry> whole;
  whole.reserve(entries.back().number + std::size_t{1});
  for (const GAXRefEntry& entry : entries) {
    while (whole.size() < entry.number) {
      whole.push_back({static_cast<decltype(entry.number)>(whole.size()), false, false, kNeverAgain, 0});
    }
    whole.push_back(entry);
  }
  entries = std::move(whole);
}

}  // namespace

// The order of the blocks is their rank, because Settle keeps the last row of a number: what the
// plan wrote overrules what was read from the old file.
void GANativeSaver::BuildXRefEntries(std::vector<GAXRefEntry>& entries) {
  GAXRefOriginal& table = xref_.GetTableAsRead();
  entries.reserve(plan_.GetRecords().GetCount() + plan_.objectStreams.size() + 2);
  entries.push_back({0, false, false, kNeverAgain, 0});
  if (incremental_) {
    const bool isRebuilt = factory_.GetNativeDoc().IsRebuilt();
    // What was deleted for good still stands in the file: without its row it would pass for a lost object.
    for (std::uint32_t number = 1; isRebuilt && number <= table.GetHighestObjectNumber(); ++number) {
      if (!table.LacksRow(number) && table.GetReferenceInUse(number).IsDirect()) {
        entries.push_back({number, false, false, kNeverAgain, 0});
      }
    }
    std::vector<GAObjRef> known;
    xref_.GetFreeObjects(known);
    for (const GAObjRef& ref : known) entries.push_back({ref.GetNumber(), false, false, ref.generation, 0});
    if (isRebuilt) {
      // The old tables lead astray: this one stands alone and knows every object of the file.
      known.clear();
      table.GetInUseObjects(known);
      for (const GAObjRef& ref : known) {
        // The table as read still lists objects that were freed since. Their rows here would
        // overrule the free ones added above.
        if (!xref_.IsObjectInUse(ref)) continue;
        const bool isCompressed = table.IsObjectCompressed(ref);
        // For a compressed object the generation field holds its index in the stream and the value
        // the stream's number. Offsets count from the header, as those of the new objects do.
        entries.push_back({ref.GetNumber(), true, isCompressed,
                           isCompressed ? table.GetIndexInObjectStream(ref) : ref.generation,
                           isCompressed ? table.GetObjectStreamOf(ref).GetNumber()
                                        : table.GetObjectOffset(ref) - table.GetHeaderOffset()});
      }
    }
    std::vector<std::pair<GAObjRef, std::int64_t>> misplaced;
    factory_.GetMisplacedObjects(misplaced);
    for (const auto& [ref, offset] : misplaced) {
      entries.push_back({ref.GetNumber(), true, false, ref.generation, offset - table.GetHeaderOffset()});
    }
  }
  for (const auto& slot : plan_.GetRecords()) {
    const GASaveRecord& record = slot.value;
    if (record.skip) continue;
    entries.push_back({record.number, true, record.isCompressed,
                       record.isCompressed ? std::uint16_t{record.streamIndex} : record.generation,
                       record.isCompressed ? record.streamNumber : record.offset});
  }
  for (const auto& [number, offset] : plan_.objectStreams) entries.push_back({number, true, false, 0, offset});
  if (plan_.missingNumber != 0) entries.push_back({plan_.missingNumber, false, false, kNeverAgain, 0});
  Settle(entries);
  if (!incremental_) FillGaps(entries);
  // The free numbers form a ring that begins and ends at 0; those that nobody uses again stand outside (ISO 32000-1,
  // 7.5.4). Poppler takes the first number of the ring for an offset, and loses long texts of the objects before that.
  GAXRefEntry* last = &entries.front();
  // Free rows 3, 5 and 9 with generations 2, 0 and 1 give 0 -> 3 -> 9 -> 0: 5 gets generation
  // 65535 and stays outside. The last row of the ring keeps its value 0, which closes it.
  for (GAXRefEntry& entry : entries) {
    if (entry.isInUse || entry.number == 0) continue;
    if (entry.generation == 0) entry.generation = kNeverAgain;
    if (entry.generation == kNeverAgain) continue;
    last->value = entry.number;
    last = &entry;
  }
}

void GANativeSaver::WriteXRef() {
  // Taken before anything of the cross-reference is written, as startxref has to name its first
  // byte.
  const std::int64_t position = GetPosition();
  const bool isRebuilt = factory_.GetNativeDoc().IsRebuilt();
  const std::int64_t previous = incremental_ && !isRebuilt ? factory_.GetNativeDoc().GetLastXRefOffset() : 0;
  std::vector<GAXRefEntry> entries;
  BuildXRefEntries(entries);
  // A classic row can't tell that an object lies in an object stream, so a single such row calls
  // for the stream form.
  bool isClassic = position <= kHighestClassicOffset &&
                   std::none_of(entries.begin(), entries.end(), [](const GAXRefEntry& e) { return e.isCompressed; });
  // A reader of the old part must be one that understands the new.
  if (incremental_ && !isRebuilt && !xref_.HasClassicSection()) isClassic = false;
  if (!isClassic) {
    WriteXRefStream(entries, position, previous);
    return;
  }
  WriteXRefTable(writer_, entries);
  std::int64_t size = entries.back().number + 1LL;
  // The size covers the whole file, not just the update: if only object 12 changed and the old
  // part reaches 340, it is 341 rather than 13.
  if (incremental_) size = std::max<std::int64_t>(size, xref_.GetBaseHighestObjectNumber() + 1LL);
  WriteTrailer(writer_, position, previous, size);
}

// Each row takes 10 + 1 + 5 + 4 = 20 bytes. WriteLinearized reckons positions from this format, so
// both must change together.
void GANativeSaver::WriteXRefTable(GANativeWriter& writer, const std::vector<GAXRefEntry>& entries) {
  writer.Put("xref\r");
  ForEachRun(entries, [&](std::size_t first, std::size_t count) {
    writer.PutInteger(entries[first].number);
    writer.Put(' ');
    writer.PutInteger(static_cast<std::int64_t>(count));
    writer.Put('\r');
    for (std::size_t i = first; i < first + count; ++i) {
      PutDigits(writer, entries[i].value, 10);
      writer.Put(' ');
      PutDigits(writer, entries[i].generation, 5);
      writer.Put(entries[i].isInUse ? " n\r\n" : " f\r\n");
    }
  });
}

// Changes the document's own trailer. It can be called repeatedly with other values because Prev
// is removed first and Size replaced; a `previous` of 0 leaves Prev out.
void GANativeSaver::WriteTrailer(GANativeWriter& writer, std::int64_t startXRef, std::int64_t previous,
                                 std::int64_t size) {
  const GADoc doc = factory_.GetNativeDoc().GetDoc();
  const GADict trailer = factory_.GetTrailer();
  // The last six stand there when the trailer was read from a cross-reference stream.
  for (const char* key : {"XRefStm", "Prev", "Type", "W", "Index", "Filter", "DecodeParms", "Length"}) {
    trailer.Remove(GInternedName(key));
  }
  if (previous > 0) trailer.Put("Prev"_name, GANumber(doc, static_cast<double>(previous)));
  trailer.Put("Size"_name, GANumber(doc, static_cast<double>(size)));
  writer.Put("trailer\r");
  trailer.GetImp()->AsNative()->WriteBody(writer);
  writer.Put("\rstartxref\r");
  writer.PutInteger(startXRef);
  writer.Put("\r%%EOF\r\n");
}

void GANativeSaver::WriteXRefStream(std::vector<GAXRefEntry>& entries, std::int64_t startXRef, std::int64_t previous) {
  // The stream lists itself, too, so its number is drawn and its row added before widths, runs and
  // size are worked out.
  const std::uint32_t number = plan_.DrawNumber();
  entries.push_back({number, true, false, 0, startXRef});
  Settle(entries);
  const GADoc doc = factory_.GetNativeDoc().GetDoc();
  const GAArray index(doc);
  int valueWidth = 1, lastWidth = 1;
  ForEachRun(entries, [&](std::size_t first, std::size_t count) {
    index.Append(GANumber(doc, entries[first].number));
    index.Append(GANumber(doc, static_cast<double>(count)));
    for (std::size_t i = first; i < first + count; ++i) {
      // The widths must fit the largest values of all rows, hence a pass of its own before any row
      // is packed. Row 0 with its 65535 makes the last field two bytes wide.
      valueWidth = std::max(valueWidth, GetWidth(static_cast<std::uint64_t>(entries[i].value)));
      lastWidth = std::max(lastWidth, GetWidth(entries[i].generation));
    }
  });
  GBuffer rows;
  ForEachRun(entries, [&](std::size_t first, std::size_t count) {
    for (std::size_t i = first; i < first + count; ++i) {
      const GAXRefEntry& entry = entries[i];
      // With a value width of 3, an object in use at 70000 with generation 0 becomes 01 01 11 70
      // 00 00.
      rows.AppendByte(entry.isCompressed ? 2 : entry.isInUse ? 1 : 0);
      AppendBigEndian(rows, static_cast<std::uint64_t>(entry.value), valueWidth);
      AppendBigEndian(rows, entry.generation, lastWidth);
    }
  });
  GMemoryInStream plain(rows);
  GFlateEncode encoded(plain);
  GBuffer data;
  while (AppendFrom(encoded, data, 64 * 1024) >= 0) {
  }

  const GADict dict(doc);
  const GADict trailer = factory_.GetTrailer();
  // The stream's dictionary stands in for the trailer; of the old trailer's entries just these are
  // carried over.
  for (const char* key : {"Root", "Info", "Encrypt", "ID"}) {
    GAObject value = trailer.Get(GInternedName(key));
    if (value.IsNull()) continue;
    value.CopyIntoDoc(doc);
    dict.Put(GInternedName(key), value);
  }
  dict.Put("Type"_name, GAName(doc, "XRef"_name));
  std::int64_t size = entries.back().number + 1LL;
  if (incremental_) size = std::max<std::int64_t>(size, xref_.GetBaseHighestObjectNumber() + 1LL);
  dict.Put("Size"_name, GANumber(doc, static_cast<double>(size)));
  const GAArray widths(doc);
  for (const int width : {1, valueWidth, lastWidth}) widths.Append(GANumber(doc, width));
  dict.Put("W"_name, widths);
  dict.Put("Index"_name, index);
  if (previous > 0) dict.Put("Prev"_name, GANumber(doc, static_cast<double>(previous)));
  dict.Put("Filter"_name, GAName(doc, "FlateDecode"_name));
  dict.Put("Length"_name, GANumber(doc, data.GetLength()));

  // No separator goes first, so the number stands exactly at startXRef. No security is set on the
  // writer either: a reader needs this stream before it can decrypt anything.
  writer_.PutInteger(number);
  writer_.Put(" 0 obj");
  dict.GetImp()->AsNative()->WriteBody(writer_);
  // The keyword needs a line feed behind it; a CR alone wouldn't mark where the data begin.
  writer_.Put("\rstream\n");
  writer_.Put(data.View());
  writer_.Put("\nendstream\rendobj\rstartxref\r");
  writer_.PutInteger(startXRef);
  writer_.Put("\r%%EOF\r\n");
}
