/*
 * Defines how state records are copied, changed and destroyed. A plain copy goes on sharing fonts
 * and colour spaces with its source, while a copy with a strategy passes them through it, as
 * cloning needs.
 */
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOColorState.h"
#include "PDFObjectLayer/state/GOTextState.h"

GOStateRecord::~GOStateRecord() = default;
// Called when the last GOStateRef lets go. The virtual destructor lets this base delete the whole
// derived record, which must have come from new, as it does in Make.
void GOStateRecord::Destroy() { delete this; }

GOColorState::GOColorState() : stroke_(GOColor::Gray(0)), fill_(GOColor::Gray(0)) { SetInherited(); }
GOColorState::GOColorState(const GOColorState& source, GOCloneStrategy& strategy)
    : stroke_(source.stroke_, strategy), fill_(source.fill_, strategy) {}

void GOColorState::SetStrokeColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  stroke_.SetColorSpace(space);
}
void GOColorState::SetFillColorSpace(const GSharedObject<GOColorSpaceResource>& space) { fill_.SetColorSpace(space); }
void GOColorState::SetStrokeColorValue(std::unique_ptr<GOColorValue> value) { stroke_.SetValue(std::move(value)); }
void GOColorState::SetFillColorValue(std::unique_ptr<GOColorValue> value) { fill_.SetValue(std::move(value)); }

GOTextState::GOTextState() = default;
GOTextState::GOTextState(const GOTextState& other) = default;
// The plain copy brings over all the numbers, so only the font is left to go through the strategy.
GOTextState::GOTextState(const GOTextState& source, GOCloneStrategy& strategy) : GOTextState(source) {
  font_ = strategy.CloneResourceOf(font_);
}
GOTextState::~GOTextState() = default;

void GOTextState::SetFont(const GSharedObject<GOFontResource>& font) { font_ = font; }
