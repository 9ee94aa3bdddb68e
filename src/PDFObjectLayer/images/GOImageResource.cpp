/*
 * Reads and writes the dictionary entries of an image XObject, and makes stencil masks from its
 * colour key or its soft mask. The colour space, the rendering intent and the JPEG 2000 header are
 * kept once they have been read, so code that changes the space or the intent must also renew or
 * drop the kept value. Questions about stencils and colour keys share one lookup that puts a soft
 * mask first. The makers of stencils read samples through GetDataStream, write one bit for each
 * pixel and hand the packed rows to CreateMask, which builds a new image in the same document.
 */
#include "PDFObjectLayer/images/GOImageResource.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOXObjectErrors.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// An entry counts as false when it is absent or when GADictGetBool can't read it, so callers need
// no check of their own.
bool IsEntryTrue(const GADict& dict, const GInternedName& key) {
  bool value = false;
  return GADictGetBool(dict, key, value) && value;
}

// Anything but a stream gives an empty reference, so an array in "Mask", which is a colour key, is
// not taken for a stencil.
GSharedObject<GOXObjectResource> MaskResourceOf(const GAObject& entry) {
  if (!entry.Is(kGAStream)) return {};
  return GOObjectFactory::GetInstance()->CreateXObjectResource(GAStream::FromObject(entry));
}

// "Mask", unless a soft mask hides it.
GAObject GetHardMaskEntry(const GADict& dict) {
  // While "SMask" is a stream, the stencil and colour key getters report nothing, even if "Mask"
  // is still in the dictionary. An "SMask" of another type, such as a name, hides nothing.
  return dict.Get("SMask"_name).Is(kGAStream) ? GANull() : dict.Get("Mask"_name);
}

}  // namespace

GOImageResource::GOImageResource(const GAObject& stream) : GOXObjectResource(stream) {}
GOImageResource::~GOImageResource() = default;

void GOImageResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitImageResource(*this); });
}

// The format.

GOImageSize GOImageResource::GetSize() const {
  return GOFailingAs(GOCode::kGetImageSize, [&] {
    const GADict dict = GetDictionary();
    return GOImageSize{dict.GetNumber("Width"_name).GetInteger(), dict.GetNumber("Height"_name).GetInteger()};
  });
}

void GOImageResource::SetSize(const GOImageSize& size) {
  GOFailingAs(GOCode::kSetImageSize, [&] {
    const GADict dict = GetDictionary();
    dict.Put("Width"_name, GANumber(dict.GetDoc(), size.width));
    dict.Put("Height"_name, GANumber(dict.GetDoc(), size.height));
  });
}

std::int32_t GOImageResource::GetBitsPerComponent() const {
  // Comes before the dictionary is read: a mask may lack the entry, and a different value there is
  // ignored.
  if (IsImageMask()) return 1;
  const GAObject entry = GetDictionary().Get("BitsPerComponent"_name);
  std::int32_t bits = 0;
  if (entry.Is(kGANumber)) {
    bits = GANumber::FromObject(entry).GetInteger();
  } else if (const GJPXImageInfo* info = GetJPXInfo()) {
    bits = info->bitsPerComponent;
  }
  // Zero stands for an absent depth as well as for a written 0; both throw.
  if (bits == 0) throw GOSimpleException(GOCode::kGetBitsPerComponent);
  constexpr std::int32_t kDeepestJPX = 16;
  // Rounds up to a depth that PDF knows, so 5 becomes 8 and 12 becomes 16. The upper bound makes
  // the loop end, at 16 at the latest; a greater depth is returned as it is, and so is an odd one
  // of data that are not JPEG 2000.
  if (!GOIsSampleDepth(bits) && bits > 0 && bits < kDeepestJPX && IsJPX()) {
    while (!GOIsSampleDepth(bits)) ++bits;
  }
  return bits;
}

void GOImageResource::SetBitsPerComponent(std::int32_t bits) {
  GOFailingAs(GOCode::kSetBitsPerComponent,
              [&] { GetDictionary().Put("BitsPerComponent"_name, GANumber(GetObject().GetDoc(), bits)); });
}

