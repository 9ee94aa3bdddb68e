#pragma once

#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"

class GADict;

// [/DeviceN names alternate function attributes]. Its values are GOColorNValues, all 1 unless told otherwise; it adopts
// values of every kind that have as many components. The attributes count only in an array of exactly five elements.
class GODeviceNSpace final : public GOSpecialColorSpace {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kDeviceNSpace;
  static constexpr GOObjectTypeSet kTypes = GOSpecialColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GODeviceNSpace(const GAObject& array) : GOSpecialColorSpace(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kDeviceN; }
  // The space, then the Separation spaces of its colorants; meanwhile it is the context's DeviceN space.
  void Accept(GOVisitor& visitor) override;

  std::int32_t GetComponentCount() const override;
  std::unique_ptr<GOColorValue> AdoptValue(std::unique_ptr<GOColorValue> value) const override;
  std::unique_ptr<GOColorValue> CreateDefaultValue() const override;

  GTable<GBuffer> GetColorantNames() const override;
  // Only the names; RenameColorants keeps the attributes in step.
  void SetColorantNames(const GTable<GBuffer>& names) override;
  GOColorSpaceRef GetColorantSpace(const GBuffer& name) const override;

  // The attributes; the null object for what is absent.
  bool IsNChannel() const override;
  GAObject GetColorants() const { return GetAttribute("Colorants"_name); }
  GAObject GetProcess() const { return GetAttribute("Process"_name); }
  GAObject GetMixingHints() const { return GetAttribute("MixingHints"_name); }
  // Whether its process colours are given in an array space, or in DeviceCMYK under other names than the usual.
  bool HasNonTrivialProcess() const;

  // Changes, all in place. The Separation arrays of "Colorants" are renamed too, and others may use them.
  bool RenameColorants(const GOColorantRenames& renames) override;
  // Each colorant takes the name and the description of its new space. Entries without a space are passed over.
  void ReplaceColorants(const GDict<GBuffer, GSharedObject<GOSeparationSpace>>& replacements);
  // These two change only "Colorants".
  void AddColorant(const GOSeparationSpace& colorant);
  void RemoveColorant(const GBuffer& name);
  void ConvertNChannelToDeviceN();

  enum Removal : std::int32_t { kNotCMYK = -1, kNothingToRemove = 0, kRemoved = 1 };
  // Gives the process colorants of an NChannel space their usual names and drops "Process".
  Removal RemoveProcessInfo();
  // The same, and drops the mixing hints and the subtype.
  Removal RemoveNChannelInfo();
  void RenameProcessComponents(const GADict& process);
  // All at once, so that two keys can change places; whether any moved.
  static bool MoveDictKeys(const GADict& dict, const GOColorantRenames& renames);

 private:
  void VisitParts(GOVisitor& visitor) override;
  GAObject GetAttribute(const GInternedName& key) const;

  mutable std::int32_t count_ = 0;  // 0: not read
};
