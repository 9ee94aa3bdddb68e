/*
 * Starts from a fresh default state and copies in only the records that may pass inward, so
 * whatever is not named here, such as the clip, keeps its default.
 */
#include "PDFObjectLayer/state/GONestedState.h"

#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

GOGraphicsState GOMakeNestedState(const GOGraphicsState& outer, GONesting nesting) {
  GOGraphicsState state;
  state.SetLineState(outer.GetLineState());
  state.SetColorState(outer.GetColorState());
  state.SetTextState(outer.GetTextState());
  if (nesting == GONesting::kSoftMask) return state;
  state.SetTransparencyState(outer.GetTransparencyState());
  // Not "None", which inside would end the mask under which the content is drawn.
  if (state.GetSoftMask()) state.ChangeTransparencyState().SetSoftMaskWithMatrix(nullptr, GMatrix());
  if (nesting == GONesting::kGroup) {
    // These setters write through a copy of the shared record, so outer keeps its own values.
    state.SetBlendMode("Normal"_name);
    state.SetFillAlpha(1);
    state.SetStrokeAlpha(1);
  }
  return state;
}
