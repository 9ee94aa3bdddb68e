/*
 * Keeps the state that painting shares from band to band: the streams that are open, the regions
 * that are lent out, and results worth keeping. Nesting and Region are guards: their constructors
 * take the next place on a stack and their destructors free the last one, so they have to end in
 * the reverse order of their creation.
 */
#include "renderer/painting/GprRendering.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "renderer/GprException.h"

GprRendering::Nesting::Nesting(GprRendering& rendering, const void* stream, bool isSoftMask) : rendering_(rendering) {
  constexpr std::size_t kDeepestNesting = 100;
  bool usesItself = rendering.openStreams.size() > kDeepestNesting, isInPicture = true;
  // Goes from the innermost stream outwards. Ordinary content clashes with an equal stream up to
  // and including the nearest open mask, a mask with an equal open mask at any depth.
  for (auto open = rendering.openStreams.rbegin(); open != rendering.openStreams.rend(); ++open) {
    usesItself |= open->stream == stream && (isSoftMask ? open->isSoftMask : isInPicture);
    isInPicture &= !open->isSoftMask;
  }
  // Has to come before the push: no destructor runs after a constructor that throws, so nothing
  // would take the entry off again.
  if (usesItself) throw GprSimpleException(GprCode::kUsesItself);
  rendering.openStreams.push_back({stream, isSoftMask});
}

// Adding to the end of a deque leaves references to its elements valid, so regions still held
// further out survive this.
GprRendering::Region::Region(GprRendering& rendering)
    : rendering_(rendering),
      region_(rendering.regionsInUse < rendering.regions.size() ? rendering.regions[rendering.regionsInUse]
                                                                : rendering.regions.emplace_back()) {
  ++rendering.regionsInUse;
  region_.Clear();
}

GprRendering::GprRendering(const GprInkSet& inks, bool glyphBoxFallback)
    : missingGlyphs(glyphBoxFallback ? GprGlyphCache::kBecomesFrame : GprGlyphCache::kFails), colors(inks) {}

void GprRendering::BeginBand() {
  budget.Restart();
  images.BeginBand();
  lastSoftMask = {};
}

void GprRendering::Abandon() {
  images.Clear();
  lastSoftMask = {};
}

bool GprRendering::IsHiddenByLayers(const GOContentObject& object) {
  GODocument& document = *GOContextStack::GetCurrentDocument();
  GOOCProperties* const layers = document.GetOCProperties();
  if (!layers) return false;
  if (!layerStates) layers->GetPrintedStates(layerStates.emplace());
  GOOCGroupList conditions;
  GOCollectObjectOC(document, object, conditions);
  return !conditions.AreVisible(*layerStates);
}
