/*
 * Replaces gradients by what a given conversion makes of them, and remembers the outcome so that
 * objects with the same gradient share it. Change() takes a shading element straight to the
 * outcomes by shading, and the pattern colours of other elements through Find(), which looks by
 * pattern first and by shading after that. OutcomesFor() keeps apart what was converted under
 * different rendering intents, black generations or undercolour removals. A path with a
 * function-based gradient may get a copy cut to its own box, which later paths share only if they
 * lie inside that box.
 */
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingImp.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Around all that the element paints, with the pixels that its edges touch, and what large ones may get as bleed later.
GRect BoxInShading(const GOElement& element, const GOShadingColorSpace& pattern) {
  constexpr double kLeast = 2, kMost = 10, kShare = 15;
  const GRect box = element.GetBoundingBox(kGOUserSpace);
  // A fifteenth of the longer side, between 2 and 10 units: a box of 60 by 30 grows by 4 on each
  // side, one of 300 by 90 by 10 instead of 20.
  const double edge = std::clamp(std::max(box.GetWidth(), box.GetHeight()) / kShare, kLeast, kMost);
  return GRect{box.x0 - edge, box.y0 - edge, box.x1 + edge, box.y1 + edge}.Transform(
      pattern.GetMatrix().Then(GOContextStack::GetUserMatrix()).GetInverse());
}

// Browsers make a gradient as large as the page where no clip is around the object: its samples would be many, and yet
// lie wide apart. A copy that ends with the object; null where that is hardly smaller.
GSharedObject<GOShadingResource> CutTo(const GRect& box, const GOShadingResource& shading) {
  constexpr double kWorthwhile = 0.5;
  const GADict dict = GADict::FromObject(shading.GetObject());
  const GTable<double> domain = shading.GetImplementation()->GetDomain();
  // A background would show wherever the smaller domain ends, though the gradient goes on there.
  if (domain.GetCount() != 4 || !shading.GetBackground().IsEmpty()) return {};
  GMatrix matrix;
  if (dict.Contains("Matrix"_name)) GAReadMatrixFromArray(dict.GetArray("Matrix"_name), matrix);
  // The domain lists both x limits before the y limits, while GRect takes a corner at a time; the
  // new Domain below goes back to the order of the PDF.
  const GRect whole{domain[0], domain[2], domain[1], domain[3]};
  const GRect part = GRect(box).Transform(matrix.GetInverse()).Intersect(whole);
  // Of a domain of 100 by 100, a part of 50 by 100 is still cut out, and one of 60 by 100 is not.
  if (part.IsEmpty() || part.GetWidth() * part.GetHeight() > kWorthwhile * whole.GetWidth() * whole.GetHeight())
    return {};
  const GAKeepModifiedScope keepModified(dict.GetDoc());
  const GADict copy = GOCopyDict(dict, kGAIndirect);
  copy.Put("Domain"_name, GONewNumbers(dict.GetDoc(), {part.x0, part.x1, part.y0, part.y1}));
  return GOObjectFactory::GetInstance()->GetShadingResource(copy);
}

}  // namespace

GOVGradientMemo::Outcomes& GOVGradientMemo::OutcomesFor(const GOElement& element) {
  // Each page may have a graphics state of its own with the same functions.
  const auto alike = [](const GSharedObject<GOFunction>& a, const GSharedObject<GOFunction>& b) {
    return a == b || (a && b && a->GetObject().IsEquivalent(b->GetObject()));
  };
  for (Outcomes& known : outcomes_) {
    if (known.intent == element.GetRenderingIntent() && alike(known.blackGeneration, element.GetBlackGeneration()) &&
        alike(known.undercolorRemoval, element.GetUndercolorRemoval()))
      return known;
  }
  // The reference points into a vector and goes stale when a later call adds an entry, so finish
  // with it before asking for an element with other conditions.
  return outcomes_.emplace_back(
      Outcomes{element.GetRenderingIntent(), element.GetBlackGeneration(), element.GetUndercolorRemoval(), {}, {}});
}

