#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/state/GOStateRef.h"
#include "pdf-core/objects/GAObject.h"

class GOFunction;
class GOGraphicsState;
class GOHalftone;
class GOSoftMaskDict;

// None, one for all components, or four, of which some may be empty.
using GOTransferFunctions = GTable<GSharedObject<GOFunction>>;

struct GOHalftonePhase {
  std::int16_t x = 0, y = 0;
  bool operator==(const GOHalftonePhase&) const = default;
};

// What an ExtGState sets beyond lines and fonts: overprint, transparency, and how the device is to render colours.
class GOTransparencyState final : public GOStateRecord {
 public:
  static constexpr double kSmoothnessNotSet = -1;
  static constexpr std::int32_t kTransferFunctionCount = 4;

  // Which parameters were given a value since the page, the glyph or the pattern's cell began. A glyph takes the others
  // from its text.
  enum Parameter : std::uint8_t {
    kStrokeOverprint = 1,
    kFillOverprint = 2,
    kOverprintMode = 4,
    kFillAlpha = 8,
    kStrokeAlpha = 16,
    kAlphaIsShape = 32,
    kBlendMode = 64
  };
  std::uint8_t GetGivenParameters() const { return given_; }

  GOTransparencyState();
  GOTransparencyState(const GOTransparencyState& other);
  GOTransparencyState(const GOTransparencyState& source, GOCloneStrategy& strategy);
  ~GOTransparencyState() override;

  bool GetStrokeOverprint() const { return strokeOverprint_; }
  void SetStrokeOverprint(bool value) { strokeOverprint_ = value, given_ |= kStrokeOverprint; }
  bool GetFillOverprint() const { return fillOverprint_; }
  void SetFillOverprint(bool value) { fillOverprint_ = value, given_ |= kFillOverprint; }
  bool GetOverprintMode() const { return overprintMode_; }
  void SetOverprintMode(bool value) { overprintMode_ = value, given_ |= kOverprintMode; }
  double GetFillAlpha() const { return fillAlpha_; }
  void SetFillAlpha(double value) { fillAlpha_ = value, given_ |= kFillAlpha; }
  double GetStrokeAlpha() const { return strokeAlpha_; }
  void SetStrokeAlpha(double value) { strokeAlpha_ = value, given_ |= kStrokeAlpha; }
  bool GetAlphaIsShape() const { return alphaIsShape_; }
  void SetAlphaIsShape(bool value) { alphaIsShape_ = value, given_ |= kAlphaIsShape; }
  // Whether nothing beneath shows through, nor letters through each other.
  bool IsOpaque() const;
  bool GetTextKnockout() const { return textKnockout_; }
  void SetTextKnockout(bool value) { textKnockout_ = value; }
  double GetSmoothness() const { return smoothness_; }
  void SetSmoothness(double value) { smoothness_ = value; }
  GOHalftonePhase GetHalftonePhase() const { return halftonePhase_; }
  void SetHalftonePhase(GOHalftonePhase value) { halftonePhase_ = value; }
  // Both are unset until an ExtGState names them.
  const std::optional<GPoint>& GetHalftoneOrigin() const { return halftoneOrigin_; }
  void SetHalftoneOrigin(const std::optional<GPoint>& value) { halftoneOrigin_ = value; }
  const GInternedName& GetBlackPointCompensation() const { return blackPointCompensation_; }
  void SetBlackPointCompensation(const GInternedName& value) { blackPointCompensation_ = value; }

  // No name (IsNull) until one is set.
  const GInternedName& GetRenderingIntent() const { return renderingIntent_; }
  void SetRenderingIntent(const GInternedName& intent) { renderingIntent_ = intent; }
  // The first of the list, which is "Compatible" until one is set; no name when the list is empty.
  const GInternedName& GetBlendMode() const;
  void SetBlendMode(const GInternedName& mode) { SetBlendModes({mode}); }
  const GTable<GInternedName>& GetBlendModes() const { return blendModes_; }
  void SetBlendModes(const GTable<GInternedName>& modes) { blendModes_ = modes, given_ |= kBlendMode; }

