#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GOCalculator;
class GOFunction;

// What the program of a browser tells of a gradient, which is a function of both coordinates.
class GOBrowserProgram {
 public:
  // The first steps leave one number of both coordinates, so that nothing else can count.
  enum Start { kOther, kAlongX, kOutward, kAround };

  explicit GOBrowserProgram(const GTable<GSharedObject<GOFunction>>& functions);
  ~GOBrowserProgram();

  Start GetStart() const { return start_; }
  bool KnowsHiddenPlaces() const { return opacity_ != nullptr; }
  // From one end to the other, or from the middle outward.
  bool IsSoftBlend() const { return opacity_ && !isRepeating_ && (start_ == kAlongX || start_ == kOutward); }
  bool IsHidden(GTable<double> point) const;

  // The same program, but where nothing shows it has the color that shows beside it. Empty where that is nowhere, or
  // everywhere.
  std::string SpreadShownColors() const;

 private:
  struct Zone;
  std::vector<Zone> FindZones(std::string_view stops) const;

  Start start_ = kOther;
  bool isRepeating_ = false;
  std::string text_;
  std::size_t division_ = 0;  // where the text divides colors by their opacity
  std::unique_ptr<const GOCalculator> opacity_;
};
