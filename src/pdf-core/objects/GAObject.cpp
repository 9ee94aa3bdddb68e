/*
 * Operations that swap the object behind a handle for another: a copy, a converted form, a fresh
 * read or an equal object already in a document. Only the handle they are called on changes; other
 * handles keep the old object. Cloning and conversion go to the implementation, lookups to a
 * document's factory.
 */
#include "pdf-core/objects/GAObject.h"

#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectFactory.h"

GADoc GAObject::GetDoc() const { return imp_->GetDoc(); }

void GAObject::ReplaceWithCopy(GACloneStrategy& strategy, const GADoc& target) {
  *this = imp_->Clone(strategy, target);
}

bool GAObject::CopyIntoDoc(const GADoc& target, bool wantInline) {
  if (IsNull()) return false;
  // Conversion already builds the new object for the target, so no clone follows it.
  if (IsInline() != wantInline) {
    ConvertStorage(wantInline ? kGAInline : kGADirect, target);
    return true;
  }
  if (GetDoc() == target) {
    // Within one document an indirect object needs no copy; a direct or inline one is cloned even
    // there.
    if (IsIndirect()) return false;
    GAShallowCloneStrategy strategy;
    ReplaceWithCopy(strategy, target);
    return true;
  }
  GADeepCloneStrategy strategy;
  ReplaceWithCopy(strategy, target);
  return true;
}

void GAObject::Refetch() {
  const GAObjRef ref{GetObjectNumber(), static_cast<std::uint16_t>(GetGeneration())};
  *this = GetDoc().GetObjectFactory().RefetchObject(ref);
}

void GAObject::UseEquivalent() {
  // Direct bools, numbers and names are not looked up. An empty handle stops here too, before
  // GetDoc would dereference it.
  if (!IsIndirect() && !Is(kGAString | kGAArray | kGADict | kGAStream)) return;
  const GAObject known = GetDoc().GetObjectFactory().FindEquivalent(*this);
  if (known.IsValid()) *this = known;
}

void GAObject::CopyToDocReusing(GACloneStrategy& strategy, const GADoc& target) {
  if (!IsIndirect()) {
    ReplaceWithCopy(strategy, target);
    return;
  }
  const GAObject known = target.GetObjectFactory().FindEquivalent(*this);
  if (known.IsValid()) {
    *this = known;
    return;
  }
  // The copy may match where the original did not, since the strategy decides about its children.
  ReplaceWithCopy(strategy, target);
  UseEquivalent();
}

void GAObject::ConvertStorage(std::int32_t mode, const GADoc& target) {
  // Modes 0 and 1 both count as not inline, so a direct object asked to become indirect stays
  // direct.
  if (IsInline() == (mode == kGAInline)) return;
  GAConversionMap converted;
  *this = imp_->ConvertKind(mode, target, converted);
}
