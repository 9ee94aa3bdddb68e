/*
 * Compresses images and their soft masks again, with one rule each for colour, grey, single-bit
 * images and soft masks. ChangeImageInterface picks the rule by the colour class, Compress settles
 * on a filter that the image can take, and WriteCompressed stores the samples with it. Each step
 * notes in an Outcome what was wanted and what was used instead, and Log turns that into one
 * finding for an image together with its mask. The settings are also packed into words of bits,
 * which Fields builds when writing and takes apart when reading.
 */
#include "PDFObjectActions/fixes/images/GOVChangeImageCompression.h"

#include <algorithm>
#include <array>

#include "PDFObjectActions/support/GOVFilterTexts.h"
#include "PDFObjectActions/support/images/GOImageDefaultDecode.h"
#include "PDFObjectActions/support/images/GOVJPXRules.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

const GText kCompressionName{472240, "Change image compression"};
const GText kCompressionChanged{4308168, "Changed image compression"};
const GText kCompressedWith{4309577, "Changed image compression using %FilterType% compression"};
const GText kZIPUsedInstead{4308179, "Failed to compress image with %FilterType%, ZIP was used instead"};
const GText kLosslessUsedInstead{
    4309810, "Changed image compression using lossless JPEG2000 because compression with lossy JPEG2000 failed"};
const GText kCompressionReadout{308168, "Changed image compression"};

constexpr std::int32_t kMediumQuality = 50;
// In CCITT coding a negative K means Group 4. StoreSingleBitFilter counts any K other than 0 as
// that.
constexpr std::int32_t kGroup4 = -1;

GAFilter MakeJPEGFilter(std::int32_t quality) { return GADCTFilterImp::Create(-1, 0, 0, 1, quality); }

bool HasType(const GAFilter& filter, GAFilterType type) { return filter.IsValid() && filter.GetFilterType() == type; }

// Coarser blocks of a soft mask are seen as boxes around the image.
GAFilter MakeFitForSoftMask(const GAFilter& filter) {
  // JPEG of quality 5 and JPEG 2000 of 0 percent both become 25. Lossless JPEG 2000 has a negative
  // percent and stays as it is, and other filters get exactly 25 here, which is not below the
  // limit, so they pass through too.
  constexpr std::int32_t kLowest = 25;
  if (HasType(filter, kGADCTFilter) && filter.GetQuality() < kLowest) return MakeJPEGFilter(kLowest);
  const std::int32_t percent = HasType(filter, kGAJPXFilter) ? JPXFilterQualityPercent(filter) : kLowest;
  return percent >= 0 && percent < kLowest ? MakeJPXFilter(kLowest) : filter;
}

bool HasFilter(const GTable<GAFilter>& filters, GAFilterType type) {
  return std::ranges::any_of(filters, [&](const GAFilter& filter) { return HasType(filter, type); });
}

// JPEG codes colours of 8 bits, and only nearly keeps their samples.
bool CanUseJPEG(const GOImageInterface& image) {
  const GOColorSpaceRef space = image.GetColorSpace();
  // A colour mask compares sample values, so samples that are only nearly right would show or hide
  // the wrong pixels. An image without a colour space is turned down as well.
  if (image.IsImageMask() || image.IsColorMasked() || !space) return false;
  const auto family = space->GetFamily();
  // An index that is off by one picks another colour from the palette. At most four components are
  // let through, as in CMYK.
  return family != GOColorSpaceResource::kIndexed && family != GOColorSpaceResource::kShadingPattern &&
         family != GOColorSpaceResource::kTilingPattern && image.GetBitsPerComponent() == 8 &&
         image.GetComponentCount() < 5;
}

