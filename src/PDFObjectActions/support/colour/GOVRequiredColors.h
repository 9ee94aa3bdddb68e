#pragma once

#include <optional>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GrSnapColor.h"

class GOShadingResource;
class GOVFields;

// The few inks with which a job is to be printed: the settings of the selector, the check and the fix of colour sets.
struct GOVRequiredColors {
  // The space of images, and of gradients that have other inks than those of the set; from 0 on it is the index of a
  // spot colour among `colors`.
  static constexpr std::int32_t kGrayImages = -1, kCMYKImages = -2;
  // Gray where black is allowed: for gradients that nobody chose a space for.
  static constexpr std::int32_t kInksOfSet = -3;

  // Every colour is allowed while the set is empty and black is not in it. Shading patterns and coloured tiling
  // patterns always are: what they paint is judged by itself. So are "All", in which marks are on every plate that
  // there is, and "None". "Black" by its name is black.
  bool AllowsColor(const GOColor& color) const;
  // Whether a colour of several inks uses only one of the set: flattened pages name all inks around it, and leave the
  // others empty.
  bool AllowsMixture(const GOColor& color) const;
  bool IsLimited() const { return allowBlack || !colors.IsEmpty(); }
  bool AllowsImageSpace(const GOColorSpaceResource& space) const;
  bool AllowsGradient(const GOShadingResource& shading) const;
  // The same for the image or the gradient with which a side is painted.
  bool AllowsSpaceOf(const GOVPaints& paints, GOVSide side) const;
  const GrSnapColor* GetImageColor() const;  // null unless `images` is an index
  bool WantsGrayImages() const { return images == kGrayImages || (images == kInksOfSet && allowBlack); }
  const GrSnapColor* FindSpot(const GBuffer& name) const;  // null when the set has none of this name
  // The same tint of the same ink as the set defines it. Nothing for a colour of other inks, or of several.
  std::optional<GOColor> FindSameInk(const GOColor& color, GODocument& document) const;
  // For who checks and changes all but images: `images` then only tells the space of gradients.
  void LeaveImagesOut() { images = GetGradientsWithoutImages(images, !colors.IsEmpty()); }
  static std::int32_t GetGradientsWithoutImages(std::int32_t images, bool hasColors) {
    return images == kGrayImages && hasColors ? kInksOfSet : images;
  }

  void Fields(GOVFields& f);

  bool allowBlack = true;
  GrSnapColor::Set colors;
  std::int32_t images = kGrayImages;
};
