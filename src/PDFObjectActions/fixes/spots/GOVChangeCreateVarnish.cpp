/*
 * Lays a varnish over page objects, one element at a time. ChangeElement first asks IsKnockedOut,
 * then lets MakeCopy recolour a clone or MakeRectangle cover the object's box, narrows that box by
 * CutOut or by a mask of the glyphs, and hands the result to PlaceVarnish, which puts it beside
 * the object. Both refusals, for a knockout group and for a covered background, are thrown before
 * any varnish is inserted. GetColor makes the ink once per run, and the masks made from pictures
 * are kept by picture, so that one shown many times is worked out once.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeCreateVarnish.h"

#include <algorithm>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/spots/GOVInksOfPages.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"
#include "VisitorFrameworkLayer/runner/GOVSelectionHeirs.h"

namespace {

const GText kKnocksOutObject{1121017, "A varnish cannot be added in a knockout group"};
const GText kCoversBackground{1121020, "A varnish in this group would not print, or cover what lies beneath the group"};

// Office programs let each group knock out, though nothing in it lies on anything else.
bool HasOverlaps(GOForm& group) {
  // Comparing in pairs grows with the square of the number: 200 boxes need at most 19,900
  // comparisons. The 201st element is taken as an overlap without a look, which leaves a knockout
  // on and makes the varnish fail rather than change how the group paints.
  constexpr std::size_t kMostCompared = 200;
  const GOContent& content = *group.ReadContent();
  std::vector<GRect> boxes;
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    if (!content.GetObjectAt(i).IsKind(GOObjectKind::kElement)) continue;
    const auto& element = static_cast<const GOElement&>(content.GetObjectAt(i));
    // Its contents paint straight into this group and may lie on each other, which its one box
    // can't tell, so it counts as an overlap.
    const bool isPlainForm =
        element.IsKind(GOObjectKind::kForm) && !static_cast<const GOForm&>(element).HasTransparencyGroup();
    const GRect box = element.GetBoundingBox(kGOContentSpace);
    const auto meets = [&](const GRect& other) { return !GOVBounds::Cut(box, other).IsEmpty(); };
    if (isPlainForm || boxes.size() == kMostCompared || std::ranges::any_of(boxes, meets)) return true;
    boxes.push_back(box);
  }
  return false;
}

// Plain forms paint into the group around them. A form is open itself while it is being changed.
bool IsKnockedOut(const GOElement& element) {
  const std::span<GOForm* const> forms = GOContextStack::GetForms();
  const auto group = std::find_if(forms.rbegin(), forms.rend(),
                                  [&](GOForm* form) { return form != &element && form->HasTransparencyGroup(); });
  if (group == forms.rend()) {
    const GOPage* const page = GOContextStack::GetCurrentPage();
    return page && page->HasTransparencyGroup() && page->IsKnockout();
  }
  // This question can change the document: a knockout that has no effect is switched off. From
  // then on the flag is false and HasOverlaps isn't asked again, which matters, since the first
  // varnish placed overlaps its object and would otherwise make the second object in the group
  // fail.
  if ((*group)->IsKnockout() && !HasOverlaps(**group)) (*group)->SetKnockout(false);
  return (*group)->IsKnockout();
}

// Whether the varnish of an object would paint where that lets some of the background through.
bool CoversMore(const GOVPaints& paints, bool isCopy) {
  const GOElement& element = paints.GetElement();
  // A side counts if the varnish will paint it. A rectangle is filled even where the object has no
  // fill colour, so its fill alpha counts then too: a picture with a fill alpha of 0.5 isn't
  // solid.
  const bool isSolid = (!paints.HasColor(kGOVStroke) || element.GetStrokeAlpha() == 1) &&
                       (!(paints.HasColor(kGOVFill) || !isCopy) || element.GetFillAlpha() == 1);
  if (!isSolid || element.GetSoftMask()) return true;
  // A copy has the outline of its original, and an inline image fills its square, as PDF gives it
  // no mask entries. The rectangle over a form, a shading or coloured text can reach beyond what
  // these paint, so they give true below.
  if (isCopy || element.IsKind(GOObjectKind::kInlineImage)) return false;
  if (!element.IsKind(GOObjectKind::kImage)) return true;
  const auto& image = static_cast<const GOImage&>(element);
  return image.IsSoftMasked() || image.IsStencilMasked() || image.IsColorMasked() ||
         image.GetImageResource().GetOpacityMode() != GOImageResource::kNoOpacity;
}

// Such glyphs would paint their colours once more, and no varnish.
bool BringsOwnColors(const GOVPaints& text) {
  return text.GetSides() != kGOVNoSide && !text.AnyColor([](const GOColor&, GOVSide) { return true; });
}

// The group's content has to be written to its stream before the mask refers to that stream. The
// kind decides what counts: "Luminosity" takes the brightness of the group, "Alpha" its opacity.
GSharedObject<GOSoftMaskDict> MakeMaskOf(GOForm& group, const GAName& kind) {
  group.UpdateContent(true);
  const GADict dict(group.GetStream().GetDoc(), kGAIndirect);
  dict.Put("Type"_name, GAName(dict.GetDoc(), "Mask"_name));
  dict.Put("S"_name, kind);
  dict.Put("G"_name, group.GetStream());
  return GOObjectFactory::GetInstance()->GetSoftMaskDict(dict);
}

// What the picture's opacity shows of it, over the unit square; empty without one.
GSharedObject<GOSoftMaskDict> MakeMaskOf(const GOImageResource& picture) {
  // An opacity kept as a mask of its own goes first, then one that lies in the picture's data.
  // Where neither gives an image, the cast gives null, and CutOut leaves the rectangle whole.
  GSharedObject<GOXObjectResource> opacity = picture.GetSoftMask();
  if (!opacity) opacity = picture.CreateSoftMaskFromData();
  auto* const mask = dynamic_cast<GOImageResource*>(opacity.Get());
  if (!mask) return {};
  const GADoc doc = picture.GetObject().GetDoc();
  // PDF paints an image into the unit square, so the group needs no more than that; CutOut passes
  // the picture's matrix along with the mask to stretch it over the picture. In the gray group a
  // sample of 1 shows the varnish fully and 0 hides it.
  const std::unique_ptr<GOForm> group = GOForm::GOFormNew(doc, {0, 0, 1, 1});
  group->SetGroupColorSpace(GOColor::Gray(1).GetColorSpace());
  group->GetContent()->AppendObject(std::make_unique<GOImage>(GSharedObject<GOImageResource>(mask)));
  return MakeMaskOf(*group, GAName(doc, "Luminosity"_name));
}

// A copy comes with the selection of its original, and would be changed with that by the fixes that follow.
void DeselectVarnish(GOElement& varnish) {
  const auto deselect = [](GOObject& object) {
    object.ClearSelection();
    object.ClearFlags(kGOVSelectedByUser);
    object.SetFlags(kGOVStaysUnselected);
  };
  deselect(varnish);
  GOPath* const path = GOVPaints(varnish).GetPath();
  for (std::int32_t i = 0; path && path->IsSplit() && i < path->GetSubPathCount(); ++i) deselect(path->GetSubPathAt(i));
}

// What colored glyphs, such as emoji, paint of their box.
GSharedObject<GOSoftMaskDict> MakeMaskOf(const GOElement& text, const GRect& box) {
  const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
  const std::unique_ptr<GOForm> group = GOForm::GOFormNew(doc, box);
  group->SetGroupColorSpace(GOColor::Gray(1).GetColorSpace());
  GOCloneStrategyShallow strategy;
  std::unique_ptr<GOElement> copy(static_cast<GOElement*>(text.Clone(strategy).release()));
  DeselectVarnish(*copy);
  // The varnish has these.
  copy->SetClipping({});
  copy->SetMarkedContentState({});
  // The rectangle is made from the text's graphics state and has its alpha already: 0.5 in both
  // places would leave 0.25. A soft mask of the text stays on the copy, because the mask made here
  // takes its place on the varnish.
  copy->SetFillAlpha(1);
  copy->SetStrokeAlpha(1);
  copy->SetBlendMode(GOBlendModeName::kNormal);
  group->GetContent()->AppendObject(std::move(copy));
  return MakeMaskOf(*group, GAName(doc, "Alpha"_name));
}

void PlaceVarnish(std::unique_ptr<GOElement> varnish, GOElement& element) {
  varnish->SetBlendMode(GOBlendModeName::kNormal);
  DeselectVarnish(*varnish);
  varnish->SetFlags(kGOVLastAdded);
  varnish->SetMarkedContentState(element.GetMarkedContentState());  // a gap in a tag would end it
  GODocument& document = *GOContextStack::GetCurrentDocument();
  // A picture or form can belong to a layer through its own dictionary, which a path placed beside
  // it doesn't share. The varnish gets the layer as marked content instead, or it would stay
  // visible when the layer is switched off.
  const GOOCGroupBase* const layer =
      element.IsKind(GOObjectKind::kXObject)
          ? GOGetXObjectResourceOC(*static_cast<GOXObject&>(element).GetXObjectResource(), document)
          : nullptr;
  if (layer) {
    GOMarkedContentSequence sequence = varnish->GetMarkedContent();
    sequence.Append(
        GSharedObject<GOMarkedContentProperty>(new GOMarkedContentProperty("OC"_name, layer->GetDictionary())));
    varnish->SetMarkedContentSequence(sequence);
  }
  GOElement& placed = *varnish;
  GOContextStack::GetCurrentContent()->InsertObjectNextTo(element, std::move(varnish), false);
  GOMarkAsArtifact(placed, document.GetGADocRefConst());
}

}  // namespace

// It walks backwards, or it would meet its own objects.
GOVChangeCreateVarnish::GOVChangeCreateVarnish(const GBuffer& name, bool overprint)
    : GOVClass({.id = 2060,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kPageContent,
                .kinds = GOVKinds::kPageAndFormContents}),
      varnishName_(name),
      overprint_(overprint) {
  GetProcessingStrategy().SetOptionA(true);
  Ready();
}

void GOVChangeCreateVarnish::Fields(GOVFields& f) {
  f("VarnishName", 1, varnishName_);
  f("Overprint", 2, overprint_);
}

// An ink without a name gets no plate.
bool GOVChangeCreateVarnish::CheckSettings(GString& message) const {
  if (varnishName_.IsEmpty()) message = kNoVarnishName.ToString();
  return !varnishName_.IsEmpty();
}

void GOVChangeCreateVarnish::CreateMessages() {
  Constant("VarnishName", varnishName_);
  Constant("Overprint", overprint_);
}

void GOVChangeCreateVarnish::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

const GOColor& GOVChangeCreateVarnish::GetColor() {
  // Made at the first use, when there is a current document, and kept until BeginRun or EndRun
  // resets it, since the space belongs to that document.
  if (!color_->HasColorSpace()) {
    const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
    constexpr double kFullTint[] = {1};
    // Two descriptions of one ink would keep the document from PDF/X-4.
    GOColorSpaceRef space = GOVInksOfPages(doc).Find(varnishName_);
    // The four zeros are the ink's CMYK look: shown without its own plate, the varnish adds no
    // process ink.
    if (!space) space = GOObjectFactory::GetInstance()->CreateSeparationSpace(doc, varnishName_, 0, 0, 0, 0);
    *color_ = GOColor(space, kFullTint);
  }
  return *color_;
}

std::unique_ptr<GOElement> GOVChangeCreateVarnish::MakeCopy(const GOElement& element) {
  GOCloneStrategyShallow strategy;
  std::unique_ptr<GOElement> copy(static_cast<GOElement*>(element.Clone(strategy).release()));
  const GOVPaints paints(*copy);
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    if (!paints.HasColor(side)) continue;
    paints.SetColor(side, GetColor());
    paints.SetOverprint(side, overprint_);
  }
  return copy;
}

std::unique_ptr<GOElement> GOVChangeCreateVarnish::MakeRectangle(GOElement& element) {
  constexpr double kFarthest = 15000;  // of what has no end
  GOGraphicsState state;
  element.ExportGraphicsState(state);
  const bool isImage = element.IsKind(GOObjectKind::kImageInterface);
  GRect box{0, 0, 1, 1};
  if (!isImage) {
    state.SetMatrix(GMatrix());
    // There are three outcomes: an empty group gives null, and ChangeElement reports no change; a
    // bounded one gives its box in user space, which the inverse user matrix brings back to the
    // content's space; and with no measure, or an unbounded one, the element's own bounding box is
    // used.
    const std::optional<GRect> group = GOVMeasureEndlessGroup(element);
    if (group && group->IsEmpty()) return nullptr;
    if (group && !group->IsUnbounded()) {
      box = *group;
      state.SetMatrix(GOContextStack::GetUserMatrix().GetInverse());
    } else {
      box = element.GetBoundingBox(kGOContentSpace);
    }
    if (element.IsKind(GOObjectKind::kShading) && element.GetClipping()) {
      box = box.Intersect(element.GetClipping()->GetBounds(kGOContentSpace));
    }
    // An edge at 1000000 becomes 15000 and one at -20000 becomes -15000; edges within the range
    // stay.
    for (double* const edge : {&box.x0, &box.y0, &box.x1, &box.y1}) *edge = std::clamp(*edge, -kFarthest, kFarthest);
  }
  auto path = std::make_unique<GOPath>(state);
  path->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
  path->SetFillMode(kGONonzero);
  // ChangeElement takes this outline away again where the varnish overprints.
  path->SetStroked(element.IsKind(GOObjectKind::kShading));
  path->SetFillColor(GetColor());
  path->SetStrokeColor(GetColor());
  path->SetFillOverprint(overprint_);
  path->SetStrokeOverprint(overprint_);
  return path;
}

// Its own one, or what a colour that counts as transparent leaves, as in pictures that were GIF or PNG files.
GSharedObject<GOImageResource> GOVChangeCreateVarnish::FindStencil(const GOImage& picture) {
  const GSharedObject<GOXObjectResource> own = picture.GetStencilMask();
  if (auto* const shape = dynamic_cast<GOImageResource*>(own.Get()); shape && shape->IsImageMask()) {
    return GSharedObject<GOImageResource>(shape);
  }
  if (!picture.IsColorMasked()) return {};
  const GOImageResource& resource = picture.GetImageResource();
  // The entry is there before the attempt, so a picture whose conversion fails keeps its empty
  // stencil and isn't tried again when it is next shown.
  const auto [found, isNew] = stencils_->try_emplace(resource.GetObject());
  if (isNew) GTry([&, &stencil = found->second] { stencil = resource.CreateStencilFromColorMask(); });
  return found->second;
}

// As the picture's own mask does, which takes the place of the soft mask around it. A path with a soft mask, since
// Ghostscript drops the plates beneath pictures that overprint in an isolated group; a stencil brings no transparency
// into documents without it.
std::unique_ptr<GOElement> GOVChangeCreateVarnish::CutOut(std::unique_ptr<GOElement> varnish, const GOImage& picture) {
  if (const GSharedObject<GOImageResource> stencil = FindStencil(picture)) {
    GOGraphicsState state;
    picture.ExportGraphicsState(state);
    state.SetFillColor(GetColor());
    state.SetSoftMask({});
    auto image = std::make_unique<GOImage>(stencil);
    image->ImportGraphicsState(state);
    image->SetFillOverprint(overprint_);
    return image;
  }
  const auto [found, isNew] = masks_->try_emplace(picture.GetImageResource().GetObject());
  GSharedObject<GOSoftMaskDict>& mask = found->second;
  if (isNew) GTry([&] { mask = MakeMaskOf(picture.GetImageResource()); });  // which may be damaged
  if (mask) varnish->SetSoftMask(mask, picture.GetMatrix());
  return varnish;
}

GOVEdit::Result GOVChangeCreateVarnish::ChangeElement(GOElement& element) {
  if (IsKnockedOut(element)) throw GOSimpleException(kKnocksOutObject);
  const GOVPaints paints(element);
  const bool hasShape = paints.GetPath() || paints.IsMask() || (paints.GetText() && !BringsOwnColors(paints));
  std::unique_ptr<GOElement> varnish = hasShape ? MakeCopy(element) : MakeRectangle(element);
  if (!varnish) return kUnchanged;
  if (!hasShape && element.IsKind(GOObjectKind::kImage)) {
    varnish = CutOut(std::move(varnish), static_cast<const GOImage&>(element));
  } else if (!hasShape && paints.GetText()) {
    varnish->SetSoftMask(MakeMaskOf(element, element.GetBoundingBox(kGOContentSpace)), {});
  }
  // A varnish that knocks out hides what lies beneath anyway, so the groups are asked just for one
  // that overprints.
  if (overprint_ && !groups_->LetBackgroundPrint(element, CoversMore(paints, hasShape))) {
    throw GOSimpleException(kCoversBackground);
  }
  // Apart, since Ghostscript drops the plates beneath what is filled and stroked at once where a page blends in RGB.
  if (GOPath* const path = GOVPaints(*varnish).GetPath(); overprint_ && path && path->IsFilled() && path->IsStroked()) {
    path->SetStroked(false);
    // For a path the line becomes a second copy without a fill. It is placed first: the fill then
    // goes in right beside the object, between it and the line, and the line stays on top. A
    // rectangle just loses its outline.
    if (hasShape) {
      std::unique_ptr<GOElement> line = MakeCopy(element);
      GOVPaints(*line).GetPath()->SetFillMode(kGONoFill);
      PlaceVarnish(std::move(line), element);
    }
  }
  PlaceVarnish(std::move(varnish), element);
  return Changed();
}

const GOVRegistration<GOVChangeCreateVarnish> kRegisterChangeCreateVarnish;
