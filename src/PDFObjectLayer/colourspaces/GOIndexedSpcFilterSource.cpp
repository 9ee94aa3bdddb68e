/*
 * Runs the palette of an Indexed space through a chain of image filters and makes a new Indexed
 * space from what comes out. The source hands out palette entries as pixels, and
 * FilterIndexedPalette sets it at the start of the chain, pulls the rows from the end, encodes
 * them and uses the bytes as the new lookup table.
 */
#include "PDFObjectLayer/colourspaces/GOIndexedSpcFilterSource.h"

#include <algorithm>
#include <limits>

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "pdf-core/objects/GADoc.h"

// The clamp keeps the + 1 from overflowing and the count from going below 0: a highest index of
// 255 gives 256 entries, and -7 gives none.
GOIndexedSpcFilterSource::GOIndexedSpcFilterSource(const GOIndexedSpace& space)
    : space_(&space),
      base_(space.GetBaseSpace()),
      count_(std::clamp(space.GetHival(), -1, std::numeric_limits<std::int32_t>::max() - 1) + 1) {
  if (!base_) throw GOSimpleException(GOCode::kGetColorTable);
}

bool GOIndexedSpcFilterSource::ReadRow(GTable<double>& values, std::int32_t count) {
  values.Clear();
  if (next_ >= count_) return false;
  // The palette can be read in pieces. With 2500 entries and 1024 asked for at a time, the calls
  // give 1024, 1024 and 452 entries, and the fourth returns false.
  for (; count > 0 && next_ < count_; --count) {
    for (const double component : space_->GetPaletteEntry(next_++)) values.Append(component);
  }
  return true;
}

GOColorSpaceRef GOIndexedSpace::FilterIndexedPalette(GOImageChainingFilter& filter) const {
  constexpr std::int32_t kEntriesAtOnce = 1024;
  filter.SetSource(std::make_unique<GOIndexedSpcFilterSource>(*this));
  const GOColorSpaceRef base = filter.GetColorSpace();
  // The base can't be null here, since the constructor of the source throws without one.
  if (filter.IsPassThrough() && base->IsEqual(*GetBaseSpace())) return {};

  GOImageSampleEncoder encoder(*base, GOIndexedSpcFilterSource::kBitsPerComponent);
  GBuffer lookup;
  for (GTable<double> values; filter.ReadRow(values, kEntriesAtOnce);) lookup.AppendBuffer(encoder.Encode(values));
  // At 8 bits a component takes one byte, so the bytes divided by the filter's components give the
  // entries.
  const std::int32_t entries = lookup.GetLength() / std::max(filter.GetComponentCount(), 1);
  return GOObjectFactory::GetInstance()->CreateIndexedSpace(GetObject().GetDoc(), *base, entries - 1, lookup);
}
