// Tiling patterns.

#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "renderer/painting/GprObjectBlender.h"
#include "renderer/painting/GprPatternCellIterator.h"

namespace {

// All that the picture of a period depends on, but for the pattern's place.
std::vector<double> TileKey(const GOTilingColorSpace& pattern, const GprTile::Layout& layout,
                            const GprObjectBlender::Inherited& inherited, const GprLayerInfo& info) {
  // Zero stands for no colour space.
  const auto numberOf = [](const GOColorSpaceResource* space) {
    return space ? double(space->GetCreationNumber()) : 0;
  };
  // FindTile builds the key before it scales thinnestLine, so lookup and storage agree on the
  // unscaled value.
  std::vector<double> key{numberOf(&pattern),     double(layout.bounds.x1), double(layout.bounds.y1),
                          layout.patternToTile.a, inherited.thinnestLine,   numberOf(info.colorSpace),
                          double(info.flag),      double(info.spotCount)};
  if (const GprPatternPaint* const paint = inherited.paints.ofFills) {
    key.insert(key.end(), {numberOf(paint->color.GetColorSpace().Get()), double(paint->colorState.use),
                           double(paint->colorState.intent)});
    // Functions are told apart by address. That holds because the stored KnownTile keeps the same
    // colour settings, and with them the functions, so an address can't pass to another function
    // while its entry exists.
    const auto addFunction = [&](const GSharedObject<GOFunction>& function) {
      key.push_back(double(reinterpret_cast<std::uintptr_t>(function.Get())));
    };
    addFunction(paint->colorState.undercolorRemoval);
    addFunction(paint->colorState.blackGeneration);
    for (const GSharedObject<GOFunction>& transfer : paint->colorState.transfers) addFunction(transfer);
    key.insert(key.end(), paint->color.View().begin(), paint->color.View().end());
  }
  // NaN equals nothing, not even itself, so a key with one could not be found again.
  std::replace_if(
      key.begin(), key.end(), [](double value) { return std::isnan(value); }, 0);
  return key;
}

// Moves the place of the area by whole periods into the first one. Tells which part of that it needs: all, where it
// reaches beyond.
GIntRect FindPart(const GIntRect& area, const GIntRect& period, GMatrix& deviceToTile) {
  // With a period of 100, a place at 250 lies in period 2 and moves by -200 to 50. One at -30 has
  // floor -1 and moves by +100 to 70, which truncation would get wrong.
  const GRect place = area.ToRect().Transform(deviceToTile);
  const GMatrix moved = deviceToTile.Then(GMatrix::Translation(-std::floor(place.x0 / period.x1) * period.x1,
                                                               -std::floor(place.y0 / period.y1) * period.y1));
  const GIntRect part = GIntRect::Enclosing(area.ToRect().Transform(moved));
  // From 250 to 290 becomes 50 to 90 and fits; from 280 to 320 becomes 80 to 120 and doesn't. Then
  // the whole period is needed and deviceToTile stays unchanged.
  if (!period.Contains(part)) return period;
  deviceToTile = moved;
  constexpr std::int32_t kNeighbours = 2;  // gradients are painted finer where those of a pixel differ
  return GIntRect{part.x0 - kNeighbours, part.y0 - kNeighbours, part.x1 + kNeighbours, part.y1 + kNeighbours}.Intersect(
      period);
}

}  // namespace

