#include "PDFObjectActions/selectors/transparency/GOVSelectLightBlends.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

namespace {

// Where a page has been painted, in cells that count by their middles. The smallest box counts for one. A rule is too
// thin to be the ground of the text beside it, or to hide one, while the strips of a fade are one together.
class PaintedCells {
 public:
  explicit PaintedCells(const GRect& page) : page_(page) {}

  void Paint(const GRect& box, bool hasInk = true) {
    const double change = hasInk ? GetThickness(box) : -GetThickness(box), most = GetThickness(page_) / kSide;
    ForEachCell(box, [&](std::size_t cell) {
      painted_[cell] = static_cast<float>(std::clamp(painted_[cell] + change, 0.0, most));
    });
  }
  bool IsMostlyPainted(const GRect& box) const {
    constexpr double kMost = 0.75;
    const double least = GetThickness(page_) / kSide / 2;
    int painted = 0, all = 0;
    ForEachCell(box, [&](std::size_t cell) { painted += painted_[cell] >= least, ++all; });
    return painted > 0 && painted >= kMost * all;
  }

 private:
  static constexpr int kSide = 128;

  static double GetThickness(const GRect& box) { return std::min(box.GetWidth(), box.GetHeight()); }

  struct Range {
    Range(double from, double to, double length) {
      const auto place = [](double at) { return static_cast<int>(std::clamp(at, 0.0, double{kSide})); };
      const double perCell = length / kSide;
      first = place(std::ceil(from / perCell - 0.5)), end = place(std::ceil(to / perCell - 0.5));
      if (first == end) first = std::min(place((from + to) / 2 / perCell), kSide - 1), end = first + 1;
    }
    int first, end;
  };

  template <class Use>
  void ForEachCell(const GRect& box, Use use) const {
    const GRect seen = GOVBounds::Cut(box, page_);
    if (seen.IsEmpty()) return;
    const Range columns(seen.x0 - page_.x0, seen.x1 - page_.x0, page_.GetWidth());
    const Range rows(seen.y0 - page_.y0, seen.y1 - page_.y0, page_.GetHeight());
    for (int y = rows.first; y < rows.end; ++y) {
      for (int x = columns.first; x < columns.end; ++x) use(static_cast<std::size_t>(y * kSide + x));
    }
  }

