// What JPEG 2000 data tell of themselves, and how their channels become the samples that the dictionary promises.

#include <algorithm>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "BasicFrameworkCoreLayer/images/GImageStream.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "PDFObjectLayer/elements/GOXObjectErrors.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/filters/GAJPXDecodeStream.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

// The type of a component mapping that sends samples through a palette column. With other types
// the component's samples are used directly.
constexpr std::uint8_t kMappedThroughPalette = 1;
// Palette values are handled as bytes, so their full value is 255 and an Indexed space can name at
// most 256 entries.
constexpr std::int32_t kPaletteBits = 8;

// Takes some channels of the decoder's rows, and gives them another width and depth.
class JPXChannelStream final : public GImageStream {
 public:
  // Names a component of the decoded data and, if there is one, the palette column that replaces
  // its samples.
  struct Channel {
    std::int32_t component;
    std::int32_t paletteColumn = -1;  // none
  };

  // Indices keep their values at any depth; other samples keep their share of the range.
  JPXChannelStream(std::unique_ptr<GInStream> decoder, GSmartPtr<GJPXImageInfo> info, std::vector<Channel> channels,
                   const GImageLayout& layout, bool areIndices)
      : GImageStream(std::move(decoder), layout.GetRowBytes()),
        info_(std::move(info)),
        channels_(std::move(channels)),
        layout_(layout),
        areIndices_(areIndices) {}
  std::unique_ptr<GInStream> Clone() const override {
    return CheckClone(std::unique_ptr<GImageStream>(new JPXChannelStream(*this)));
  }

 private:
  JPXChannelStream(const JPXChannelStream&) = default;

  // Turns one packed row of the decoder, holding all its components, into one packed row of the
  // layout. Rows are matched one to one; nothing is scaled in either direction.
  std::int32_t ReadRow(std::uint8_t* out) override {
    const std::int64_t width = info_->width, components = info_->components;
    // Rounded up to whole bytes: 5 pixels of 3 components at 12 bits are 180 bits, or 23 bytes.
    // The factors are 64 bits wide to keep the product from overflowing.
    const auto rowBytes = static_cast<std::int32_t>((width * components * info_->bitsPerComponent + 7) / 8);
    // A row that is cut short ends the stream; no partial row is handed on.
    if (ReadFully(GetSource(), row_, rowBytes) < rowBytes) return 0;
    samples_.clear();
    for (std::int64_t x = 0; x < layout_.width; ++x) {
      for (const Channel& channel : channels_) {
        // Where the dictionary promises more columns than the data have, the last one is repeated:
        // with 98 in the data and 100 wanted, columns 98 and 99 copy column 97. Surplus columns on
        // the right are dropped.
        samples_.push_back(Convert(GetSample(std::min(x, width - 1) * components + channel.component), channel));
      }
    }
    layout_.Store(samples_.data(), layout_.GetRowSamples(), out);
    return layout_.GetRowBytes();
  }
  // A sample lies in at most three bytes; the buffer has two more behind its end.
  std::uint32_t GetSample(std::int64_t index) const {
    const int bits = info_->bitsPerComponent;
    const std::uint8_t* at = row_.GetData() + index * bits / 8;
    const std::uint32_t window = at[0] << 16 | at[1] << 8 | at[2];
    // With 12 bits and index 1 the sample begins at bit 12, so at points to byte 1 and 4 bits are
    // skipped: the window moves right by 24 - 12 - 4 = 8, and the low 12 bits remain.
    return window >> (24 - bits - index * bits % 8) & ((1u << bits) - 1);
  }
  std::uint16_t Convert(std::uint32_t sample, const Channel& channel) const {
    std::uint32_t most = (1u << info_->bitsPerComponent) - 1;
    if (channel.paletteColumn >= 0) {
      // An index beyond the palette takes the last entry. The subtraction relies on there being at
      // least one entry, which FindColourChannels ensures by setting a column only for a whole
      // palette.
      const auto entry = static_cast<std::int32_t>(std::min<std::uint32_t>(sample, info_->paletteEntries - 1));
      sample = info_->palette[entry * info_->paletteColumns + channel.paletteColumn];
      most = (1u << kPaletteBits) - 1;
    }
    const auto wanted = static_cast<std::uint32_t>(layout_.GetMaxSample());
    // An index must not be scaled, or it would name another colour; it is merely capped at what
    // the depth can hold.
    if (areIndices_ || most == wanted) return static_cast<std::uint16_t>(std::min(sample, wanted));
    // Scales with rounding: 512 of 1023 becomes (512 * 255 + 511) / 1023 = 128 at 8 bits. With
    // both ranges at most 65535 the sum still fits in 32 bits.
    return static_cast<std::uint16_t>((sample * wanted + most / 2) / most);
  }

