#pragma once

#include <vector>

#include "PDFObjectLayer/colourspaces/GOUniformColorSpace.h"

class GOImageChainingFilter;

// [/Indexed base hival lookup]. The palette is decoded once, into the ranges of the base space; a table that is too
// short, or the lack of a base space, throws 1112026 at every look-up.
class GOIndexedSpace final : public GOSpaceOfValues<GOUniformColorSpace, GOIndexedValue> {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kIndexedSpace;
  static constexpr GOObjectTypeSet kTypes = GOUniformColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOIndexedSpace(const GAObject& array) : GOSpaceOfValues(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kIndexed; }
  std::int32_t GetComponentRanges(GTable<GOColorRange>& ranges) const override;
  GOColorSpaceRef GetBaseSpace() const override;
  GOColorSpaceRef GetRenderingSpace() const override;
  std::unique_ptr<GOColor> CreateColor(const GOColorValue& value) const override;
  std::unique_ptr<GOColor> CreateBaseColor(const GOColorValue& value) const override;

  std::int32_t GetHival() const;  // the highest index
  GAObject GetLookupObject() const;
  // The bytes of all entries, and no more.
  GBuffer GetLookupData() const;
  // The components of all entries, one entry after the other; valid until the next change.
  std::span<const double> GetPalette() const;
  // Those of one entry; an index outside the palette gives the nearest.
  std::span<const double> GetPaletteEntry(std::int32_t index) const;

  void SetBaseSpace(const GOColorSpaceResource& space);  // of any document
  // A string or a stream. The highest index follows from its length, so set the base space first.
  void SetLookup(const GAObject& table);
  void SetLookupData(const GBuffer& bytes);

  // A new space in the same document whose palette has gone through the filter; null when that changes nothing. The
  // filter gets the palette as its source.
  GOColorSpaceRef FilterIndexedPalette(GOImageChainingFilter& filter) const;

 private:
  void VisitParts(GOVisitor& visitor) override;

  mutable GOColorSpaceRef base_;
  mutable std::vector<double> palette_;  // empty until it is needed
  mutable std::size_t entrySize_ = 0;
};
