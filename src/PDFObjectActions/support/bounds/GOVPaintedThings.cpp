/*
 * Reads the current page into a numbered list of what it paints, then answers what lies at a
 * point, whether a thing fills or marks a part of its box, and whether it is dark. A thing's
 * number is its index in things_ and also its key in the grids, shapes, colors and backings, so a
 * lower number means painted earlier. Find starts the reading when the page has changed, and the
 * methods that take a number rely on that. Costly answers, such as whether a picture is light,
 * wait until they are needed and are then kept.
 */
#include "PDFObjectActions/support/bounds/GOVPaintedThings.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectActions/support/state/GOVMaskOutline.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

namespace {

constexpr double kWhitePaper = GOVPaintedThings::kWhitePaper;
constexpr double kOfPicture = 25;  // on most, white letters can be read, and black ones hardly

// Whether what a form holds blends with that alone, or not as it says.
bool IsApart(const GOForm& form) {
  return form.GetSoftMask() ||
         (form.HasTransparencyGroup() &&
          (form.IsIsolated() || form.IsKnockout() || form.GetFillAlpha() < 1 || GOVBlendsWithBackground(form)));
}

// The outline of an area or a line, in the coordinates of its content; none for an upright box without a border.
GOClipRef CreateOutline(const GOVPageElement& found, const GOVPaints& paints) {
  const GMatrix toPage = found.element.GetMatrix().Then(found.matrix);
  if (const GOPath* const path = paints.GetPath()) {
    // Four upright corners mean that the area fills its box, so no outline is kept. A path with a
    // stroke keeps its outline, because Marks tests the line apart from the fill.
    const bool isArea = path->IsFilled() && !path->IsStroked();
    const std::vector<GPoint> corners = isArea ? GOVGetCorners(*path) : std::vector<GPoint>();
    if (corners.size() == 4 && GOVHasUprightSides(corners, toPage)) return {};
    GOGraphicsState state;
    path->ExportGraphicsState(state);
    const auto outline = GMakeShared<GOClipPath>(*path);
    outline->ImportGraphicsState(state);
    return outline;
  }
  if (!paints.GetImage() || GOKeepsUpright(toPage)) return {};
  const auto outline = GMakeShared<GOClipPath>();
  // An image paints the unit square of its own space, and its matrix takes that to the content.
  // Only one that is turned or skewed fills less than its box.
  outline->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox({0, 0, 1, 1});
  outline->SetMatrix(found.element.GetMatrix());
  return outline;
}

// Such as the scan of a page.
bool IsLightPicture(const GOImageResource& picture) {
  constexpr std::int64_t kRows = 300;
  GOImageFilterSource source(picture);
  const GOImageSize size = source.GetSize();
  // Samples the rows of a tall picture. With 3000 rows, 3000 / 300 = 10 are skipped after each one
  // read, so 273 are read; below 300 rows the division gives 0 and none is skipped.
  const std::int64_t skipped = size.height / kRows * size.width;
  GTable<double> sum, row;
  std::int64_t pixels = 0;
  while (source.ReadRow(row, size.width) && !row.IsEmpty()) {
    const std::int32_t components = source.GetComponentCount();
    sum.SetCount(components);
    for (std::int32_t i = 0; i < row.GetCount(); ++i) sum[i % components] += row[i];
    pixels += row.GetCount() / components;
    if (skipped > 0) source.SkipPixels(skipped);
  }
  // When no row could be read, sum has no entries and nothing is divided; the test of pixels then
  // makes the picture count as not light.
  for (double& value : sum) value /= static_cast<double>(pixels);
  return pixels > 0 && GOVIsLightColor(GOColor(source.GetColorSpace(), sum));
}

double GetOpacityOfGroups() {
  double opacity = 1;
  for (const GOForm* const form : GOContextStack::GetForms()) {
    // Nested groups multiply: 0.5 within 0.5 leaves 0.25. The alpha of a form without a
    // transparency group is left out here.
    if (form->HasTransparencyGroup()) opacity *= form->GetFillAlpha();
  }
  return opacity;
}

// As a watermark or a stamp has, which can be read in pale colors too.
bool HasLargeLetters(const GOText& text) {
  constexpr double kLarge = 30;
  return GOVSelectTextPointSize::GetPointSize(text) > kLarge;
}

// Unknown for pictures and patterns.
std::optional<double> GetLightnessOf(const GOVPaints& paints, GOVSide side) {
  const auto* const shading = dynamic_cast<const GOShading*>(&paints.GetElement());
  // A gradient that isn't light stays unknown, which StandsOutFrom takes as full contrast. A light
  // one is treated as white paper, and the same goes for a color without a value below.
  if (shading) return GOVIsLightGradient(*shading->GetShadingResource()) ? std::optional(kWhitePaper) : std::nullopt;
  if (!paints.HasColor(side)) return {};
  const GOColor& color = paints.GetColor(side);
  if (color.GetValue()) return GOColorLightness(color, {}, {});
  return GOVIsLightColor(color) ? std::optional(kWhitePaper) : std::nullopt;
}

// Whether nothing that comes before a part of a content lies beneath it.
bool LiesLowest(const GOContentObject& part, const GOContent& content) {
  const auto* const element = dynamic_cast<const GOElement*>(&part);
  std::int32_t i = content.IndexOfObject(part);
  // The first object has nothing before it. An index of -1 gives false, and so does a later part
  // that is no element, since it has no box to compare.
  if (i <= 0 || !element) return i == 0;
  const GRect box = GOVBoxTests::WithoutEdge(element->GetBoundingBox(kGOContentSpace));
  while (i-- > 0) {
    const auto* const other = dynamic_cast<const GOElement*>(&content.GetObjectAt(i));
    if (other && GOVBoxTests::Meet(other->GetBoundingBox(kGOContentSpace), box)) return false;
  }
  return true;
}

// The content of the only pattern that is open, if an element lies lowest in it, or in forms that do.
const GOContent* FindTileAbove(const GOElement& element) {
  if (GOContextStack::GetTilingPatternDepth() != 1 || GOContextStack::GetSpecialContentDepth() != 1 ||
      GOContextStack::GetCurrentAnnotation())
    return nullptr;
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  const GOContentObject* part = &element;
  // Goes from the innermost content outwards, testing in each one the object that leads to the
  // element. For a form within a pattern, the element is tested in the form first, then the form
  // in the pattern, whose content is returned. One part that doesn't lie lowest ends the search.
  for (std::size_t i = contents.size(); i > 0; part = i > 0 ? contents[i - 1]->GetCurrentObject() : nullptr) {
    const GOContent* const content = contents[--i];
    if (!part || !LiesLowest(*part, *content)) return nullptr;
    if (content->IsKind(GOObjectKind::kTilingPatternContent)) return content;
  }
  return nullptr;
}

}  // namespace

