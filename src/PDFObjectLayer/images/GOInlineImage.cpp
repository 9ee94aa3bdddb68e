/*
 * Keeps an inline image as a dictionary, read under full or short keys, and a buffer of encoded
 * bytes. A reader offers the bytes up to a possible end mark to TrySetData, which takes them once
 * they decode to what the size demands; new pictures come through StoreData, which encodes them
 * where needed and checks them before it changes the image. The colour space is read from the
 * dictionary when first needed and then cached in colorSpace_, so code that changes the entry has
 * to reset or replace the cache. An image mask uses maskColor_ instead.
 */
#include "PDFObjectLayer/images/GOInlineImage.h"

#include <algorithm>
#include <limits>

#include "BasicFrameworkCoreLayer/codecs/GDCTStream.h"
#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/core/GORebind.h"
#include "PDFObjectLayer/elements/GOPlacedBox.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "pdf-core/filters/GADocFactory.h"

namespace {

const GInternedName& ExpandColorSpaceName(const GInternedName& name) {
  static const GInternedName kNames[][2] = {{"I"_name, "Indexed"_name},
                                            {"G"_name, "DeviceGray"_name},
                                            {"RGB"_name, "DeviceRGB"_name},
                                            {"CMYK"_name, "DeviceCMYK"_name}};
  for (const auto& [abbreviation, full] : kNames) {
    if (name == abbreviation) return full;
  }
  return name;
}

// A copy that its document can hold, with the full names.
GAArray ExpandColorSpace(GAObject inlineArray) {
  const GADoc doc = inlineArray.GetDoc();
  inlineArray.CopyIntoDoc(doc);
  const GAArray array = GAArray::FromObject(inlineArray);
  // Only names at the top level are expanded: [/I /RGB 3 ...] becomes [/Indexed /DeviceRGB 3 ...],
  // while a nested array keeps its names.
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    if (array.GetAt(i).Is(kGAName)) array.SetAt(i, GAName(doc, ExpandColorSpaceName(array.GetNameAt(i).GetName())));
  }
  return array;
}

// Before "EI": from backspace to carriage return, but for the form feed, and the space.
bool IsSpaceBeforeEnd(std::uint8_t byte) { return byte == ' ' || (byte >= '\b' && byte <= '\r' && byte != '\f'); }

bool IsTrueValue(const GAObject& value) { return value.Is(kGABool) && GABool::FromObject(value).GetValue(); }

GADict CopyInlineDict(const GADict& source, const GADoc& target) {
  GAObject copy = source;
  GADeepCloneStrategy strategy;
  copy.ReplaceWithCopy(strategy, target);
  return GADict::FromObject(copy);
}

}  // namespace

GOInlineImage::GOInlineImage(const GADoc& doc) : dict_(doc, kGAInline), data_(std::make_shared<GBuffer>()) {}

// The copy gets a dictionary of its own but shares the encoded bytes. Sharing works because the
// methods here replace data_ with a new buffer and never write into the old one.
GOInlineImage::GOInlineImage(const GOInlineImage& source, GOCloneStrategy& strategy)
    : GOElement(source, strategy),
      dict_(CopyInlineDict(source.dict_,
                           strategy.HasTargetDocument() ? strategy.GetTargetDocument() : source.dict_.GetDoc())),
      data_(source.data_),
      colorSpace_(strategy.CloneResourceOf(source.colorSpace_)),
      maskColor_(source.maskColor_, strategy) {}

GOInlineImage::~GOInlineImage() = default;

std::unique_ptr<GOContentObject> GOInlineImage::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOInlineImage>(*this, strategy);
}

// The element.

void GOInlineImage::Accept(GOVisitor& visitor) {
  if (GOWantsClips(visitor)) ProcessClipping(visitor);
  ProcessSoftMask(visitor);
  if (GOWantsColorSpaces(visitor)) ProcessColors(visitor);
  visitor.Guard([&] { visitor.VisitInlineImage(*this); });
}

void GOInlineImage::ProcessColors(GOVisitor& visitor) {
  if (!visitor.GetProcessingStrategy().GetOptionB()) return;
  if (IsImageMask() && GOIsBorrowedColor(GetMaskColor(), true)) return;
  GORebind(visitor, *this, GetColorSpace().Get(), [this](const GOColorSpaceRef& space) { SetColorSpace(space); });
}