  GSmartPtr<GJPXImageInfo> info_;
  std::vector<Channel> channels_;
  GImageLayout layout_;
  bool areIndices_;
  GBuffer row_;
  std::vector<std::uint16_t> samples_;
};

// Entries lie one after another, with one byte for each column. The test keeps lookups by entry
// and column within the buffer.
bool HasWholePalette(const GJPXImageInfo& info) {
  return info.paletteEntries > 0 && info.paletteColumns > 0 &&
         info.palette.GetLength() >= info.paletteEntries * info.paletteColumns;
}

// Where the components of a colour come from: the first channels, or the columns of the palette.
std::vector<JPXChannelStream::Channel> FindColourChannels(const GJPXImageInfo& info, std::int32_t count, bool indices) {
  std::vector<JPXChannelStream::Channel> channels;
  // The mappings count only when the caller wants colours and there are enough of them. For
  // indices, component 0 is passed on unmapped, and the Indexed space does the lookup.
  const bool isMapped = !indices && HasWholePalette(info) && info.componentMappings.GetCount() >= count;
  for (std::int32_t i = 0; i < count; ++i) {
    JPXChannelStream::Channel channel{i};
    if (isMapped) {
      const GJPXComponentMapping& mapping = info.componentMappings[i];
      const bool usesPalette = mapping.type == kMappedThroughPalette && mapping.paletteColumn < info.paletteColumns;
      channel = {mapping.component, usesPalette ? mapping.paletteColumn : -1};
    }
    // Data with too few components repeat their last one: grey data under a space of three
    // components give the same sample three times.
    channel.component = std::min<std::int32_t>(channel.component, info.components - 1);
    channels.push_back(channel);
  }
  return channels;
}

// Reads the colour space signature in the header of the ICC profile. The number of channels is
// just the fallback, since it may include opacity: data of 4 channels with an "RGB " profile still
// give 3.
std::int32_t CountProfileComponents(const GBuffer& profile, std::int32_t otherwise) {
  constexpr std::int32_t kDataSpaceAt = 16, kSignatureSize = 4;
  if (profile.GetLength() < kDataSpaceAt + kSignatureSize) return otherwise;
  const std::string_view space = profile.View().substr(kDataSpaceAt, kSignatureSize);
  return space == "GRAY" ? 1 : space == "RGB " || space == "Lab " ? 3 : space == "CMYK" ? 4 : otherwise;
}

GOColorSpaceRef CreateProfileSpace(const GADoc& doc, const GBuffer& profile, std::int32_t components) {
  GTable<GOColorRange> ranges;
  ranges.SetCount(components);
  return GOObjectFactory::GetInstance()->CreateICCBasedSpace(doc, profile, components, ranges);
}

GBuffer ReadSRGBProfile() {
  GFileInStream file(GPathName(GFileSystem::GetSpecialFolder(kICCFolder), GPathName("sRGB.icc")));
  GBuffer profile;
  GInStreamReadAll(file, profile);
  return profile;
}

}  // namespace

// Looks at the whole chain, as the JPEG 2000 filter may be combined with others, such as Flate
// around it.
bool GOImageResource::IsJPX() const {
  GTable<GAFilter> filters;
  GetStream().GetFilterChain(filters);
  return std::any_of(filters.begin(), filters.end(),
                     [](const GAFilter& filter) { return filter.GetFilterType() == kGAJPXFilter; });
}