GSharedObject<GOColorSpaceResource> GOImageResource::GetColorSpace() const {
  // A space that was found once is returned until SetColorSpace replaces it or SetImageMask drops
  // it. Code that writes "ColorSpace" to the dictionary directly must reset this member, or the
  // old space lives on.
  if (colorSpace_) return colorSpace_;
  GOFailingAs(GOCode::kGetImageColorSpace, [&] {
    if (const GAObject entry = GetDictionary().Get("ColorSpace"_name); !entry.IsNull()) {
      colorSpace_ = GOObjectFactory::GetInstance()->CreateColorSpace(entry);
    } else if (const GJPXImageInfo* info = GetJPXInfo()) {
      colorSpace_ = CreateJPXColorSpace(*info);
    }
  });
  // Reached when there is neither an entry nor a JPEG 2000 header that yields a space. Nothing is
  // kept then, so the next call searches again.
  if (!colorSpace_) throw GOSimpleException(GOCode::kGetImageColorSpace);
  return colorSpace_;
}

void GOImageResource::SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  if (!space) throw GOSimpleException(GOCode::kSetImageColorSpace);
  GOFailingAs(GOCode::kSetImageColorSpace, [&] { PutUsable(GetDictionary(), "ColorSpace"_name, space->GetObject()); });
  // Set after the dictionary was written: if that throws, the kept space still matches the entry.
  colorSpace_ = space;
}

GTable<double> GOImageResource::GetDecode() const {
  return GOFailingAs(GOCode::kGetDecode, [&] {
    const GAObject entry = GetDictionary().Get("Decode"_name);
    // An entry that is no array counts as absent, and the caller gets the empty table that stands
    // for the default.
    return entry.Is(kGAArray) ? GOReadNumbers(entry) : GTable<double>();
  });
}

void GOImageResource::SetDecode(const GTable<double>& decode) {
  GOFailingAs(GOCode::kSetDecode, [&] {
    if (decode.IsEmpty()) return GetDictionary().Remove("Decode"_name);
    GetDictionary().Put("Decode"_name, GONewNumbers(GetObject().GetDoc(), decode));
  });
}

bool GOImageResource::GetInterpolate() const {
  return GOFailingAs(GOCode::kGetInterpolate, [&] { return IsEntryTrue(GetDictionary(), "Interpolate"_name); });
}

void GOImageResource::SetInterpolate(bool interpolate) {
  GOFailingAs(GOCode::kSetInterpolate, [&] { GADictSetBool(GetDictionary(), "Interpolate"_name, interpolate); });
}

// Returns a reference to the member, not a copy. A later SetRenderingIntent clears that member, so
// a caller who needs the old name beyond that must copy it.
const GInternedName& GOImageResource::GetRenderingIntent() const {
  GOFailingAs(GOCode::kGetImageIntent, [&] {
    const GADict dict = GetDictionary();
    if (intent_.IsNull() && !dict.Get("Intent"_name).IsNull()) intent_ = dict.GetName("Intent"_name).GetName();
  });
  return intent_;
}

void GOImageResource::SetRenderingIntent(const GInternedName& intent) {
  GOFailingAs(GOCode::kSetImageIntent, [&] {
    if (intent.View().empty()) return GetDictionary().Remove("Intent"_name);
    GetDictionary().Put("Intent"_name, GAName(GetObject().GetDoc(), intent));
  });
  // Dropped instead of set, so the next getter takes the name from the dictionary again.
  intent_ = {};
}

// Masks.

bool GOImageResource::IsImageMask() const {
  return GOFailingAs(GOCode::kIsImageMask, [&] { return IsEntryTrue(GetDictionary(), "ImageMask"_name); });
}

