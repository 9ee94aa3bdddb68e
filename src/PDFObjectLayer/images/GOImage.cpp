/*
 * Places an image and edits it without touching other placements of the same XObject. Changes to
 * entries go through ChangeResource, which hands a copy to a small function; new data instead
 * build a whole new XObject in ReplaceImageData, which the placement takes at the very end. The
 * colour of a mask is the exception: it belongs to the content and lives in maskColor_. Two more
 * pieces of state hang on the resource and must follow it: the override of the colour space, which
 * setters of a real space drop, and the cached answer of IsImageMask.
 */
#include "PDFObjectLayer/images/GOImage.h"

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GORebind.h"
#include "PDFObjectLayer/elements/GOPlacedBox.h"
#include "PDFObjectLayer/elements/GOXObjectErrors.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Hands the colour back, so that a caller can check it in the same expression that uses it, before
// anything has been assigned.
const GOColor& RequireMaskColor(const GOColor& color) {
  if (!color.HasColorSpace()) throw GOSimpleException(GOCode::kGetImageColorSpace);
  return color;
}

void RequireImageSpace(const GOColorSpaceRef& space) {
  if (!space || !space->IsNonPattern()) throw GOSimpleException(GOCode::kSetImageColorSpace);
}

// An image with the entries of the dictionary and these data.
GSharedObject<GOImageResource> StoreImage(const GADict& dict, const GOImageData& data, std::int32_t components,
                                          const GOColorSpaceResource* space) {
  const GADoc doc = dict.GetDoc();
  dict.Put("NVRL:NorvaneNrComponents"_name, GANumber(doc, components));
  // The given filters may come from data of another format, so they are adapted first: a fax
  // filter handed 8 bits per component becomes Flate here.
  const GAStream stream(
      doc, dict, data.bytes,
      GOImageInterface::AdjustFilterChain(data.filters, data.size, components, data.bitsPerComponent, space),
      data.alreadyEncoded);
  const auto image = GOObjectFactory::GetInstance()->CreateXObjectResource<GOImageResource>(stream);
  image->SetSize(data.size);
  image->SetBitsPerComponent(data.bitsPerComponent);
  return image;
}

// Whether JPEG 2000 data name such a space themselves.
bool IsToldByJPX(const GOImageResource& image, const GOColorSpaceResource& space) {
  const GOColorSpaceResource::ColorSpaceType family = space.GetFamily();
  const bool isEnumerated = family == GOColorSpaceResource::kCalRGB || family == GOColorSpaceResource::kDeviceCMYK ||
                            family == GOColorSpaceResource::kLab || family == GOColorSpaceResource::kCalGray;
  GTable<GAFilter> filters;
  image.GetStream().GetFilterChain(filters);
  return isEnumerated && std::any_of(filters.begin(), filters.end(),
                                     [](const GAFilter& filter) { return filter.GetFilterType() == kGAJPXFilter; });
}

}  // namespace

std::unique_ptr<GOImage> GOImage::GOImageFromSamples(const GADoc& doc, const GOImageData& data,
                                                     const GSharedObject<GOColorSpaceResource>& space) {
  // Stands first, so that a null or pattern space throws before any object is made, and before the
  // space is asked for its component count.
  RequireImageSpace(space);
  const GADict dict(doc);
  dict.Put("Type"_name, GAName(doc, "XObject"_name));
  dict.Put("Subtype"_name, GAName(doc, "Image"_name));
  const GSharedObject<GOImageResource> image = StoreImage(dict, data, space->GetComponentCount(), space.Get());
  image->SetColorSpace(space);
  return std::make_unique<GOImage>(image);
}

GOImage::GOImage(const GSharedObject<GOImageResource>& resource) : GOXObject(resource) {}

GOImage::GOImage(const GOImage& source, GOCloneStrategy& strategy)
    : GOXObject(source, strategy),
      maskColor_(source.maskColor_, strategy),
      colorSpaceOverride_(strategy.CloneResourceOf(source.colorSpaceOverride_)) {
  // Needs every member in place, as SetColorSpace reads the mask colour, the mask flag and the
  // resource. Only the copy is changed: the source keeps its override.
  ApplyColorSpaceOverride();
}

GOImage::~GOImage() = default;

std::unique_ptr<GOContentObject> GOImage::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOImage>(*this, strategy);
}

// The element.

void GOImage::Accept(GOVisitor& visitor) {
  if (GOWantsClips(visitor)) ProcessClipping(visitor);
  ProcessSoftMask(visitor);
  ProcessResource(visitor);
  // Colours come before VisitImage, so the visitor meets the image with any replacement already
  // made.
  if (GOWantsColorSpaces(visitor)) ProcessColors(visitor);
  visitor.Guard([&] { visitor.VisitImage(*this); });
}