  GRect page_;
  std::array<float, kSide * kSide> painted_{};  // how thick
};

// The outermost group that has a ground of its own: an isolated one, or one that blends as light does, as a whole.
const GOForm* FindGroup(std::span<GOForm* const> forms) {
  const auto group = std::ranges::find_if(forms, [](const GOForm* form) {
    return form->HasTransparencyGroup() && (form->IsIsolated() || GOVBlendsAsLight(*form));
  });
  return group != forms.end() ? *group : nullptr;
}

constexpr double kOpaque = 0.9;  // for the eye: office programs write drawings with 0.99

bool LetsThrough(const GOElement& element) {
  const auto* const image = dynamic_cast<const GOImage*>(&element);
  const auto* const path = dynamic_cast<const GOPath*>(&element);
  const bool isLine = path && !path->IsFilled();
  return (isLine ? element.GetStrokeAlpha() : element.GetFillAlpha()) < kOpaque || element.GetSoftMask() ||
         (image && image->IsSoftMasked());
}

// Text that is almost opaque goes on being read in black ink alone, and is sharper so.
bool IsFaint(const GOElement& element) { return element.GetFillAlpha() < 0.8; }

bool IsInGroup(bool (*test)(const GOElement&)) {
  return std::ranges::any_of(GOContextStack::GetForms(),
                             [&](const GOForm* form) { return form->HasTransparencyGroup() && test(*form); });
}

// Where it has no fill, its line.
GOVSide MainSide(const GOVPaints& paints) {
  return paints.GetPath() && !paints.GetSpace(kGOVFill) ? kGOVStroke : kGOVFill;
}

bool IsVeil(GOElement& element) {
  const GOVPaints paints(element);
  const auto lets = paints.GetText() ? IsFaint : LetsThrough;
  return paints.GetSpace(MainSide(paints)) && (lets(element) || IsInGroup(lets));
}

// Whether faint text in black ink alone can be read on it.
bool IsPale(const GOVPaints& paints) {
  constexpr double kPale = 0.7;
  if (!paints.HasColor(kGOVFill)) return false;
  const std::unique_ptr<GOColor> gray = GOConvertColorSimple(paints.GetColor(kGOVFill), GOSharedDeviceGraySpace(),
                                                             GOColorUse::kOther, true, false, kGONoIntent);
  return gray && !gray->View().empty() && gray->View()[0] >= kPale;
}

// Whether what shows through the mask is opaque, but for its edges.
bool CutsOut(const GOImageResource& mask) {
  constexpr double kLeastSeen = 0.1, kMostSoft = 0.02;
  constexpr std::int32_t kWidestEdge = 3;
  const GOSampleFormat format(mask);
  if (!format.IsReadable() || format.components != 1) return false;
  const GOImageSampleDecoder decoder(format);
  const std::unique_ptr<GInStream> samples = GOImageBitExpander(mask.GetDataStream(), format);
  const std::int32_t rowBytes = format.size.width * format.GetBytesPerSample();
  GBuffer row;
  GTable<double> opacities;
  // How many above and before are soft, too. What lies beside the mask counts as that: it may be a single sample.
  std::vector<std::int32_t> down;
  std::int64_t seen = 0, soft = 0;
  for (std::int32_t y = 0; y < format.size.height; ++y) {
    if (ReadFully(*samples, row, rowBytes) < rowBytes) return false;
    decoder.DecodeInto({row.GetData(), static_cast<std::size_t>(rowBytes)}, opacities);
    down.resize(static_cast<std::size_t>(opacities.GetCount()), kWidestEdge);
    std::int32_t across = kWidestEdge;
    for (std::size_t x = 0; x < down.size(); ++x) {
      const double opacity = opacities[static_cast<std::int32_t>(x)];
      const bool isSoft = opacity > kLeastSeen && opacity < kOpaque;
      across = isSoft ? across + 1 : 0;
      down[x] = isSoft ? down[x] + 1 : 0;
      seen += opacity > kLeastSeen;
      soft += std::min(across, down[x]) > kWidestEdge;
    }
  }
  return static_cast<double>(soft) <= kMostSoft * static_cast<double>(seen);
}

// Whether it prints with more than black ink, to which gray with a profile is meant to go, and what is impure.
bool HasColoredInk(const GOVPaints& paints, GOVSelectColorType::ColorType impure) {
  const GOColor& fill = paints.GetColor(kGOVFill);
  if (paints.HasColor(kGOVFill) &&
      (IsWhiteColor(fill) || GOVSelectColorType::IsGrayOrBlackValue(impure, fill, /*includesICC=*/true))) {
    return false;
  }
  const GOColorSpaceRef base = paints.GetSpace(kGOVFill)->GetUltimateBaseSpace();
  if (base && base->IsCIEBased() && base->IsGrayCompatible()) return false;
  GOPlateNames plates;
  GetElementPlates(paints.GetElement(), plates, false);
  return std::ranges::any_of(plates, [](const GBuffer& plate) { return plate != GOColorantNames::kBlack; });
}

bool IsOfLight(const GOVPaints& paints) {
  const GOColorSpaceRef base = paints.GetSpace(kGOVFill)->GetUltimateBaseSpace();
  return base && base->GetComponentCount() == GORGBValue::kCount;
}

}  // namespace