// Filters are stored in a word: a kind, a code for the quality, and a bit that ZIP of 4 bits lacks.
enum StoredKind : std::int32_t { kStoredJPEG, kStoredZIP, kStoredNone, kStoredJPX };
enum StoredSingleBit : std::int32_t { kStoredGroup3, kStoredGroup4, kStoredSingleBitZIP, kStoredRunLength, kStoredRaw };
enum StoredASCII : std::int32_t { kStoredHex, kStored85, kStoredNoASCII };
// The lowest bit of each part of a stored filter.
struct StoredPlaces {
  std::int32_t kind, quality, depth;
};
// A part is read as three bits. In the main word, bits 0 to 2 are the flags, 4 and 7 start the
// kinds for colour and grey, 10 the single-bit filter, 13 the ASCII filter, 16 and 19 the
// qualities, and 22 and 25 the depths. Places that move closer together would overlap.
constexpr StoredPlaces kColorPlaces{4, 16, 22}, kGrayPlaces{7, 19, 25};
constexpr std::int32_t kSingleBitPlace = 10, kASCIIPlace = 13;
// Stands for 50 in both tables below, so it serves as the fallback for either.
constexpr std::int32_t kMediumCode = 2;
// The position in the table is the stored code. Reordering the values, or putting one in between,
// would change what words stored earlier mean.
constexpr std::array<std::int32_t, 5> kJPEGQualities{5, 25, kMediumQuality, 75, 100};
constexpr std::array<std::int32_t, 6> kJPXQualities{0, 25, kMediumQuality, 75, 100, -1};

template <std::size_t kCount>
std::int32_t CodeOfQuality(const std::array<std::int32_t, kCount>& qualities, std::int32_t quality) {
  // Only exact values have a code: 75 gives 3, while 80 is not in the tables and gives 2, which is
  // read back as 50.
  const auto found = std::ranges::find(qualities, quality);
  return found == qualities.end() ? kMediumCode : static_cast<std::int32_t>(found - qualities.begin());
}

template <std::size_t kCount>
std::int32_t QualityOfCode(const std::array<std::int32_t, kCount>& qualities, std::int32_t code) {
  // Three bits can hold up to 7, more than the tables have entries, so a code past the end means
  // medium quality. The mask in RestoreFilter keeps the code from being negative.
  return qualities[code < std::ssize(qualities) ? code : kMediumCode];
}

// `idle` is the code where there is no quality.
std::int32_t StoreFilter(const GAFilter& filter, const StoredPlaces& places, std::int32_t idle) {
  // Holds for an empty filter, which has neither a kind to keep nor a quality.
  std::int32_t kind = kStoredNone, quality = idle;
  bool isShallow = false;
  if (HasType(filter, kGADCTFilter)) {
    kind = kStoredJPEG;
    quality = CodeOfQuality(kJPEGQualities, static_cast<std::int32_t>(filter.GetQuality()));
  } else if (HasType(filter, kGAJPXFilter)) {
    kind = kStoredJPX;
    quality = CodeOfQuality(kJPXQualities, JPXFilterQualityPercent(filter));
  } else if (filter.IsValid()) {  // the others lose nothing either
    kind = kStoredZIP;
    isShallow = HasType(filter, kGAFlateFilter) && filter.GetBitsPerComponent() == 4;
  }
  // JPEG of quality 75 in the colour places is kind 0, code 3 at bit 16 and the depth bit 22:
  // 196608 + 4194304 = 4390912. The depth bit is set for other filters too, and only ZIP of 4 bits
  // clears it.
  return kind << places.kind | quality << places.quality | !isShallow << places.depth;
}

GAFilter RestoreFilter(std::int32_t word, const StoredPlaces& places) {
  // The shift binds tighter than the mask, so the part is moved down first and then cut to three
  // bits.
  const auto part = [&](std::int32_t place) { return word >> place & 7; };
  switch (part(places.kind)) {
    case kStoredJPEG:
      return MakeJPEGFilter(QualityOfCode(kJPEGQualities, part(places.quality)));
    case kStoredZIP:
      return GAFlateFilterImp::Create(1, 1, 1, part(places.depth) ? 8 : 4);
    case kStoredJPX:
      return MakeJPXFilter(QualityOfCode(kJPXQualities, part(places.quality)));
    // Kinds without a case of their own, kStoredNone among them, mean no compression.
    default:
      return {};
  }
}

std::int32_t StoreSingleBitFilter(const GAFilter& filter) {
  if (!filter.IsValid()) return kStoredRaw;
  if (HasType(filter, kGACCITTFilter)) return filter.GetK() == 0 ? kStoredGroup3 : kStoredGroup4;
  // Run length keeps its own code, and the remaining filters are stored as ZIP.
  return HasType(filter, kGARunLengthFilter) ? kStoredRunLength : kStoredSingleBitZIP;
}

