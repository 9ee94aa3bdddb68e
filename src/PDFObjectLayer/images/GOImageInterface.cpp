/*
 * Answers what can be derived from the basic questions an image implements, adapts filters to new
 * data, and runs a filter over an image. ApplyFilter takes the cheapest way that will do: the
 * palette alone, then the colour space alone, and only then all samples, drawn from a source
 * through the filter into a sink that SetData or SetDataWithColorSpace reads. FilterAdapter keeps
 * the kind of compression where the new format allows it and falls back to Flate where it does
 * not.
 */
#include "PDFObjectLayer/images/GOImageInterface.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOXObjectErrors.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

using Family = GOColorSpaceResource;

// For callers that cannot go on without a space. GetDefaultDecode does not use it and answers with
// an empty table instead.
GOColorSpaceRef RequireColorSpace(const GOImageInterface& image) {
  const GOColorSpaceRef space = image.GetColorSpace();
  if (!space) throw GOSimpleException(GOCode::kGetImageColorSpace);
  return space;
}

// The format of new data, to which filters are adapted.
struct FilterAdapter {
  // A filter that is none of these four kinds does not depend on the format and is returned as it
  // is.
  GAFilter Adapt(const GAFilter& filter) const {
    GAFilterImp& old = *filter.GetImp();
    if (old.AsDCT()) return AdaptDCT(*old.AsDCT());
    if (old.AsCCITT()) return AdaptFax(*old.AsCCITT());
    if (old.AsFlate()) return AdaptFlate(*old.AsFlate());
    if (old.AsJPX()) return AdaptJPX(*old.AsJPX());
    return filter;
  }

  GAFilter AdaptDCT(const GADCTFilterImp& old) const {
    constexpr std::int32_t kMostComponents = 4, kNotGiven = -1;
    constexpr std::int32_t kLongestSide = 65500;  // libjpeg's own limit
    constexpr std::int64_t kFewPixels = 1000;
    // The limits themselves still pass: four components and a side of 65500 stay JPEG, while 16
    // bits, five components or a side of 65501 turn to Flate.
    if (bits != 8 || components > kMostComponents || std::max(size.width, size.height) > kLongestSide) {
      return GAFlateFilterImp::Create();
    }
    const GAFilter filter =
        GADCTFilterImp::Create(old.decodeColorTransform, size.width, size.height, components, old.quality);
    // A photo with a profile is coded as one without: as plain RGB it would take up to three times the room.
    const auto* const icc = components >= 3 && space ? space->As<GOICCSpace>() : nullptr;
    const GOColorSpaceRef alternate = icc ? icc->GetAlternateSpace() : nullptr;
    const Family::ColorSpaceType model = alternate ? alternate->GetFamily() : family;
    const bool gains = model == Family::kDeviceRGB || model == Family::kDeviceCMYK || model == Family::kCalRGB;
    GADCTFilterImp& adapted = *filter.GetImp()->AsDCT();
    adapted.decodeColorTransform = old.decodeColorTransform;
    // A choice made in the old filter wins. Otherwise the transform is on for RGB and CMYK from
    // 1000 pixels: 40 by 25 gets it, 30 by 30 with its 900 does not.
    adapted.encodeColorTransform =
        old.encodeColorTransform != kNotGiven ? old.encodeColorTransform : gains && size.GetPixelCount() >= kFewPixels;
    return filter;
  }

  GAFilter AdaptFlate(const GAFlateFilterImp& old) const {
    constexpr std::int32_t kFirstPNG = 10, kPaeth = 14;
    // The rows of a PNG name their filters themselves, whatever the number says. Without any, a photo takes twice the
    // room; numbers of palette colors and the bits of line art take less without.
    const bool isPredictable = old.predictor >= kFirstPNG && bits >= 8 && family != Family::kIndexed;
    // Predictor 12 becomes 14 for 8-bit RGB but stays 12 for one-bit or Indexed data, and
    // predictor 2 stays 2 for all.
    return GAFlateFilterImp::Create(isPredictable ? kPaeth : old.predictor, size.width, components, bits);
  }

  GAFilter AdaptFax(const GACCITTFilterImp& old) const {
    // Fax coding knows only black and white, one bit for each pixel.
    if (components != 1 || bits != 1) return GAFlateFilterImp::Create();
    return GACCITTFilterImp::Create(old.k, old.endOfLine, old.encodedByteAlign, size.width, size.height, old.endOfBlock,
                                    old.blackIs1, old.damagedRowsBeforeError);
  }

