/*
 * Removes the GTS_XID entries of streams when they, or anything they refer to directly or through
 * others, have changed. A scan finds the streams that have one, a walk down their references notes
 * who uses what and which objects changed, and a walk back up from those drops the identifiers it
 * meets.
 */
#include "pdf-core/native/GAXObjectIdentifiers.h"

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

#include "pdf-core/native/GANativeObjectFactory.h"

void GADropXObjectIdentifier(const GADict& dict) {
  // Without GTS_XID the other two entries stay.
  if (!dict.Contains("GTS_XID"_name)) return;
  for (const GInternedName* key : {&"GTS_XID"_name, &"GTS_Scope"_name, &"GTS_Env"_name}) dict.Remove(*key);
}

void GADropOldXObjectIdentifiers(GANativeObjectFactory& factory) {
  if (!factory.HasXObjectIdentifiers()) return;
  std::vector<GAObjRef> refs, identified;
  factory.GetXRef().GetTableAsRead().GetInUseObjects(refs);
  factory.GetChangedObjects(refs);  // now each stands there once
  const auto take = [&](GAObjectNativeImp& object) {
    // The order of refs carries over to identified, and the binary search below needs it sorted.
    if (GANativeObjectFactory::HasXObjectIdentifier(object)) identified.push_back(object.GetRef());
  };
  for (const GAObjRef& ref : refs) {
    if (factory.GetXRef().IsObjectCompressed(ref)) continue;  // no stream
    if (factory.IsLoaded(ref)) {
      take(*factory.Load(ref));
    } else {
      factory.ReadUnloaded(ref, take);
    }
  }

  // From these down to all that they draw with, then from what changed there back up.
  std::unordered_set<GAObjRef> seen(identified.begin(), identified.end());
  std::vector<GAObjRef> stack = identified, changed, below;
  std::vector<std::pair<GAObjRef, GAObjRef>> uses;  // the object that is used, and the one that refers to it
  while (!stack.empty()) {
    const GAObjRef ref = stack.back();
    stack.pop_back();
    const GAObjectNativeImp* object = factory.Load(ref);
    if (!object) continue;
    if (object->IsChanged()) changed.push_back(ref);
    below.clear();
    object->CollectReferences(below);
    for (const GAObjRef& used : below) {
      // Noted even if the object was seen before, since the way up needs every user.
      uses.emplace_back(used, ref);
      if (seen.insert(used).second) stack.push_back(used);
    }
  }
  std::sort(uses.begin(), uses.end());
  // The set now serves the way up and stops it at cycles. If A uses B and B uses a changed C, it
  // goes from C to B to A.
  for (seen.clear(); !changed.empty();) {
    const GAObjRef ref = changed.back();
    changed.pop_back();
    if (!seen.insert(ref).second) continue;
    if (std::binary_search(identified.begin(), identified.end(), ref))
      GADropXObjectIdentifier(GAStream::FromObject(factory.GetObject(ref)).GetDict());
    for (auto use = std::lower_bound(uses.begin(), uses.end(), std::pair(ref, GAObjRef()));
         use != uses.end() && use->first == ref; ++use) {
      changed.push_back(use->second);
    }
  }
}
