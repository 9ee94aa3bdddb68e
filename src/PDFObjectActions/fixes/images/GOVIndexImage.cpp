/*
 * Replaces the samples of an image by indices into a palette where this makes a pixel smaller.
 * ChangeImageInterface turns JPEG data away and runs the rest through the memo; IndexImage does
 * the work and can be called without it. The image is written to only in the last step, so each
 * earlier return leaves it as it was.
 */
#include "PDFObjectActions/fixes/images/GOVIndexImage.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectToolsLayer/images/GOImageIndexing.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

const GText kIndexImageName{410605, "Convert images to indexed color space"};
const GText kIndexedImage{4308175, "Converted image to indexed color space"};
const GText kIndexedImageReadout{308175, "Converted image to indexed color space"};

// A colour key and a matte colour speak of the old samples.
bool HasMaskOfOldSamples(const GOImageInterface& image) {
  const auto* placement = dynamic_cast<const GOImage*>(&image.AsElement());
  return placement && (image.IsColorMasked() || placement->GetMatteColor().HasColorSpace() ||
                       placement->GetImageResource().GetOpacityMode() != GOImageResource::kNoOpacity);
}

// The palette holds samples, scaled to 8 bits; the table has to hold what they mean.
GBuffer DecodePalette(const GOColorPalette& palette, GOSampleFormat format) {
  // The format is a copy, so only the depth changes here and the caller's stays. The decoder keeps
  // the other properties of the image's format.
  format.bitsPerComponent = 8;
  GOImageSampleDecoder decoder(format);
  // All entries are read as one block from the first: 16 colours of 3 bytes are 48 bytes.
  const auto length = static_cast<std::size_t>(palette.GetCount() * palette.GetEntrySize());
  return GOImageSampleEncoder(*format.space, 8).Encode(decoder.Decode({palette.GetEntry(0), length}));
}

}  // namespace

GOVIndexImage::GOVIndexImage()
    : GOVClass({.id = 2099,
                .name = kIndexImageName,
                .finding = kIndexedImage,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}) {}

bool GOVIndexImage::IndexImage(GOImageInterface& image) {
  const GOSampleFormat format(image);
  const std::int32_t oldBits = format.bitsPerComponent * format.components;
  // A pixel of one bit can't get smaller, so such images are turned away before their samples are
  // read.
  if (format.isImageMask || !format.IsReadable() || format.bitsPerComponent > 8 || oldBits == 1 ||
      format.space->GetFamily() == GOColorSpaceResource::kIndexed || HasMaskOfOldSamples(image)) {
    return false;
  }
  GOColorPalette palette;
  std::unique_ptr<GInStream> indices =
      GOIndexImageSamples(std::make_unique<GBitExpander>(image.GetDataStream(), format.bitsPerComponent), format.size,
                          format.components, format.bitsPerComponent, palette);
  if (palette.GetCount() == 0) return false;
  std::int32_t bits;
  indices = GOPackIndexSamples(std::move(indices), palette, format.size.width, bits);
  // An RGB image of 8 bits a component has 24 bits a pixel, so indices of 8 bits are a gain. A
  // gray one of 8 bits gains only when its indices take fewer than 8.
  if (bits >= oldBits) return false;

  const GODocument* document = GOContextStack::GetCurrentDocument();
  const GOColorSpaceRef space = GOObjectFactory::GetInstance()->CreateIndexedSpace(
      document ? document->GetGADocRefConst() : format.space->GetObject().GetDoc(), *format.space,
      palette.GetCount() - 1, DecodePalette(palette, format));
  image.SetDataWithColorSpace({*indices, {GAFlateFilterImp::Create()}, format.size, 1, bits}, space);
  return true;
}

GOVEdit::Result GOVIndexImage::ChangeImageInterface(GOImageInterface& image) {
  const auto isJPEG = [](const GAFilter& filter) { return filter.GetFilterType() == kGADCTFilter; };
  // One DCT filter anywhere in the chain is enough. This test is made here and not in IndexImage,
  // so other callers have to decide about JPEG data themselves.
  if (std::ranges::any_of(image.GetFilters(), isJPEG)) return kUnchanged;
  return Changed(images_->Change(
      image, [&] { return IndexImage(image); }, GOVImageMemo::kSamples));
}

bool GOVIndexImage::InterpretRecord(GrReportDataV1& data) {
  // The count in the stored record is added to that of the message, so that several records sum
  // up.
  GODBInterpreter::Current()->PutMessage(GODBKind::kWarning, kIndexedImageReadout.ToString(),
                                         GOVOldEntry(data).GetCount(), GODBCountMode::kAddCount);
  return true;
}

const GOVRegistration<GOVIndexImage> kRegisterIndexImage;