  GAFilter AdaptJPX(const GAJPXFilterImp& old) const {
    constexpr std::int32_t kLeastBits = 8;        // below them many viewers show white as grey
    constexpr std::int64_t kFewPixels = 64 * 64;  // their details cost little, and are soon lost
    // Some viewers show nothing of more components, and take the second of two for opacity.
    constexpr std::int32_t kMostComponents = 4, kGrayAndOpacity = 2;
    if (bits < kLeastBits || components > kMostComponents || components == kGrayAndOpacity) {
      return GAFlateFilterImp::Create();
    }
    // Numbers of palette colours must come back exactly, since neighbours in a palette may look
    // nothing alike. Of the others, 64 by 64 pixels is just enough for lossy coding, and 64 by 63
    // is not.
    const bool needsLossless = family == Family::kIndexed || size.GetPixelCount() < kFewPixels;
    const GAFilter filter = GAJPXFilterImp::Create(size.width, size.height, components, bits, old.quality,
                                                   old.encodeLosslessly || needsLossless);
    filter.SetColorSpace(GetJPXSpaceCode());
    return filter;
  }
  std::int32_t GetJPXSpaceCode() const {
    switch (family) {
      case Family::kDeviceRGB:
      case Family::kCalRGB:
        return GJPXImageInfo::kSRGB;
      case Family::kDeviceCMYK:
        return GJPXImageInfo::kCMYK;
      case Family::kDeviceGray:
      case Family::kCalGray:
        return GJPXImageInfo::kGrey;
      case Family::kLab:
        return GJPXImageInfo::kLab;
      case Family::kICCBased:  // The image names the profile. Firefox takes bytes of one in the data for the size.
        // Only the count decides here. Two components never get this far, as AdaptJPX has sent
        // them to Flate, so what remains is taken for CMYK.
        return components == 1 ? GJPXImageInfo::kGrey : components == 3 ? GJPXImageInfo::kSRGB : GJPXImageInfo::kCMYK;
      default:
        return GJPXImageInfo::kNoSpace;
    }
  }

  GOImageSize size;
  std::int32_t components, bits;
  const GOColorSpaceResource* space;
  // Computed from the member above it, so it must stay declared after space. Without a space, as
  // for a mask, no family matches.
  Family::ColorSpaceType family = space ? space->GetFamily() : Family::kNoFamily;
};

}  // namespace

std::int32_t GOImageInterface::GetComponentCount() const {
  // A mask is asked about first because its space is that of its colour: a stencil painted in CMYK
  // still has one component, not four.
  return IsImageMask() ? 1 : RequireColorSpace(*this)->GetComponentCount();
}

GOImageColorClass GOImageInterface::ClassifyColor() const {
  if (IsImageMask()) return GOImageColorClass::kMask;
  // Comes before the question about grey, so a one-bit image counts as such even when its palette
  // holds two bright colours.
  if (GetBitsPerComponent() == 1 && GetComponentCount() == 1) return GOImageColorClass::kOneBit;
  return RequireColorSpace(*this)->IsGrayCompatible() ? GOImageColorClass::kGray : GOImageColorClass::kColor;
}

GTable<double> GOImageInterface::GetDefaultDecode() const {
  if (IsImageMask()) return GOGetDefaultDecode(nullptr, 1);
  const GOColorSpaceRef space = GetColorSpace();
  // The depth matters for Indexed spaces, whose samples are numbers: at 4 bits they run from 0 to
  // 15.
  return space ? GOGetDefaultDecode(space.Get(), GetBitsPerComponent()) : GTable<double>();
}

const GOColorValue* GOImageInterface::GetMaskFillValue() const {
  return IsImageMask() ? GetMaskColor().GetValue() : nullptr;
}

GTable<GAFilter> GOImageInterface::GetEncodingFilters() const {
  GTable<GAFilter> filters = GetFilters();
  // The filters are listed in the order of decoding. Data decoded by ASCII85 and then Flate must
  // be coded by Flate first.
  std::reverse(filters.begin(), filters.end());
  return filters;
}

std::int64_t GOImageInterface::GetDecodedLength() const {
  const GOImageSize size = GetSize();
  return GAImageDataSize(size.width, size.height, GetComponentCount(), GetBitsPerComponent());
}

