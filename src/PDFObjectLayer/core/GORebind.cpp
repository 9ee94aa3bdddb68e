/*
 * Finds a used resource's replacement by cloning it through the strategy's map, and records the
 * result.
 */
#include "PDFObjectLayer/core/GORebind.h"

#include "PDFObjectLayer/core/GOCloneStrategies.h"

GSharedObject<GOResource> GOResolveReplacement(GOProcessingStrategy& strategy, GOResource& old) {
  const GAKeepModifiedScope keepModified(old.GetObject().GetDoc());  // whoever takes the copy changes the document
  GOCloneStrategyReplaceRes follow(strategy.GetReplacementMap(), old.GetObject().GetDoc());
  const GSharedObject<GOResource> replacement = follow.CloneResource(GSharedObject<GOResource>(&old));
  // Without forgetting, so the old resource is not visited again; no replacement leaves the map
  // alone.
  if (replacement) strategy.AddReplacement(old, *replacement, false);
  return replacement;
}
