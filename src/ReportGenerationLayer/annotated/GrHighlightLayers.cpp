/*
 * Builds optional content layers, one for each item plus an empty one, and puts locked annotations
 * on the pages that belong to them. The constructor creates the layers and stores them in the
 * items, so it must run before AddHighlights, which goes through the pages and adds the masks. An
 * item found on a page gets a mask with holes there, while the items absent from that page share a
 * single mask without holes. Membership dictionaries and plain appearances are cached, since many
 * pages can use the same ones.
 */
#include "ReportGenerationLayer/annotated/GrHighlightLayers.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "ReportGenerationLayer/annotated/GrHighlightMask.h"
#include "ReportGenerationLayer/document/GrReportActions.h"
#include "pdf-core/objects/GATakeOwnArray.h"

namespace {

constexpr std::int32_t kPagesBetweenPurges = 100;

GADict GetOrMakeDict(const GADict& parent, const GInternedName& key) {
  // A value of another type is replaced too, so the caller can rely on getting a dictionary.
  if (!parent.Get(key).Is(kGADict)) parent.Put(key, GADict(parent.GetDoc(), kGAIndirect));
  return parent.GetDict(key);
}

// Far beyond the page, so that nothing beside it stays bright.
GRect GetHighlightRect(const GOPage& page) {
  constexpr double kPageHeights = 4, kLimit = 32767;
  GRect rect = page.GetBox(GOPage::kMediaBox);
  // A page of 595 by 842 at the origin gets a margin of 3368, and so a rectangle from -3368, -3368
  // to 3963, 4210.
  const double margin = kPageHeights * rect.GetHeight();
  rect = {std::max(rect.x0 - margin, -kLimit), std::max(rect.y0 - margin, -kLimit), std::min(rect.x1 + margin, kLimit),
          std::min(rect.y1 + margin, kLimit)};
  // Clamping turns the rectangle inside out when the page lies wholly beyond the limit; an empty
  // one is returned then.
  return rect.x0 > rect.x1 || rect.y0 > rect.y1 ? GRect() : rect;
}

}  // namespace

GrHighlightLayers::GrHighlightLayers(GODocument& report, std::vector<GrAnnotatedItem>& items, const GOColor& color)
    : report_(report), items_(items), color_(color) {
  const GADoc& doc = report.GetGADocRefConst();
  const GADict properties = GetOrMakeDict(doc.GetRoot(), "OCProperties"_name);
  groups_ = GATakeOwnArray(properties, "OCGs"_name);
  config_ = GetOrMakeDict(properties, "D"_name);
  radioGroup_ = GAArray(doc, kGAIndirect);
  // In a radio button group, a viewer that turns one layer on turns the others off. AddLayer
  // appends to this array, so it has to exist before the first layer.
  GATakeOwnArray(config_, "RBGroups"_name).Append(radioGroup_);

  emptyLayer_ = AddLayer(GString("NVRL:AnnotatedReport_EmptyOCG"), true);
  if (report.GetPageCount() > 0) {
    const GSharedObject<GOPage> first = report.GetPage(0);
    GQuad all;
    GQuad::FromRect(all, GetHighlightRect(*first));
    // The hole is as large as the mask and grows by a margin, so nothing inside the form's
    // rectangle is left to fill.
    AddHighlight(*first, {all}, emptyLayer_);
  }
  for (std::size_t i = 0; i < items.size(); ++i) {
    items[i].layer =
        AddLayer(GString("NVRL:AnnotatedReport_") + GString::GStringFromLong(static_cast<std::int32_t>(i)), false);
  }
}

GADict GrHighlightLayers::AddLayer(const GString& name, bool isOn) {
  const GADoc& doc = report_.GetGADocRefConst();
  const GADict layer(doc, kGAIndirect);
  layer.Put("Type"_name, GAName(doc, "OCG"_name));
  layer.Put("Name"_name, GAString(doc, name));
  groups_.Append(layer);
  GATakeOwnArray(config_, isOn ? "ON"_name : "OFF"_name).Append(layer);
  radioGroup_.Append(layer);
  return layer;
}