GRect GOInlineImage::GetBoundingBox(GOBoundsMode mode) const {
  // The image fills the unit square of its own space: a matrix that scales by 200 and 100 and
  // moves by 50 and 50 puts it from (50, 50) to (250, 150).
  return GOPlacedBox{GOPlacedBox::kUnitSquare, GetMatrix()}.GetBounds(mode);
}

bool GOInlineImage::Intersects(const GQuad& quad) const {
  return GOPlacedBox{GOPlacedBox::kUnitSquare, GetMatrix()}.Intersects(quad);
}

void GOInlineImage::ImportGraphicsState(const GOGraphicsState& state) {
  // Taken over even when the image is no mask; ExportGraphicsState gives it back only for a mask,
  // as other images don't paint with the fill colour.
  maskColor_ = state.GetFillColor();
  GOElement::ImportGraphicsState(state);
}

void GOInlineImage::ExportGraphicsState(GOGraphicsState& state) const {
  GOElement::ExportGraphicsState(state);
  if (IsImageMask()) state.SetFillColor(maskColor_);
}

// Entries.

GAObject GOInlineImage::GetEntry(const GInternedName& key, const GInternedName& otherKey) const {
  // Where both spellings are present the first argument wins, and a null counts as missing.
  const GAObject value = dict_.Get(key);
  return value.IsNull() ? dict_.Get(otherKey) : value;
}

void GOInlineImage::SetEntry(const GInternedName& key, const GInternedName& abbreviation, const GAObject& value) {
  // The full key has to go: left in place, it would hide the new value from getters that ask for
  // it first. A null value removes both spellings.
  dict_.Remove(key);
  value.IsNull() ? dict_.Remove(abbreviation) : dict_.Put(abbreviation, value);
  MarkContentModified();
}

GOImageSize GOInlineImage::GetSize() const {
  return {GANumber::FromObject(GetEntry("Width"_name, "W"_name)).GetInteger(),
          GANumber::FromObject(GetEntry("Height"_name, "H"_name)).GetInteger()};
}

void GOInlineImage::SetSize(const GOImageSize& size) {
  SetEntry("Width"_name, "W"_name, GANumber(dict_.GetDoc(), size.width, kGAInline));
  SetEntry("Height"_name, "H"_name, GANumber(dict_.GetDoc(), size.height, kGAInline));
}

std::int32_t GOInlineImage::GetBitsPerComponent() const {
  return IsImageMask() ? 1 : GANumber::FromObject(GetEntry("BitsPerComponent"_name, "BPC"_name)).GetInteger();
}

void GOInlineImage::SetBitsPerComponent(std::int32_t bits) {
  SetEntry("BitsPerComponent"_name, "BPC"_name, GANumber(dict_.GetDoc(), bits, kGAInline));
}

bool GOInlineImage::GetDecode(GTable<double>& decode) const {
  const GAObject entry = GetEntry("Decode"_name, "D"_name);
  // The table is filled in either case; the result tells whether the numbers are the image's own.
  decode = entry.Is(kGAArray) ? GOReadNumbers(entry) : GetDefaultDecode();
  return entry.Is(kGAArray);
}

void GOInlineImage::SetDecode(const GTable<double>& decode) {
  SetEntry("Decode"_name, "D"_name, decode.IsEmpty() ? GAObject() : GONewNumbers(dict_.GetDoc(), decode, kGAInline));
}

bool GOInlineImage::GetInterpolate() const { return IsTrueValue(GetEntry("Interpolate"_name, "I"_name)); }

void GOInlineImage::SetInterpolate(bool interpolate) {
  SetEntry("Interpolate"_name, "I"_name, GABool(dict_.GetDoc(), interpolate, kGAInline));
}

// Colour.

GSharedObject<GOColorSpaceResource> GOInlineImage::GetColorSpace() const {
  if (IsImageMask()) return maskColor_.GetColorSpace();
  if (!colorSpace_) ReadColorSpace(nullptr);
  return colorSpace_;
}

