#include "PDFObjectActions/support/bounds/GOVLightLetters.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

GRect GetBox(const GOVPageElement& found) {
  const GOClippingObject* const clip = found.element.GetClipping().Get();
  return clip ? GOVBounds::Cut(found.box, GOVBounds::ToPage(clip->GetBounds(kGOContentSpace))) : found.box;
}

}  // namespace

bool GOVLightLetters::Need(const GOElement& element, const std::vector<GOElement*>& held,
                           const std::function<bool(const GPoint&)>& stays) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page) return false;
  if (page_ != page->GetGAObject()) Read();
  const bool isHeld = GOContextStack::GetSpecialContentDepth() > 0;  // by a pattern
  const auto found = places_.find(isHeld ? GOContextStack::GetHostElement() : &element);
  if (found == places_.end()) return false;
  const std::int32_t first = found->second;
  std::int32_t end = isHeld ? first + 1 : first;
  GRect box;
  for (const GOElement* const inner : held) {
    const auto place = places_.find(inner);
    if (place != places_.end()) end = std::max(end, place->second + 1);
  }
  for (std::int32_t i = first; i < end; ++i) GOVBounds::Unite(box, grounds_[i]);
  if (box.IsEmpty()) return false;
  const GMatrix toContent = GOContextStack::GetUserMatrix().GetInverse();
  const auto needs = [&](const GPoint& point, std::int32_t before) {
    bool isOn = false;
    const auto isOnOther = [&](std::int32_t number) {
      if (!grounds_[number].Contains(point)) return false;
      const bool isOwn = number >= first && number < end;
      isOn |= isOwn;
      return !isOwn;
    };
    if (nearGrounds_.AnyNear({point.x, point.y, point.x, point.y}, isOnOther, before) || !isOn) return false;
    GPoint inContent = point;
    inContent.Transform(toContent);
    return !stays(inContent);
  };
  return nearLetters_.AnyNear(box, [&](std::int32_t number) {
    const Letters& letters = letters_[number];
    if (letters.before < end) return false;
    const GRect& line = letters.box;
    const bool isUpright = line.GetHeight() > line.GetWidth();
    for (const double along : {0.1, 0.5, 0.9}) {
      for (const double across : {0.3, 0.7}) {
        if (needs({line.x0 + line.GetWidth() * (isUpright ? across : along),
                   line.y0 + line.GetHeight() * (isUpright ? along : across)},
                  letters.before))
          return true;
      }
    }
    return false;
  });
}

void GOVLightLetters::Read() {
  const GProgressScope progress(0);
  GOPage& page = *GOContextStack::GetCurrentPage();
  page_ = page.GetGAObject();
  letters_.clear();
  grounds_.clear();
  places_.clear();
  nearLetters_ = nearGrounds_ = GOVRectGrid(page.GetBox(GOPage::kMediaBox));
  const bool isWhole = GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    const auto count = static_cast<std::int32_t>(grounds_.size());
    if (found.element.IsKind(GOObjectKind::kForm)) {
      places_[&found.element] = count;
      return;
    }
    const GOVPaints paints(found.element);
    const bool hasColors = paints.GetPath() || paints.GetText() || paints.IsMask();
    const bool isDark =
        !hasColors || paints.AnyColor([](const GOColor& color, GOVSide) { return !GOVIsLightColor(color); });
    const GRect box = GetBox(found);
    if (box.IsEmpty()) return;
    if (paints.GetText()) {
      const bool fades = static_cast<bool>(found.element.GetSoftMask());  // such as in a reflection: hardly readable
      if (isDark || fades || paints.GetSides() == kGOVNoSide) return;
      nearLetters_.Add(static_cast<std::int32_t>(letters_.size()), box);
      letters_.push_back({box, count});
    } else if (isDark) {
      places_[&found.element] = count;
      nearGrounds_.Add(count, box);
      grounds_.push_back(box);
    }
  });
  if (!isWhole) nearLetters_ = {};
}
