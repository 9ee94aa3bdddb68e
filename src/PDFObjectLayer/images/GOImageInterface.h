#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"
#include "PDFObjectLayer/images/GOImageFilter.h"
#include "pdf-core/filters/GAFilter.h"

class GInStream;
class GOColor;
class GOColorValue;
class GOElement;
class GOVisitor;
struct GMatrix;
enum GOBoundsMode : std::int32_t;

// New data for an image. They are read to their end before the image changes, so they may come from the image itself.
struct GOImageData {
  GInStream& bytes;
  GTable<GAFilter> filters;  // in the order of encoding; the image adapts copies of them to the new format
  GOImageSize size;
  std::int32_t components;
  std::int32_t bitsPerComponent;
  bool alreadyEncoded = false;  // the bytes went through the filters before; else they are plain samples
  bool resetDecode = true;      // the samples span the ranges of the space, so "Decode" goes
};

// Checks and fixes treat these kinds of images apart.
enum class GOImageColorClass : std::int32_t { kMask = 1, kOneBit, kGray, kColor };

// In pixels per inch.
struct GOImageResolution {
  double horizontal = 0;
  double vertical = 0;
};

// What image XObjects (GOImage) and inline images (GOInlineImage) have in common. It is a view of an element: boxes,
// graphics state, selection, visiting and copying are those of AsElement. Setters change this one image, and tell its
// content. Entries that are missing or malformed make the getters throw.
class GOImageInterface {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObjectTypeSet::Of(GOObjectKind::kImageInterface);

  virtual GOElement& AsElement() = 0;
  const GOElement& AsElement() const { return const_cast<GOImageInterface*>(this)->AsElement(); }
  // From the unit square to the space of its content.
  virtual const GMatrix& GetMatrix() const = 0;

  // Format.
  virtual GOImageSize GetSize() const = 0;
  virtual std::int32_t GetBitsPerComponent() const = 0;
  // Of a sample: 1 for a mask and for an Indexed image.
  std::int32_t GetComponentCount() const;
  GOImageColorClass ClassifyColor() const;
  // Two numbers for each component, and whether the image has an entry of its own; else they are the default.
  virtual bool GetDecode(GTable<double>& decode) const = 0;
  virtual void SetDecode(const GTable<double>& decode) = 0;  // empty: the default
  GTable<double> GetDefaultDecode() const;
  virtual bool GetInterpolate() const = 0;
  virtual void SetInterpolate(bool interpolate) = 0;

  // Colour. The space of a mask is that of the colour it paints with. Never empty for a GOImage, which throws 1116001;
  // empty for an inline image that has none.
  virtual GSharedObject<GOColorSpaceResource> GetColorSpace() const = 0;
  // The samples stay as they are. Only masks take patterns.
  virtual void SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) = 0;
  virtual bool IsImageMask() const = 0;
  // Only an image of one bit becomes a mask; a mask becomes a DeviceGray image.
  virtual void SetImageMask(bool mask) = 0;
  // The fill colour where the image is drawn.
  virtual const GOColor& GetMaskColor() const = 0;
  virtual void SetMaskColor(const GOColor& color) = 0;
  // Its value; null for an image that is no mask.
  const GOColorValue* GetMaskFillValue() const;
  // Lets a visitor that wants fill colours visit the space, and takes what it puts in its place.
  virtual void ProcessColors(GOVisitor& visitor) = 0;

  // Data. The samples with all filters undone, in rows that begin with whole bytes; the stream outlives changes of the
  // image. For values instead of samples see GOImageFilterSource.
  virtual std::unique_ptr<GInStream> GetDataStream() const = 0;
  // In the order of decoding: what was really written, so Flate where SetData was given LZW or JBIG2.
  virtual GTable<GAFilter> GetFilters() const = 0;
  // The same filters as SetData wants them.
  GTable<GAFilter> GetEncodingFilters() const;
  virtual std::int64_t GetEncodedLength() const = 0;
  std::int64_t GetDecodedLength() const;  // at least 1
  double GetCompressionRatio() const;
  // When they fail the image is as it was.
  virtual void SetData(const GOImageData& data) = 0;
  virtual void SetDataWithColorSpace(const GOImageData& data, const GSharedObject<GOColorSpaceResource>& space) = 0;
  // Runs the pixels, or only the palette, through the filter and keeps the result, compressed as before; whether
  // anything changed. An Indexed image with a colour key is left alone by a filter that needs its pixels.
  bool ApplyFilter(std::unique_ptr<GOImageChainingFilter> filter);
  virtual bool IsColorMasked() const { return false; }
  // A colour key names samples: whoever changes their values calls this first. It puts a stencil mask that hides the
  // same pixels in the key's place; false when there is no key.
  virtual bool ConvertColorMaskToStencil() { return false; }
  // Filters that write data of this format: those that can't are replaced by Flate. The space may be null.
  static GTable<GAFilter> AdjustFilterChain(const GTable<GAFilter>& filters, const GOImageSize& size,
                                            std::int32_t components, std::int32_t bitsPerComponent,
                                            const GOColorSpaceResource* space);

  // Along the image's rows and across them, in the coordinates of the mode; 0 where it has no extent.
  GOImageResolution GetResolution(GOBoundsMode mode) const;
  // On the page as it is displayed.
  GOImageResolution GetPageResolution() const;
  // In the page's user space, or by the image's own matrix alone.
  GOImageResolution GetResolutionInContent(bool inUserSpace) const;

 protected:
  ~GOImageInterface() = default;
};