void GOImage::ProcessColors(GOVisitor& visitor) {
  GOProcessingStrategy& strategy = visitor.GetProcessingStrategy();
  if (!strategy.GetOptionB()) return;
  GOColorSpaceRef space;
  GTry([&] {  // where it can't be had, the image itself fails for those that need it
    // For a mask with a borrowed colour the space stays null, just as when reading it throws.
    if (!IsImageMask() || !GOIsBorrowedColor(GetMaskColor(), true)) space = GetColorSpace();
  });
  GORebind(visitor, *this, space.Get(), [&](const GOColorSpaceRef& replacement) {
    // This reference keeps the old resource alive while SetColorSpace may swap it for a copy.
    // Comparing the two afterwards tells whether it did: for a mask only the colour changes, and
    // no replacement is recorded.
    const GSharedObject<GOXObjectResource> old = GetXObjectResource();
    SetColorSpace(replacement);
    // Other placements take this copy when their turn comes.
    if (old != GetXObjectResource()) strategy.AddReplacement(*old, *GetXObjectResource(), false);
  });
}

GRect GOImage::GetBoundingBox(GOBoundsMode mode) const {
  // An image fills the unit square of its own space, whatever its size in pixels. With a = 200, d
  // = 100 and no rotation the matrix makes it a box of 200 by 100 units.
  return GOPlacedBox{GOPlacedBox::kUnitSquare, GetMatrix()}.GetBounds(mode);
}

bool GOImage::Intersects(const GQuad& quad) const {
  return GOPlacedBox{GOPlacedBox::kUnitSquare, GetMatrix()}.Intersects(quad);
}

void GOImage::ImportGraphicsState(const GOGraphicsState& state) {
  // Every image takes the fill colour, so that one turned into a mask later has it, but only a
  // mask insists on a space. The check comes before the base call: when it throws, nothing has
  // been imported.
  maskColor_ = IsImageMask() ? RequireMaskColor(state.GetFillColor()) : state.GetFillColor();
  GOElement::ImportGraphicsState(state);
}

void GOImage::ExportGraphicsState(GOGraphicsState& state) const {
  if (IsImageMask()) state.SetFillColor(GetMaskColor());
  GOElement::ExportGraphicsState(state);
}

void GOImage::SetFillOverprint(bool overprint) {
  GOElement::SetFillOverprint(overprint);
  GOElement::SetStrokeOverprint(overprint);
}

const GInternedName& GOImage::GetRenderingIntent() const {
  const GInternedName& own = GetImageResource().GetRenderingIntent();
  return own.IsNull() ? GOElement::GetRenderingIntent() : own;
}

void GOImage::SetRenderingIntent(const GInternedName& intent) {
  // A copy and not a reference, since ChangeResource may replace the resource that holds the name.
  const GInternedName own = GetImageResource().GetRenderingIntent();
  const bool changesImage = !own.IsNull() && own != intent;
  if (changesImage) ChangeResource<GOImageResource>({}, [&](auto& copy) { copy.SetRenderingIntent(intent); });
  // An image with "Perceptual" that is given "Saturation" changes alone, and the graphics state
  // stays. The state is written when the image has no intent or already the same one, and also for
  // an empty intent, after the image's own entry was changed.
  if (!changesImage || intent.View().empty()) GOElement::SetRenderingIntent(intent);
}

void GOImage::SetXObjectResource(const GSharedObject<GOXObjectResource>& resource) {
  // The base goes first, so that the questions below reach the new image. An override of three
  // components survives a change to another RGB image but not to a CMYK one, and never one to a
  // mask, which is asked about first so that its own space is not needed.
  GOXObject::SetXObjectResource(resource);
  if (!colorSpaceOverride_) return;
  if (IsImageMask() ||
      colorSpaceOverride_->GetComponentCount() != GetImageResource().GetColorSpace()->GetComponentCount()) {
    colorSpaceOverride_.Reset();
  }
}

// Entries.

bool GOImage::GetDecode(GTable<double>& decode) const {
  // The table is filled in both cases; the result tells whether the array is the image's own or
  // the default. The default is empty when no colour space is known.
  decode = GetImageResource().GetDecode();
  if (!decode.IsEmpty()) return true;
  decode = GetDefaultDecode();
  return false;
}

void GOImage::SetDecode(const GTable<double>& decode) {
  ChangeResource<GOImageResource>({}, [&](auto& copy) { copy.SetDecode(decode); });
}

void GOImage::SetInterpolate(bool interpolate) {
  ChangeResource<GOImageResource>({}, [&](auto& copy) { copy.SetInterpolate(interpolate); });
}