GAFilter RestoreSingleBitFilter(std::int32_t kind) {
  switch (kind) {
    case kStoredGroup3:
      return GACCITTFilterImp::Create();
    case kStoredGroup4:
      return GACCITTFilterImp::Create(kGroup4);
    case kStoredSingleBitZIP:
      return GAFlateFilterImp::Create(1, 1, 1, 1);
    case kStoredRunLength:
      return GARunLengthFilterImp::Create();
    default:
      return {};
  }
}

// The samples stay as they are, but some viewers ignore "Decode" and "Matte" once they are JPEG 2000.
void WriteCompressed(GOImageInterface& image, const GTable<GAFilter>& filters) {
  // An image that is JPEG 2000 already gains no new trouble with these entries, so only the step
  // from another filter counts.
  const bool becomesJPX = HasFilter(filters, kGAJPXFilter) && !HasFilter(image.GetFilters(), kGAJPXFilter);
  if (becomesJPX) GOVSamples::Unblend(image);
  // Read after Unblend, so that size, components and bits describe the samples as they are now.
  const GOImageSize size = image.GetSize();
  const std::int32_t components = image.GetComponentCount(), bits = image.GetBitsPerComponent();
  GTable<double> decode;
  // A "Decode" that equals the default changes nothing. Only a different one has to be worked into
  // the samples, which then go through Replace and not SetData.
  if (becomesJPX && !image.IsImageMask() && image.GetDecode(decode) && decode != image.GetDefaultDecode()) {
    GOImageDefaultDecode samples(image);
    GOVSamples::Replace(image, {samples, filters, size, components, bits});
  } else {
    const std::unique_ptr<GInStream> samples = image.GetDataStream();
    image.SetData({*samples, filters, size, components, bits, false, false});
  }
}

}  // namespace

GOVChangeImageCompression::GOVChangeImageCompression()
    : GOVChangeImageCompression(MakeJPEGFilter(kMediumQuality), MakeJPEGFilter(kMediumQuality),
                                GACCITTFilterImp::Create(kGroup4), MakeJPEGFilter(kMediumQuality), {}, true, true, true,
                                true) {}

GOVChangeImageCompression::GOVChangeImageCompression(const GAFilter& color, const GAFilter& gray,
                                                     const GAFilter& singleBit, const GAFilter& softMask,
                                                     const GAFilter& ascii, bool changeColor, bool changeGray,
                                                     bool changeSingleBit, bool changeSoftMask)
    : GOVClass({.id = 2092,
                .name = kCompressionName,
                .readout = kCompressionReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}),
      color_{color, changeColor},
      gray_{gray, changeGray},
      singleBit_{singleBit, changeSingleBit},
      softMask_{softMask, changeSoftMask},
      ascii_(ascii) {
  Ready();
}

