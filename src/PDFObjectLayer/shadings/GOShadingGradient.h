#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"

class GADoc;
class GOFunction;
class GOShadingResource;

struct GOGradientStop {
  GOColor color;
  double location;  // a value of the shading's parameter
  // Where, as a fraction of the way to the next stop, half of the change has happened. The curve is the power function
  // that does so: 0.5 is a straight line.
  double midpoint = 0.5;
};

// The colours of an axial or radial shading as a list of stops, whatever its functions are: exponential ones exactly,
// all others within 0.0075. A conversion can then convert the stops instead of the whole curve.
class GOShadingGradient {
 public:
  explicit GOShadingGradient(const GOShadingResource& shading);

  // False for shadings of other types, and for those without usable functions.
  bool IsValid() const { return stops_.GetCount() >= 2; }
  // In the order of their locations; two in one place make a hard edge. Before the first and behind the last the
  // colour stays as it is.
  const GTable<GOGradientStop>& GetStops() const { return stops_; }
  void SetColor(std::int32_t stop, const GOColor& color) { stops_[stop].color = color; }
  // A new stitching function in the document, with an exponential one from each stop to the next; null unless valid.
  GSharedObject<GOFunction> CreateFunction(const GADoc& doc) const;

 private:
  void Simplify();

  GTable<GOGradientStop> stops_;
  double low_ = 0, high_ = 1;  // the domain
};