void GOImage::AddAlternate(const GAStream& image) {
  ChangeResource<GOImageResource>({"Alternates"_name}, [&](auto& copy) { copy.AddAlternate(image); });
}

void GOImage::RemoveAlternates() {
  ChangeResource<GOImageResource>({}, [](auto& copy) { copy.RemoveAlternates(); });
}

// Colour.

GSharedObject<GOColorSpaceResource> GOImage::GetColorSpace() const {
  // A mask has no space of its own, so the answer is that of the colour it is painted with, and it
  // throws while that colour has none.
  if (IsImageMask()) return GetMaskColor().GetColorSpace();
  return colorSpaceOverride_ ? colorSpaceOverride_ : GetImageResource().GetColorSpace();
}

void GOImage::SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  if (IsImageMask()) {
    // Starts from maskColor_ itself and not from GetMaskColor, which would throw for a mask that
    // has no space yet and so could never be given one. SetMaskColor checks the result.
    GOColor color = maskColor_;
    color.SetColorSpace(space);
    return SetMaskColor(color);
  }
  RequireImageSpace(space);
  ChangeResource<GOImageResource>({}, [&](auto& copy) { copy.SetColorSpace(space); });
  // Dropped only after the change has succeeded: if ChangeResource throws, the override is still
  // in force.
  colorSpaceOverride_.Reset();
}

void GOImage::SetColorSpaceOverride(const GSharedObject<GOColorSpaceResource>& space) {
  if (space) RequireImageSpace(space);
  colorSpaceOverride_ = space;
}

bool GOImage::ApplyColorSpaceOverride() {
  if (!colorSpaceOverride_) return false;
  // Passes a copy, because SetColorSpace takes a reference and resets this very member.
  SetColorSpace(GOColorSpaceRef(colorSpaceOverride_));
  return true;
}

bool GOImage::IsImageMask() const {
  // The answer is kept until ResourceChanged clears it. A change of the resource that does not
  // lead there would leave a stale one.
  if (!isImageMask_) isImageMask_ = GetImageResource().IsImageMask();
  return *isImageMask_;
}

void GOImage::SetImageMask(bool mask) {
  // Only one-bit images can become masks or cease to be. A request for another depth is ignored
  // without an error, so a caller who must know has to ask IsImageMask afterwards.
  if (IsImageMask() == mask || GetBitsPerComponent() != 1) return;
  ChangeResource<GOImageResource>({}, [&](auto& copy) { copy.SetImageMask(mask); });
  colorSpaceOverride_.Reset();
}

const GOColor& GOImage::GetMaskColor() const { return RequireMaskColor(maskColor_); }

void GOImage::SetMaskColor(const GOColor& color) {
  maskColor_ = RequireMaskColor(color);
  // The colour is written in the content and not in the XObject, so no copy of the resource is
  // made and the content has to be told.
  MarkContentModified();
}

// Masks.

template <class F>
void GOImage::ChangeMasks(F write) {
  // Read before the change and put back on the copy after it, so that whatever write does to the
  // masks leaves this number as it was. SetColorMask does not come this way.
  const std::uint32_t samples = GetImageResource().GetSamplesNumber();
  ChangeResource<GOImageResource>({}, [&](GOImageResource& copy) {
    write(copy);
    copy.SetSamplesNumber(samples);
  });
}

void GOImage::DisableMasking() {
  ChangeMasks([](GOImageResource& copy) { copy.DisableMasking(); });
}

bool GOImage::IsUnmaskedDeviceGray() const {
  // An override counts here: a DeviceGray image with a calibrated Default space over it answers
  // false.
  return GetColorSpace()->GetFamily() == GOColorSpaceResource::kDeviceGray && GetImageResource().IsUnmasked();
}

void GOImage::SetSoftMask(const GOXObjectResource& mask) {
  ChangeMasks([&](GOImageResource& copy) { copy.SetSoftMask(mask); });
}

void GOImage::SetStencilMask(const GOXObjectResource& mask) {
  ChangeMasks([&](GOImageResource& copy) { copy.SetStencilMask(mask); });
}

void GOImage::SetColorMask(const GTable<std::int32_t>& ranges) {
  ChangeResource<GOImageResource>({}, [&](auto& copy) { copy.SetColorMask(ranges); });
}

bool GOImage::ConvertColorMaskToStencil() {
  // The stencil is made before the image is touched. Null leaves the image as it is and gives
  // false.
  const GSharedObject<GOImageResource> stencil = GetImageResource().CreateStencilFromColorMask();
  if (stencil) SetStencilMask(*stencil);
  return static_cast<bool>(stencil);
}