const GSharedObject<GOShadingResource>& GOVGradientMemo::Outcomes::Find(const GOShadingResource& shading,
                                                                        const Convert& convert) {
  const auto known = shadings.find(shading.GetObject());
  if (known != shadings.end()) return known->second;
  // A null answer is stored too, so a gradient that stays isn't tried again. If `convert` throws,
  // nothing is stored.
  return shadings.emplace(shading.GetObject(), shading.GetImplementation() ? convert(shading) : nullptr).first->second;
}

GOColorSpaceRef GOVGradientMemo::Find(const GOElement& element, const GOShadingColorSpace& pattern,
                                      const Convert& convert) {
  Outcomes& outcomes = OutcomesFor(element);
  const GSharedObject<GOShadingResource> shading = pattern.GetShading();
  // In a tile or a glyph, viewers differ in where the pattern lies, and each place may show another part.
  const bool isPlane = shading->GetShadingType() == GOShadingType::kFunctionBased &&
                       dynamic_cast<const GOPath*>(&element) && GOContextStack::GetSpecialContentDepth() == 0;
  const GRect box = isPlane ? BoxInShading(element, pattern) : GRect();
  const auto known = outcomes.patterns.find(pattern.GetObject());
  if (known != outcomes.patterns.end()) {
    const std::optional<GRect>& part = known->second.part;
    // An outcome without a part holds everywhere, even when it is null. If the first path was
    // converted for x from 0 to 100, one from 50 to 80 shares its result; one from 90 to 140 goes
    // on to the whole gradient, which then serves all later ones.
    if (!part || (isPlane && GOVBoxTests::IsInside(box, *part))) return known->second.converted;
  } else if (const GSharedObject<GOShadingResource> part = isPlane ? CutTo(box, *shading) : nullptr) {
    if (const GSharedObject<GOShadingResource> converted = convert(*part)) {
      const GOColorSpaceRef result = GOPatternWithShading(pattern, *converted);
      // The box is kept as it is, not cut to the domain: outside the domain neither the copy nor
      // the whole gradient paints anything.
      outcomes.patterns.emplace(pattern.GetObject(), Outcomes::Pattern{result, box});
      return result;
    }
  }
  const GSharedObject<GOShadingResource>& converted = outcomes.Find(*shading, convert);
  const GOColorSpaceRef result = converted ? GOPatternWithShading(pattern, *converted) : nullptr;
  // Has to overwrite, since an entry for a part may be there; emplace would leave that one in
  // place.
  outcomes.patterns.insert_or_assign(pattern.GetObject(), Outcomes::Pattern{result, std::nullopt});
  return result;
}

bool GOVGradientMemo::Change(const GOVPaints& paints, GOVSide sides, const Convert& convert) {
  if (auto* const shading = dynamic_cast<GOShading*>(&paints.GetElement())) {
    const GSharedObject<GOShadingResource> old = shading->GetShadingResource();
    const GSharedObject<GOShadingResource> converted =
        sides & kGOVFill ? OutcomesFor(*shading).Find(*old, convert) : nullptr;
    if (converted) shading->SetShadingResource(converted);
    return static_cast<bool>(converted);
  }
  const auto change = [&](GOColor& color, GOVSide) {
    const auto* const pattern = color.GetColorSpace()->As<GOShadingColorSpace>();
    const GOColorSpaceRef converted = pattern ? Find(paints.GetElement(), *pattern, convert) : nullptr;
    if (!converted) return false;
    // Worked out before the assignment below, which replaces the old space and origin. The colour
    // remains a device colour only if it was one and the inks are the same.
    const GOColor::Origin origin =
        GOAreOfSameInk(color.GetColorSpace(), converted) && color.GetOrigin() == GOColor::kDevice ? GOColor::kDevice
                                                                                                  : GOColor::kNamed;
    color = GOColor(converted);
    color.SetOrigin(origin);
    return true;
  };
  return paints.ChangeColors(change, sides) != kGOVNoSide;
}
