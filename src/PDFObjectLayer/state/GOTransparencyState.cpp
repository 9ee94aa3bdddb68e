/*
 * Implements the transparency and device parameters of a state, mainly where a setter has to keep
 * several fields in agreement. The soft mask, its matrix and the "None" flag change together
 * through SetSoftMaskWithMatrix. Transfer functions and halftones are brought to one form on the
 * way in, so that readers find an empty table or the null object for the device's own.
 */
#include "PDFObjectLayer/state/GOTransparencyState.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/functions/GOHalftone.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

namespace {

void CloneStateFunction(GSharedObject<GOFunction>& function, GOCloneStrategy& strategy) {
  if (!function) return;
  const GAObject copy = strategy.CopySharedObject(function->GetObject());
  // An unchanged object keeps its function, which source and copy then share; a new one is made
  // only when the strategy answers with another object.
  if (copy != function->GetObject()) function = GOObjectFactory::GetInstance()->CreateFunction(copy);
}

}  // namespace

GOTransparencyState::GOTransparencyState() : blendModes_{"Compatible"_name}, halftone_(GANull()) {}
GOTransparencyState::GOTransparencyState(const GOTransparencyState& other) = default;

GOTransparencyState::GOTransparencyState(const GOTransparencyState& source, GOCloneStrategy& strategy)
    : GOTransparencyState(source) {
  softMask_ = strategy.CloneSoftMask(softMask_);
  CloneStateFunction(blackGeneration_, strategy);
  CloneStateFunction(undercolorRemoval_, strategy);
  for (GSharedObject<GOFunction>& function : transferFunctions_) CloneStateFunction(function, strategy);
  halftone_ = strategy.CopySharedObject(halftone_);
}

GOTransparencyState::~GOTransparencyState() = default;

const GInternedName& GOTransparencyState::GetBlendMode() const {
  // Static because the result is a reference, which has to outlive the call when the list is
  // empty.
  static const GInternedName none;
  return blendModes_.IsEmpty() ? none : blendModes_[0];
}

bool GOTransparencyState::IsOpaque() const {
  const GInternedName& mode = GetBlendMode();
  // Only the first blend mode counts: a list of Normal and Multiply passes, the reverse order does
  // not. The alphas are compared exactly, so 0.999 is not opaque.
  return fillAlpha_ == 1 && strokeAlpha_ == 1 && !softMask_ &&
         (mode == GOBlendModeName::kNormal || mode == GOBlendModeName::kCompatible);
}

void GOTransparencyState::SetSoftMask(const GSharedObject<GOSoftMaskDict>& mask, const GOGraphicsState& state) {
  SetSoftMaskWithMatrix(mask, state.GetMatrix());
  // The matrix stays in this record, but the state goes to the mask that all users share, so the
  // last one to set it decides in which colours and text parameters the group is drawn.
  if (softMask_) softMask_->SetInitialGraphicsState(state);
}

void GOTransparencyState::SetSoftMaskWithMatrix(const GSharedObject<GOSoftMaskDict>& mask, const GMatrix& matrix) {
  // An empty mask given here means that nothing was said about masks, which differs from "None".
  softMaskNone_ = false;
  softMaskMatrix_ = mask ? matrix : GMatrix();
  softMask_ = mask;
}

void GOTransparencyState::SetSoftMaskNone() {
  SetSoftMaskWithMatrix({}, {});
  // Has to follow the call above, which clears the flag.
  softMaskNone_ = true;
}

void GOTransparencyState::SetSoftMaskMatrix(const GMatrix& matrix) {
  if (softMask_) softMaskMatrix_ = matrix;
}

const GOGraphicsState& GOTransparencyState::GetSoftMaskGraphicsState() const {
  // The reference points into the mask when there is one, so it must not be kept longer than the
  // mask.
  return softMask_ ? softMask_->GetInitialGraphicsStateRef() : GOGraphicsState::GetDefaultInstance();
}

void GOTransparencyState::SetBlackGeneration(const GSharedObject<GOFunction>& function) { blackGeneration_ = function; }
void GOTransparencyState::SetUndercolorRemoval(const GSharedObject<GOFunction>& function) {
  undercolorRemoval_ = function;
}

void GOTransparencyState::SetTransferFunction(const GSharedObject<GOFunction>& function) {
  // An empty handle gives an empty table, not a table with one empty handle, so a count of 0 is
  // enough to recognise the device's own.
  transferFunctions_ = function ? GOTransferFunctions{function} : GOTransferFunctions();
}

void GOTransparencyState::SetTransferFunctions(const GOTransferFunctions& functions) {
  const std::int32_t count = functions.GetCount();
  // With 2, 3 or 5 functions the table set before stays in force.
  if (count > 1 && count != kTransferFunctionCount) return;
  if (count > 1 && std::any_of(functions.begin() + 1, functions.end(), [](const auto& f) { return f.Get(); })) {
    transferFunctions_ = functions;
  } else {
    SetTransferFunction(count > 0 ? functions[0] : nullptr);
  }
}

void GOTransparencyState::SetHalftone(const GAObject& halftone) {
  halftone_ = halftone.IsNull() || halftone.Is(kGAName) ? GANull() : halftone;
}

GSharedObject<GOHalftone> GOTransparencyState::GetHalftoneResource() const {
  return GOObjectFactory::GetInstance()->GetHalftone(halftone_);
}

// The whole object: the dictionary of a stream alone would lose the thresholds.
void GOTransparencyState::SetHalftoneResource(const GSharedObject<GOHalftone>& halftone) {
  SetHalftone(halftone ? halftone->GetObject() : GANull());
}