double GOImageInterface::GetCompressionRatio() const {
  const auto decoded = static_cast<double>(GetDecodedLength()), encoded = static_cast<double>(GetEncodedLength());
  // A ratio of 3 means that the stored data take a third of the room. Empty data give infinity.
  return encoded == 0 ? std::numeric_limits<double>::infinity() : decoded / encoded;
}

GTable<GAFilter> GOImageInterface::AdjustFilterChain(const GTable<GAFilter>& filters, const GOImageSize& size,
                                                     std::int32_t components, std::int32_t bitsPerComponent,
                                                     const GOColorSpaceResource* space) {
  const FilterAdapter adapter{size, components, bitsPerComponent, space};
  GTable<GAFilter> adapted;
  for (const GAFilter& filter : filters) adapted.Append(adapter.Adapt(filter));
  return adapted;
}

bool GOImageInterface::ApplyFilter(std::unique_ptr<GOImageChainingFilter> filter) {
  const GOSampleFormat format(*this);
  const GOIndexedSpace* indexed = format.space ? format.space->As<GOIndexedSpace>() : nullptr;
  if (indexed && filter->CanFilterPalette()) {
    // Only the colours of the palette pass through the filter; the pixels keep their numbers and
    // are not coded again. Null means that there is nothing to set.
    const GOColorSpaceRef filtered = indexed->FilterIndexedPalette(*filter);
    if (filtered) SetColorSpace(filtered);
    return static_cast<bool>(filtered);
  }
  // Of such a format nothing would be stored; and a key would name samples that are no longer there.
  if (!format.IsReadable()) return false;
  if (!filter->CanFilterPalette() && IsColorMasked() && (indexed || format.decode != GetDefaultDecode())) return false;

  // The source must be in place before any question below, as the filter hands those it does not
  // answer to the stage before it.
  filter->SetSource(std::make_unique<GOImageFilterSource>(*this));
  const GOColorSpaceRef space = filter->GetColorSpace();
  const bool keepsSpace =
      filter->IsImageMask() || space == format.space || (format.space && format.space->IsEqual(*space));
  if (filter->IsPassThrough()) {
    // The samples would be the same, so only the space is worth setting. Not for an Indexed image:
    // the filter's space describes colours, while the stored samples are numbers in a palette.
    if (keepsSpace || indexed) return false;
    SetColorSpace(space);
    return true;
  }
  // Taken before the move. The filter lives on inside the sink, so this reference stays good.
  const GOImageFilter& last = *filter;
  GOImageFilterSink sink(std::move(filter));
  const GOImageData data{sink, GetEncodingFilters(), last.GetSize(), last.GetComponentCount(),
                         last.GetBitsPerComponent()};
  // The sink draws its samples from this same image while the new ones are coded, so an
  // implementation must not let go of the old data before that is done.
  keepsSpace ? SetData(data) : SetDataWithColorSpace(data, space);
  return true;
}

GOImageResolution GOImageInterface::GetResolution(GOBoundsMode mode) const {
  constexpr double kUnitsPerInch = 72;
  const GMatrix m = GetMatrix().Then(GOContextStack::GetMatrixToSpace(mode));
  const auto perInch = [](std::int32_t pixels, double length) {
    // 600 pixels over 144 units, which are two inches, give 300. A side without length gives 0 and
    // not infinity.
    return GDoubleEqual(length, 0) ? 0 : pixels / length * kUnitsPerInch;
  };
  const double along = std::sqrt(m.a * m.a + m.b * m.b);
  // The area divided by one side is the height at right angles to it, so a slant does not count as
  // length: a = 100, c = 50, d = 100 give 100, where the slanted side measures about 112. Without
  // a first side there is nothing to divide by, and the second side's own length serves.
  const double across =
      GDoubleEqual(along, 0) ? std::sqrt(m.c * m.c + m.d * m.d) : std::fabs(m.GetDeterminant()) / along;
  const GOImageSize size = GetSize();
  return {perInch(size.width, along), perInch(size.height, across)};
}

GOImageResolution GOImageInterface::GetPageResolution() const { return GetResolution(kGODisplaySpace); }

GOImageResolution GOImageInterface::GetResolutionInContent(bool inUserSpace) const {
  return GetResolution(inUserSpace ? kGOUserSpace : kGOContentSpace);
}