void GrHighlightLayers::AddHighlights(GODocument& source, GrReportDatabase* database) {
  const std::int32_t pageCount = report_.GetPageCount();
  std::map<std::int32_t, std::vector<std::size_t>> itemsByPage;
  for (std::size_t i = 0; i < items_.size(); ++i) {
    std::int32_t first, length;
    for (std::int32_t range = 0; range < items_[i].pages.GetRangeCount(); ++range) {
      items_[i].pages.GetRange(range, first, length);
      // Page ranges count from 1 and the map from 0: a range from 3 of length 2 goes to the keys 2
      // and 3. As i rises, each page lists its items in ascending order, which GetOthers needs.
      for (std::int32_t page = first; page < first + length; ++page) itemsByPage[page - 1].push_back(i);
    }
  }
  for (std::int32_t index = 0; index < pageCount; ++index) {
    const GProgressScope step(1.0 / pageCount);
    const GSharedObject<GOPage> page = report_.GetPage(index);
    const std::vector<std::size_t>& present = itemsByPage[index];
    // Without a database there are no holes to look for, and the items on this page get no mask
    // here.
    if (!present.empty() && database) {
      GrItemQuadLocator locator(source, *database, index);
      for (const std::size_t i : present) {
        AddHighlight(*page, locator.CollectItemQuads(items_[i].subjects), items_[i].layer);
      }
    }
    // When all items are present the list of others would be empty, and a membership dictionary
    // without layers does not hide anything: its mask would show at all times.
    if (present.size() < items_.size()) AddHighlight(*page, {}, GetOthers(present));
    // Keeps the objects of pages already done from piling up in long documents.
    if (index % kPagesBetweenPurges == 0) {
      GOObjectFactory::GetInstance()->ReleaseUnused(source.GetGADocRefConst());
      GOObjectFactory::GetInstance()->ReleaseUnused(report_.GetGADocRefConst());
    }
  }
}

GADict GrHighlightLayers::GetOthers(const std::vector<std::size_t>& present) {
  // Pages with the same list of items get the same dictionary; a new entry is invalid until it is
  // filled below.
  GADict& others = others_[present];
  if (others.IsValid()) return others;
  const GADoc& doc = report_.GetGADocRefConst();
  others = GADict(doc, kGAIndirect);
  const GAArray layers(doc);
  auto next = present.begin();
  for (std::size_t i = 0; i < items_.size(); ++i) {
    // Walks both ascending sequences together. With three items of which only item 1 is present,
    // the layers of items 0 and 2 are listed.
    if (next != present.end() && *next == i) {
      ++next;
    } else {
      layers.Append(items_[i].layer);
    }
  }
  // Without a visibility policy such a dictionary shows its content while any of its layers is on.
  others.Put("Type"_name, GAName(doc, "OCMD"_name));
  others.Put("OCGs"_name, layers);
  return others;
}

void GrHighlightLayers::AddHighlight(GOPage& page, const GTable<GQuad>& quads, const GADict& layer) {
  constexpr std::int32_t kReadOnly = 64, kLocked = 128;
  const GRect rect = GetHighlightRect(page), media = page.GetBox(GOPage::kMediaBox);
  const GADict dict = GrMakeLinkAnnotation(report_.GetGADocRefConst(), "NVRL:AnnotatedReport"_name, rect);
  dict.Put("F"_name, GANumber(dict.GetDoc(), kReadOnly | kLocked));
  // An item whose objects were not located has no quads either, and dims the whole page.
  if (quads.GetCount() > 0) {
    dict.Put("AP"_name, MakeAppearance(rect, quads, media));
  } else {
    // Without holes the appearance depends on the rectangle alone, so pages of equal size can
    // share it.
    const auto isSame = [&](const auto& known) { return known.first == rect; };
    auto known = std::find_if(plainAppearances_.begin(), plainAppearances_.end(), isSame);
    if (known == plainAppearances_.end()) {
      known = plainAppearances_.insert(known, {rect, MakeAppearance(rect, quads, media)});
    }
    dict.Put("AP"_name, known->second);
  }
  dict.Put("OC"_name, layer);
  GrAddAnnotation(page, dict);
}

GADict GrHighlightLayers::MakeAppearance(const GRect& rect, const GTable<GQuad>& quads, const GRect& page) const {
  constexpr double kMargin = 5, kOpacity = 0.3;
  constexpr std::int32_t kFewHoles = 8;  // which are not worth a compression
  GTable<GQuad> holes;
  // The holes are widened before the mask is made, so that a bright rim of 5 units stays around
  // each object.
  for (const GQuad& quad : quads) holes.Append(GrOutsetQuad(quad, kMargin));
  std::unique_ptr<GOPath> mask = GrMakeMaskPath(rect, holes, page);
  mask->SetFillColor(color_);
  mask->SetFillAlpha(kOpacity);

  const GADoc& doc = report_.GetGADocRefConst();
  const auto current = GOContextGuard::GOContextGuardDocument(report_);
  const std::unique_ptr<GOForm> form = GOForm::GOFormNew(doc, rect);
  form->GetContent()->AppendObject(std::move(mask));
  form->UpdateContent(holes.GetCount() > kFewHoles);
  const GADict appearance(doc, kGAIndirect);
  appearance.Put("N"_name, form->GetStream());
  return appearance;
}