void GOImageResource::SetImageMask(bool mask) {
  GOFailingAs(GOCode::kSetImageMask, [&] {
    // Leaves without an error when there is nothing to change or the image has more than one bit:
    // an image of 8 bits asked to become a mask stays what it was. A mask passes the depth test
    // because its depth is reported as 1.
    if (IsImageMask() == mask || GetBitsPerComponent() != 1) return;
    const GADict dict = GetDictionary();
    if (mask) {
      // A stencil can have neither masks nor a colour space of its own in PDF, so both go before
      // the flag is set.
      DisableMasking();
      dict.Remove("ColorSpace"_name);
      GADictSetBool(dict, "ImageMask"_name, true);
    } else {
      dict.Remove("ImageMask"_name);
      dict.Put("ColorSpace"_name, GAName(dict.GetDoc(), "DeviceGray"_name));
      // The getter reports 1 for a mask even without an entry. Once "ImageMask" is gone it reads
      // the dictionary, so the depth has to be written there.
      SetBitsPerComponent(1);
    }
    // The entry was changed behind the back of the kept space; without this GetColorSpace would go
    // on returning the former one.
    colorSpace_.Reset();
  });
}

// Looks at the three kinds of masks and the stencil flag. Opacity announced by "SMaskInData"
// doesn't count here; GetOpacityMode tells of it.
bool GOImageResource::IsUnmasked() const {
  return !IsImageMask() && !IsColorMasked() && !IsStencilMasked() && !IsSoftMasked();
}

void GOImageResource::DisableMasking() {
  GOFailingAs(GOCode::kDisableMasking, [&] {
    for (const GInternedName& key : {"Mask"_name, "SMask"_name, "SMaskInData"_name}) GetDictionary().Remove(key);
  });
}

bool GOImageResource::IsSoftMasked() const {
  return GOFailingAs(GOCode::kIsSoftMasked, [&] { return GetDictionary().Get("SMask"_name).Is(kGAStream); });
}

GSharedObject<GOXObjectResource> GOImageResource::GetSoftMask() const {
  return GOFailingAs(GOCode::kGetImageSoftMask, [&] { return MaskResourceOf(GetDictionary().Get("SMask"_name)); });
}

void GOImageResource::SetSoftMask(const GOXObjectResource& mask) {
  GOFailingAs(GOCode::kSetImageSoftMask, [&] {
    PutUsable(GetDictionary(), "SMask"_name, mask.GetObject());
    GetDictionary().Remove("Mask"_name);
  });
}

bool GOImageResource::IsStencilMasked() const {
  return GOFailingAs(GOCode::kIsStencilMasked, [&] { return GetHardMaskEntry(GetDictionary()).Is(kGAStream); });
}

GSharedObject<GOXObjectResource> GOImageResource::GetStencilMask() const {
  return GOFailingAs(GOCode::kGetStencilMask, [&] { return MaskResourceOf(GetHardMaskEntry(GetDictionary())); });
}

void GOImageResource::SetStencilMask(const GOXObjectResource& mask) {
  GOFailingAs(GOCode::kSetStencilMask, [&] {
    PutUsable(GetDictionary(), "Mask"_name, mask.GetObject());
    // Needed for the new stencil to be seen at all: GetHardMaskEntry would hide it behind a soft
    // mask that stayed.
    GetDictionary().Remove("SMask"_name);
  });
}

bool GOImageResource::IsColorMasked() const {
  return GOFailingAs(GOCode::kIsColorMasked, [&] { return GetHardMaskEntry(GetDictionary()).Is(kGAArray); });
}

bool GOImageResource::GetColorMask(GTable<std::int32_t>& ranges) const {
  // Cleared first, so the table is empty whenever the result is false.
  ranges.Clear();
  return GOFailingAs(GOCode::kGetColorMask, [&] {
    const GAObject entry = GetHardMaskEntry(GetDictionary());
    if (!entry.Is(kGAArray)) return false;
    const GAArray array = GAArray::FromObject(entry);
    for (std::int32_t i = 0; i < array.GetCount(); ++i) ranges.Append(array.GetNumberAt(i).GetInteger());
    return true;
  });
}

void GOImageResource::SetColorMask(const GTable<std::int32_t>& ranges) {
  if (IsImageMask()) throw GOSimpleException(GOCode::kSetColorMask);
  GOFailingAs(GOCode::kSetColorMask, [&] {
    const GADict dict = GetDictionary();
    // A soft mask that stayed would hide the key from IsColorMasked and GetColorMask.
    dict.Remove("SMask"_name);
    dict.Put("Mask"_name, GONewNumbers(dict.GetDoc(), std::vector<double>(ranges.begin(), ranges.end())));
  });
}