bool GOVPaintedThings::IsBlack(const GOColor& color) {
  constexpr double kBlack = 0.15;  // of each light: a photo beneath dark blue or red can be seen
  const std::unique_ptr<GOColor> light =
      GOConvertColorSimple(color, GOSharedDeviceRGBSpace(), GOColorUse::kOther, true, false, kGONoIntent);
  // Each light is tested by itself, so 0.1, 0.1, 0.1 is black but 0, 0, 0.3 is not. A color that
  // can't be converted counts as not black.
  return light && std::ranges::all_of(light->View(), [](double value) { return value <= kBlack; });
}

bool GOVPaintedThings::Look::StandsOutFrom(double ground, double contrast) const {
  // Opacity scales the difference in lightness. On white paper, lightness 20 at opacity 0.5 gives
  // 0.5 * 80 = 40, which exceeds 25; at opacity 0.3 it gives 24, which doesn't. An unknown
  // lightness counts as a difference of 100, and an opacity of 0 never stands out.
  return opacity * (lightness ? std::fabs(*lightness - ground) : kWhitePaper) > contrast;
}

const GOVPaintedThings::Place* GOVPaintedThings::Find(const GOElement& element) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  // Read walks the page and its forms without patterns or annotations, so an element met in one of
  // those has no place of its own.
  if (!page || GOContextStack::GetSpecialContentDepth() > 0 || GOContextStack::GetCurrentAnnotation()) return nullptr;
  Read();
  const auto found = places_.find(&element);
  return found != places_.end() && !found->second.box.IsEmpty() ? &found->second : nullptr;
}

