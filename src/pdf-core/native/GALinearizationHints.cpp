/*
 * Packs the hint tables of a linearized file into one buffer, from a finished layout and the
 * positions of its objects. A table's values are gathered by column first, since its header must
 * tell least values and bit widths before the entries follow. GABuildHintTables checks the
 * positions once at the start, so the code after it can narrow them to 32 bits. Each table ends on
 * finished bits, because the place of the next one is read from the length of the buffer.
 */
#include "pdf-core/native/GALinearizationHints.h"

#include <algorithm>
#include <bit>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/GALinearizationPlan.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// One field of all entries of a table, in as few bits as the greatest needs.
class Column {
 public:
  // Relative values 5, 9 and 6 are written as 0, 4 and 1 in three bits each; absolute ones would
  // take four bits.
  enum Kind { kAbsolute, kRelative };  // to the least value, which the table's header tells

  explicit Column(Kind kind = kAbsolute) : isRelative_(kind == kRelative) {}
  Column(Kind kind, std::vector<std::uint32_t> values) : isRelative_(kind == kRelative), values_(std::move(values)) {}
  void Add(std::uint32_t value) { values_.push_back(value); }
  std::uint32_t GetCount() const { return static_cast<std::uint32_t>(values_.size()); }
  // An empty column has no least value and answers 0xFFFFFFFF, as there is no element that
  // min_element could point at.
  std::uint32_t GetLeast() const {
    return values_.empty() ? 0xFFFFFFFF : *std::min_element(values_.begin(), values_.end());
  }
  // Taken from the greatest value as it will be written. The width is 0 when all values are 0, or
  // all equal in a relative column: three pages of 7 objects each are told by the header alone.
  std::int32_t GetWidth() const {
    if (values_.empty()) return 0;
    const std::uint32_t greatest = *std::max_element(values_.begin(), values_.end());
    return std::bit_width(isRelative_ ? greatest - GetLeast() : greatest);
  }
  void Write(GBitWriter& bits) const { Write(bits, GetWidth()); }
  // The header has to tell the same width, or a reader cuts the entries at the wrong bits. Padding
  // to a byte comes after the whole column, not after each entry.
  void Write(GBitWriter& bits, std::int32_t width) const {
    const std::uint32_t base = isRelative_ && !values_.empty() ? GetLeast() : 0;
    for (const std::uint32_t value : values_) bits.PutBits(value - base, width);
    bits.AlignToByte();
  }

 private:
  bool isRelative_;
  std::vector<std::uint32_t> values_;
};

// Holds references to the layout, the positions and the writer, so these must outlive it.
class HintTables {
 public:
  HintTables(const GALinearLayout& layout, const std::vector<std::int64_t>& positions, GBitWriter& bits)
      : layout_(layout), positions_(positions), bits_(bits) {}

  // The order of the calls is the format: thirteen header fields, then the columns, each with one
  // entry per page.
  void WritePages() {
    Column objects(Column::kRelative), lengths(Column::kRelative);
    for (const GAObjectRun& page : layout_.pages) {
      objects.Add(page.count);
      lengths.Add(GetLength(page));
    }
    const Column counts(Column::kAbsolute, layout_.sharedCounts), shared(Column::kAbsolute, layout_.sharedObjects);
    sharedWidth_ = shared.GetWidth();
    bits_.PutBits(objects.GetLeast(), 32);
    bits_.PutBits(GetPosition(layout_.firstPage), 32);
    bits_.PutBits(objects.GetWidth(), 16);
    bits_.PutBits(lengths.GetLeast(), 32);
    bits_.PutBits(lengths.GetWidth(), 16);
    // Where the content streams lie is told as "anywhere in the page".
    bits_.PutBits(0, 32);
    bits_.PutBits(0, 16);
    bits_.PutBits(0, 32);
    bits_.PutBits(lengths.GetWidth(), 16);
    bits_.PutBits(counts.GetWidth(), 16);
    bits_.PutBits(sharedWidth_, 16);
    bits_.PutBits(0, 16);  // no fractional positions
    bits_.PutBits(1, 16);
    objects.Write(bits_);
    lengths.Write(bits_);
    counts.Write(bits_);
    shared.Write(bits_);
    // The page lengths a second time, now where a reader expects those of the content streams. The
    // column of their offsets would stand between, but its width was told as 0.
    lengths.Write(bits_);
  }

  void WriteSharedObjects() {
    Column lengths(Column::kRelative);
    // Going by place puts the entries of the first page ahead of those behind the other pages. The
    // header counts the former and then all of them, so this order must stay.
    for (std::uint32_t place = layout_.firstPage; place < layout_.rest; ++place) {
      if (layout_.IsShared(place)) lengths.Add(GetLength({place, 1}));
    }
    // Number and position are 0 when no shared object lies outside the first page.
    const bool hasOwn = layout_.shared < layout_.rest;
    bits_.PutBits(hasOwn ? layout_.GetNumber(layout_.shared) : 0, 32);
    bits_.PutBits(hasOwn ? GetPosition(layout_.shared) : 0, 32);
    bits_.PutBits(layout_.otherPages - layout_.firstPage, 32);
    bits_.PutBits(lengths.GetCount(), 32);
    bits_.PutBits(0, 16);  // every group is one object
    bits_.PutBits(lengths.GetLeast(), 32);
    bits_.PutBits(lengths.GetWidth(), 16);
    lengths.Write(bits_);
    for (std::uint32_t i = 0; i < lengths.GetCount(); ++i) bits_.PutBits(0, 1);  // no signatures
  }