// The samples must be plain, in rows that begin with whole bytes, and must fit the size of this
// image, which the mask takes over. They are compressed with Flate. No "Decode" is written, so the
// default holds: in a stencil 0 shows and 1 hides.
GSharedObject<GOImageResource> GOImageResource::CreateMask(GInStream& samples, std::int32_t bits, bool stencil) const {
  const GADoc doc = GetObject().GetDoc();
  const GADict dict(doc);
  dict.Put("Type"_name, GAName(doc, "XObject"_name));
  dict.Put("Subtype"_name, GAName(doc, "Image"_name));
  if (stencil) {
    GADictSetBool(dict, "ImageMask"_name, true);
  } else {
    dict.Put("ColorSpace"_name, GAName(doc, "DeviceGray"_name));
  }
  const auto mask = GOObjectFactory::GetInstance()->CreateXObjectResource<GOImageResource>(
      GAStream(doc, dict, samples, {GAFlateFilterImp::Create()}));
  mask->SetSize(GetSize());
  mask->SetBitsPerComponent(bits);
  return mask;
}

GSharedObject<GOImageResource> GOImageResource::CreateStencilFromColorMask() const {
  GTable<std::int32_t> ranges;
  if (!GetColorMask(ranges)) return {};
  const GOSampleFormat format(*this);
  if (!format.IsReadable()) return {};
  const std::unique_ptr<GInStream> samples = GOImageBitExpander(GetDataStream(), format);
  // Pixels are addressed by bytes here, since the expander gives each sample whole bytes. Three
  // components of one byte make 3 bytes a pixel, and a row of 100 pixels takes 300.
  const std::int32_t pixelBytes = format.components * format.GetBytesPerSample();
  GBuffer row, stencil;
  GMemoryOutStream out(stencil);
  GBitWriter bits(out);
  for (std::int32_t y = 0; y < format.size.height && ReadFully(*samples, row, format.size.width * pixelBytes) > 0;
       ++y) {
    for (std::int32_t at = 0; at + pixelBytes <= row.GetLength(); at += pixelBytes) {
      // Writes 1 where the pixel falls within the key, which is the value that hides in a stencil.
      bits.PutBits(GOIsKeyedOut(row.GetData() + at, format, ranges), 1);
    }
    // Rows of PDF samples begin with whole bytes: a row of 10 pixels takes 2 bytes, the last 6
    // bits being filler.
    bits.AlignToByte();
  }
  bits.Finish();
  GMemoryInStream in(stencil);
  return CreateMask(in, 1, true);
}

GSharedObject<GOImageResource> GOImageResource::CreateStencilFromSoftMask(double* mostShown, double share) const {
  const GSharedObject<GOXObjectResource> own = GetSoftMask();
  const auto* const mask = dynamic_cast<const GOImageResource*>(own.Get());
  // The cast gives null both without a soft mask and for one that is no image, such as a form.
  if (!mask || mask->IsImageMask()) return {};
  const GOSampleFormat format(*mask);
  if (!format.IsReadable() || format.components != 1) return {};
  const GOImageSampleDecoder decoder(format);
  const std::int32_t rowBytes = format.size.width * format.GetBytesPerSample();
  GBuffer row;
  GTable<double> opacities;
  GBuffer stencil;
  bool hides = false;
  // Hides what is opaque up to the share of that, and tells the greatest opacity; nothing where samples are missing.
  const auto write = [&](double full) -> std::optional<double> {
    const std::unique_ptr<GInStream> samples = GOImageBitExpander(mask->GetDataStream(), format);
    // The lambda may run twice, so the bits and the flag of the first run are thrown away here.
    // The samples are opened anew for the same reason.
    stencil = GBuffer();
    hides = false;
    GMemoryOutStream out(stencil);
    GBitWriter bits(out);
    double most = 0;
    for (std::int32_t y = 0; y < format.size.height; ++y) {
      // One short row gives up the whole stencil, as the missing opacities can't be judged.
      if (ReadFully(*samples, row, rowBytes) < rowBytes) return std::nullopt;
      decoder.DecodeInto({row.GetData(), static_cast<std::size_t>(rowBytes)}, opacities);
      for (const double opacity : opacities) {
        const bool isHidden = opacity <= full * share;
        most = std::max(most, opacity);
        hides |= isHidden;
        bits.PutBits(isHidden, 1);
      }
      bits.AlignToByte();
    }
    bits.Finish();
    return most;
  };
  const std::optional<double> most = write(1);
  // The first run assumes that full opacity occurs. If the greatest is 0.6, a share of 0.5 puts
  // the limit at 0.3 instead of 0.5, and a second run is needed to write the bits by it. Its
  // result would repeat the greatest opacity already known.
  if (most && *most < 1) write(*most);
  // The flag belongs to the last run. With opacities from 0.4 to 0.6 the first run hides some
  // pixels, but the second hides none, and no stencil is made. A mask that is 0 throughout hides
  // everything and does give one.
  if (!most || !hides) return {};
  if (mostShown) *mostShown = *most;
  GMemoryInStream in(stencil);
  // Called on the soft mask, not on this image: the stencil has the size of the soft mask, which
  // may differ from that of the image.
  return mask->CreateMask(in, 1, true);
}

