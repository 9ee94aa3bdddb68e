#pragma once

#include <optional>

#include "PDFObjectLayer/colourspaces/GOCalibratedSpaces.h"

class GAStream;
class GInStream;

// [/ICCBased stream]. It takes values of any kind and number as they are, and never clamps them: use a value's View,
// not its class. The number of components and the alternate are read once.
class GOICCSpace final : public GOCalibratedColorSpace {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kICCSpace;
  static constexpr GOObjectTypeSet kTypes = GOCalibratedColorSpace::kTypes | GOObjectTypeSet::Of(kKind);
  static constexpr std::int32_t kMaxComponents = 32;

  explicit GOICCSpace(const GAObject& array) : GOCalibratedColorSpace(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kICCBased; }

  std::int32_t GetComponentCount() const override;
  void SetComponentCount(std::int32_t count);
  std::int32_t GetComponentRanges(GTable<GOColorRange>& ranges) const override;
  void SetRange(const GTable<double>& minimaAndMaxima);
  void ClampValue(GOColorValue&) const override {}
  std::unique_ptr<GOColorValue> AdoptValue(std::unique_ptr<GOColorValue> value) const override { return value; }
  std::unique_ptr<GOColorValue> CreateDefaultValue() const override;  // all 0, which is white for CMYK

  // That of "Alternate", null when that can't be used. Without the entry the space of the profile's data, else the
  // device space with as many components, else it throws 1112022.
  GOColorSpaceRef GetAlternateSpace() const;

  GAStream GetProfileStream() const;
  std::unique_ptr<GInStream> OpenProfileStream() const;  // decoded
  // A new stream with the entries of the old one.
  void SetProfileStream(GInStream& data);

 private:
  mutable GOColorSpaceRef alternate_;
  mutable std::optional<std::int32_t> count_;
};
