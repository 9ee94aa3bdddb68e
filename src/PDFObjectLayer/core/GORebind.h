#pragma once

#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/resources/GOResource.h"

// Lowers the strategy's replaced flag on every way out.
class GOReplacedFlagScope : GNonCopyable {
 public:
  explicit GOReplacedFlagScope(GOProcessingStrategy& strategy) : strategy_(strategy) {}
  ~GOReplacedFlagScope() { strategy_.ClearReplacedFlag(); }

 private:
  GOProcessingStrategy& strategy_;
};

// What stands in the place of a resource that was replaced, itself or in one of its parts. The strategy remembers it.
GSharedObject<GOResource> GOResolveReplacement(GOProcessingStrategy& strategy, GOResource& old);

// Patterns and Type 3 fonts, which are changed by what is drawn in them.
inline bool GOHasDrawings(const GOResource& resource) {
  return resource.IsKind(GOObjectKind::kTilingColorSpace) ||
         resource.IsKind(GOObjectKind::kUncoloredTilingColorSpace) || resource.IsKind(GOObjectKind::kType3FontResource);
}

// The second half of GORebind, for those who have let the resource accept the visitor in a way of their own.
template <class R, class F>
void GOTakeReplacement(GOProcessingStrategy& strategy, const GOSelectable& user, R& now, F&& set) {
  if (!strategy.HasReplacements()) return;
  const GOReplacedFlagScope scope(strategy);
  const GSharedObject<GOResource> replacement = GOResolveReplacement(strategy, now);
  R* const typed = dynamic_cast<R*>(replacement.Get());
  if (!typed || !user.IsSelected()) return;
  set(GSharedObject<R>(typed));
  strategy.RequestRestart();
}

// How an element, a clip or a mark shows a visitor a resource that it uses (`now`, which may be null). The resource is
// visited once a run. When it was replaced, now or earlier, and the user is selected, `set` gets the replacement as a
// GSharedObject<R>; it has to store it and mark the content as modified. Failures pass on.
// A fix meets drawings where the first selected object uses them: nobody else would take what it changes, and its
// findings would name the wrong object.
template <class R, class F>
void GORebind(GOVisitor& visitor, const GOSelectable& user, R* now, F&& set) {
  if (!now || (GOHasDrawings(*now) && visitor.NeedsWholeContents() && !user.IsSelected())) return;
  GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  const GSharedObject<R> held(now);
  strategy.ClearReplacedFlag();  // one left by somebody else says nothing about this resource
  const GOReplacedFlagScope scope(strategy);
  strategy.ReplaceObject(now, visitor);
  GOTakeReplacement(strategy, user, *now, set);
}

// What elements ask before they show a visitor their clip, and their colour spaces.
inline bool GOWantsClips(GOVisitor& visitor) {
  return visitor.GetProcessingStrategy().AcceptsTypes(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kClippingObjects));
}
inline bool GOWantsColorSpaces(GOVisitor& visitor) {
  constexpr GOObjectTypeSet kKinds = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kColorSpaces) |
                                     GOObjectTypeSet::Of(GOObjectKind::kPatternResource) |
                                     GOObjectTypeSet::Of(GOObjectKind::kTilingPatternContent);
  return visitor.GetProcessingStrategy().AcceptsTypes(kKinds);
}