std::unique_ptr<GOColorValue> GOImageResource::GetMatte() const {
  const GAObject entry = GetDictionary().Get("Matte"_name);
  if (!entry.Is(kGAArray)) return nullptr;
  const GAArray array = GAArray::FromObject(entry);
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    // A single element that is no number makes the whole entry count as absent, instead of a
    // colour with gaps.
    if (!array.GetAt(i).Is(kGANumber)) return nullptr;
  }
  return array.GetCount() > 0 ? std::make_unique<GOColorNValue>(GOReadNumbers(array)) : nullptr;
}

void GOImageResource::SetMatte(const GOColorValue& value) {
  GetDictionary().Put("Matte"_name, GONewNumbers(GetObject().GetDoc(), value.View(), kGAIndirect));
}

// Alternates.

bool GOImageResource::HasAlternates(bool defaultForPrintingOnly) const {
  const GAObject entry = GetDictionary().Get("Alternates"_name);
  if (!entry.Is(kGAArray)) return false;
  const GAArray alternates = GAArray::FromObject(entry);
  for (std::int32_t i = 0; i < alternates.GetCount(); ++i) {
    // Without the restriction the first element is enough, whatever it holds. GetAlternates asks
    // for more: a dictionary whose "Image" is a stream.
    if (!defaultForPrintingOnly || IsEntryTrue(alternates.GetDictAt(i), "DefaultForPrinting"_name)) return true;
  }
  return false;
}

GTable<GAStream> GOImageResource::GetAlternates(bool defaultForPrintingOnly) const {
  GTable<GAStream> images;
  const GAObject entry = GetDictionary().Get("Alternates"_name);
  if (!entry.Is(kGAArray)) return images;
  GAArrayIterator alternates(GAArray::FromObject(entry));
  for (GAObject element; alternates.Next(element);) {
    if (!element.Is(kGADict)) continue;
    const GADict alternate = GADict::FromObject(element);
    const GAObject image = alternate.Get("Image"_name);
    if (image.Is(kGAStream) && (!defaultForPrintingOnly || IsEntryTrue(alternate, "DefaultForPrinting"_name))) {
      images.Append(GAStream::FromObject(image));
    }
  }
  return images;
}

void GOImageResource::AddAlternate(const GAStream& image) {
  const GADict dict = GetDictionary();
  const GADict alternate(dict.GetDoc(), kGAIndirect);
  PutUsable(alternate, "Image"_name, image);
  // Fetched back from the entry, so that the change reaches the object which PutUsable stored
  // there. PDF allows an alternate no alternates of its own.
  alternate.GetStream("Image"_name).GetDict().Remove("Alternates"_name);
  if (!dict.Get("Alternates"_name).Is(kGAArray)) dict.Put("Alternates"_name, GAArray(dict.GetDoc(), kGAIndirect));
  // The new alternate has no "DefaultForPrinting", so a search restricted to those for printing
  // passes over it.
  dict.GetArray("Alternates"_name).Append(alternate);
}

void GOImageResource::RemoveAlternates() { GetDictionary().Remove("Alternates"_name); }
