#include "PDFObjectActions/fixes/images/GOVChangeCropImageToClip.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"

GOVChangeCropImageToClip::GOVChangeCropImageToClip(bool toClip, bool toPageBox, GOPage::PageBoxType box)
    : GOVClass({.id = 4725, .name = kName, .certify = GOVCertify::kGeometry, .kinds = GOVKinds::kPageAndFormContents}),
      toClip_(toClip),
      toPageBox_(toPageBox),
      box_(box) {
  Ready();
}

void GOVChangeCropImageToClip::Fields(GOVFields& f) {
  f("UseClip", 1, toClip_);
  f("UsePageBox", 2, toPageBox_);
  f.Choice("PageBox", 3, box_, GOPage::kMediaBox, GOPage::kBleedBox);
}

void GOVChangeCropImageToClip::FieldsChanged() { SetFinding(!toPageBox_ ? kToClip : toClip_ ? kToBoth : kToPageBox); }

void GOVChangeCropImageToClip::CreateMessages() { Constant("PageBox", GOVBoxTexts::Word(box_)); }

GString GOVChangeCropImageToClip::GetDescription() const {
  if (!toPageBox_) return toClip_ ? kCropTo.Format(kClipMask) : GetName();
  return (toClip_ ? kCropToBoth : kCropTo).Format(GOVBoxTexts::Label(box_));
}

std::optional<GRect> GOVChangeCropImageToClip::GetVisibleBox(const GOElement& element) const {
  std::optional<GRect> visible;
  if (toClip_ && element.GetClipping()) visible = element.GetClipping()->GetBounds(kGOContentSpace);
  // LaTeX crops a picture by the box of a form around it.
  if (const GOForm* const form = toClip_ ? GOContextStack::GetCurrentForm() : nullptr) {
    visible = visible ? visible->Intersect(form->GetBBox()) : form->GetBBox();
  }
  if (const GOPage* const page = toPageBox_ ? GOContextStack::GetCurrentPage() : nullptr) {
    GRect box = page->GetBox(box_, true);
    box.Transform(GOContextStack::GetUserMatrix().GetInverse());
    visible = visible ? visible->Intersect(box) : box;
  }
  return visible;
}

std::optional<GOVChangeCropImageToClip::Pixels> GOVChangeCropImageToClip::FindPixels(
    const GOImageInterface& image) const {
  constexpr double kMargin = 2;
  const auto* const placement = dynamic_cast<const GOImage*>(&image.AsElement());
  if (placement && (placement->IsSoftMasked() || placement->IsStencilMasked() || placement->HasAlternates(false) ||
                    placement->GetImageResource().GetOpacityMode() != GOImageResource::kNoOpacity)) {
    return std::nullopt;
  }
  const std::optional<GRect> visible = GetVisibleBox(image.AsElement());
  if (!visible || visible->IsEmpty() || visible->IsUnbounded()) return std::nullopt;
  GRect box = *visible;  // in the unit square of the image, where the last row lies at 0
  box.Transform(image.GetMatrix().GetInverse());
  if (box.x1 < 0 || box.x0 > 1 || box.y1 < 0 || box.y0 > 1) return std::nullopt;
  const auto pixel = [](double position, std::int32_t count, double margin) {
    return static_cast<std::int32_t>(std::clamp(std::trunc(position * count) + margin, 0.0, count - 1.0));
  };
  const GOImageSize size = image.GetSize();
  const Pixels pixels{pixel(box.x0, size.width, -kMargin), pixel(1 - box.y1, size.height, -kMargin),
                      pixel(box.x1, size.width, kMargin), pixel(1 - box.y0, size.height, kMargin)};
  // A clip along the edge of a pixel lies now on one side of it, now on the other. Not worth new data, and losses.
  const bool isWhole = pixels.x0 <= 1 && pixels.y0 <= 1 && pixels.x1 >= size.width - 2 && pixels.y1 >= size.height - 2;
  return isWhole ? std::nullopt : std::optional(pixels);
}

GOVEdit::Result GOVChangeCropImageToClip::ChangeImageInterface(GOImageInterface& image) {
  const std::optional<Pixels> kept = FindPixels(image);
  if (!kept) return kUnchanged;
  const auto crop = [&] {
    return GOVSamples::Apply(image, std::make_unique<GOImageCropFilter>(kept->x0, kept->y0, kept->x1, kept->y1));
  };
  std::string variant;
  for (const std::int32_t edge : {kept->x0, kept->y0, kept->x1, kept->y1}) variant += std::to_string(edge) + ' ';
  const double width = image.GetSize().width, height = image.GetSize().height;
  if (!images_->Change(image, crop, GOVImageMemo::kSamples, variant)) return kUnchanged;
  const GMatrix part{(kept->x1 - kept->x0 + 1) / width, 0, 0, (kept->y1 - kept->y0 + 1) / height, kept->x0 / width,
                     1 - (kept->y1 + 1) / height};
  image.AsElement().SetMatrix(part.Then(image.GetMatrix()));
  return Changed();
}

const GOVRegistration<GOVChangeCropImageToClip> kRegisterChangeCropImageToClip;
