#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "renderer/coverage/GIntRect.h"
#include "renderer/painting/GprSampledImages.h"

class GOElement;
class GOPage;

// Keeps a small picture of what is transparent on a page, so that a fix which makes it opaque can look at its own work:
// whatever its rules missed, the page tells. A page without transparency has none.
class GOVLookBefore {
 public:
  // Before the first change of a page, from a fix that changes what the entry below the top of the stack selects.
  void Remember(GOPage& page);
  // The report tells already how the element looks now.
  void Excuse(const GOElement& element);
  enum class Result { kAlike, kDifferent, kUnknown };
  // After the last change: whether the page looks clearly different somewhere else. Unknown where it can't be rendered.
  Result Compare(GOPage& page);
  // Where that is, or null.
  const GrAreaID* GetLosses() const { return losses_ ? &*losses_ : nullptr; }

 private:
  struct Picture {
    using Pixel = std::array<std::uint8_t, 3>;  // red, green, blue
    GIntSize size;
    GMatrix toPage;  // as it is displayed
    std::vector<Pixel> pixels;
  };
  class Comparison;
  Picture Render(GOPage& page);

  GRect area_;  // on the page as it is displayed
  Picture before_;
  GprSampledImages images_;
  std::vector<GRect> excused_;
  std::optional<GrAreaID> losses_;
};
