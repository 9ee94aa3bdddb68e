/*
 * Builds the planes of a layer and gives values to its pixels row by row, as they are needed.
 * Touch and Claim call Widen, which extends the painted stretch of a row; it first has the
 * backdrop do the same, so that MakeBlank and TakeBackdropAlphas can read colours and alphas
 * there. ExtractRow later uses those alphas to take the backdrop out again.
 */
#include "renderer/pixels/GprLayer.h"

#include <algorithm>
#include <cstring>

GprLayer::GprLayer(const GIntRect& bounds, const GprLayerInfo& info, GprPlanePool& pool)
    : bounds_(bounds.Intersect(info.backdrop ? info.backdrop->bounds_ : bounds)),
      info_(info),
      channelCount_(info.GetChannelCount()),
      pool_(pool),
      colors_(pool.Take(bounds_.GetPixelCount() * channelCount_)),
      shapes_(pool.Take(bounds_.GetPixelCount())),
      opacities_(pool.Take(bounds_.GetPixelCount())),
      painted_(bounds_.GetHeight()),
      blankColor_(channelCount_) {
  if (info.backdrop) backdropAlphas_ = pool.Take(bounds_.GetPixelCount());
  // Spot channels keep 0, no ink, as the vector starts with zeros.
  std::fill_n(blankColor_.begin(), info.processCount, info.paper);
}

void GprLayer::MarkAllPainted() { std::fill(painted_.begin(), painted_.end(), Extent{bounds_.x0, bounds_.x1}); }

// Without `setValues`, x0 to x1 is left for the caller. If 10 to 20 is painted and 25 to 30 asked
// for, with the right bound at 100, the row grows to 62: 20 to 25 and 30 to 62 become blank, and
// 25 to 30 gets just the alphas of the backdrop.
void GprLayer::Widen(std::int32_t x0, std::int32_t x1, std::int32_t y, bool setValues) {
  Extent& painted = painted_[y - bounds_.y0];
  // An untouched row starts at x0; otherwise the stretch from column 0 would be filled too.
  if (painted.x0 == painted.x1) painted = {x0, x0};
  // The next glyph of a line is sure to come: a step ahead saves most calls.
  constexpr std::int32_t kStepAhead = 32;
  const Extent wider{std::min(x0, painted.x0), x1 > painted.x1 ? std::min(x1 + kStepAhead, bounds_.x1) : painted.x1};
  if (info_.backdrop) info_.backdrop->Touch(wider.x0, wider.x1, y);
  if (setValues) {
    MakeBlank(wider.x0, painted.x0, y);
    MakeBlank(painted.x1, wider.x1, y);
  } else {
    MakeBlank(std::min(x1, painted.x0), painted.x0, y);
    MakeBlank(painted.x1, std::max(x0, painted.x1), y);
    MakeBlank(std::max(x1, painted.x1), wider.x1, y);
    TakeBackdropAlphas(x0, std::min(x1, painted.x0), y);
    TakeBackdropAlphas(std::max(x0, painted.x1), x1, y);
  }
  painted = wider;
}

void GprLayer::MakeBlank(std::int32_t x0, std::int32_t x1, std::int32_t y) {
  const std::int32_t count = x1 - x0;
  // Widen passes crossed ranges where there is no gap.
  if (count <= 0) return;
  const GprPixelRef pixels = GetPixels(x0, y);
  std::memset(pixels.shapes, 0, count * sizeof(double));
  std::memset(pixels.opacities, 0, count * sizeof(double));
  const GprLayer* const backdrop = info_.backdrop;
  if (!backdrop) return GprFillPixelColors(count, blankColor_.data(), channelCount_, pixels.colors);
  std::copy_n(backdrop->GetPixels(x0, y).colors, std::size_t(count) * channelCount_, pixels.colors);
  TakeBackdropAlphas(x0, x1, y);
}

void GprLayer::TakeBackdropAlphas(std::int32_t x0, std::int32_t x1, std::int32_t y) {
  const GprLayer* const backdrop = info_.backdrop;
  if (!backdrop || x0 >= x1) return;
  const GprPixelRef behind = backdrop->GetPixels(x0, y);
  double* const alphas = backdropAlphas_.get() + IndexOf(x0, y);
  const double* const further =
      backdrop->backdropAlphas_ ? backdrop->backdropAlphas_.get() + backdrop->IndexOf(x0, y) : nullptr;
  // A backdrop of alpha 0.5 before a further 0.5 gives 0.75; an isolated backdrop has nothing
  // further behind it.
  for (std::int32_t i = 0; i < x1 - x0; ++i) {
    alphas[i] = GprUnion(behind.shapes[i] * behind.opacities[i], further ? further[i] : 0);
  }
}

void GprLayer::ExtractRow(std::int32_t x0, std::int32_t x1, std::int32_t y, GprPixelRow& row) const {
  const GprPixelRef pixels = GetPixels(x0, y);
  row.Reset(x1 - x0, channelCount_, pixels.colors, pixels.shapes, pixels.opacities);
  if (info_.backdrop) {
    row.RemoveBackdrop(info_.backdrop->GetPixels(x0, y).colors, backdropAlphas_.get() + IndexOf(x0, y));
  }
}