// Each call builds a new decoder and also fills jpxInfo_, on which GetDataStream and
// CreateSoftMaskFromData rely right afterwards.
std::unique_ptr<GAJPXDecodeStream> GOImageResource::GetJPXDecodeStream() const {
  if (!IsJPX()) return nullptr;
  GTable<GAFilter> filters;
  GetStream().GetFilterChain(filters);
  std::unique_ptr<GInStream> stage = GetStream().GetInStream(false);
  for (const GAFilter& filter : filters) {
    stage = filter.CreateDecodingStream(std::move(stage));
    // Stops at the JPEG 2000 filter, so the last stage is its own stream or null. The cast below
    // depends on that.
    if (!stage || filter.GetFilterType() == kGAJPXFilter) break;
  }
  std::unique_ptr<GAJPXDecodeStream> decoder(static_cast<GAJPXDecodeStream*>(stage.release()));
  if (decoder) jpxInfo_ = decoder->GetImageInfo();
  return decoder;
}

// Opening the decoder reads the boxes and the head of the code-stream, and decodes nothing.
const GJPXImageInfo* GOImageResource::GetJPXInfo() const {
  // Called for the header it leaves in jpxInfo_; the decoder itself is discarded. Later calls find
  // the header and open nothing.
  if (!jpxInfo_) GetJPXDecodeStream();
  return jpxInfo_.get();
}

GSharedObject<GOColorSpaceResource> GOImageResource::CreateJPXColorSpace(const GJPXImageInfo& info) const {
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  // Not in the image's document, which looking at an image must not change.
  const GADoc doc = GAGetDefaultDoc();
  GOColorSpaceRef space;
  switch (info.GetColourSpaceCode()) {
    case GJPXImageInfo::kByProfile: {
      const GBuffer profile = info.GetICCProfile();
      space = CreateProfileSpace(doc, profile, CountProfileComponents(profile, info.components));
      break;
    }
    case GJPXImageInfo::kCMYK:
      space = factory.GetDeviceCMYKSpace<GOColorSpaceResource>();
      break;
    case GJPXImageInfo::kLab:
      space = factory.CreateLabSpace(doc);
      break;
    case GJPXImageInfo::kSRGB:
      space = CreateProfileSpace(doc, ReadSRGBProfile(), 3);
      break;
    case GJPXImageInfo::kGrey:
      space = factory.CreateCalGraySpace(doc);
      break;
    default:
      // A bare code-stream says no more than how many channels it has.
      if (!info.colourSpecs || info.colourSpecs->IsEmpty()) {
        // Two channels are taken as grey with one more beside it, so the space has one component.
        // Where the data do specify a colour space but none of the cases fits, the result stays
        // empty and GetColorSpace throws.
        space = factory.GetDeviceSpaceFor(info.components == 2 ? 1 : info.components);
      }
      break;
  }
  // With a palette the space found so far describes the palette's colours, not the samples, and
  // becomes the base of an Indexed space.
  return space && !info.palette.IsEmpty() ? CreateJPXIndexedSpace(space, info) : space;
}

GSharedObject<GOColorSpaceResource> GOImageResource::CreateJPXIndexedSpace(
    const GSharedObject<GOColorSpaceResource>& base, const GJPXImageInfo& info) const {
  const bool isMapped = std::all_of(info.componentMappings.begin(), info.componentMappings.end(),
                                    [&](const GJPXComponentMapping& mapping) {
                                      return mapping.component == 0 && mapping.type == kMappedThroughPalette &&
                                             mapping.paletteColumn < info.paletteColumns;
                                    });
  // An Indexed space has a single index for all its colour components. So each mapping must start
  // from component 0 and go through the palette, there must be one for each component of the base,
  // and index and entries must fit in 8 bits.
  if (!isMapped || !HasWholePalette(info) || info.bitsPerComponent > kPaletteBits ||
      info.paletteEntries > 1 << kPaletteBits || info.componentMappings.GetCount() != base->GetComponentCount()) {
    throw GOSimpleException(GOCode::kGetImageColorSpace);
  }
  GBuffer lookup;
  for (std::int32_t entry = 0; entry < info.paletteEntries; ++entry) {
    for (const GJPXComponentMapping& mapping : info.componentMappings) {
      // Follows the order of the mappings, not that of the columns: mappings to columns 2, 1, 0
      // turn the entry 10, 20, 30 into 30, 20, 10.
      lookup.AppendByte(info.palette[entry * info.paletteColumns + mapping.paletteColumn]);
    }
  }
  // Takes the highest index, not the count: 256 entries give 255.
  return GOObjectFactory::GetInstance()->CreateIndexedSpace(GAGetDefaultDoc(), *base, info.paletteEntries - 1, lookup);
}

