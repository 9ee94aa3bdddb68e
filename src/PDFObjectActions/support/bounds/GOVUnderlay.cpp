#include "PDFObjectActions/support/bounds/GOVUnderlay.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/colour/GOVPaperMix.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

GRect GetShownBox(const GOVPageElement& found) {
  const GOClippingObject* const clip = found.element.GetClipping().Get();
  return GOVBounds::CutToPage(clip ? GOVBounds::Cut(found.box, GOVBounds::ToPage(clip->GetBounds(kGOContentSpace)))
                                   : found.box);
}

// Borders of tables are areas, too, and around all that lies in them.
bool IsFrame(const GOPath& path) {
  if (path.GetSubPathCount() < 2) return false;
  const GRect box = path.GetBoundingBox(kGOContentSpace);
  const double x = (box.x0 + box.x1) / 2, y = (box.y0 + box.y1) / 2;
  GQuad center;
  GQuad::FromRect(center, {x, y, x, y});
  return !path.Intersects(center);
}

// Such as the scan of a page.
bool IsLightPicture(const GOImageResource& picture) {
  constexpr std::int64_t kRows = 300;
  GOImageFilterSource source(picture);
  const GOImageSize size = source.GetSize();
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
  for (double& value : sum) value /= static_cast<double>(pixels);
  return pixels > 0 && GOVIsLightColor(GOColor(source.GetColorSpace(), sum));
}

double GetOpacityOfGroups() {
  double opacity = 1;
  for (const GOForm* const form : GOContextStack::GetForms()) {
    if (form->HasTransparencyGroup()) opacity *= form->GetFillAlpha();
  }
  return opacity;
}

}  // namespace

const GOVUnderlay::Place* GOVUnderlay::Find(const GOElement& element) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page || GOContextStack::GetSpecialContentDepth() > 0 || GOContextStack::GetCurrentAnnotation()) return nullptr;
  if (page_ != page->GetGAObject()) Read();
  const auto found = places_.find(&element);
  return found != places_.end() && !found->second.box.IsEmpty() ? &found->second : nullptr;
}

std::int32_t GOVUnderlay::FindArea(const GPoint& point, std::int32_t end, bool isSolid, const Place* without) const {
  std::int32_t top = -1;
  nearAreas_.AnyAtFromLast(
      point,
      [&](std::int32_t number) {
        const bool isLeftOut = without && number >= without->first && number < without->end;
        if (isLeftOut || (isSolid && !things_[number].isSolid) || !things_[number].box.Contains(point)) return false;
        top = number;
        return true;
      },
      end);
  return top;
}

bool GOVUnderlay::IsDarkArea(std::int32_t number) {
  if (number < 0) return false;
  if (const auto picture = pictures_.find(number); picture != pictures_.end()) {
    const auto found = lightPictures_.try_emplace(picture->second->GetObject());
    if (found.second) GTry([&] { found.first->second = IsLightPicture(*picture->second); });
    things_[number].isDark = !found.first->second;
    pictures_.erase(picture);
  }
  return things_[number].isDark;
}

std::optional<bool> GOVUnderlay::IsDark(const GOElement& element) {
  const Place* const place = Find(element);
  if (!place) return {};
  constexpr int kSide = 5;
  int dark = 0;
  for (int i = 0; i < kSide * kSide; ++i) {
    const GRect& box = place->box;
    const std::int32_t area = FindArea(
        {box.x0 + box.GetWidth() * (i % kSide + 0.5) / kSide, box.y0 + box.GetHeight() * (i / kSide + 0.5) / kSide},
        place->first, true);
    dark += IsDarkArea(area);
  }
  return dark * 2 > kSide * kSide;
}