  bool HasThumbnails() const {
    return std::any_of(layout_.thumbnails.begin(), layout_.thumbnails.end(), [](auto& run) { return run.count > 0; });
  }
  // Call it only if HasThumbnails says so, since `first` stays null otherwise. An entry tells how
  // many pages without a thumbnail come before its own: runs of 0, 0, 2 and 1 objects give the
  // skips 2 and 0. Such pages at the end are not told at all.
  void WriteThumbnails() {
    Column skipped, objects(Column::kRelative), lengths(Column::kRelative);
    const GAObjectRun* first = nullptr;
    std::uint32_t without = 0;
    for (const GAObjectRun& thumbnail : layout_.thumbnails) {
      if (thumbnail.count == 0) {
        ++without;
        continue;
      }
      if (!first) first = &thumbnail;
      skipped.Add(without);
      objects.Add(thumbnail.count);
      lengths.Add(GetLength(thumbnail));
      without = 0;
    }
    const GAObjectRun& shared = layout_.sharedThumbnails;
    bits_.PutBits(layout_.GetNumber(first->first), 32);
    bits_.PutBits(GetPosition(first->first), 32);
    bits_.PutBits(objects.GetCount(), 32);
    bits_.PutBits(skipped.GetWidth(), 16);
    bits_.PutBits(lengths.GetLeast(), 32);
    bits_.PutBits(lengths.GetWidth(), 16);
    bits_.PutBits(objects.GetLeast(), 32);
    bits_.PutBits(objects.GetWidth(), 16);
    bits_.PutBits(shared.count > 0 ? layout_.GetNumber(shared.first) : 0, 32);
    bits_.PutBits(shared.count > 0 ? GetPosition(shared.first) : 0, 32);
    bits_.PutBits(shared.count, 32);
    // Works for an empty run too, even behind the last object: the positions have one more entry
    // for the end, and the difference is 0.
    bits_.PutBits(GetLength(shared), 32);
    skipped.Write(bits_);
    objects.Write(bits_);
    lengths.Write(bits_);
  }

  // Extended groups add a count, a width and the identifiers of the shared objects they use; the
  // others end after four fields.
  void WriteGroup(const GAHintGroup& group) {
    bits_.PutBits(layout_.GetNumber(group.objects.first), 32);
    bits_.PutBits(GetPosition(group.objects.first), 32);
    bits_.PutBits(group.objects.count, 32);
    bits_.PutBits(GetLength(group.objects), 32);
    if (!group.isExtended) return;
    const Column shared(Column::kAbsolute, group.shared);
    bits_.PutBits(shared.GetCount(), 32);
    bits_.PutBits(shared.GetWidth(), 16);
    shared.Write(bits_);
  }

  // Needs at least one file. No shared objects are told for them: that column is all zeros, so its
  // width is 0.
  void WriteEmbeddedFiles() {
    Column numbers, objects, lengths, shared;
    for (const GAObjectRun& file : layout_.embeddedFiles) {
      numbers.Add(layout_.GetNumber(file.first));
      objects.Add(file.count);
      lengths.Add(GetLength(file));
      shared.Add(0);
    }
    bits_.PutBits(layout_.GetNumber(layout_.embeddedFiles[0].first), 32);
    bits_.PutBits(GetPosition(layout_.embeddedFiles[0].first), 32);
    bits_.PutBits(objects.GetCount(), 32);
    for (const Column* column : {&numbers, &objects, &lengths, &shared}) bits_.PutBits(column->GetWidth(), 16);
    for (const Column* column : {&numbers, &objects, &lengths, &shared}) column->Write(bits_);
  }

 private:
  std::uint32_t GetPosition(std::uint32_t place) const { return static_cast<std::uint32_t>(positions_[place]); }
  // From the number of the first object to that of the one behind the run.
  std::uint32_t GetLength(const GAObjectRun& run) const {
    return static_cast<std::uint32_t>(positions_[run.first + run.count] - positions_[run.first]);
  }

  const GALinearLayout& layout_;
  const std::vector<std::int64_t>& positions_;
  GBitWriter& bits_;
  std::int32_t sharedWidth_ = 0;
};

}  // namespace

// 0xFFFFFFFF still passes, 0x100000000 throws.
void GACheckHintPosition(std::int64_t position) {
  if (position < 0 || position > 0xFFFFFFFF) throw GSimpleException(GErrorCode::kFileTooLarge);
}

void GABuildHintTables(const GALinearLayout& layout, const std::vector<std::int64_t>& positions, GBuffer& data,
                       const GADict& dict) {
  for (const std::int64_t position : positions) GACheckHintPosition(position);
  GMemoryOutStream out(data);
  GBitWriter bits(out);
  HintTables tables(layout, positions, bits);
  // Finishing comes first, so that the length of the data counts all bits of the table before and
  // is where the next one begins.
  const auto begin = [&](const GInternedName& key) {
    bits.Finish();
    dict.Put(key, GANumber(dict.GetDoc(), data.GetLength()));
  };
  tables.WritePages();
  begin("S"_name);
  tables.WriteSharedObjects();
  if (tables.HasThumbnails()) {
    begin("T"_name);
    tables.WriteThumbnails();
  }
  for (const GAHintGroup& group : layout.groups) {
    begin(group.key);
    tables.WriteGroup(group);
  }
  if (!layout.embeddedFiles.empty()) {
    begin("B"_name);
    tables.WriteEmbeddedFiles();
  }
  bits.Finish();
}
