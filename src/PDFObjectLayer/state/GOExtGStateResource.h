#pragma once

#include "PDFObjectLayer/resources/GOResource.h"
#include "PDFObjectLayer/state/GOLineState.h"
#include "PDFObjectLayer/state/GOTransparencyState.h"
#include "pdf-core/objects/GAContainers.h"

// A dictionary of graphics-state parameters, as "gs" names it. It keeps nothing but the dictionary: the parser applies
// that to its state, the generator fills a new one through the setters.
class GOExtGStateResource final : public GOResource {
 public:
  static constexpr GOObjectTypeSet kTypes = GOResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kExtGStateResource);

  // Lets the object factory make them.
  static void Register();
  explicit GOExtGStateResource(const GAObject& dictionary) : GOResource(dictionary, kGADict) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  GSharedObject<GOResource> CreateFromObject(const GAObject& object) const override;
  GADict GetDictionary() const { return GADict::FromObject(GetObject()); }

  // Throws 1113000 at an entry of the wrong type; those before it stay applied.
  void ApplyToGraphicsState(GOGraphicsState& state) const;
  double GetSmoothness() const;  // 0 without one

  void SetStrokeOverprint(bool overprint);
  void SetFillOverprint(bool overprint);
  void SetOverprintMode(std::int32_t mode);
  void SetSmoothness(double smoothness);
  void SetStrokeAdjustment(GOStrokeAdjustment adjustment);  // "not set" removes the entry
  void SetAlphaIsShape(bool isShape);
  void SetTextKnockout(bool knockout);
  void SetStrokeAlpha(double alpha);
  void SetFillAlpha(double alpha);
  void SetHalftonePhase(GOHalftonePhase phase);
  void SetHalftoneOrigin(const GPoint& origin);
  void SetBlackPointCompensation(const GInternedName& mode);
  // The null object and empty handles are written as /Default; so are four functions of which one is missing.
  void SetHalftone(const GAObject& halftone);
  void SetBlackGeneration(const GSharedObject<GOFunction>& function);
  void SetUndercolorRemoval(const GSharedObject<GOFunction>& function);
  void SetTransferFunction(const GSharedObject<GOFunction>& function);
  void SetTransferFunctions(const GOTransferFunctions& functions);
  // Compatible is written as Normal, and each mode once; none removes the entry.
  void SetBlendMode(const GInternedName& mode);
  void SetBlendModes(const GTable<GInternedName>& modes);
  void SetSoftMask(const GSharedObject<GOSoftMaskDict>& mask);  // an empty handle removes the entry
  void SetSoftMaskNone();
};
