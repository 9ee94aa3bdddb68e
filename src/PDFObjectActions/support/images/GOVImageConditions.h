#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"

class GOImageResource;
class GOVFields;

// What the selectors and the checks of images ask alike.

// A mask, or one component of one bit.
bool GOVIsOneBitImage(const GOImageInterface& image);
// What masks it, softly or not; null when that is no image.
GSharedObject<GOImageResource> GOVGetMaskImage(const GOImageInterface& image);
// The sides along which an image has a single pixel, and with it its mask: it is plain there, as rules of Ghostscript,
// spacers of web pages and strips of gradients are. No resolution or scaling along such a side could be wrong.
struct GOVPlainSides {
  explicit GOVPlainSides(const GOImageInterface& image);

  bool isWidthPlain, isHeightPlain;
};
// On the page, with that of the other side for a plain one; nothing when both are plain.
std::optional<GOImageResolution> GOVGetTellingResolution(const GOImageInterface& image);

// A condition on the resolution at which images of a kind are placed. The numbers are stored.
struct GOVResolutionCondition {
  enum ImageKind : std::int32_t { kAnyImage, kColorOrGray, kOneBit };
  // The first two look at the lower of an image's two resolutions, the next two at the higher. The ranges ask whether
  // those two reach into them; one of them that is equal is enough.
  enum Relation : std::int32_t { kLess, kAtMost, kMore, kAtLeast, kStrictlyBetween, kBetween, kEqual, kNotEqual };

  bool Admits(const GOImageInterface& image) const;
  // Within half a pixel for each inch.
  bool HoldsFor(const GOImageResolution& resolution) const;
  // The one of the two that decides.
  double Pick(const GOImageResolution& resolution) const;
  bool IsRange() const { return relation == kStrictlyBetween || relation == kBetween; }
  // Of a relation that is no range.
  GComparatorBase::Operator GetOperator() const;
  // The texts have the kind, the relation and the limits as their arguments.
  GString Describe(const GText& withLimit, const GText& withRange) const;

  ImageKind kind;
  Relation relation;
  std::int32_t limit, upperLimit;
};

// A set of filters as it is stored: a bit for each GAFilterType.
struct GOVFilterSet {
  // Fixes of images change filters, and so do those of all streams.
  static constexpr std::uint32_t kZones = GOVCertify::kRenderingContent | GOVCertify::kDocumentEncoding;
  static constexpr std::uint32_t kUnknown = 1 << 9;
  static constexpr std::uint32_t kOnlyThese = 1u << 31;  // an image must have no others
  static constexpr std::uint32_t BitOf(std::int32_t type) {
    return type >= 0 && type <= kGAJPXFilter ? 1u << type : type == kGANoFilter ? kUnknown : 0;
  }

  // An empty set stands for images without filters.
  bool Matches(const GTable<GAFilter>& filters) const;
  // Those of the image when they match, else if asked those of its soft mask; false when neither do.
  bool FindMatch(const GOImageInterface& image, GTable<GAFilter>& filters) const;

  void Fields(GOVFields& f, const char* bitsKey, const char* softMasksKey);

  std::uint32_t bits;
  bool withSoftMasks;
};
