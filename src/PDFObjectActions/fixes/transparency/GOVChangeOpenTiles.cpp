/*
 * Replaces a path that is filled with a tiling pattern by the tile itself, as a transparency group
 * cut to the outline of the path. That is done where one tile holds all that shows and something
 * in it fades out. FindOnlyTile finds the place of that tile, and FindGroup makes the group once
 * for each tile and keeps it until the run ends. GOVCopyPictureInTile uses the same search to
 * answer a detached copy of a picture that fills a box.
 */
#include "PDFObjectActions/fixes/transparency/GOVChangeOpenTiles.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// Where the one tile lies that shows in the path, if others don't.
std::optional<GMatrix> FindOnlyTile(const GOTilingColorSpace& pattern, const GOPath& path) {
  const GMatrix place = pattern.GetMatrix();
  GRect box = path.GetBoundingBox(kGOContentSpace);
  if (path.GetClipping()) box = box.Intersect(path.GetClipping()->GetBounds(kGOContentSpace));
  if (box.IsEmpty() || box.IsUnbounded() || place.GetDeterminant() == 0) return {};
  // From here on the box is in the space of the pattern, where its steps are measured. A matrix
  // without an inverse has been turned away above.
  box.Transform(place.GetInverse());
  const GRect tile = pattern.GetBBox();
  const double stepX = std::fabs(pattern.GetXStep()), stepY = std::fabs(pattern.GetYStep());
  if (stepX < tile.GetWidth() - GOVBoxTests::kBoxRounding || stepY < tile.GetHeight() - GOVBoxTests::kBoxRounding)
    return {};  // they overlap
  // The tile whose middle is nearest to that of the box. With a tile from 0 to 100, steps of 100
  // and a box from 210 to 290, (210 + 290 - 0 - 100) / 2 / 100 is 2, so the tile is moved by 200.
  const GMatrix toTile = GMatrix::Translation(stepX * std::round((box.x0 + box.x1 - tile.x0 - tile.x1) / 2 / stepX),
                                              stepY * std::round((box.y0 + box.y1 - tile.y0 - tile.y1) / 2 / stepY));
  // As far as the next ones.
  const GRect room{tile.x1 - stepX, tile.y1 - stepY, tile.x0 + stepX, tile.y0 + stepY};
  // The box may reach into the gaps around the tile, but not to its neighbors. With steps of 150
  // the room goes from -50 to 150 before it is moved.
  if (!GOVBoxTests::IsAround(GRect(room).Transform(toTile), box)) return {};
  return toTile.Then(place);
}

// A tile is a group as well.
GSharedObject<GOFormResource> CreateGroup(const GOTilingColorSpace& tile) {
  GBuffer content;
  tile.GetStream().GetDecodedData(content);
  const GADoc doc = tile.GetObject().GetDoc();
  GSet<GInternedName> kept;
  // The matrix of the pattern is left out, since FindOnlyTile has it in its answer and it would
  // count twice.
  for (const GInternedName& key : {"BBox"_name, "Resources"_name}) kept.Add(key);
  const GADict dict = GOCopyEntries(tile.GetStream().GetDict(), kept), group(doc);
  group.Put("S"_name, GAName(doc, "Transparency"_name));
  dict.Put("Group"_name, group);
  dict.Put("Type"_name, GAName(doc, "XObject"_name));
  dict.Put("Subtype"_name, GAName(doc, "Form"_name));
  return GOObjectFactory::GetInstance()->GetFormResource(GAStream(doc, dict, content, {GAFlateFilterImp::Create()}));
}

}  // namespace

std::unique_ptr<GOImage> GOVCopyPictureInTile(const GOElement& element, const GRect& box) {
  const auto* const path = dynamic_cast<const GOPath*>(&element);
  auto* const tile =
      path && path->IsFilled() ? path->GetFillColor().GetColorSpace()->As<GOTilingColorSpace>() : nullptr;
  const std::optional<GMatrix> place = tile ? FindOnlyTile(*tile, *path) : std::nullopt;
  if (!place) return {};
  GOVCollectGroup content(GOVKinds::kFormContent | GOVKinds::kTilingPatternContent);
  tile->Accept(content);
  for (const GOElement* const part : content.elements) {
    const auto* const picture = dynamic_cast<const GOImage*>(part);
    // Inside a form the matrix of a picture would need the placement of that form as well, so
    // tiles with forms are passed over.
    if (!picture || !content.forms.empty()) continue;
    const GMatrix matrix = picture->GetMatrix().Then(*place);
    if (!GOVBoxTests::IsAround(GRect{0, 0, 1, 1}.Transform(matrix), box)) continue;
    GOCloneStrategyShallow strategy;
    std::unique_ptr<GOImage> copy(static_cast<GOImage*>(picture->Clone(strategy).release()));
    copy->SetParent(nullptr);  // which would count as changed
    copy->SetMatrix(matrix);
    copy->SetClipping({});
    return copy;
  }
  return {};
}

GOVChangeOpenTiles::GOVChangeOpenTiles()
    : GOVClass({.name = kName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kPageContent | GOVKinds::kFormContent}) {}

const GSharedObject<GOFormResource>& GOVChangeOpenTiles::FindGroup(GOTilingColorSpace& tile) {
  const auto [found, isNew] = groups_->try_emplace(tile.GetObject());
  // An empty entry is kept for a tile in which nothing fades, so that it is searched once. It also
  // stays if CreateGroup throws, and later paths with that tile are left alone.
  if (isNew) {
    GOVCollectGroup content(GOVKinds::kFormContent | GOVKinds::kTilingPatternContent);
    tile.Accept(content);
    const auto fades = [](const GOElement* part) {
      const auto* const picture = dynamic_cast<const GOImage*>(part);
      return part->GetSoftMask() || (picture && picture->IsSoftMasked());
    };
    if (std::ranges::any_of(content.elements, fades)) found->second = CreateGroup(tile);
  }
  return found->second;
}

GOVEdit::Result GOVChangeOpenTiles::ChangePath(GOPath& path) {
  auto* const tile = path.IsFilled() ? path.GetFillColor().GetColorSpace()->As<GOTilingColorSpace>() : nullptr;
  if (!tile || !path.GetParent()) return kUnchanged;
  GTry([&] {  // a damaged one stays as it is
    // A tile without colors takes them from the path, which the group would not know.
    const std::optional<GMatrix> place =
        path.IsStroked() || !tile->IsColored() ? std::nullopt : FindOnlyTile(*tile, path);
    if (!place || !FindGroup(*tile)) return;
    auto group = std::make_unique<GOForm>(FindGroup(*tile));
    // Read before the path is touched, so that an error here leaves it as it was.
    group->GetContent();
    GOVCollectGroup content;
    group->Accept(content);
    for (GOForm* const part : content.forms) part->CopySelection(path);
    for (GOElement* const part : content.elements) part->CopySelection(path);
    GOGraphicsState state;
    path.ExportGraphicsState(state);
    const auto outline = GMakeShared<GOClipPath>(path);
    outline->ImportGraphicsState(state);
    group->ImportGraphicsState(state);
    // Set after the import, which brings the state of the path with it.
    group->SetMatrix(*place);
    group->SetClipping(path.GetClipping());
    group->AddClipping(outline);
    group->SetMarkedContentState(path.GetMarkedContentState());
    // The path gives up its fill only once the group is in place, or nothing would show.
    if (path.GetParent()->InsertObjectNextTo(path, std::move(group), true)) path.SetFillMode(kGONoFill);
  });
  return kUnchanged;
}

const GOVRegistration<GOVChangeOpenTiles> kRegisterChangeOpenTiles;
