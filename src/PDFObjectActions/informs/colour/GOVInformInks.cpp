/*
 * Renders a page at low resolution into plates, adds up the bytes of each plate, and turns the
 * sums into the area that each ink covers, in square points. MeasurePage does this for one page
 * and touches no member. InformBeginPage reports its result and hands it to MergeInks, which joins
 * inks by name in total_. EndVisitDocument reports that total and empties it.
 */
#include "PDFObjectActions/informs/colour/GOVInformInks.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"

namespace {

// The sum of the bytes of each plate.
std::vector<std::int64_t> SumPlates(GprRenderedImage& rendering) {
  constexpr std::int32_t kPixelsAtATime = 102400;
  GprRenderedImageColorStream plates(rendering);
  const std::int32_t count = plates.GetBytesPerPixel();
  std::vector<std::int64_t> sums(count);
  // Each read asks for whole pixels of count bytes, so that byte i of a pixel belongs to plate i
  // in every chunk.
  for (GBuffer bytes; ReadFully(plates, bytes, count * kPixelsAtATime) > 0;) {
    for (const std::uint8_t *pixel = bytes.begin(), *end = bytes.end(); pixel < end; pixel += count) {
      for (std::int32_t i = 0; i < count; ++i) sums[i] += pixel[i];
    }
  }
  return sums;
}

const GOVRegistration<GOVInformInks> kRegisterInformInks;

}  // namespace

GOVInformInks::GOVInformInks()
    : GOVClass({.id = 4803, .name = kName, .finding = kFinding, .category = GrCategory::kInkInfo}) {}

GrInkCoverageData GOVInformInks::MeasurePage(GOPage& page) {
  constexpr double kPointsPerInch = 72, kUsualPixelsPerSquarePoint = 0.25, kMostPixels = 1e6, kFullTint = 255;
  const GProgressScope progress(0);
  const GOVShownContent shown(page);
  const GRect box = page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace);
  // Pixels per square point. A page of 612 by 792 points gets 0.25, which is 36 pixels per inch;
  // one of 4000 by 4000 gets 1e6 / 16e6 = 0.0625, or 18 per inch, to stay at a million pixels.
  const double density = std::min(kUsualPixelsPerSquarePoint, kMostPixels / (box.GetWidth() * box.GetHeight()));
  GprRenderedImage rendering(GSharedObject<GOPage>(&page), box, kPointsPerInch * std::sqrt(density), false);
  rendering.MeasureInk();

  GTable<GBuffer> names;
  // Names must come in the order of the plates, process inks first, because sums[i] is taken for
  // names[i] below.
  for (const std::string_view name : GOColorantNames::kProcess) names.Append(GBuffer(name));
  for (const GprInk& ink : GprGetInks(rendering)) names.Append(ink.name);
  const std::vector<std::int64_t> sums = SumPlates(rendering);
  GrInkCoverageData data;
  data.area = static_cast<double>(GprGetPixelCount(rendering)) / density;
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    if (sums[i] == 0) continue;
    GrInkCoverageEntry& entry = data.inks.Append({});
    GADecodeTextBytes(entry.name, names[i]);
    // At a density of 0.25, a pixel of full tint adds 255 / (0.25 * 255) = 4 square points, and
    // one of half tint about 2.
    entry.level = static_cast<double>(sums[i]) / (density * kFullTint);
  }
  return data;
}

void GOVInformInks::MergeInks(const GrInkCoverageData& page) {
  total_->area += page.area;
  GTable<GrInkCoverageEntry>& inks = total_->inks;
  for (const GrInkCoverageEntry& ink : page.inks) {
    const auto known =
        std::find_if(inks.begin(), inks.end(), [&](const auto& other) { return other.name == ink.name; });
    if (known == inks.end()) {
      inks.Append(ink);
    } else {
      known->level += ink.level;
    }
  }
}

void GOVInformInks::InformBeginPage(GOPage& page) {
  const GrInkCoverageData data = MeasurePage(page);
  Finding().Value("Coverage", std::make_unique<GrValueInkCoverage>(data));
  MergeInks(data);
}

// Also where only pages are selected, and not the document.
void GOVInformInks::EndVisitDocument(GODocument&) {
  // The exchange leaves an empty total behind, so these pages can't be counted again.
  Finding().Value("Coverage", std::make_unique<GrValueInkCoverage>(std::exchange(*total_, {})));
}