const GOVPaintedThings::Place* GOVPaintedThings::FindWithHost(const GOElement& element) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  const GOContent* const content = page ? FindTileAbove(element) : nullptr;
  if (!content) return Find(element);
  Read();
  const auto* const pattern = dynamic_cast<const GOTilingColorSpace*>(content->GetOwner());
  // A pattern counted more than once has no single place on the page, so nothing can be said of
  // the ground beneath its content.
  if (!pattern || patternUses_[pattern->GetObject()] > 1) return nullptr;
  // The element painted with the pattern stands in for the one in the tile, so the place returned
  // is the host's, with the host's numbers.
  const auto found = places_.find(GOContextStack::GetHostElement());
  return found != places_.end() && !found->second.box.IsEmpty() ? &found->second : nullptr;
}

std::span<const GOVPaintedThings::Thing> GOVPaintedThings::GetThings(const Place& place) const {
  return std::span(things_).subspan(place.first, place.end - place.first);
}

const GOVPaintedThings::Shape* GOVPaintedThings::FindShape(std::int32_t number) {
  constexpr std::int64_t kMostTests = 30'000'000;  // in about a second
  const auto found = shapes_.find(number);
  // Null means either that the thing fills its box or that the page's allowance of tests is used
  // up. Callers treat both as a full box, so a page of intricate paths gets coarser answers
  // instead of a long wait. The allowance starts anew with each page.
  if (found == shapes_.end() || tests_ > kMostTests) return nullptr;
  tests_ += found->second.nodes;
  return &found->second;
}

bool GOVPaintedThings::Fills(std::int32_t number, const GRect& part) {
  const Shape* const found = FindShape(number);
  if (!found) return true;
  const Shape& shape = *found;
  GQuad quad;
  GQuad::FromRect(quad, part);
  // Outline and clip are kept in the coordinates of the content, so the part is taken there. Under
  // a rotation it is no longer upright, hence a quad and not a rectangle.
  quad.Transform(shape.toContent);
  return (!shape.outline || GOClippingObject::IntersectsClipArea(quad, &*shape.outline)) &&
         (!shape.clip || GOClippingObject::IntersectsClipArea(quad, &*shape.clip));
}

bool GOVPaintedThings::Marks(std::int32_t number, const GRect& part, double ground, double contrast) {
  const Thing& thing = things_[number];
  // Contrast is tested before the shape, because it costs nothing of the allowance in FindShape.
  if (thing.fill.StandsOutFrom(ground, contrast) && Fills(number, part)) return true;
  // A strong line can mark the part where the fill is too pale or doesn't reach. Without an
  // outline to test, the line is assumed to pass through it.
  if (!thing.edge.StandsOutFrom(ground, contrast)) return false;
  const Shape* const shape = FindShape(number);
  if (!shape || !shape->outline) return true;
  GQuad quad;
  GQuad::FromRect(quad, part);
  return shape->outline->Intersects(quad.Transform(shape->toContent));
}

std::int32_t GOVPaintedThings::FindArea(const GPoint& point, std::int32_t end, bool isSolid, const Place* without) {
  std::int32_t top = -1;
  (isSolid ? nearSolids_ : nearAreas_)
      .AnyAtFromLast(
          point,
          [&](std::int32_t number) {
            // The box is tested before Fills, which may use up shape tests. A place given as
            // `without` is passed over whole: with first 3 and end 6, that is 3, 4 and 5.
            if ((without && without->Has(number)) || !things_[number].box.Contains(point) ||
                !Fills(number, {point.x, point.y, point.x, point.y}))
              return false;
            // The search runs from the last number down, so the first hit is the topmost, and
            // returning true ends it.
            top = number;
            return true;
          },
          end);
  return top;
}

bool GOVPaintedThings::IsDarkArea(std::int32_t number) {
  if (number < 0) return false;
  if (const auto picture = pictures_.find(number); picture != pictures_.end()) {
    // Kept by the picture's object, so one that is painted several times is read once. The entry
    // starts as false, so a picture whose reading fails counts as dark.
    const auto found = lightPictures_.try_emplace(picture->second->GetObject());
    if (found.second) GTry([&] { found.first->second = IsLightPicture(*picture->second); });
    things_[number].isDark = !found.first->second;
    // From here on isDark holds the final answer, and the picture isn't looked up again.
    pictures_.erase(picture);
  }
  return things_[number].isDark;
}

