/*
 * Keeps the sum of ink in each column over the rows of the window, updates these sums as the
 * window moves down, and slides along them to find runs of windows that meet the limit. Scan
 * drives this and hands each run to a callback, which either stops at the first or passes it to a
 * builder that joins touching runs into regions. Rows are read forwards only and no more than a
 * window's height of them is held, so a second scan would go on where the first stopped.
 */
#include "PDFObjectActions/support/inks/GOVImageInkAreaFinder.h"

#include <algorithm>
#include <deque>
#include <numeric>
#include <utility>

#include "PDFObjectActions/support/bounds/GOVRectGrid.h"

namespace {

// Gathers runs into regions, which stay in the order in which they began.
class InkRegionBuilder {
 public:
  explicit InkRegionBuilder(const GRect& extent) : grid_(extent) {}

  // The oldest region that the run touches takes it in, and then the other regions it touches. In
  // a U shape the arms begin as regions 0 and 1, and the run that joins them moves the pieces of 1
  // behind those of 0.
  void Add(const GIntRect& run) {
    const std::vector<std::int32_t> touched = FindTouched(run);
    if (touched.empty()) {
      regions_.emplace_back();
      return Append(run, regions_.size() - 1);
    }
    Piece& first = pieces_[touched.front()];
    // Copied, since Append may reallocate `pieces_` and leave `first` dangling.
    const std::size_t region = first.region;
    if (first.rect.x0 == run.x0 && first.rect.x1 == run.x1) {
      first.rect = first.rect.Unite(run);
      grid_.Add(touched.front(), run.ToRect());
    } else {
      Append(run, region);
    }
    for (const std::int32_t other : touched) {
      // Place has already changed the region of pieces that moved in an earlier turn, so they are
      // passed over here.
      if (pieces_[other].region == region) continue;
      for (const std::int32_t piece : std::exchange(regions_[pieces_[other].region], {})) Place(piece, region);
    }
  }

  GOVImageInkAreaFinder::Regions GetRegions() const {
    GOVImageInkAreaFinder::Regions result;
    for (const std::vector<std::int32_t>& region : regions_) {
      if (region.empty()) continue;
      result.emplace_back();
      for (const std::int32_t piece : region) result.back().push_back(pieces_[piece].rect);
    }
    return result;
  }

 private:
  struct Piece {
    GIntRect rect;
    std::size_t region = 0, place = 0;
  };

  // By region, and by place in it.
  std::vector<std::int32_t> FindTouched(const GIntRect& run) const {
    std::vector<std::int32_t> touched;
    grid_.AnyNear(run.ToRect(), [&](std::int32_t piece) {
      const GIntRect& r = pieces_[piece].rect;
      // Equal edges count, so runs that meet just at a side or a corner belong together.
      if (run.x1 >= r.x0 && r.x1 >= run.x0 && run.y1 >= r.y0 && r.y1 >= run.y0) touched.push_back(piece);
      return false;
    });
    std::sort(touched.begin(), touched.end(), [&](std::int32_t a, std::int32_t b) {
      return std::pair(pieces_[a].region, pieces_[a].place) < std::pair(pieces_[b].region, pieces_[b].place);
    });
    return touched;
  }

  void Append(const GIntRect& run, std::size_t region) {
    const auto piece = static_cast<std::int32_t>(pieces_.size());
    pieces_.push_back({run});
    grid_.Add(piece, run.ToRect());
    Place(piece, region);
  }

  void Place(std::int32_t piece, std::size_t region) {
    pieces_[piece].region = region;
    pieces_[piece].place = regions_[region].size();
    regions_[region].push_back(piece);
  }

  GOVRectGrid grid_;
  std::vector<Piece> pieces_;
  std::vector<std::vector<std::int32_t>> regions_;  // empty once merged into another
};

// `columns` has the sums over the height of the windows that begin in the row `top`.
bool ScanInkWindows(const std::vector<double>& columns, std::int32_t top, const GIntSize& window,
                    const GOVInkLimit& limit, const std::function<bool(const GIntRect&)>& take) {
  constexpr std::int32_t kNoRun = -1;
  const double pixels = static_cast<double>(window.width) * window.height;
  // The number of places for the window: 8 for 10 columns and a width of 3. If those at 2, 3 and 4
  // meet the limit, the one at 5 closes the run as columns 2 up to 7, with 7 itself left out.
  const std::int32_t end = static_cast<std::int32_t>(columns.size()) - window.width + 1;
  // One column short, as each turn adds the window's last column before the test and takes off its
  // first one after it.
  double sum = std::accumulate(columns.begin(), columns.begin() + window.width - 1, 0.0);
  std::int32_t start = kNoRun;
  // The extra turn at `end` meets nothing, and so closes a run that reaches the right edge.
  for (std::int32_t left = 0; left <= end; ++left) {
    bool met = false;
    if (left < end) {
      sum += columns[left + window.width - 1];
      met = limit.IsMetBy(sum / pixels);
      sum -= columns[left];
    }
    if (met && start == kNoRun) start = left;
    if (met || start == kNoRun) continue;
    if (take({std::exchange(start, kNoRun), top, left + window.width - 1, top + window.height})) return true;
  }
  return false;
}

}  // namespace

bool GOVImageInkAreaFinder::Scan(GIntSize window, const GOVInkLimit& limit,
                                 const std::function<bool(const GIntRect&)>& take) {
  window = {std::max(window.width, 1), std::max(window.height, 1)};
  // ScanInkWindows relies on a window no wider than the row.
  if (!rows_->HasInk() || window.width > rows_->GetWidth() || window.height > rows_->GetHeight()) return false;
  std::deque<std::vector<double>> inWindow;
  std::vector<double> columns, row;
  // With a height of 3, `top` starts at -2: rows 0 and 1 only fill the sums, and row 2 completes
  // the first window. A row that can't be read ends the scan.
  for (std::int32_t top = 1 - window.height; top + window.height <= rows_->GetHeight() && rows_->ReadRow(row); ++top) {
    if (window.height == 1) {
      if (ScanInkWindows(row, top, window, limit, take)) return true;
      continue;
    }
    columns.resize(row.size());
    std::transform(columns.begin(), columns.end(), row.begin(), columns.begin(), std::plus());
    inWindow.push_back(std::exchange(row, {}));
    if (top < 0) continue;
    if (ScanInkWindows(columns, top, window, limit, take)) return true;
    // The oldest row leaves the sums before the next enters, and its buffer serves for that next
    // read.
    row = std::move(inWindow.front());
    inWindow.pop_front();
    std::transform(columns.begin(), columns.end(), row.begin(), columns.begin(), std::minus());
  }
  return false;
}

bool GOVImageInkAreaFinder::HasInkArea(const GIntSize& window, const GOVInkLimit& limit) {
  return Scan(window, limit, [](const GIntRect&) { return true; });
}

GOVImageInkAreaFinder::Regions GOVImageInkAreaFinder::FindInkAreas(const GIntSize& window, const GOVInkLimit& limit) {
  InkRegionBuilder builder(GIntRect{0, 0, rows_->GetWidth(), rows_->GetHeight()}.ToRect());
  // False keeps Scan going, so every run reaches the builder.
  Scan(window, limit, [&](const GIntRect& run) { return builder.Add(run), false; });
  return builder.GetRegions();
}
