/*
 * Holds two fixes for the alternates of images: one adds a resampled version, in RGB if asked, the
 * other puts a chosen alternate in the place of the image and removes the rest. Both hand their
 * work to images_ as a function that tells whether the image changed. Alternates are compared by
 * the pixel sizes in their dictionaries, without decoding them. The two InterpretRecord methods
 * turn old report entries into readable text.
 */
#include "PDFObjectActions/fixes/images/GOVChangeAlternates.h"

#include <algorithm>
#include <string>

#include "BasicFrameworkCoreLayer/images/GImageResampler.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/images/GOVImageResampling.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/images/GOConvertImage.h"

namespace {

const GText kKeptAlternates[] = {
    {4308545, "default for printing"}, {4308546, "lowest resolution image"}, {4308547, "highest resolution image"}};
// The number from an old record is the index here, as keep_ is above, so the order has to follow
// the values of Keep.
const GText kKeptAlternatesReadout[] = {
    {308545, "default for printing"}, {308546, "lowest resolution image"}, {308547, "highest resolution image"}};
constexpr std::int32_t kAlternateDetailTag = 17;

GOImageSize GetSizeOfStream(const GAStream& image) {
  const auto read = [&](const GInternedName& key) {
    const GAObject value = image.GetDict().Get(key);
    // An entry that is missing or no number gives 0, which ChooseAlternate takes as a size that
    // isn't known.
    return value.Is(kGANumber) ? GANumber::FromObject(value).GetInteger() : 0;
  };
  return {read("Width"_name), read("Height"_name)};
}

bool IsForScreens(const GOImageInterface& image) {
  // Masks have to be answered first: they carry no colours of their own, so there is no colour
  // space to ask.
  if (image.IsImageMask()) return true;
  const GOColorSpaceRef space = image.GetColorSpace()->GetUltimateBaseSpace();
  return space && (space->GetFamily() == GOColorSpaceResource::kDeviceRGB ||
                   space->GetFamily() == GOColorSpaceResource::kDeviceGray);
}

}  // namespace

GOVChangeAddImageAlternates::GOVChangeAddImageAlternates()
    : GOVClass({.id = 3231,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}),
      method_(GImageResampleMethod::kBSplineBicubicDownsampling) {
  Ready();
}

void GOVChangeAddImageAlternates::Fields(GOVFields& f) {
  f.Choice("ResampleMethod", 1, method_, GImageResampleMethod::kAverageDownsampling,
           GImageResampleMethod::kBSplineBicubicDownsampling);
  f("ResamplePPI", 2, resolution_);
  f("ResampleThreshold", 3, threshold_);
  f("ResampleThresholdEnabled", 4, hasThreshold_);
  f("ConvertToRGB", 5, toRGB_);
}

void GOVChangeAddImageAlternates::CreateMessages() { Constant("ResamplePPI", resolution_); }

bool GOVChangeAddImageAlternates::AddAlternate(GOImage& image) const {
  constexpr std::int32_t kTolerance = 2;
  const std::int32_t family = image.IsImageMask() ? 0 : GOColorSpaceProcessFamily(image.GetColorSpace().Get());
  const bool needsRGB = toRGB_ && !image.IsImageMask() && family != kGCRGB && family != kGCGray;
  // The threshold lies at least 2 above the resolution. For 72 it is 74 without a threshold of its
  // own, 100 with one of 100, and still 74 with one of 50.
  const GOVImageResampling resampling{method_, resolution_,
                                      std::max(resolution_ + kTolerance, hasThreshold_ ? threshold_ : 0)};
  const GOImageSize size = resampling.GetNewSize(image);
  const GTable<GAStream> known = image.GetAlternates(false);
  // An image that keeps its size is worth an alternate only for its colours. An alternate of the
  // new size counts as present whatever its colours are, so running the fix again doesn't add a
  // second one.
  if ((size == image.GetSize() && !needsRGB) ||
      std::ranges::any_of(known, [&](const GAStream& other) { return GetSizeOfStream(other) == size; })) {
    return false;
  }
  GOImage alternate(GSharedObject(&image.GetImageResource()));
  // Resolution depends on how large the image is drawn, so the matrix has to be set before
  // resampling.
  alternate.SetMatrix(image.GetMatrix());
  resampling.Resample(alternate);
  // When the conversion fails, nothing has been attached yet, and the image keeps the alternates
  // it had.
  if (toRGB_ && !IsForScreens(alternate) && !GOConvertImageToColorSpace(alternate, GOSharedDeviceRGBSpace())) {
    return false;
  }
  image.AddAlternate(GAStream::FromObject(alternate.GetImageResource().GetObject()));
  return true;
}

