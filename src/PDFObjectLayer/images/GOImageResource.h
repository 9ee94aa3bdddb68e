#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "PDFObjectLayer/elements/GOXObjectResource.h"
#include "PDFObjectLayer/images/GOImageFilter.h"

class GAJPXDecodeStream;
class GOColorSpaceResource;
class GOColorValue;
struct GJPXImageInfo;

// An image XObject: the entries of its dictionary and its samples. All placements share it, so fixes change an image
// through its GOImage, which takes a copy first; the setters here write at once. Entries that can't be read or written
// throw a GOSimpleException whose text names them.
class GOImageResource final : public GOXObjectResource {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOXObjectResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kImageResource);

  explicit GOImageResource(const GAObject& stream);
  ~GOImageResource() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;

  GOImageSize GetSize() const;
  void SetSize(const GOImageSize& size);
  // 1 for a mask. JPEG 2000 data tell their own where the dictionary does not; a depth of theirs that PDF lacks counts
  // as the next one above it.
  std::int32_t GetBitsPerComponent() const;
  void SetBitsPerComponent(std::int32_t bits);
  // That of the dictionary, else the one that JPEG 2000 data name. Throws 1116001 when there is none, as for a mask.
  GSharedObject<GOColorSpaceResource> GetColorSpace() const;
  void SetColorSpace(const GSharedObject<GOColorSpaceResource>& space);
  // Empty when the image has none; an empty table removes it.
  GTable<double> GetDecode() const;
  void SetDecode(const GTable<double>& decode);
  bool GetInterpolate() const;
  void SetInterpolate(bool interpolate);
  // No name when it has none; that, or an empty one, removes it.
  const GInternedName& GetRenderingIntent() const;
  void SetRenderingIntent(const GInternedName& intent);

  // The samples as size, depth and colour space describe them: rows of packed samples that begin with whole bytes.
  // Further channels of JPEG 2000 data are left out.
  std::unique_ptr<GInStream> GetDataStream() const;
  // What "SMaskInData" says of an opacity channel among the data: a soft mask besides those below.
  enum OpacityMode : std::int32_t { kNoOpacity, kOpacity, kPreblended };
  OpacityMode GetOpacityMode() const;
  // A new soft mask of that channel; empty when there is none.
  GSharedObject<GOImageResource> CreateSoftMaskFromData() const;

  // Whether the image itself is a stencil, which paints with the fill colour.
  bool IsImageMask() const;
  // Only an image of one bit becomes a mask, and loses its own masks; a mask becomes a DeviceGray image.
  void SetImageMask(bool mask);

  // An image has at most one of three kinds of masks: a soft mask hides the others, and each setter removes them.
  bool IsUnmasked() const;  // it has none and is none
  void DisableMasking();
  bool IsSoftMasked() const;
  GSharedObject<GOXObjectResource> GetSoftMask() const;  // a GOImageResource in sound files
  void SetSoftMask(const GOXObjectResource& mask);
  bool IsStencilMasked() const;
  GSharedObject<GOXObjectResource> GetStencilMask() const;
  void SetStencilMask(const GOXObjectResource& mask);
  bool IsColorMasked() const;
  // The lowest and the highest transparent sample of each component.
  bool GetColorMask(GTable<std::int32_t>& ranges) const;
  void SetColorMask(const GTable<std::int32_t>& ranges);  // throws 1116008 for an image mask
  // A new stencil mask that hides what the colour key hides; empty without a key.
  GSharedObject<GOImageResource> CreateStencilFromColorMask() const;
  // The same for what a soft mask shows at most half as much as what it shows most, or another share of that; empty
  // without one, and for one that hides nothing. `most`: of opacity, where there is a stencil.
  GSharedObject<GOImageResource> CreateStencilFromSoftMask(double* most = nullptr, double share = 0.5) const;

  // Of a soft mask: the colour with which its image was blended beforehand; null when there is none.
  std::unique_ptr<GOColorValue> GetMatte() const;
  void SetMatte(const GOColorValue& value);

  bool HasAlternates(bool defaultForPrintingOnly) const;
  GTable<GAStream> GetAlternates(bool defaultForPrintingOnly) const;
  // The alternate loses its own alternates.
  void AddAlternate(const GAStream& image);
  void RemoveAlternates();

  // The same for an image and a copy that got other masks: whoever has read one knows both.
  std::uint32_t GetSamplesNumber() const { return samplesNumber_; }
  void SetSamplesNumber(std::uint32_t number) { samplesNumber_ = number; }

  // What the header of its JPEG 2000 data tells; null for other data.
  const GJPXImageInfo* GetJPXInfo() const;

 private:
  bool IsJPX() const;
  // Null without a JPEG 2000 filter.
  std::unique_ptr<GAJPXDecodeStream> GetJPXDecodeStream() const;
  GSharedObject<GOColorSpaceResource> CreateJPXColorSpace(const GJPXImageInfo& info) const;
  GSharedObject<GOColorSpaceResource> CreateJPXIndexedSpace(const GSharedObject<GOColorSpaceResource>& base,
                                                            const GJPXImageInfo& info) const;
  GSharedObject<GOImageResource> CreateMask(GInStream& samples, std::int32_t bits, bool stencil) const;

  std::uint32_t samplesNumber_ = GetCreationNumber();
  mutable GSharedObject<GOColorSpaceResource> colorSpace_;
  mutable GInternedName intent_;
  mutable GSmartPtr<GJPXImageInfo> jpxInfo_;
};