void GOInlineImage::ReadColorSpace(GOResourceManager* resources) const {
  const GAObject entry = GetEntry("ColorSpace"_name, "CS"_name);
  const GAKeepModifiedScope onlyReading(dict_.GetDoc());
  if (entry.Is(kGAArray)) {
    colorSpace_ = GOObjectFactory::GetInstance()->CreateColorSpace(ExpandColorSpace(entry));
  } else if (entry.Is(kGAName)) {
    // The caller's resources come first, then those of the parent's owner; failing both, a manager
    // made just for this lookup resolves the name.
    if (!resources && GetParent() && GetParent()->GetOwner()) resources = GetParent()->GetOwner()->GetResourceManager();
    const GInternedName name = ExpandColorSpaceName(GAName::FromObject(entry).GetName());
    colorSpace_ = resources ? resources->ResolveColorSpaceName(name)
                            : GOResourceManager(dict_.GetDoc()).ResolveColorSpaceName(name);
  }
}

void GOInlineImage::SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  if (IsImageMask()) {
    maskColor_.SetColorSpace(space);
  } else if (space && space->IsNonPattern()) {
    // A pattern or a null space doesn't get here. The old entry is removed, so that colorSpace_
    // alone says which space applies.
    SetEntry("ColorSpace"_name, "CS"_name, {});
    colorSpace_ = space;
  }
  MarkContentModified();
}

// Here IM wins over ImageMask, where the other getters ask for the full key first.
bool GOInlineImage::IsImageMask() const { return IsTrueValue(GetEntry("IM"_name, "ImageMask"_name)); }

void GOInlineImage::SetImageMask(bool mask) {
  // Only 1-bit images can change. A mask counts as 1 bit even without an entry, so it can change
  // back.
  if (IsImageMask() == mask || GetBitsPerComponent() != 1) return;
  const GADoc doc = dict_.GetDoc();
  SetEntry("ImageMask"_name, "IM"_name, mask ? GABool(doc, true, kGAInline) : GAObject());
  SetEntry("ColorSpace"_name, "CS"_name, mask ? GAObject() : GAName(doc, "G"_name, kGAInline));
  SetBitsPerComponent(1);
  // Otherwise the space cached before the change would outlast its entry.
  colorSpace_.Reset();
}

void GOInlineImage::SetMaskColor(const GOColor& color) {
  maskColor_ = color;
  MarkContentModified();
}

// Data.

GTable<GAFilter> GOInlineImage::GetFilters() const {
  GTable<GAFilter> filters;
  GADocFactory::GetInstance()->GetFilterChain(dict_, filters);
  return filters;
}

std::unique_ptr<GInStream> GOInlineImage::GetEncodedDataStream() const {
  return std::make_unique<GMemoryInStream>(data_);
}

std::unique_ptr<GInStream> GOInlineImage::GetDataStream() const {
  return GADocFactory::GetInstance()->CreateDecodingChain(GetEncodedDataStream(), GetFilters());
}

bool GOInlineImage::TrySetData(std::span<const std::uint8_t> candidate, GOResourceManager* resources) {
  // Each candidate is decoded from its start: data that are made of "EI" would never be done with.
  constexpr std::int64_t kManyDecodings = 200, kManyBytes = 4 << 20;
  // Both limits have to be passed: 1000 decodings that came to 1 MiB in all may go on.
  if (decodings_ > kManyDecodings && decodedBytes_ > kManyBytes) return false;
  std::int64_t expected;
  GTable<GAFilter> filters;
  try {
    // Read now, with the caller's resources; GetColorSpace, if it came first, would pass none and
    // cache what it found without them.
    if (!colorSpace_ && !IsImageMask()) ReadColorSpace(resources);
    expected = GetDecodedLength();
    filters = GetFilters();
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    return false;
  }
  const bool endsWithSpace = !candidate.empty() && IsSpaceBeforeEnd(candidate.back());
  // The last byte may be a separator or data, so the candidate is first tried without it. With six
  // bare bytes expected, seven ending in a space are cut to six, while six ending in a space are
  // kept whole.
  if (endsWithSpace && HasEnoughData(candidate.first(candidate.size() - 1), filters, expected)) {
    candidate = candidate.first(candidate.size() - 1);
  } else if (!HasEnoughData(candidate, filters, expected)) {
    return false;
  }
  data_ = std::make_shared<GBuffer>(GBuffer::FromData(candidate.data(), static_cast<std::int32_t>(candidate.size())));
  MarkContentModified();
  return true;
}

