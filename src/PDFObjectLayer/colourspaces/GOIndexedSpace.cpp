/*
 * Turns palette indices into colours of a base space. The lookup bytes are brought to the exact
 * length that the highest index and the base's component count call for, then scaled into the
 * base's ranges and cached as one flat table. Colour look-ups take a span out of that table. The
 * setters write to the array and clear the caches that depend on what they changed.
 */
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAStream.h"

namespace {

enum IndexedElement : std::int32_t { kIndexedBaseAt = 1, kHivalAt, kLookupAt };
constexpr double kHighestLookupByte = 255;
constexpr std::int32_t kHighestIndex = 255;  // that files may have
// Far more than 16-bit indices reach; a compressed stream can hold any length.
constexpr std::int64_t kMaxLookupLength = 1 << 22;

}  // namespace

void GOIndexedSpace::VisitParts(GOVisitor& visitor) {
  if (const GOColorSpaceRef base = GetBaseSpace()) visitor.GetProcessingStrategy().ReplaceObject(base.Get(), visitor);
}

std::int32_t GOIndexedSpace::GetComponentRanges(GTable<GOColorRange>& ranges) const {
  // The only component is the index itself, so its range ends at the highest index and not at 1.
  ranges = {{0, static_cast<double>(GetHival())}};
  return ranges.GetCount();
}

GOColorSpaceRef GOIndexedSpace::GetBaseSpace() const {
  if (!base_) base_ = ResolveLink(GetArray().GetAt(kIndexedBaseAt));
  return base_;
}

GOColorSpaceRef GOIndexedSpace::GetRenderingSpace() const {
  const GOColorSpaceRef base = GetBaseSpace();
  return base ? base->GetRenderingSpace() : nullptr;
}

std::unique_ptr<GOColor> GOIndexedSpace::CreateColor(const GOColorValue& value) const {
  // The cast below is not checked at run time, so the kind is tested first. CreateBaseColor passes
  // the null on.
  if (value.GetKind() != GOColorValue::kIndexed) return nullptr;
  const std::span<const double> entry = GetPaletteEntry(static_cast<const GOIndexedValue&>(value).GetIndex());
  return std::make_unique<GOColor>(GetBaseSpace(), entry);
}

std::unique_ptr<GOColor> GOIndexedSpace::CreateBaseColor(const GOColorValue& value) const {
  const std::unique_ptr<GOColor> color = CreateColor(value);
  return color ? color->CreateBaseColor() : nullptr;
}

std::int32_t GOIndexedSpace::GetHival() const {
  return GOFailingAs(GOCode::kGetHival, [&] { return GetArray().GetNumberAt(kHivalAt).GetInteger(); });
}

GAObject GOIndexedSpace::GetLookupObject() const { return GetArray().GetAt(kLookupAt); }

GBuffer GOIndexedSpace::GetLookupData() const {
  const GAObject table = GetLookupObject();
  const GOColorSpaceRef base = GetBaseSpace();
  if (!table.Is(kGAString | kGAStream) || !base) throw GOSimpleException(GOCode::kGetColorTable);
  // Highest index 255 over an RGB base gives 256 * 3 = 768 bytes. The sum is done in 64 bits
  // because a file can state an index near the 32-bit limit. Index -1 gives 0 and fails the next
  // test.
  const std::int64_t length = (std::int64_t{GetHival()} + 1) * base->GetComponentCount();
  if (length < 1 || length > kMaxLookupLength) throw GOSimpleException(GOCode::kGetColorTable);
  GBuffer bytes;
  if (table.Is(kGAString)) {
    bytes = GAString::FromObject(table).GetBytes();
  } else {
    ReadFully(*GAStream::FromObject(table).GetInStream(true), bytes, static_cast<std::int32_t>(length));
  }
  // Padding is only for tables whose highest index is at most 255. With 600 of 768 bytes, 168
  // zeros are added and the last 56 RGB entries are all 0. A table that is empty, or short with a
  // higher index, throws instead.
  if (bytes.IsEmpty() || (bytes.GetLength() < length && GetHival() > kHighestIndex))
    throw GOSimpleException(GOCode::kGetColorTable);
  // Some files promise more colours than they hold. Viewers take what is missing for 0.
  while (bytes.GetLength() < length) bytes.AppendByte(0);
  // A string may also be longer than the entries need; the rest is cut off here.
  bytes.SetLength(length);
  return bytes;
}