  const GSharedObject<GOSoftMaskDict>& GetSoftMask() const { return softMask_; }
  // With the matrix of the state; and the mask, which all its users share, keeps that state to be drawn in.
  void SetSoftMask(const GSharedObject<GOSoftMaskDict>& mask, const GOGraphicsState& state);
  // Leaves the mask itself alone.
  void SetSoftMaskWithMatrix(const GSharedObject<GOSoftMaskDict>& mask, const GMatrix& matrix);
  // No mask, and an ExtGState has said so.
  bool IsSoftMaskNone() const { return softMaskNone_; }
  void SetSoftMaskNone();
  // The matrix in force when the mask was set. Without a mask it is the identity, and stays so.
  const GMatrix& GetSoftMaskMatrix() const { return softMaskMatrix_; }
  void SetSoftMaskMatrix(const GMatrix& matrix);
  const GOGraphicsState& GetSoftMaskGraphicsState() const;  // the default one without a mask

  // Empty handles stand for the device's own.
  const GSharedObject<GOFunction>& GetBlackGeneration() const { return blackGeneration_; }
  void SetBlackGeneration(const GSharedObject<GOFunction>& function);
  const GSharedObject<GOFunction>& GetUndercolorRemoval() const { return undercolorRemoval_; }
  void SetUndercolorRemoval(const GSharedObject<GOFunction>& function);
  const GOTransferFunctions& GetTransferFunctions() const { return transferFunctions_; }
  void SetTransferFunction(const GSharedObject<GOFunction>& function);
  void SetTransferFunctions(const GOTransferFunctions& functions);  // ignores other counts than 0, 1 and 4

  // The null object stands for the device's own; so does any name that is set.
  const GAObject& GetHalftone() const { return halftone_; }
  void SetHalftone(const GAObject& halftone);
  GSharedObject<GOHalftone> GetHalftoneResource() const;
  void SetHalftoneResource(const GSharedObject<GOHalftone>& halftone);

 private:
  bool strokeOverprint_ = false;
  bool fillOverprint_ = false;
  bool overprintMode_ = false;
  bool alphaIsShape_ = false;
  bool textKnockout_ = true;
  bool softMaskNone_ = false;
  GOHalftonePhase halftonePhase_;
  std::uint8_t given_ = 0;
  std::optional<GPoint> halftoneOrigin_;
  GInternedName blackPointCompensation_;
  double fillAlpha_ = 1;
  double strokeAlpha_ = 1;
  double smoothness_ = kSmoothnessNotSet;
  GInternedName renderingIntent_;
  GTable<GInternedName> blendModes_;
  GSharedObject<GOSoftMaskDict> softMask_;
  GMatrix softMaskMatrix_;
  GSharedObject<GOFunction> blackGeneration_;
  GSharedObject<GOFunction> undercolorRemoval_;
  GOTransferFunctions transferFunctions_;
  GAObject halftone_;
};

