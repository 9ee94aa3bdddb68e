#include "PDFObjectToolsLayer/colour/GOVGatherColorInfo.h"

#include <span>

#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "PDFObjectLayer/elements/GOTextPaint.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

// No content around the group of a soft mask says which Default space stands for its device space; its own does.
GOColorSpaceRef BlendingSpaceOf(GOTransparencyGroup& group) {
  const GOColorSpaceRef space = group.GetGroupColorSpace();
  auto* const form = GOContextStack::GetSoftMaskDepth() > 0 ? dynamic_cast<GOForm*>(&group) : nullptr;
  if (!form || !space || !space->IsDevice()) return space;
  const GOColorSpaceRef standIn = space->GetFamily() == GOColorSpaceResource::kDeviceGray ? form->GetDefaultGraySpace()
                                  : space->GetFamily() == GOColorSpaceResource::kDeviceRGB
                                      ? form->GetDefaultRGBSpace()
                                      : form->GetDefaultCMYKSpace();
  return standIn ? standIn : space;
}

// What is drawn in a soft mask may inherit a colour that was chosen around the mask, where a Default space may stand
// for that of the colour. A mask reaches into forms that are no groups, but not into others.
GOColor ResolveColorFromAroundMask(const GOColor& color, bool isFill) {
  if (GOContextStack::GetSoftMaskDepth() == 0 || !color.HasColorSpace() || !color.GetColorSpace()->IsDevice())
    return color;
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  auto content = contents.rbegin();
  GOGraphicsState aroundForm;
  for (const GOColor* asked = &color; !(*content)->IsKind(GOObjectKind::kSoftMaskContent); ++content) {
    const bool inherits = isFill ? (*content)->InheritsFill(*asked) : (*content)->InheritsStroke(*asked);
    if (!inherits || !(*content)->IsKind(GOObjectKind::kFormContent)) return color;
    aroundForm = (*content)->GetOwner()->GetInitialGraphicsState();
    asked = isFill ? &aroundForm.GetFillColor() : &aroundForm.GetStrokeColor();
  }
  while (++content != contents.rend()) {
    GOContainer* const owner = (*content)->GetOwner();
    const GOColorSpaceRef space = owner ? GOFindDefaultSpace(*owner, color.GetColorSpace()) : color.GetColorSpace();
    if (space != color.GetColorSpace()) return GOColor(space, color.View());
    const GOForm* const form = (*content)->IsKind(GOObjectKind::kFormContent)
                                   ? static_cast<const GOFormContent*>(*content)->GetForm()
                                   : nullptr;
    if (!form || form->HasTransparencyGroup()) break;
  }
  return color;
}

}  // namespace

GOVGatherColorInfo::GOVGatherColorInfo(GOColorInfoReport& report, const Options& options)
    : GOVCollector(GOVKinds::kAllContents | GOVKinds::kAnnotation), report_(report), options_(options) {}

bool GOVGatherColorInfo::Wants(const GOObject& object) const {
  return (options_.everyLevel || level_ <= 1) &&
         (options_.annotations || options_.appearances || !GOContextStack::GetCurrentAnnotation()) &&
         (options_.allObjects || object.IsSelected());
}

void GOVGatherColorInfo::Gather(const GOColor& color) {
  if (!color.HasColorSpace()) return;
  const GOColorSpaceResource& space = *color.GetColorSpace();
  if (space.IsNonPattern() && space.GetFamily() != GOColorSpaceResource::kIndexed) return report_.AddColor(color);
  if (const std::unique_ptr<GOColor> alternate = color.CreateAlternateColor()) Gather(*alternate);
}

// A borrowed colour is that of the object around, which has its own turn.
void GOVGatherColorInfo::GatherOwn(const GOColor& color, bool isFill) {
  if (!GOIsBorrowedColor(color, isFill)) Gather(ResolveColorFromAroundMask(color, isFill));
}

void GOVGatherColorInfo::GatherPaints(const auto& element, bool isFilled, bool isStroked) {
  if (!Wants(element)) return;
  if (isFilled) GatherOwn(element.GetFillColor(), true);
  if (isStroked) GatherOwn(element.GetStrokeColor(), false);
}

void GOVGatherColorInfo::GatherImage(const GOImageInterface& image) {
  if (!Wants(image.AsElement())) return;
  image.IsImageMask() ? GatherOwn(image.GetMaskColor(), true) : Gather(GOColor(image.GetColorSpace()));
}

void GOVGatherColorInfo::EnterGroup(const GOObject& object, GOTransparencyGroup& group, std::int32_t levels) {
  const bool wanted = options_.groupSpaces && Wants(object);
  level_ += levels;  // the end comes also when the space can't be read
  if (wanted && group.HasTransparencyGroup()) Gather(GOColor(BlendingSpaceOf(group)));
}

void GOVGatherColorInfo::BeginPage(GOPage& page) { EnterGroup(page, page, 1); }
void GOVGatherColorInfo::BeginForm(GOForm& form) { EnterGroup(form, form, 1); }
// What an appearance paints counts as painted by the page.
void GOVGatherColorInfo::BeginContent(GOContent& content) {
  if (GOAnnotationAppearance* appearance = GOGetAppearance(content)) EnterGroup(content, *appearance, 0);
}

// What is drawn in the colours of the form itself may lie too deep to have had its turn.
void GOVGatherColorInfo::EndForm(GOForm& form) {
  --level_;
  if (options_.everyLevel || !Wants(form)) return;
  const GOGraphicsState state = form.GetInitialGraphicsState();
  if (form.UsesInheritedFill()) GatherOwn(state.GetFillColor(), true);
  if (form.UsesInheritedStroke()) GatherOwn(state.GetStrokeColor(), false);
}

void GOVGatherColorInfo::VisitPath(GOPath& path) { GatherPaints(path, path.IsFilled(), path.IsStroked()); }
void GOVGatherColorInfo::VisitText(GOText& text) {
  const GOTextPaint paint(text);
  GatherPaints(text, paint.isFilled, paint.isStroked);
}
void GOVGatherColorInfo::VisitImage(GOImage& image) { GatherImage(image); }
void GOVGatherColorInfo::VisitInlineImage(GOInlineImage& image) { GatherImage(image); }

void GOVGatherColorInfo::VisitShading(GOShading& shading) {
  if (Wants(shading)) Gather(GOColor(shading.GetColorSpace()));
}

// The first part of PDF/A allows its own entries only beside an output intent for RGB, whatever colour they hold.
void GOVGatherColorInfo::VisitAnnotation(GOAnnotation& annotation) {
  if (!options_.annotations || !(options_.allObjects || annotation.IsSelected())) return;
  const GADict& entries = annotation.GetDictionary();
  if (entries.Get("C"_name).Is(kGAArray) || entries.Get("IC"_name).Is(kGAArray))
    report_.AddColor(GOColor::RGB(0, 0, 0));
}