// Browsers make each gradient a pattern as large as the page, of which one small object shows. So the first objects get
// only their part of the picture; when several have come, the next one gets all.
std::shared_ptr<const GprTile> GprObjectBlender::FindTile(GOTilingColorSpace& pattern, const GprCellGrid& grid,
                                                          const GprTile::Layout& layout, const GIntRect& part,
                                                          Inherited inherited, const GprLayerInfo& info) {
  constexpr std::size_t kMostTileValues = 1 << 22;
  const std::int64_t allPixels = layout.bounds.GetPixelCount();
  // The limit is 4,194,304 values: with four channels, 1024 by 1024 pixels still pass. Null sends
  // PaintTiling on to painting the cells directly.
  if (allPixels * info.GetChannelCount() > std::int64_t{kMostTileValues}) return nullptr;
  std::vector<double> key = TileKey(pattern, layout, inherited, info);
  constexpr std::int64_t kMostParts = 8;
  // Each attempt counts as at least an eighth of the picture. Of 80,000 pixels, a part of 5,000
  // counts as 10,000, so the eighth such miss reaches 80,000 and paints everything. A part of half
  // the picture or more does so at once.
  std::int64_t paintedPixels = std::max(2 * part.GetPixelCount(), allPixels / kMostParts);
  if (const auto found = rendering_.tiles.find(key); found != rendering_.tiles.end()) {
    const GprRendering::KnownTile& known = found->second;
    // A known entry without a tile means that this picture can't be reused, which spares painting
    // it in vain.
    if (!known.tile || known.tile->GetBounds().Contains(part)) return known.tile;
    paintedPixels += known.paintedPixels;
  }
  const GIntRect& bounds = paintedPixels < allPixels ? part : layout.bounds;

  // The tile's pixels differ from the device's by this factor. The parameter is a copy, so the
  // caller's value remains right for painting cells directly.
  inherited.thinnestLine *= layout.fineness;
  const std::int64_t readings = rendering_.backdropReadings;
  GprLayer picture(bounds, info.ForGroup(nullptr, false), rendering_.planes);
  rendering_.budget.Spend(bounds.GetPixelCount() * info.GetChannelCount());
  for (GprPatternCellIterator cells(grid, layout.patternToTile, bounds); cells.Next();) {
    const auto box = std::make_shared<GprScanlines>();
    GprRectToScanlines(grid.box, cells.GetCellToDevice(), bounds, rendering_.rasterizer, *box);
    GprObjectBlender(rendering_, picture, box, bounds, cells.GetCellToDevice(), inherited)
        .PaintContent(*pattern.ReadContent());
  }
  // If an object read its backdrop meanwhile, the picture depends on where it was painted. The
  // null is stored too, for later calls to find.
  const auto tile = readings == rendering_.backdropReadings ? std::make_shared<const GprTile>(picture) : nullptr;
  // The store is emptied as a whole, before the new tile is added. From here on, nothing may use
  // the entry found above.
  if (rendering_.tileValues > kMostTileValues) rendering_.tiles.clear(), rendering_.tileValues = 0;
  rendering_.tileValues += key.size() + (tile ? tile->GetValueCount() : 0);
  const GprPatternPaint* const paint = inherited.paints.ofFills;
  // Replaces a smaller part under the same key and carries on the count of painted pixels.
  rendering_.tiles.insert_or_assign(
      std::move(key), GprRendering::KnownTile{tile, paint ? paint->colorState : GOConversionSettings(), paintedPixels});
  return tile;
}