GOVTile GOVPaintedThings::GetTile(const GOColor& color) {
  auto* const pattern = color.HasColorSpace() ? color.GetColorSpace()->As<GOTilingColorSpace>() : nullptr;
  if (!pattern) return {};
  // The entry exists before the tile is read, so a damaged pattern leaves an empty tile behind and
  // isn't tried again.
  const auto [found, isNew] = tiles_.try_emplace(pattern->GetObject());
  if (isNew) GTry([&, &tile = found->second] { tile = GOVReadTile(*pattern); });  // a damaged one has no look
  return found->second;
}

void GOVPaintedThings::SetOwnBacking(const GOElement& element, GOElement& part, const GOColor& color,
                                     bool wentBeneath) {
  const Place* const place = Find(element);
  if (!place) return;
  // Only the first thing of the place takes on the new look; for a form, the others in it keep
  // theirs.
  Thing& thing = things_[place->first];
  thing.element = &part;
  thing.fill = {.opacity = 1, .lightness = GetLightnessOf(GOVPaints(part), kGOVFill)};
  // A picture has no known lightness and so is dark at first; its entry in pictures_ lets
  // IsDarkArea settle that later.
  thing.isDark = thing.fill.StandsOutFrom(kWhitePaper);
  thing.isSolid = thing.isSeen = thing.isToned = true;
  thing.isWhite = thing.isFaint = false;
  const auto* const image = dynamic_cast<const GOImage*>(&part);
  thing.isPicture = image;
  if (image) pictures_.emplace(place->first, &image->GetImageResource());
  thing.lightness = kOfPicture;
  // A shadow may fade out within its own box.
  GRect shown = part.GetBoundingBox(kGOContentSpace);
  if (part.GetClipping()) shown = shown.Intersect(part.GetClipping()->GetBounds(kGOContentSpace));
  // The box can only shrink here, since it already leaves out what clips, forms and the end of the
  // page hide.
  thing.box = thing.box.Intersect(shown.Transform(GOContextStack::GetUserMatrix()));
  nearSolids_.AddLate(place->first, thing.box);
  thing.wentBeneath = wentBeneath;
  // The old color has to go first, because emplace wouldn't replace it. White gets no entry, as in
  // Read.
  colors_.erase(place->first);
  if (color.HasColorSpace() && !IsWhiteColor(color)) colors_.emplace(place->first, color);
  backings_[place->first] = {GOContextStack::GetUserMatrix()};
  // The new part shares the place of the element, so it can still be found when the element itself
  // is forgotten.
  places_.emplace(&part, *place);
}

void GOVPaintedThings::Forget(const GOElement& element) {
  const auto found = places_.find(&element);
  if (found == places_.end()) return;
  // Things are blanked and not erased, since removing one would shift the numbers that the grids
  // and maps go by. A blank one has opacity 0 and stands out from nothing.
  for (std::int32_t i = found->second.first; i < found->second.end; ++i) {
    if (!things_[i].isToned) things_[i] = Thing();  // a part of its backing stays
  }
  // The map goes by address, and an entry left behind could be mistaken for a new element created
  // at the same one.
  places_.erase(found);
}