void GOVChangeImageCompression::Fields(GOVFields& f) {
  // The settings have two forms. Under names each filter and flag is a field of its own, while the
  // numbered fields further down hold the packed words.
  f("ColorFilter", color_.filter);
  f("GrayFilter", gray_.filter);
  f("SingleBitFilter", singleBit_.filter);
  f("SoftMaskFilter", softMask_.filter);
  f("ASCIIFilter", ascii_);
  f("ColorCheckOn", color_.on);
  f("GrayCheckOn", gray_.on);
  f("SingleBitCheckOn", singleBit_.on);
  f("SoftMaskCheckOn", softMask_.on);

  // Grey and soft mask may share the value 2, as their flags are in different words.
  constexpr std::int32_t kColorBit = 1, kGrayBit = 2, kSingleBitBit = 4, kSoftMaskBit = 2;
  constexpr std::int32_t kWithSoftMasks = 3, kWithJPX = 4;
  const auto isJPX = [](const Rule& rule) { return HasType(rule.filter, kGAJPXFilter); };
  f.Since(kWithJPX, isJPX(color_) || isJPX(gray_) || isJPX(softMask_));
  // The answer decides whether the second word takes part at all. Without it the word stays 0, and
  // reading yields a soft mask rule that is off and has no filter.
  const bool hasSoftMasks = f.Since(kWithSoftMasks, softMask_.on);
  std::int32_t word = 0, softMaskWord = 0;
  if (f.IsWriting()) {
    const std::int32_t ascii = !ascii_.IsValid()                   ? kStoredNoASCII
                               : HasType(ascii_, kGAASCII85Filter) ? kStored85
                                                                   : kStoredHex;
    // The default settings give 38945799: the three flags make 7, Group 4 adds 1024, no ASCII
    // filter 16384, medium quality 131072 for colour and 1048576 for grey, and the two depth bits
    // 4194304 and 33554432.
    word = color_.on * kColorBit | gray_.on * kGrayBit | singleBit_.on * kSingleBitBit |
           StoreFilter(color_.filter, kColorPlaces, kMediumCode) | StoreFilter(gray_.filter, kGrayPlaces, 0) |
           StoreSingleBitFilter(singleBit_.filter) << kSingleBitPlace | ascii << kASCIIPlace;
    softMaskWord = softMask_.on * kSoftMaskBit | StoreFilter(softMask_.filter, kGrayPlaces, 0);
  }
  f(1, word);
  if (hasSoftMasks) f(2, softMaskWord);
  // The rest replaces the rules by what the words say, which must not happen while they are being
  // written.
  if (!f.IsReading()) return;

  color_ = {RestoreFilter(word, kColorPlaces), (word & kColorBit) != 0};
  gray_ = {RestoreFilter(word, kGrayPlaces), (word & kGrayBit) != 0};
  singleBit_ = {RestoreSingleBitFilter(word >> kSingleBitPlace & 7), (word & kSingleBitBit) != 0};
  const std::int32_t ascii = word >> kASCIIPlace & 7;
  ascii_ = ascii == kStoredHex  ? GAASCIIHexFilterImp::Create()
           : ascii == kStored85 ? GAASCII85FilterImp::Create()
                                : GAFilter();
  softMask_ = {hasSoftMasks ? RestoreFilter(softMaskWord, kGrayPlaces) : GAFilter(),
               (softMaskWord & kSoftMaskBit) != 0};
}

void GOVChangeImageCompression::CreateMessages() {
  for (const GText* text : {&kCompressionChanged, &kCompressedWith, &kZIPUsedInstead, &kLosslessUsedInstead}) {
    Message(*text);
  }
}

// Whatever is neither colour nor grey falls to the single-bit rule.
const GOVChangeImageCompression::Rule& GOVChangeImageCompression::RuleFor(GOImageColorClass kind) const {
  return kind == GOImageColorClass::kColor ? color_ : kind == GOImageColorClass::kGray ? gray_ : singleBit_;
}

GOVEdit::Result GOVChangeImageCompression::ChangeImageInterface(GOImageInterface& image) {
  // Null for an image that is not a GOImage. Such an image gets no soft mask treatment, and its
  // outcome is not kept in the table.
  auto* const placement = dynamic_cast<GOImage*>(&image.AsElement());
  Outcome outcome;
  const auto change = [&] {
    const Rule& rule = RuleFor(image.ClassifyColor());
    bool changed = rule.on && Compress(image, rule.filter, ascii_, outcome);
    // The mask has its own switch, so it is compressed even when the rule for the image is off or
    // left the image alone.
    if (placement && softMask_.on && placement->IsSoftMasked()) changed |= CompressSoftMask(*placement, outcome);
    return changed;
  };
  if (!work_->images.Change(image, change, GOVImageMemo::kSamples)) return kUnchanged;
  // try_emplace keeps the outcome that was stored first for this resource. If the memo answers for
  // a later placement without running the lambda, the finding still tells what happened the first
  // time, and not the empty outcome made above.
  Log(placement ? work_->outcomes.try_emplace(placement->GetImageResource().GetObject(), outcome).first->second
                : outcome);
  return kChanged;
}

