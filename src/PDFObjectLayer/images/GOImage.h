#pragma once

#include <optional>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/elements/GOXObject.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/images/GOImageResource.h"

// One placement of an image XObject. The resource answers the questions about the image, see there and at
// GOImageInterface; every setter gives this placement an XObject of its own, or throws and changes nothing.
// GetSoftMask and SetSoftMask here mean the image's "SMask": those of the graphics state are AsElement's.
class GOImage final : public GOXObject, public GOImageInterface {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOXObject::kTypes | GOImageInterface::kTypes | GOObjectTypeSet::Of(GOObjectKind::kImage);

  // Over a new XObject with these data; the number of components is that of the space.
  static std::unique_ptr<GOImage> GOImageFromSamples(const GADoc& doc, const GOImageData& data,
                                                     const GSharedObject<GOColorSpaceResource>& space);
  explicit GOImage(const GSharedObject<GOImageResource>& resource);
  // The copy has the override as its real colour space.
  GOImage(const GOImage& source, GOCloneStrategy& strategy);
  ~GOImage() override;

  // The element.
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  // Clip and soft mask, the resource, the colour space where the strategy wants those, then VisitImage.
  void Accept(GOVisitor& visitor) override;
  GRect GetBoundingBox(GOBoundsMode mode) const override;
  bool Intersects(const GQuad& quad) const override;
  // With the fill colour, which only a mask gives back. For a mask both throw 1116001 when it has no space.
  void ImportGraphicsState(const GOGraphicsState& state) override;
  void ExportGraphicsState(GOGraphicsState& state) const override;
  // An image is never stroked: its fill overprint sets both.
  void SetFillOverprint(bool overprint) override;
  void SetStrokeOverprint(bool) override {}
  // An "Intent" of the image wins over that of the graphics state, and is what gets changed.
  const GInternedName& GetRenderingIntent() const override;
  void SetRenderingIntent(const GInternedName& intent) override;

  GOImageResource& GetImageResource() const { return static_cast<GOImageResource&>(*GetXObjectResource()); }
  // The override stays when the new image has as many components.
  void SetXObjectResource(const GSharedObject<GOXObjectResource>& resource) override;

  // The image.
  using GOImageInterface::AsElement;
  GOElement& AsElement() override { return *this; }
  const GMatrix& GetMatrix() const override { return GOElement::GetMatrix(); }
  GOImageSize GetSize() const override { return GetImageResource().GetSize(); }
  std::int32_t GetBitsPerComponent() const override { return GetImageResource().GetBitsPerComponent(); }
  bool GetDecode(GTable<double>& decode) const override;
  void SetDecode(const GTable<double>& decode) override;
  bool GetInterpolate() const override { return GetImageResource().GetInterpolate(); }
  void SetInterpolate(bool interpolate) override;
  GSharedObject<GOColorSpaceResource> GetColorSpace() const override;
  void SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) override;  // 1116002 for a pattern
  bool IsImageMask() const override;
  void SetImageMask(bool mask) override;
  const GOColor& GetMaskColor() const override;  // both throw 1116001 for a colour without a space
  void SetMaskColor(const GOColor& color) override;
  void ProcessColors(GOVisitor& visitor) override;
  std::unique_ptr<GInStream> GetDataStream() const override;
  GTable<GAFilter> GetFilters() const override;
  std::int64_t GetEncodedLength() const override { return GetImageResource().GetLength(); }
  // Masks and all other entries stay; an opacity channel of the old data becomes a soft mask.
  void SetData(const GOImageData& data) override;
  void SetDataWithColorSpace(const GOImageData& data, const GSharedObject<GOColorSpaceResource>& space) override;

  // A Default space that stands for the image's device space, in the model alone: GetColorSpace answers it until a
  // space is set. Empty removes it; a pattern throws 1116002. The content is not told.
  void SetColorSpaceOverride(const GSharedObject<GOColorSpaceResource>& space);
  const GSharedObject<GOColorSpaceResource>& GetColorSpaceOverride() const { return colorSpaceOverride_; }
  // Makes it the real space; false when there is none.
  bool ApplyColorSpaceOverride();

  // Its masks: at most one of the three kinds.
  void DisableMasking();
  bool IsUnmaskedDeviceGray() const;
  bool IsSoftMasked() const { return GetImageResource().IsSoftMasked(); }
  GSharedObject<GOXObjectResource> GetSoftMask() const { return GetImageResource().GetSoftMask(); }
  void SetSoftMask(const GOXObjectResource& mask);
  bool IsStencilMasked() const { return GetImageResource().IsStencilMasked(); }
  GSharedObject<GOXObjectResource> GetStencilMask() const { return GetImageResource().GetStencilMask(); }
  void SetStencilMask(const GOXObjectResource& mask);
  bool IsColorMasked() const override { return GetImageResource().IsColorMasked(); }
  bool GetColorMask(GTable<std::int32_t>& ranges) const { return GetImageResource().GetColorMask(ranges); }
  void SetColorMask(const GTable<std::int32_t>& ranges);
  bool ConvertColorMaskToStencil() override;
  // The colour with which the samples were blended beforehand, as its soft mask says; without a space when they were
  // not. Setting it takes a soft mask and a value in the image's own space, and answers whether it had both.
  GOColor GetMatteColor() const;
  bool SetMatteColor(const GOColor& color);

  bool HasAlternates(bool defaultForPrintingOnly) const {
    return GetImageResource().HasAlternates(defaultForPrintingOnly);
  }
  GTable<GAStream> GetAlternates(bool defaultForPrintingOnly) const {
    return GetImageResource().GetAlternates(defaultForPrintingOnly);
  }
  void AddAlternate(const GAStream& image);
  void RemoveAlternates();

 private:
  void ResourceChanged() override { isImageMask_.reset(); }
  template <class F>
  void ChangeMasks(F write);
  // A new XObject with these data and the other entries of the present one. The space tells the filters what they code.
  GSharedObject<GOImageResource> ReplaceImageData(const GOImageData& data, const GOColorSpaceResource* space) const;

  GOColor maskColor_;
  GSharedObject<GOColorSpaceResource> colorSpaceOverride_;
  mutable std::optional<bool> isImageMask_;
};