void GOVPaintedThings::Read() {
  GOPage& page = *GOContextStack::GetCurrentPage();
  // Changes to a page already read are not noticed here; SetOwnBacking and Forget carry them into
  // the lists.
  if (page_ == page.GetGAObject()) return;
  const GProgressScope progress(0);
  // Set before the walk, so a page whose walk fails isn't read again at each question.
  page_ = page.GetGAObject();
  tests_ = 0;
  // All that goes by number or by element is emptied together, as numbers start again at 0. tiles_
  // and lightPictures_ go by object and stay valid from page to page.
  things_.clear();
  places_.clear();
  shapes_.clear();
  colors_.clear();
  pictures_.clear();
  backings_.clear();
  plates_.clear();
  patternUses_.clear();
  GOVShownBoxes shown;
  nearAreas_ = nearSolids_ = nearLetters_ = nearText_ = nearThings_ = nearDense_ = nearInk_ =
      GOVRectGrid(page.GetBox(GOPage::kMediaBox));
  const bool isWhole = GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    const auto number = static_cast<std::int32_t>(things_.size());
    const std::span<GOForm* const> forms = GOContextStack::GetForms();
    if (found.element.IsKind(GOObjectKind::kForm)) {
      // The form is already the last of the open ones, so the one around it is the last but one.
      // Its place starts empty, with first equal to end, and faint; the elements read within it
      // widen it below.
      places_[&found.element] = {{},     number,
                                 number, forms.size() > 1 ? forms[forms.size() - 2] : nullptr,
                                 true,   IsApart(static_cast<const GOForm&>(found.element))};
      return;
    }
    const GOVPaints paints(found.element);
    const bool hasColors = paints.GetPath() || paints.GetText() || paints.IsMask();
    const double around = GetOpacityOfGroups();
    const GRect box = shown.Get(found);
    // What doesn't show or paint gets neither a number nor a place, so Find returns null for it.
    if (box.IsEmpty() || (hasColors && paints.GetSides() == kGOVNoSide)) return;
    // Counted before the layer is looked at, so a use in a hidden layer counts too.
    paints.ForEachColor([&](const GOColor& color, GOVSide) {
      const GOColorSpaceResource& space = *color.GetColorSpace();
      if (space.IsKind(GOObjectKind::kTilingColorSpace)) ++patternUses_[space.GetObject()];
    });
    const bool isHidden = shown.IsInHiddenLayer(found.element);
    const auto getLook = [&](GOVSide side) {
      // Hidden things keep their number, but with opacity 0 they stand out from no ground.
      if (isHidden) return Look();
      // Pictures and shadings have no color per side; they count as a fill without an edge.
      const bool isPainted = hasColors ? paints.HasColor(side) : side == kGOVFill;
      return isPainted ? Look{paints.GetAlpha(side) * around, GetLightnessOf(paints, side)} : Look();
    };
    Thing thing{.element = &found.element, .box = box, .fill = getLook(kGOVFill), .edge = getLook(kGOVStroke)};
    thing.isDark = thing.fill.StandsOutFrom(kWhitePaper);
    thing.isText = paints.GetText();
    const bool isUnseenText = thing.isText && (found.element.GetFillAlpha() == 0 || found.element.GetSoftMask());
    thing.isSeen = !isHidden && !isUnseenText;
    const bool isPhoto = !hasColors && !found.element.IsKind(GOObjectKind::kShading);
    // A picture counts as a ground of 25: white letters at 100 differ from it by 75, but black
    // ones at 0 by just 25, which isn't more than kHardlySeen.
    thing.lightness = isPhoto ? kOfPicture : (paints.GetSides() == kGOVStroke ? thing.edge : thing.fill).lightness;
    const bool isBlended = GOVLetsBeneathPrint(found.element) ||
                           std::ranges::any_of(forms, [](const GOForm* form) { return GOVLetsBeneathPrint(*form); });
    const bool isInk = hasColors && !paints.AnyColor([](const GOColor& color, GOVSide) { return !IsBlack(color); });
    thing.isLarge = thing.isText && HasLargeLetters(*paints.GetText());
    // The stronger of fill and edge decides. Small letters at 0.6 stay above kReadable and are not
    // faint, while at 0.4 they are. Blending makes a thing faint too, unless all its colors are
    // black, as nothing shows through those even when they multiply.
    thing.isFaint = (isBlended && !isInk) || std::max(thing.fill.opacity, thing.edge.opacity) <
                                                 (thing.isText && !thing.isLarge ? kReadable : kGOVDense);
    if (paints.GetText()) {
      const auto isLight = [](const Look& look) {
        // An opacity of 0 passes, so that letters without an edge are judged by their fill alone.
        // An unknown lightness fails the comparison and so isn't light.
        return look.opacity == 0 || look.lightness >= kWhitePaper - kHardlySeen;
      };
      if (!isHidden && isLight(thing.fill) && isLight(thing.edge) && !found.element.GetSoftMask())
        nearLetters_.Add(number, box);
    } else if (thing.fill.opacity > 0 && !found.element.GetSoftMask()) {
      thing.isPicture = found.element.IsKind(GOObjectKind::kImage);
      // Shadows are pictures with a mask of their own.
      const bool isMasked = thing.isPicture && static_cast<const GOImage&>(found.element).IsSoftMasked();
      const GOVTile tile = paints.GetPath() ? GetTile(paints.GetColor(kGOVFill)) : GOVTile();
      // Such as hatching, or the words of a scan.
      const bool hasGaps =
          (tile.isOpaque && !tile.isWhole) || (paints.IsMask() && paints.GetImage()->GetSize().GetPixelCount() > 1);
      // Each condition rules out one way for the ground to show: opacity, blending, a mask of its
      // own, or gaps. A stencil of a single pixel is a plain rectangle and has none.
      thing.isSolid = thing.fill.opacity == 1 && !isBlended && !isMasked && !hasGaps;
      nearAreas_.Add(number, box);
      if (thing.isSolid) nearSolids_.Add(number, box);
      if (thing.isSolid && paints.GetPath() && paints.GetColor(kGOVFill).GetValue() &&
          paints.GetColor(kGOVFill).GetColorSpace()->IsNonPattern()) {
        const bool isWhite = IsWhiteColor(paints.GetColor(kGOVFill));
        if (!isWhite) colors_.emplace(number, paints.GetColor(kGOVFill));
        backings_.emplace(number, Sheet{.toPage = found.matrix, .isWhite = isWhite});
      }
    }
    // An area with a soft mask skipped the branch above, so it is neither solid nor in the grids
    // of areas; this flag records it.
    thing.fades = !thing.isText && thing.isSeen && thing.fill.opacity > 0 && found.element.GetSoftMask();
    Shape shape{CreateOutline(found, paints), found.element.GetClipping(), found.matrix.GetInverse(),
                paints.GetPath() ? paints.GetPath()->GetNodeCount() : 1};
    // No entry means that the thing fills its box, which is how Fills reads a null from FindShape.
    if (shape.outline || shape.clip) shapes_.emplace(number, std::move(shape));
    nearThings_.Add(number, box);
    // Text goes in even when it is faint; other things only when they are not.
    if (thing.isText || !thing.isFaint) nearDense_.Add(number, box);
    if (thing.isText) nearText_.Add(number, box);
    thing.isWhite = hasColors && !paints.AnyColor([](const GOColor& color, GOVSide) { return !IsWhiteColor(color); });
    if (!thing.isWhite && std::max(thing.fill.opacity, thing.edge.opacity) > 0) nearInk_.Add(number, box);
    // Reading samples is slow, so the picture is just noted here. Until IsDarkArea reads it, its
    // unknown lightness makes it dark.
    if (const auto* const image = dynamic_cast<const GOImage*>(&found.element); image && thing.isSolid && !hasColors) {
      pictures_.emplace(number, &image->GetImageResource());
      if (!image->IsStencilMasked() && !image->IsColorMasked()) backings_.emplace(number, Sheet{found.matrix});
    }
    if (auto gradient = thing.isSolid ? GOVPlacedGradient::Find(found.element, kGOVFill) : std::nullopt)
      backings_.emplace(number, Sheet{found.matrix, std::move(gradient)});
    // A pattern was passed over above, as it isn't one color; a tile without gaps can still serve
    // as a backing.
    if (thing.isSolid && paints.GetPath() && GetTile(paints.GetColor(kGOVFill)).isWhole)
      backings_.emplace(number, Sheet{found.matrix});
    // The number was taken from the size at the top, and grids and maps already use it. Returning
    // between those entries and this line would give the same number to the next thing.
    things_.push_back(thing);
    places_[&found.element] = {box, number, number + 1, forms.empty() ? nullptr : forms.back()};
    for (const GOForm* const form : forms) {
      // Every open form grows, not just the innermost. One that started at 5 and gets things 5, 6
      // and 7 ends at 8, and a single thing that isn't faint makes the whole form not faint.
      Place& place = places_[form];
      GOVBounds::Unite(place.box, box);
      place.end = number + 1;
      place.isFaint &= thing.isFaint;
    }
  });
  // With an incomplete list, something beneath an element could be missed. Without places, Find
  // returns null for each element of this page.
  if (!isWhole) places_.clear();
}