// The pattern's own objects say whether they overprint; the one that is painted with it has no say.
void GprObjectBlender::PaintTiling(const GprScanlines& coverage, const GprPaint& paint, GprLayer& target) {
  GOColorSpaceResource& space = *paint.color->GetColorSpace();
  const auto* const uncolored = space.As<GOUncoloredTilingColorSpace>();
  GOTilingColorSpace* const pattern = uncolored ? uncolored->GetPattern().Get() : space.As<GOTilingColorSpace>();
  if (!pattern) return;
  const GprCellGrid grid(pattern->GetBBox(), pattern->GetXStep(), pattern->GetYStep());
  const GMatrix toDevice = pattern->GetMatrix().Then(paint.patternBase);
  // The inverse of toDevice is taken below, so a matrix that has none must leave here.
  if (grid.IsEmpty() || !GprIsRegular(toDevice)) return;
  const GIntRect& area = coverage.GetBounds();
  GprPatternCellIterator cells(grid, toDevice, area);

  const GprPatternPaint *const outer = inherited_.paints.ofFills, *patternPaint = nullptr;
  GprPatternPaint own{{}, paint.colorState, {}};
  // Colour for the cells comes first from an outer paint with a plain colour, unless it is this
  // very paint or onlyInherited; then from an uncoloured pattern's own colour. Otherwise it stays
  // null and the cells use their own colours.
  if (outer && paint.color != &outer->color && outer->color.GetValue() && !outer->onlyInherited &&
      outer->color.GetColorSpace()->IsNonPattern()) {
    patternPaint = outer;
  } else if (uncolored) {
    const std::unique_ptr<GOColor> color = paint.color->CreateAlternateColor();
    if (!color) return;
    own.color = *color;
    // The address of a local: it is valid because the blenders that use it finish within this
    // method.
    patternPaint = &own;
  }
  const Inherited inherited =
      GetInheritedBy(Nested::kCell, pattern->GetInitialGraphicsState(), {}, {patternPaint, patternPaint});

  const GprRendering::Nesting nesting(rendering_, pattern);
  const GprPaintMode mode{paint.mode.transparency, paint.mode.blendMode};
  const std::optional<GprTile::Layout> layout = GprTile::Plan(grid, toDevice);
  // From device back to pattern space, then into the tile. FindPart may still move it by whole
  // periods, so it must run before Spread reads it.
  GMatrix deviceToTile = layout ? toDevice.GetInverse().Then(layout->patternToTile) : GMatrix();
  const GIntRect part = layout ? FindPart(area, layout->bounds, deviceToTile) : GIntRect();
  if (const auto tile = layout ? FindTile(*pattern, grid, *layout, part, inherited, target.GetInfo()) : nullptr) {
    rendering_.budget.Spend(area.GetPixelCount() * target.GetInfo().GetChannelCount());
    constexpr std::int32_t kPixelsAtOnce = 1 << 13;  // so few stay in the processor's nearest cache
    // A width of 1000 gives 8 rows, a width of 10,000 gives 0 and is raised to 1, without which
    // the loop would not advance. The inner max avoids dividing by zero.
    const std::int32_t rowsAtOnce = std::max(kPixelsAtOnce / std::max(area.GetWidth(), 1), 1);
    for (GIntRect rows = area; rows.y0 < area.y1; rows.y0 = rows.y1) {
      rows.y1 = std::min(rows.y0 + rowsAtOnce, area.y1);
      GprLayer layer(rows, target.GetInfo().ForGroup(nullptr, false), rendering_.planes);
      tile->Spread(deviceToTile, coverage, layer);
      // Strips don't overlap, so compositing them one by one gives the same as a single layer.
      GprCompositeLayerRegion(&coverage, layer, nullptr, mode, target, rendering_.budget);
    }
    return;
  }

  // All cells are one group, so that they meet each other as they are and the page as one object.
  GprLayer group(area, MakeGroupInfo(target, false), rendering_.planes);
  // Measured by the step, not by the box, because cells repeat by the step. With a box 10 wide and
  // a step of 12, it is the 12 that must fit the pixels.
  const GRect period{grid.box.x0, grid.box.y0, grid.box.x0 + grid.step.width, grid.box.y0 + grid.step.height};
  while (cells.Next()) {
    constexpr double kShortestSide = 8;  // shorter ones would change too much
    const GMatrix cellToDevice = GprFitToPixels(period, cells.GetCellToDevice(), kShortestSide, 0);
    const auto box = std::make_shared<GprScanlines>();
    GprRectToScanlines(grid.box, cellToDevice, area, rendering_.rasterizer, *box);
    GprObjectBlender(rendering_, group, box, area, cellToDevice, inherited).PaintContent(*pattern->ReadContent());
  }
  // Coverage is applied once, to the finished group; the cells were clipped only to their own
  // boxes.
  GprCompositeLayerRegion(&coverage, group, nullptr, mode, target, rendering_.budget);
}