bool GOVChangeImageCompression::Compress(GOImageInterface& image, const GAFilter& wanted, const GAFilter& ascii,
                                         Outcome& outcome) {
  // With no filter wanted and none present there is nothing to do. An image that already has the
  // wanted filter is not stopped here and is written again.
  if (!wanted.IsValid() && !ascii.IsValid() && image.GetFilters().IsEmpty()) return false;
  // Nobody writes these two any more.
  const bool isOutdated = HasType(wanted, kGALZWFilter) || HasType(wanted, kGAJBIG2Filter);
  GAFilter filter = isOutdated ? GAFlateFilterImp::Create() : wanted;
  // Set after the swap for outdated filters but before the fallbacks below. So a wish for LZW is
  // reported as plain ZIP, while JPEG that can't be used stays on record as what was wanted.
  outcome = {kNone, filter};
  // Only the JPEG 2000 check can set this, so the second branch below is never taken for another
  // filter.
  bool needsLossless = false;
  if ((HasType(filter, kGADCTFilter) && !CanUseJPEG(image)) ||
      (HasType(filter, kGAJPXFilter) && !CheckImageForJPXRecompression(image, needsLossless))) {
    filter = GAFlateFilterImp::Create();
  } else if (needsLossless && !filter.GetEncodeLosslessly()) {
    constexpr std::int32_t kLossless = -1;
    filter = MakeJPXFilter(kLossless);
    outcome.fallback = kLosslessInstead;
  }
  // Empty filters are left out, so with neither of the two the samples are stored without
  // compression.
  GTable<GAFilter> filters;
  if (filter.IsValid()) filters.Append(filter);
  if (ascii.IsValid()) filters.Append(ascii);
  WriteCompressed(image, filters);
  // Looks at the filters the image has after writing. JPEG wanted for an indexed image ends as ZIP
  // and is noted here, whereas lossless JPEG 2000 is of the same type as the lossy one, so its own
  // note stands.
  if (outcome.wanted.IsValid() &&
      !HasFilter(image.GetFilters(), static_cast<GAFilterType>(outcome.wanted.GetFilterType()))) {
    outcome.fallback = kZIPInstead;
  }
  return true;
}

bool GOVChangeImageCompression::CompressSoftMask(GOImage& image, Outcome& outcome) {
  const GSharedObject<GOXObjectResource> resource = image.GetSoftMask();
  // Turns away a missing mask as well as one that is not an image, as the cast gives null for
  // both.
  if (!dynamic_cast<const GOImageResource*>(resource.Get())) return false;
  // A GOImage around the resource lets the mask go through the same Compress as the image.
  GOImage mask(GSharedObject(static_cast<GOImageResource*>(resource.Get())));
  Outcome ofMask;
  // Masks have a memo apart from the images, since they are compressed by another rule, with a
  // lowest quality and without the ASCII filter.
  const bool changed = work_->softMasks.Change(
      mask, [&] { return Compress(mask, MakeFitForSoftMask(softMask_.filter), {}, ofMask); }, GOVImageMemo::kSamples);
  if (!changed) return false;
  // The mask may have a new resource by now, and the image uses it only once it is set here.
  image.SetSoftMask(mask.GetImageResource());
  // There is one finding for both. The mask's outcome takes over when the image has no fallback of
  // its own and either the mask has one or no filter was wanted for the image. If JPEG worked for
  // the image but the mask became ZIP, the finding tells of the ZIP.
  if (outcome.fallback == kNone && (ofMask.fallback != kNone || !outcome.wanted.IsValid())) outcome = ofMask;
  return true;
}

void GOVChangeImageCompression::Log(const Outcome& outcome) {
  // Called only where a filter was wanted: kZIPInstead is set under that condition, and the
  // default case asks first.
  const auto name = [&] { return GOVFilterText(outcome.wanted.GetFilterType()); };
  switch (outcome.fallback) {
    case kLosslessInstead:
      Finding(kLosslessUsedInstead);
      break;
    case kZIPInstead:
      Finding(kZIPUsedInstead).Value("FilterType", name());
      break;
    default:
      outcome.wanted.IsValid() ? void(Finding(kCompressedWith).Value("FilterType", name()))
                               : void(Finding(kCompressionChanged));
  }
}

const GOVRegistration<GOVChangeImageCompression> kRegisterChangeImageCompression;