// The parameters of that record for a class that holds the record, which derives from this and has
//   const GOStateRef<GOTransparencyState>& GetTransparencyState() const;
//   GOTransparencyState& ChangeTransparencyState();  // tells whoever has to know, and answers Write()
template <class Holder>
class GOTransparencyAccess {
 public:
  bool GetStrokeOverprint() const { return ReadTransparency().GetStrokeOverprint(); }
  void SetStrokeOverprint(bool value) { WriteTransparency().SetStrokeOverprint(value); }
  bool GetFillOverprint() const { return ReadTransparency().GetFillOverprint(); }
  void SetFillOverprint(bool value) { WriteTransparency().SetFillOverprint(value); }
  bool GetOverprintMode() const { return ReadTransparency().GetOverprintMode(); }
  void SetOverprintMode(bool value) { WriteTransparency().SetOverprintMode(value); }
  double GetFillAlpha() const { return ReadTransparency().GetFillAlpha(); }
  void SetFillAlpha(double value) { WriteTransparency().SetFillAlpha(value); }
  double GetStrokeAlpha() const { return ReadTransparency().GetStrokeAlpha(); }
  void SetStrokeAlpha(double value) { WriteTransparency().SetStrokeAlpha(value); }
  bool GetAlphaIsShape() const { return ReadTransparency().GetAlphaIsShape(); }
  void SetAlphaIsShape(bool value) { WriteTransparency().SetAlphaIsShape(value); }
  bool GetTextKnockout() const { return ReadTransparency().GetTextKnockout(); }
  void SetTextKnockout(bool value) { WriteTransparency().SetTextKnockout(value); }
  double GetSmoothness() const { return ReadTransparency().GetSmoothness(); }
  void SetSmoothness(double value) { WriteTransparency().SetSmoothness(value); }
  GOHalftonePhase GetHalftonePhase() const { return ReadTransparency().GetHalftonePhase(); }
  void SetHalftonePhase(GOHalftonePhase value) { WriteTransparency().SetHalftonePhase(value); }
  void SetHalftoneOrigin(const std::optional<GPoint>& value) { WriteTransparency().SetHalftoneOrigin(value); }
  void SetBlackPointCompensation(const GInternedName& value) { WriteTransparency().SetBlackPointCompensation(value); }
  const GInternedName& GetRenderingIntent() const { return ReadTransparency().GetRenderingIntent(); }
  void SetRenderingIntent(const GInternedName& value) { WriteTransparency().SetRenderingIntent(value); }
  const GInternedName& GetBlendMode() const { return ReadTransparency().GetBlendMode(); }
  void SetBlendMode(const GInternedName& value) { WriteTransparency().SetBlendMode(value); }
  const GTable<GInternedName>& GetBlendModes() const { return ReadTransparency().GetBlendModes(); }
  void SetBlendModes(const GTable<GInternedName>& value) { WriteTransparency().SetBlendModes(value); }
  const GSharedObject<GOFunction>& GetBlackGeneration() const { return ReadTransparency().GetBlackGeneration(); }
  void SetBlackGeneration(const GSharedObject<GOFunction>& value) { WriteTransparency().SetBlackGeneration(value); }
  const GSharedObject<GOFunction>& GetUndercolorRemoval() const { return ReadTransparency().GetUndercolorRemoval(); }
  void SetUndercolorRemoval(const GSharedObject<GOFunction>& value) { WriteTransparency().SetUndercolorRemoval(value); }
  const GOTransferFunctions& GetTransferFunctions() const { return ReadTransparency().GetTransferFunctions(); }
  void SetTransferFunctions(const GOTransferFunctions& value) { WriteTransparency().SetTransferFunctions(value); }
  const GAObject& GetHalftone() const { return ReadTransparency().GetHalftone(); }
  void SetHalftone(const GAObject& value) { WriteTransparency().SetHalftone(value); }
  void SetTransferFunction(const GSharedObject<GOFunction>& value) { WriteTransparency().SetTransferFunction(value); }
  GSharedObject<GOHalftone> GetHalftoneResource() const {
    return static_cast<const Holder*>(this)->GetTransparencyState()->GetHalftoneResource();
  }
  void SetHalftoneResource(const GSharedObject<GOHalftone>& value) { WriteTransparency().SetHalftoneResource(value); }
  const GSharedObject<GOSoftMaskDict>& GetSoftMask() const { return ReadTransparency().GetSoftMask(); }
  bool IsSoftMaskNone() const { return ReadTransparency().IsSoftMaskNone(); }
  void ClearSoftMask() { WriteTransparency().SetSoftMaskNone(); }
  const GMatrix& GetSoftMaskMatrix() const { return ReadTransparency().GetSoftMaskMatrix(); }
  void SetSoftMaskMatrix(const GMatrix& value) { WriteTransparency().SetSoftMaskMatrix(value); }
  const GOGraphicsState& GetSoftMaskGraphicsState() const { return ReadTransparency().GetSoftMaskGraphicsState(); }

 private:
  const GOTransparencyState& ReadTransparency() const {
    return *static_cast<const Holder*>(this)->GetTransparencyState();
  }
  GOTransparencyState& WriteTransparency() { return static_cast<Holder*>(this)->ChangeTransparencyState(); }
};