bool GOVUnderlay::Covers(const GOElement& element) {
  const Place* const place = Find(element);
  if (!place) return true;
  const GRect box = GOVBoxTests::Grow(place->box, -GOVBoxTests::kBoxRounding);
  // What lies beneath a white panel was covered before.
  std::int32_t panel = FindArea({(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2}, place->first, true);
  if (panel >= 0 && (IsDarkArea(panel) || !GOVBoxTests::IsInside(box, things_[panel].box))) panel = -1;
  return nearDark_.AnyNear(
      place->box, [&](std::int32_t number) { return number >= panel && GOVBoxTests::Meet(things_[number].box, box); },
      place->first);
}

GOVUnderlay::Letters GOVUnderlay::GetLetters(const GOElement& element) {
  const Place* const place = Find(element);
  Letters letters = Letters::kNone;
  if (!place) return letters;
  nearLetters_.AnyNear(place->box, [&](std::int32_t number) {
    if (number < place->end) return false;
    const GRect& line = things_[number].box;
    for (const double part : {0.1, 0.5, 0.9}) {
      const bool isUpright = line.GetHeight() > line.GetWidth();
      const GPoint point{line.x0 + line.GetWidth() * (isUpright ? 0.5 : part),
                         line.y0 + line.GetHeight() * (isUpright ? part : 0.5)};
      if (!place->box.Contains(point)) continue;
      const std::int32_t area = FindArea(point, number, false, place);
      if (area >= place->end) continue;
      letters = IsDarkArea(area) ? Letters::kOnDark : std::max(letters, Letters::kOnPaper);
    }
    return letters == Letters::kOnDark;
  });
  return letters;
}

void GOVUnderlay::Read() {
  const GProgressScope progress(0);
  GOPage& page = *GOContextStack::GetCurrentPage();
  page_ = page.GetGAObject();
  things_.clear();
  places_.clear();
  pictures_.clear();
  nearAreas_ = nearLetters_ = nearDark_ = GOVRectGrid(page.GetBox(GOPage::kMediaBox));
  const bool isWhole = GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    const auto number = static_cast<std::int32_t>(things_.size());
    if (found.element.IsKind(GOObjectKind::kForm)) {
      places_[&found.element] = {{}, number, number};
      return;
    }
    const GOVPaints paints(found.element);
    const bool hasColors = paints.GetPath() || paints.GetText() || paints.IsMask();
    const double around = GetOpacityOfGroups();
    const auto isDark = [&](GOVSide sides, bool onPaper) {
      if (const auto* const shading = dynamic_cast<const GOShading*>(&found.element))
        return !GOVIsLightGradient(*shading->GetShadingResource());
      return !hasColors || paints.AnyColor(
                               [&](GOColor color, GOVSide side) {
                                 const double opacity = paints.GetAlpha(side) * around;
                                 if (onPaper && opacity < 1) GOVMixWithPaper(color, opacity);
                                 return opacity > 0 && !GOVIsLightColor(color);
                               },
                               sides);
    };
    const GRect box = GetShownBox(found);
    if (box.IsEmpty() || (hasColors && paints.GetSides() == kGOVNoSide)) return;
    Thing thing{.box = box, .isDark = isDark(kGOVFill, true)};
    if (paints.GetText()) {
      if (!isDark(kGOVBothSides, false) && !found.element.GetSoftMask()) nearLetters_.Add(number, box);
    } else if (const double opacity = paints.GetAlpha(kGOVFill) * around;
               opacity > 0 && !found.element.GetSoftMask() && (!hasColors || paints.HasColor(kGOVFill)) &&
               !(paints.GetPath() && IsFrame(*paints.GetPath()))) {
      thing.isSolid = opacity == 1;
      nearAreas_.Add(number, box);
    }
    if (isDark(kGOVBothSides, true)) nearDark_.Add(number, box);
    if (const auto* const image = dynamic_cast<const GOImage*>(&found.element); image && thing.isSolid && !hasColors)
      pictures_.emplace(number, &image->GetImageResource());
    things_.push_back(thing);
    places_[&found.element] = {box, number, number + 1};
    for (const GOForm* const form : GOContextStack::GetForms()) {
      Place& place = places_[form];
      GOVBounds::Unite(place.box, box);
      place.end = number + 1;
    }
  });
  if (!isWhole) places_.clear();
}