GOVSelectLightBlends::GOVSelectLightBlends(GOVSelectColorType::ColorType type, bool includesICC)
    : GOVClass({.certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      spaces_(GOVSelectColorType::kTransparencyGroups, type) {
  spaces_.SetSpecialColorRangeIncludesICC(includesICC);
}

bool GOVSelectLightBlends::IsWanted(GOTransparencyGroup& group) {
  const bool isOfInks = spaces_.GetColorType() == GOVSelectColorType::kCMYK;
  return spaces_.SelectTransparencyGroup(group) &&
         (group.GetGroupColorSpace()->GetComponentCount() == GOCMYKValue::kCount) == isOfInks;
}

bool GOVSelectLightBlends::Blends(const GOElement& element, bool (*test)(const GOElement&)) {
  const bool blends = test(element);
  const std::span<GOForm* const> forms = GOContextStack::GetForms();
  if (!blends && std::ranges::none_of(forms, [&](const GOForm* form) { return test(*form); })) return false;

  GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page) return false;
  // Where a page names no space, a press blends in its inks.
  bool isWanted = page->GetGroupColorSpace() ? IsWanted(*page) : spaces_.GetColorType() == GOVSelectColorType::kCMYK;
  for (GOForm* const form : forms) {
    if (!form->HasTransparencyGroup()) continue;
    if (isWanted && test(*form)) return true;
    // Groups that are not isolated go on in the space around them.
    if (form->IsIsolated() && form->GetGroupColorSpace()) isWanted = IsWanted(*form);
  }
  return isWanted && blends;
}

// Office programs and browsers name no space. What they paint in RGB is meant to blend so, and what is made for a press
// in its inks.
bool GOVSelectLightBlends::MeansLight() const {
  GOPage* const page = GOContextStack::GetCurrentPage();
  return spaces_.GetColorType() == GOVSelectColorType::kRGB && page && !page->GetGroupColorSpace();
}

bool GOVSelectLightBlends::IsOnPaper(const GOElement& element) {
  if (!*onPaper_) {
    GOPage& page = *GOContextStack::GetCurrentPage();
    Elements& found = onPaper_->emplace();
    const PaintedCells paper(page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace));
    PaintedCells painted = paper, ofGroup = paper, deep = paper;
    const GOForm* lastGroup = nullptr;
    const bool needsLight = MeansLight();
    const auto paint = [&](const GOVPageElement& each) {
      if (each.element.IsKind(GOObjectKind::kForm)) return;
      const GOForm* const group = FindGroup(GOContextStack::GetForms());
      const bool isLight = group && GOVBlendsAsLight(*group);
      if (group && group != lastGroup) ofGroup = isLight ? painted : paper;
      lastGroup = group;
      const GRect box = GOVGetClippedBox(each.element);
      const bool isVeil = impure_ && IsVeil(each.element);  // which shows also what lies beneath its group
      const GOVPaints paints(each.element);
      const bool blends = isLight || GOVBlendsAsLight(each.element);
      const PaintedCells& beneath = group && !isVeil ? ofGroup : paints.GetText() && !blends ? deep : painted;
      if ((isVeil || blends) && !beneath.IsMostlyPainted(box)) found.insert(&each.element);
      if (paints.GetText() || !paints.GetSpace(kGOVFill)) return;
      const bool hasInk = !impure_ || (HasColoredInk(paints, *impure_) && (!needsLight || IsOfLight(paints)));
      if (!hasInk && isVeil) return;
      painted.Paint(box, hasInk);
      if (impure_) deep.Paint(box, hasInk && !IsPale(paints));
      if (group && !isLight) ofGroup.Paint(box, hasInk);
    };
    GOVForEachPageElement(page, paint, /*withAnnotations=*/true);
  }
  return (*onPaper_)->contains(&element);
}

// Gray pictures and bar codes that a mask only cuts out do well in black ink alone.
bool GOVSelectLightBlends::IsCutOut(const GOElement& element) {
  const auto* const image = dynamic_cast<const GOImage*>(&element);
  if (!image || !image->IsSoftMasked() || image->GetComponentCount() != 1) return false;
  if (element.GetFillAlpha() < kOpaque || element.GetSoftMask() || IsInGroup(LetsThrough)) return false;
  const GSharedObject<GOImageResource> mask = GOVGetMaskImage(*image);
  if (!mask) return false;
  const auto entry = cutOuts_->try_emplace(mask->GetObject());
  bool& cutsOut = entry.first->second;
  if (entry.second) GTry([&] { cutsOut = CutsOut(*mask); });  // which may be damaged
  return cutsOut;
}

bool GOVSelectLightBlends::SelectBeginPage(GOPage&) {
  onPaper_.Reset();
  return false;
}

bool GOVSelectLightBlends::SelectElement(GOElement& element) {
  if (element.IsKind(GOObjectKind::kForm)) return false;
  // What paints with a pattern or a glyph blends as a whole.
  auto* const host = dynamic_cast<GOElement*>(GOContextStack::GetHostElement());
  GOElement& shown = host ? *host : element;
  const bool isOfInks = spaces_.GetColorType() == GOVSelectColorType::kCMYK;
  const GOVPaints paints(shown);
  const bool isVeil = impure_ && IsVeil(shown) && (isOfInks || MeansLight() || Blends(shown, LetsThrough)) &&
                      !IsWhiteColor(paints.GetColor(MainSide(paints)));
  const bool blends = Blends(shown, GOVBlendsAsLight);
  if ((!isVeil && !blends) || IsOnPaper(shown) || (!blends && IsCutOut(shown))) return false;
  // Spot inks keep their plates.
  return !GOVPaints(element).AnySpace([](GOColorSpaceResource& space) {
    const GOColorSpaceRef base = space.GetUltimateBaseSpace();
    return base && GOColorantNames::HasSpot(*base);
  });
}
