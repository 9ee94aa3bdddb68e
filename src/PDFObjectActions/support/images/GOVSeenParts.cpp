/*
 * Finds boxes around what masks let show, by two separate routes. For a picture, the samples of
 * its mask are scanned once and the box is kept in the unit square, to be mapped anew for each
 * placement. For soft masks of the graphics state, a given box is cut by the element's own mask
 * and then by those of the surrounding forms, from the innermost outwards. In both, a failed read
 * is remembered and hides nothing.
 */
#include "PDFObjectActions/support/images/GOVSeenParts.h"

#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

namespace {

// Image rows run downwards but the unit square upwards, so the vertical edges are turned over. If
// a mask of 10 by 10 shows columns 2 to 4 in rows 1 to 3, right and bottom end one past the last,
// at 5 and 4, and the box is 0.2, 0.6, 0.5, 0.9.
GRect FindSeenPart(const GOImageResource& mask) {
  constexpr double kFaint = 0.02;  // as the noise of JPEG
  GOImageFilterSource source(mask);
  const auto [width, height] = source.GetSize();
  const bool isStencil = source.IsImageMask();
  std::int32_t left = width, right = 0, top = height, bottom = 0, x = 0, y = 0;
  for (GTable<double> values; source.ReadRow(values, width);) {
    for (const double value : values) {
      // A stencil paints where its sample is 0, while a soft mask lets more through the higher its
      // value.
      if (isStencil ? value == 0 : value > kFaint) {
        left = std::min(left, x);
        right = std::max(right, x + 1);
        top = std::min(top, y);
        bottom = y + 1;
      }
      if (++x == width) x = 0, ++y;
    }
  }
  if (y < height) return GOVBounds::kEverywhere;  // the data break off
  if (left >= right) return {};
  const auto part = [](double pixels, double side) { return pixels / side; };
  return {part(left, width), 1 - part(bottom, height), part(right, width), 1 - part(top, height)};
}

// From a colour that counts as transparent, as in pictures that were GIF or PNG files, or from opacity among the data.
GSharedObject<GOImageResource> MakeMaskImage(const GOImageResource& picture) {
  const GAKeepModifiedScope keepModified(picture.GetObject().GetDoc());
  const GSharedObject<GOImageResource> stencil = picture.CreateStencilFromColorMask();
  return stencil ? stencil : picture.CreateSoftMaskFromData();
}

}  // namespace

GRect GOVSeenParts::Find(const GOElement& element, const GMatrix& fromContent) {
  const auto* const picture = dynamic_cast<const GOImage*>(&element);
  if (!picture) return GOVBounds::kEverywhere;
  GSharedObject<GOImageResource> mask = GOVGetMaskImage(*picture);
  // Pictures that share a mask share its entry; one without a mask is filed under its own object,
  // since its transparency comes from its own data.
  const GAObject& key = (mask ? *mask : picture->GetImageResource()).GetObject();
  // The entry starts as everywhere, so a mask that fails halfway keeps that answer and isn't tried
  // again.
  const auto entry = ofMasks_.try_emplace(key, GOVBounds::kEverywhere);
  GRect& seen = entry.first->second;
  if (entry.second) {
    GTry([&] {
      if (!mask) mask = MakeMaskImage(picture->GetImageResource());
      if (mask) seen = FindSeenPart(*mask);
    });
  }
  return seen.IsEmpty() || seen.IsUnbounded() ? seen : GRect(seen).Transform(picture->GetMatrix().Then(fromContent));
}

GRect GOVSeenParts::CutToMasks(const GOElement& element, const GRect& box) {
  constexpr double kRounding = 0.1;
  GRect seen = box;
  GMatrix toContent;  // from that of the masked object
  const auto cut = [&](const GOElement& masked) {
    const GSharedObject<GOSoftMaskDict> mask = masked.GetSoftMask();
    if (!mask || seen.IsEmpty()) return;
    const auto [found, isNew] = areas_.try_emplace(mask->GetDict());
    if (isNew) GTry([&, &area = found->second] { area = GOVReadMaskedArea(*mask); });
    const std::optional<GOVMaskedArea>& area = found->second;
    if (!area) return;
    const GMatrix toBox = masked.GetSoftMaskMatrix().Then(toContent);
    const auto map = [&](GRect part) { return part.IsUnbounded() ? part : part.Transform(toBox); };
    // A box that lies only partly in the hidden area stays whole, which errs towards showing.
    if (!area->hidden.IsEmpty() && GOVBoxTests::IsInside(seen, map(area->hidden), kRounding)) {
      seen = GRect();
    } else if (area->clip) {
      seen = GOVBounds::Cut(seen, map(area->clip->GetBounds(kGOContentSpace)));
    }
  };
  cut(element);
  const GOForm* last = nullptr;
  const auto forms = GOContextStack::GetForms();
  for (auto form = forms.rbegin(); form != forms.rend(); ++form) {
    // Taking the same form twice in a row would undo its placement twice.
    if (*form == std::exchange(last, *form)) continue;  // it is measured while it is being visited
    // The inverse leads from the form's surroundings into its content, and the matrix gathered so
    // far leads on from there to the element's.
    toContent = (*form)->GetPlacementMatrix().GetInverse().Then(toContent);
    cut(**form);
  }
  return seen;
}