GOColor GOImage::GetMatteColor() const {
  const GSharedObject<GOXObjectResource> mask = GetSoftMask();
  // The soft mask may be missing or be something other than an image; the cast gives null for
  // both, and the answer is then a colour without a space.
  const auto* image = dynamic_cast<const GOImageResource*>(mask.Get());
  std::unique_ptr<GOColorValue> matte = image ? image->GetMatte() : nullptr;
  // The matte belongs to the space in which the samples are stored, so the override is passed over
  // here, as it is in SetMatteColor.
  return matte ? GOColor(GetImageResource().GetColorSpace(), std::move(matte)) : GOColor();
}

bool GOImage::SetMatteColor(const GOColor& color) {
  const GSharedObject<GOXObjectResource> mask = GetSoftMask();
  // Everything is checked before the change, so false means that nothing was written. The test for
  // the kind is also what makes the cast below valid.
  if (!mask || !mask->IsKind(GOObjectKind::kImageResource) || !color.GetValue() ||
      !color.GetColorSpace()->IsEqual(*GetImageResource().GetColorSpace())) {
    return false;
  }
  // Other images may share the mask: the copy of this one gets a copy of it.
  ChangeResource<GOImageResource>({"SMask"_name}, [&](GOImageResource& copy) {
    static_cast<GOImageResource&>(*copy.GetSoftMask()).SetMatte(*color.GetValue());
  });
  return true;
}

// Data.

std::unique_ptr<GInStream> GOImage::GetDataStream() const { return GetImageResource().GetDataStream(); }

GTable<GAFilter> GOImage::GetFilters() const {
  GTable<GAFilter> filters;
  GetImageResource().GetStream().GetFilterChain(filters);
  return filters;
}

GSharedObject<GOImageResource> GOImage::ReplaceImageData(const GOImageData& data,
                                                         const GOColorSpaceResource* space) const {
  const GOImageResource& old = GetImageResource();
  // Works on a copy of the old dictionary and leaves the placement alone, so a throw anywhere
  // below changes nothing for the caller.
  const GADict dict = GOCopyDict(old.GetDictionary(), kGADirect);
  GOXObjectResource::RemoveDataEntries(dict);
  if (dict.Contains("SMaskInData"_name)) dict.Remove("Matte"_name);  // it goes to the new soft mask
  // The new data carry no opacity. That of the old data is turned into an ordinary soft mask
  // further down.
  dict.Remove("SMaskInData"_name);
  if (data.resetDecode) dict.Remove("Decode"_name);
  // Has to exist before StoreImage, where the samples are drawn and coded. Bytes that come already
  // encoded are taken as they are, and the watch has no say over them.
  const GDamageWatch watch;
  const GSharedObject<GOImageResource> image = StoreImage(dict, data, data.components, space);
  // The filler for lost samples would be part of the picture from now on, and nobody could tell.
  if (!data.alreadyEncoded && watch.HasSeenDamage()) throw GSimpleException(GErrorCode::kInvalidData);
  if (const GSharedObject<GOImageResource> opacity = old.CreateSoftMaskFromData()) {
    // A matte colour needs the mask's own pixels, in as many components.
    if (data.size != old.GetSize() || data.components != GetComponentCount()) {
      opacity->GetDictionary().Remove("Matte"_name);
    }
    image->SetSoftMask(*opacity);
  }
  return image;
}

void GOImage::SetData(const GOImageData& data) {
  const GOColorSpaceRef space = IsImageMask() ? nullptr : GetImageResource().GetColorSpace();
  const GSharedObject<GOImageResource> image = ReplaceImageData(data, space.Get());
  // The entry is usually copied with the others. It is missing when the old JPEG 2000 data named
  // their space themselves: stored as Flate, such a DeviceCMYK image needs it written out, while
  // new JPEG 2000 data can do without.
  if (space && !image->GetDictionary().Contains("ColorSpace"_name) && !IsToldByJPX(*image, *space)) {
    image->SetColorSpace(space);
  }
  TakeResource(image);
}

void GOImage::SetDataWithColorSpace(const GOImageData& data, const GSharedObject<GOColorSpaceResource>& space) {
  if (IsImageMask()) {
    // Checked before SetData, since otherwise a missing space would throw only after the data had
    // been replaced. The space then goes to the mask colour; the samples keep their one component.
    if (!space) throw GOSimpleException(GOCode::kGetImageColorSpace);
    SetData(data);
    return SetColorSpace(space);
  }
  RequireImageSpace(space);
  const GSharedObject<GOImageResource> image = ReplaceImageData(data, space.Get());
  // Set without asking what is there, as the copied dictionary may still name the old space.
  image->SetColorSpace(space);
  TakeResource(image);
  colorSpaceOverride_.Reset();
}
