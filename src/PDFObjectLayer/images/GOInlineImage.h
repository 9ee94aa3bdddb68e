#pragma once

#include <span>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "pdf-core/objects/GAContainers.h"

class GOResourceManager;

// An image that stands in the content itself, between "BI" and "EI". It owns its dictionary, whose keys may be
// abbreviated, and its encoded bytes; see GOImageInterface for what it tells. Once its colour space is read or set,
// that counts and not the dictionary's entry, which the generator writes anew.
class GOInlineImage final : public GOElement, public GOImageInterface {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOElement::kTypes | GOImageInterface::kTypes | GOObjectTypeSet::Of(GOObjectKind::kInlineImage);

  // Without entries and data.
  explicit GOInlineImage(const GADoc& doc);
  GOInlineImage(const GOInlineImage& source, GOCloneStrategy& strategy);
  ~GOInlineImage() override;

  // The element.
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;
  GRect GetBoundingBox(GOBoundsMode mode) const override;
  bool Intersects(const GQuad& quad) const override;
  // With the fill colour, which only a mask gives back.
  void ImportGraphicsState(const GOGraphicsState& state) override;
  void ExportGraphicsState(GOGraphicsState& state) const override;

  // For parser and generator. The dictionary is an inline object, as its values have to be.
  const GADict& GetDictionary() const { return dict_; }
  // Takes the bytes before an "EI" as its data when they hold the whole image: without their last one, if that is white
  // space and not needed. The resources are those in which a name of a colour space is looked up; without them, those
  // of its content.
  bool TrySetData(std::span<const std::uint8_t> candidate, GOResourceManager* resources = nullptr);
  const GBuffer& GetEncodedData() const { return *data_; }
  std::unique_ptr<GInStream> GetEncodedDataStream() const;

  // The image.
  using GOImageInterface::AsElement;
  GOElement& AsElement() override { return *this; }
  const GMatrix& GetMatrix() const override { return GOElement::GetMatrix(); }
  GOImageSize GetSize() const override;
  void SetSize(const GOImageSize& size);
  std::int32_t GetBitsPerComponent() const override;
  void SetBitsPerComponent(std::int32_t bits);
  bool GetDecode(GTable<double>& decode) const override;
  void SetDecode(const GTable<double>& decode) override;
  bool GetInterpolate() const override;
  void SetInterpolate(bool interpolate) override;
  GSharedObject<GOColorSpaceResource> GetColorSpace() const override;
  void SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) override;  // a pattern changes nothing
  bool IsImageMask() const override;
  void SetImageMask(bool mask) override;
  const GOColor& GetMaskColor() const override { return maskColor_; }
  void SetMaskColor(const GOColor& color) override;
  void ProcessColors(GOVisitor& visitor) override;
  std::unique_ptr<GInStream> GetDataStream() const override;
  GTable<GAFilter> GetFilters() const override;
  std::int64_t GetEncodedLength() const override { return data_->GetLength(); }
  void SetData(const GOImageData& data) override;
  void SetDataWithColorSpace(const GOImageData& data, const GSharedObject<GOColorSpaceResource>& space) override;

 private:
  // The value of the first of the two keys that is there.
  GAObject GetEntry(const GInternedName& key, const GInternedName& otherKey) const;
  // Under the abbreviation alone; the null object removes both.
  void SetEntry(const GInternedName& key, const GInternedName& abbreviation, const GAObject& value);
  void ReadColorSpace(GOResourceManager* resources) const;
  bool HasEnoughData(std::span<const std::uint8_t> bytes, const GTable<GAFilter>& filters, std::int64_t expected);
  void StoreData(const GOImageData& data, const GOColorSpaceResource* space);

  GADict dict_;
  std::shared_ptr<const GBuffer> data_;  // shared with copies and readers
  mutable GSharedObject<GOColorSpaceResource> colorSpace_;
  GOColor maskColor_;
  // What the candidates have cost.
  std::int64_t decodings_ = 0;
  std::int64_t decodedBytes_ = 0;
};
