#pragma once

#include "PDFObjectLayer/colourspaces/GOPatternResource.h"
#include "PDFObjectLayer/colourspaces/GOUniformColorSpace.h"

class GOTilingColorSpace;

// Leaves all that concerns values to the base space; without a usable one there are no components.
template <class Base>
class GOSpaceOfBaseValues : public Base {
 public:
  std::int32_t GetComponentCount() const final {
    const GOColorSpaceRef base = this->GetBaseSpace();
    return base ? base->GetComponentCount() : 0;
  }
  std::int32_t GetComponentRanges(GTable<GOColorRange>& ranges) const final {
    const GOColorSpaceRef base = this->GetBaseSpace();
    return base ? base->GetComponentRanges(ranges) : Base::GetComponentRanges(ranges);
  }
  void ClampValue(GOColorValue& value) const final {
    if (const GOColorSpaceRef base = this->GetBaseSpace()) base->ClampValue(value);
  }
  std::unique_ptr<GOColorValue> AdoptValue(std::unique_ptr<GOColorValue> value) const final {
    const GOColorSpaceRef base = this->GetBaseSpace();
    return base ? base->AdoptValue(std::move(value)) : nullptr;
  }
  std::unique_ptr<GOColorValue> CreateDefaultValue() const final {
    const GOColorSpaceRef base = this->GetBaseSpace();
    return base ? base->CreateDefaultValue() : nullptr;
  }

 protected:
  explicit GOSpaceOfBaseValues(const GAObject& array) : Base(array) {}
};

// [/Pattern base]: what "cs" selects before an uncoloured pattern is named.
class GOTilingBaseSpace final : public GOSpaceOfBaseValues<GOUniformColorSpace> {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kTilingBaseSpace;
  static constexpr GOObjectTypeSet kTypes = GOUniformColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOTilingBaseSpace(const GAObject& array) : GOSpaceOfBaseValues(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kTilingBase; }
  GBuffer GetFamilyName() const override { return GBuffer::FromLiteral("TilingBaseSpace"); }
  GOColorSpaceRef GetBaseSpace() const override;

 private:
  void VisitParts(GOVisitor& visitor) override;

  mutable GOColorSpaceRef base_;
};

// An uncoloured tiling pattern together with the space in which it is painted; its values are those of that space. It
// stands over an array [/UncoloredPattern pattern underlying] of our own making, which must never reach a file.
class GOUncoloredTilingColorSpace final : public GOSpaceOfBaseValues<GOPatternResource> {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kUncoloredTilingColorSpace;
  static constexpr GOObjectTypeSet kTypes = GOPatternResource::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOUncoloredTilingColorSpace(const GAObject& array) : GOSpaceOfBaseValues(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kUncoloredTilingPattern; }
  GBuffer GetFamilyName() const override { return GBuffer::FromLiteral("UncoloredTilingPattern"); }
  bool IsEqual(const GOColorSpaceResource& other) const override;
  GOColorSpaceRef GetBaseSpace() const override;
  GOColorSpaceRef GetRenderingSpace() const override;
  GADict GetDict() const override;
  GRect GetBBox() const override;

  // Null where the array names none.
  GSharedObject<GOTilingColorSpace> GetPattern() const;
  // As the array names it: the space itself, or [/Pattern space].
  GOColorSpaceRef GetUnderlyingSpace() const;
  void SetUnderlyingSpace(const GOColorSpaceResource& space);  // of any document
  // The [/Pattern base] that "cs" has to name for this colour.
  GOColorSpaceRef GetPatternColorSpace() const;

 private:
  void VisitParts(GOVisitor& visitor) override;

  mutable GOColorSpaceRef pattern_, underlying_, patternSpace_;
};
