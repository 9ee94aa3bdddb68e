/*
 * Resolves the elements of the two kinds of array into colour spaces on first use and keeps them
 * in mutable handles. The underlying element of an uncoloured pattern can be a plain space or a
 * Pattern space around one: GetBaseSpace unwraps it, and GetPatternColorSpace wraps it where
 * needed. Rendering and comparison go through the base space, so both forms give the same result.
 */
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"

#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GADoc.h"

namespace {

enum UncoloredElement : std::int32_t { kPatternAt = 1, kUnderlyingAt };

// The strategy carries out the visit, and a part that is absent is skipped.
void VisitOnce(const GOColorSpaceRef& space, GOVisitor& visitor) {
  if (space) visitor.GetProcessingStrategy().ReplaceObject(space.Get(), visitor);
}

}  // namespace

GOColorSpaceRef GOTilingBaseSpace::GetBaseSpace() const {
  // An empty result looks like one not yet read, so a link that leads to nothing is resolved again
  // on each call.
  if (!base_) base_ = ResolveLink(GetArray().GetAt(1));
  return base_;
}

void GOTilingBaseSpace::VisitParts(GOVisitor& visitor) { VisitOnce(GetBaseSpace(), visitor); }

void GOUncoloredTilingColorSpace::VisitParts(GOVisitor& visitor) {
  VisitOnce(GetPattern(), visitor);
  VisitOnce(GetUnderlyingSpace(), visitor);
}

GSharedObject<GOTilingColorSpace> GOUncoloredTilingColorSpace::GetPattern() const {
  if (!pattern_) {
    const GAObject stream = GetArray().GetAt(kPatternAt);
    if (stream.Is(kGAStream)) pattern_ = GOObjectFactory::GetInstance()->CreateColorSpace(stream);
  }
  // The factory decides what the stream becomes; if that is another kind of space, the result is
  // null.
  return GSharedObject<GOTilingColorSpace>(pattern_ ? pattern_->As<GOTilingColorSpace>() : nullptr);
}

GOColorSpaceRef GOUncoloredTilingColorSpace::GetUnderlyingSpace() const {
  if (!underlying_) underlying_ = ResolveLink(GetArray().GetAt(kUnderlyingAt));
  return underlying_;
}

void GOUncoloredTilingColorSpace::SetUnderlyingSpace(const GOColorSpaceResource& space) {
  SetElement(kUnderlyingAt, space.GetObject());
  // Both handles derive from the old element and would go on answering with it. The new space is
  // read back from the array, as the argument may belong to another document.
  underlying_.Reset();
  patternSpace_.Reset();
}

GOColorSpaceRef GOUncoloredTilingColorSpace::GetPatternColorSpace() const {
  const GOColorSpaceRef underlying = GetUnderlyingSpace();
  // A space that is already [/Pattern base] is returned as it is, so it is never wrapped twice;
  // DeviceRGB becomes [/Pattern /DeviceRGB].
  if (!underlying || underlying->GetFamily() == kTilingBase) return underlying;
  if (!patternSpace_) {
    patternSpace_ = GOObjectFactory::GetInstance()->CreatePatternSpace(GetObject().GetDoc(), *underlying);
  }
  return patternSpace_;
}

// An Indexed space stays what it is: the values are its indices.
GOColorSpaceRef GOUncoloredTilingColorSpace::GetBaseSpace() const {
  const GOColorSpaceRef underlying = GetUnderlyingSpace();
  return underlying && underlying->GetFamily() == kTilingBase ? underlying->GetBaseSpace() : underlying;
}

GOColorSpaceRef GOUncoloredTilingColorSpace::GetRenderingSpace() const {
  const GOColorSpaceRef base = GetBaseSpace();
  return base ? base->GetRenderingSpace() : nullptr;
}

bool GOUncoloredTilingColorSpace::IsEqual(const GOColorSpaceResource& other) const {
  const auto* that = other.As<GOUncoloredTilingColorSpace>();
  // Settles two cases before any part is read: another kind of space gives false, the same object
  // true.
  if (!that || that == this) return that != nullptr;
  // A missing part equals nothing, not even another missing one.
  const auto same = [](const GOColorSpaceRef& a, const GOColorSpaceRef& b) { return a && b && a->IsEqual(*b); };
  try {
    return same(GetPattern(), that->GetPattern()) && same(GetBaseSpace(), that->GetBaseSpace());
  } catch (const GAException&) {
    // Parts that can't be read make the spaces unequal, and the comparison itself doesn't fail.
    return false;
  }
}

// The object here is an array, so the dictionary is that of the pattern's stream inside it.
GADict GOUncoloredTilingColorSpace::GetDict() const { return GetArray().GetStreamAt(kPatternAt).GetDict(); }

GRect GOUncoloredTilingColorSpace::GetBBox() const {
  const GSharedObject<GOTilingColorSpace> pattern = GetPattern();
  return pattern ? pattern->GetBBox() : GRect();
}