std::unique_ptr<GInStream> GOImageResource::GetDataStream() const {
  std::unique_ptr<GAJPXDecodeStream> decoder = GetJPXDecodeStream();
  if (!decoder) return GetDecodedStream();
  // Stays valid below, although GetColorSpace and GetBitsPerComponent may ask for the header too:
  // GetJPXInfo doesn't replace one that is there.
  const GJPXImageInfo& info = *jpxInfo_;
  // GetColorSpace may throw for a mask, which needs no space; it counts as one component instead.
  const GOColorSpaceRef space = IsImageMask() ? nullptr : GetColorSpace();
  const bool areIndices = space && space->GetFamily() == GOColorSpaceResource::kIndexed;
  const GOImageSize size = GetSize();
  const GImageLayout layout(size.width, size.height, space ? space->GetComponentCount() : 1, GetBitsPerComponent());
  // The decoder's rows can be used directly if width, channels and depth agree and no palette is
  // left to apply. An additional opacity channel already makes the counts differ, and the channel
  // stream then leaves it out.
  if (std::int64_t{info.width} == size.width && info.components == layout.components &&
      info.bitsPerComponent == layout.bits && (areIndices || info.palette.IsEmpty())) {
    return decoder;
  }
  return std::make_unique<JPXChannelStream>(
      std::move(decoder), jpxInfo_, FindColourChannels(info, layout.components, areIndices), layout, areIndices);
}

GOImageResource::OpacityMode GOImageResource::GetOpacityMode() const {
  const GAObject entry = GetDictionary().Get("SMaskInData"_name);
  const std::int32_t mode = entry.Is(kGANumber) ? GANumber::FromObject(entry).GetInteger() : kNoOpacity;
  // A soft mask in the dictionary takes precedence over the opacity in the data, and a stencil has
  // no use for either.
  if (mode == kNoOpacity || IsImageMask() || IsSoftMasked()) return kNoOpacity;
  // Any other value that isn't 0 counts as plain opacity.
  return mode == kPreblended ? kPreblended : kOpacity;
}

GSharedObject<GOImageResource> GOImageResource::CreateSoftMaskFromData() const {
  const OpacityMode mode = GetOpacityMode();
  if (mode == kNoOpacity) return {};
  std::unique_ptr<GAJPXDecodeStream> decoder = GetJPXDecodeStream();
  const std::int32_t colours = GetColorSpace()->GetComponentCount();
  // Colours come first among the channels, so their number is also the index of the opacity
  // channel: 3 for RGB. Without a channel beyond them there is nothing to make a mask from.
  if (!decoder || jpxInfo_->components <= colours) return {};
  const GOImageSize size = GetSize();
  // Opacity is widened to 8 or 16 bits, so 4 becomes 8 and 12 becomes 16; the channel stream
  // scales the values to match.
  const GImageLayout layout(size.width, size.height, 1, jpxInfo_->bitsPerComponent > 8 ? 16 : 8);
  const GAKeepModifiedScope keepModified(GetObject().GetDoc());  // nothing refers to the mask yet
  JPXChannelStream opacity(std::move(decoder), jpxInfo_, {{colours}}, layout, false);
  const GSharedObject<GOImageResource> mask = CreateMask(opacity, layout.bits, false);
  if (mode == kPreblended) {
    // Preblended colours can be restored only if the mask names the colour they were blended with.
    // It is read from this image's own dictionary; without one there, a colour is made from the
    // number of components alone.
    const std::unique_ptr<GOColorValue> matte = GetMatte();
    mask->SetMatte(matte ? GOColorNValue(matte->View()) : GOColorNValue(colours));
  }
  return mask;
}