bool GOInlineImage::HasEnoughData(std::span<const std::uint8_t> bytes, const GTable<GAFilter>& filters,
                                  std::int64_t expected) {
  const auto length = static_cast<std::int32_t>(bytes.size());
  if (filters.IsEmpty()) return length >= expected;
  const auto isUnknown = [](const GAFilter& filter) { return filter.GetFilterType() == kGANoFilter; };
  if (std::any_of(filters.begin(), filters.end(), isUnknown)) return true;  // the rest of the page can be read
  // Counted for the limit in TrySetData; the cases above return without decoding.
  ++decodings_;
  decodedBytes_ += length;
  try {
    auto memory = std::make_unique<GMemoryInStream>(bytes.data(), length);
    // Taken before the chain gets the stream, to see at the end whether bytes were left unread.
    GMemoryInStream& encoded = *memory;
    const std::unique_ptr<GInStream> samples =
        GADocFactory::GetInstance()->CreateDecodingChain(std::move(memory), filters);
    const GDamageWatch watch;
    // Set anew, since the flag lies outside this function and would keep what an earlier decoding
    // left in it.
    GDCTDataComplete = true;
    std::uint8_t block[4096];
    std::int64_t decoded = 0;
    for (std::int64_t got = 1; got > 0 && decoded < expected; decoded += got) {
      // Never asks for more than is still expected: 5000 bytes come as 4096 and 904. A full image
      // therefore ends with decoded equal to expected.
      got = ReadFully(*samples, block, std::min<std::int64_t>(expected - decoded, sizeof(block)));
    }
    decodedBytes_ += decoded;
    if (decoded == expected) return GDCTDataComplete;
    // With too few samples, damage means refusal. Without it, unread bytes show that the decoder
    // stopped at an end of its own; had it used them all, a longer candidate might give more.
    if (!GDCTDataComplete || watch.HasSeenDamage()) return false;
    // Some images are lower than they say. Their decoder found the end of the data before it came to that of the bytes.
    std::int32_t unread;
    return encoded.Peek(unread) != nullptr;
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    // A candidate cut off in the middle may well make a decoder throw; that is an answer, not an
    // error.
    return false;
  }
}

void GOInlineImage::StoreData(const GOImageData& data, const GOColorSpaceResource* space) {
  constexpr std::int32_t kAll = std::numeric_limits<std::int32_t>::max() - 4;
  GADocFactory& codecs = *GADocFactory::GetInstance();
  // Data already encoded start from their own filters, raw data from the matching encoders. The
  // space is a parameter because SetDataWithColorSpace sets it only afterwards.
  const GTable<GAFilter> filters =
      AdjustFilterChain(data.alreadyEncoded ? data.filters : GADocFactory::GetEncoders(data.filters), data.size,
                        data.components, data.bitsPerComponent, space);
  GBuffer bytes;
  const GDamageWatch watch;
  if (data.alreadyEncoded || filters.IsEmpty()) {
    ReadFully(data.bytes, bytes, kAll);
  } else {
    ReadFully(*codecs.CreateEncodingChain(data.bytes, filters), bytes, kAll);
  }
  // Up to SetFilterChain only local variables change, so an exception here leaves the old data and
  // entries in place.
  if (!data.alreadyEncoded && watch.HasSeenDamage()) throw GSimpleException(GErrorCode::kInvalidData);
  // Bare samples end where the size says: too few of them would take what stands behind.
  const std::int64_t rowBytes = (std::int64_t{data.size.width} * data.components * data.bitsPerComponent + 7) / 8;
  // A row takes whole bytes: ten RGB pixels at 1 bit are 30 bits and need 4 bytes, so five such
  // rows need 20.
  if (filters.IsEmpty() && bytes.GetLength() < rowBytes * data.size.height) {
    throw GSimpleException(GErrorCode::kUnexpectedEnd);
  }
  codecs.SetFilterChain(dict_, filters);
  // A copy without the room that reading took: a page may hold thousands of these.
  data_ = std::make_shared<GBuffer>(GBuffer::FromData(bytes.GetData(), bytes.GetLength()));
  SetEntry("Length"_name, "L"_name, {});  // that of the old bytes
  SetBitsPerComponent(data.bitsPerComponent);
  SetSize(data.size);
  // Without this the old Decode goes on applying to the new samples.
  if (data.resetDecode) SetDecode({});
}

void GOInlineImage::SetData(const GOImageData& data) { StoreData(data, GetColorSpace().Get()); }

void GOInlineImage::SetDataWithColorSpace(const GOImageData& data, const GSharedObject<GOColorSpaceResource>& space) {
  // Stored first: if StoreData throws, the old space stays with the old data.
  StoreData(data, space.Get());
  SetColorSpace(space);
}