GOVEdit::Result GOVChangeAddImageAlternates::ChangeImage(GOImage& image) {
  // One image may be drawn at several sizes and need an alternate for each, so the new size
  // becomes part of the key: 144 by 72 gives "144x72".
  const GOImageSize size = GOVImageResampling{method_, resolution_, resolution_}.GetNewSize(image);
  const std::string variant = std::to_string(size.width) + 'x' + std::to_string(size.height);
  return Changed(images_->Change(
      image, [&] { return AddAlternate(image); }, GOVImageMemo::kSamples, variant));
}

bool GOVChangeAddImageAlternates::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  entry.AsFixed().PutAtObject(kReadout.Format(entry.GetInteger(kAlternateDetailTag, 0)));
  return true;
}

GOVChangeRemoveAlternates::GOVChangeRemoveAlternates(Keep keep)
    : GOVClass({.id = 3134,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}),
      keep_(keep) {
  Ready();
}

void GOVChangeRemoveAlternates::CreateMessages() { Constant("RequiredAlternate", kKeptAlternates[keep_]); }

GAObject GOVChangeRemoveAlternates::ChooseAlternate(const GOImage& image) const {
  const GTable<GAStream> alternates = image.GetAlternates(keep_ == kDefaultForPrinting);
  if (keep_ == kDefaultForPrinting) return alternates.IsEmpty() ? GAObject() : GAObject(alternates[0]);
  GAObject chosen;
  // The image itself is the first candidate, and an alternate has to beat it. With 1000 by 1000
  // pixels and alternates of 500 by 500 and 2000 by 2000, kSmallest picks the one with 250000
  // pixels and kLargest that with 4000000. A null result means that the image stays.
  std::int64_t best = image.GetSize().GetPixelCount();
  for (const GAStream& alternate : alternates) {
    const std::int64_t pixels = GetSizeOfStream(alternate).GetPixelCount();
    // Without the test for zero, an alternate of unknown size would win as the smallest.
    if (pixels <= 0 || (keep_ == kSmallest ? pixels >= best : pixels <= best)) continue;
    best = pixels;
    chosen = alternate;
  }
  return chosen;
}

GOVEdit::Result GOVChangeRemoveAlternates::ChangeImage(GOImage& image) {
  if (!image.HasAlternates(false)) return kUnchanged;
  const auto remove = [&] {
    const GAObject chosen = ChooseAlternate(image);
    if (!chosen.IsNull()) {
      // The layer has to be read before the resource is replaced, since the alternate brings its
      // own dictionary. Without it, the picture could show when its layer is off.
      const GAObject layer = image.GetImageResource().GetDictionary().Get("OC"_name);
      image.SetXObjectResource(
          GOObjectFactory::GetInstance()->CreateXObjectResource<GOImageResource>(GAStream::FromObject(chosen)));
      if (image.GetImageResource().GetDictionary().Get("OC"_name) != layer) image.SetOptionalContent(layer);
    }
    // Asked again because the resource may be another one by now, and that may have alternates or
    // none.
    if (image.HasAlternates(false)) image.RemoveAlternates();
    return true;
  };
  return Changed(images_->Change(image, remove, GOVImageMemo::kSamples));
}

bool GOVChangeRemoveAlternates::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  const std::int32_t kept = entry.GetInteger(kAlternateDetailTag);
  // The number comes from the record and serves as an index, so one out of range gives an empty
  // word instead.
  const bool isKnown = kept >= kDefaultForPrinting && kept <= kLargest;
  entry.AsFixed().PutAtObject(kReadout.Format(isKnown ? kKeptAlternatesReadout[kept].ToString() : GString()));
  return true;
}

const GOVRegistration<GOVChangeAddImageAlternates> kRegisterChangeAddImageAlternates;
const GOVRegistration<GOVChangeRemoveAlternates> kRegisterChangeRemoveAlternates;
