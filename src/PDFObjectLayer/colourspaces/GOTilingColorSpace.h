#pragma once

#include "PDFObjectLayer/colourspaces/GOPatternResource.h"
#include "PDFObjectLayer/content/GOStreamContainer.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

// A tiling pattern, coloured or not: a colour space, and the container of its cell. A visit never changes it: a cell
// that a visitor has changed becomes a new pattern, which the visitor's strategy puts in the place of this one.
class GOTilingColorSpace final : public GOPatternResource, public GOStreamContainer {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kTilingColorSpace;
  static constexpr GOObjectTypeSet kTypes = GOPatternResource::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOTilingColorSpace(const GAObject& stream);
  ~GOTilingColorSpace() override;
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  const GOObjectTypeSet& GetContainerTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kTilingPattern; }
  GBuffer GetFamilyName() const override { return GBuffer::FromLiteral("TilingPattern"); }
  GOColorSpaceRef GetBaseSpace() const override;
  GOColorSpaceRef GetRenderingSpace() const override { return {}; }
  GSharedObject<GOResource> Clone(GOCloneStrategy& strategy) const override;
  // The cell and the initial state can hold the pattern itself.
  void ResetState() override;

  bool IsColored() const;  // also without a paint type
  GRect GetBBox() const override;
  double GetXStep() const;
  double GetYStep() const;

  // The cell is a GOTilingPatternContent.
  GAStream GetStream() const override { return GAStream::FromObject(GetObject()); }
  GMatrix GetPlacementMatrix() const override { return GetMatrix(); }
  void ProcessContent(GOVisitor& visitor) override { Accept(visitor); }
  GOGraphicsState GetInitialGraphicsState() const override;
  // That at the beginning of the content that uses the pattern (ISO 32000, 8.7.3.1): the cell begins in what a nested
  // group takes of it. Without effect once the cell was parsed.
  void SetInitialGraphicsState(const GOGraphicsState& state);
  // The new pattern for a changed cell, else null. This one then reads its own stream again.
  GOColorSpaceRef RegenerateStream(bool compress);

 private:
  void VisitParts(GOVisitor& visitor) override;
  std::unique_ptr<GOContent> CreateContent() override;
  std::unique_ptr<GOResourceManager> CreateResourceManager() override;

  std::unique_ptr<GOGraphicsState> initialState_;  // null: the default
  GOSeenMasks masks_;
  bool parsed_ = false;
};