std::span<const double> GOIndexedSpace::GetPalette() const {
  // Empty can stand for "not decoded yet" because GetLookupData throws rather than return no
  // bytes.
  if (!palette_.empty()) return palette_;
  const GBuffer bytes = GetLookupData();
  GTable<GOColorRange> ranges;
  const std::int32_t components = GetBaseSpace()->GetComponentRanges(ranges);
  entrySize_ = static_cast<std::size_t>(components);
  palette_.reserve(static_cast<std::size_t>(bytes.GetLength()));
  for (std::int32_t i = 0; i < bytes.GetLength(); ++i) {
    const GOColorRange& range = ranges[i % components];
    // The components of an entry follow one another, so i % components finds the range. Byte 0
    // gives the minimum and 255 the maximum; over -100 to 100, byte 51 gives 51 * 200 / 255 - 100
    // = -60.
    palette_.push_back(bytes[i] * (range.max - range.min) / kHighestLookupByte + range.min);
  }
  return palette_;
}

std::span<const double> GOIndexedSpace::GetPaletteEntry(std::int32_t index) const {
  // Has to come first, as it also sets entrySize_.
  const std::span<const double> palette = GetPalette();
  const std::size_t start = static_cast<std::size_t>(std::max(index, 0)) * entrySize_;
  // In an RGB palette of 4 entries, which is 12 numbers, index 9 would start at 27 and is held to
  // 9, the start of the last entry. A negative index was already raised to 0.
  return palette.subspan(std::min(start, palette.size() - entrySize_), entrySize_);
}

void GOIndexedSpace::SetBaseSpace(const GOColorSpaceResource& space) {
  SetElement(kIndexedBaseAt, space.GetObject());
  // The palette was cut and scaled by the old base's components and ranges, so it goes together
  // with the base.
  base_.Reset();
  palette_.clear();
}

void GOIndexedSpace::SetLookup(const GAObject& table) {
  const GOColorSpaceRef base = GetBaseSpace();
  // A base without components is refused because the table's length is divided by their number
  // below.
  if (!table.Is(kGAString | kGAStream) || !base || base->GetComponentCount() < 1) {
    throw GOSimpleException(GOCode::kSetColorTable);
  }
  GBuffer bytes;
  if (table.Is(kGAString)) {
    bytes = GAString::FromObject(table).GetBytes();
  } else {
    GAStream::FromObject(table).GetDecodedData(bytes);
  }
  const GAArray array = GetArray();
  // The members of an inline array are made inline too, so the decoded bytes go in as a hex
  // string. Otherwise the table object itself is set, with the filters it has.
  if (array.IsInline()) {
    const GAString text(array.GetDoc(), bytes, kGAInline);
    text.SetHex(true);
    array.SetAt(kLookupAt, text);
  } else {
    SetElement(kLookupAt, table);
  }
  // 768 bytes over 3 components give 255. The division drops an incomplete last entry, so 770
  // bytes give 255 as well.
  const std::int32_t hival = bytes.GetLength() / base->GetComponentCount() - 1;
  array.SetAt(kHivalAt, GANumber(array.GetDoc(), hival, GOMemberKind(array)));
  palette_.clear();
}

void GOIndexedSpace::SetLookupData(const GBuffer& bytes) {
  const GADoc doc = GetObject().GetDoc();
  // An inline array gets a string, any other a Flate stream. Either way SetLookup works out the
  // highest index from the bytes.
  if (GetObject().IsInline()) return SetLookup(GAString(doc, bytes, kGAInline));
  SetLookup(GAStream(doc, GADict(doc), bytes, {GAFlateFilterImp::Create()}));
}
