/*
 * Answers questions about function-based, axial and radial shadings from their dictionaries:
 * bounds, parameter domain, end colours, used components. The first call that needs the entries
 * parses them into a cached struct, which later calls share. Setting coordinates puts a new array
 * into the dictionary and then drops that cache, so the next call sees the change. Code that
 * changes the dictionary in another way has to call ForgetEntries, or the old values stay in
 * force.
 */
#include "PDFObjectLayer/shadings/GOShadingImpTypes.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"

// Function-based.

void GOShadingImpType1::ForgetEntries() {
  GOShadingImp::ForgetEntries();
  entries_.reset();
}

const GOShadingImpType1::Entries& GOShadingImpType1::ReadEntries() const {
  if (entries_) return *entries_;
  const GADict dict = GetDict();
  Entries entries;
  if (!dict.Get("Matrix"_name).IsNull()) GAReadMatrixFromArray(dict.GetArray("Matrix"_name), entries.matrix);
  if (!dict.Get("Domain"_name).IsNull()) {
    const GAArray domain = dict.GetArray("Domain"_name);
    const auto at = [&](std::int32_t index) { return domain.GetNumberAt(index).GetDouble(); };
    // Domain lists x0 x1 y0 y1, while the rectangle takes both lower values first: [0 2 5 7]
    // becomes {0, 5, 2, 7}.
    entries.domain = {at(0), at(2), at(1), at(3)};
  }
  // The cache is filled last, so an exception while reading leaves it empty and the next call
  // reads again.
  return entries_.emplace(entries);
}

bool GOShadingImpType1::GetShapeBounds(GRect& bounds) const {
  const Entries& entries = ReadEntries();
  bounds = GRect(entries.domain).Transform(entries.matrix);
  return true;
}

GTable<bool> GOShadingImpType1::GetUsedComponents(bool withBackground) const {
  return FindUsedComponents(withBackground);
}

GTable<double> GOShadingImpType1::GetDomain() const {
  const GTable<double> domain = GOShadingImp::GetDomain();
  // In the order of the dictionary entry, x0 x1 y0 y1, unlike the rectangle in Entries.
  return domain.IsEmpty() ? GTable<double>{0, 1, 0, 1} : domain;
}

// Axial and radial.

void GOShadingImpBlend::ForgetEntries() {
  GOShadingImp::ForgetEntries();
  entries_.reset();
}

const GOShadingImpBlend::Entries& GOShadingImpBlend::ReadEntries() const {
  if (entries_) return *entries_;
  const GADict dict = GetDict();
  Entries entries;
  const GAArray coords = dict.GetArray("Coords"_name);
  // Four numbers for an axial shading, six for a radial one; what is not read stays 0.
  for (std::int32_t i = 0; i < coordCount_; ++i) entries.coords[i] = coords.GetNumberAt(i).GetDouble();
  if (const auto extend = GAFind<GAArray>(dict, "Extend"_name)) {
    entries.extendStart = GAFind<bool>(*extend, 0).value_or(false);
    entries.extendEnd = GAFind<bool>(*extend, 1).value_or(false);
  }
  if (const auto domain = GAFind<GAArray>(dict, "Domain"_name)) {
    entries.t0 = GAFind<double>(*domain, 0).value_or(entries.t0);
    entries.t1 = GAFind<double>(*domain, 1).value_or(entries.t1);
  }
  return entries_.emplace(entries);
}

// A new array: other shadings may share the old one.
void GOShadingImpBlend::WriteCoords(const GTable<double>& coords) {
  GetDict().Put("Coords"_name, GONewNumbers(GetObject().GetDoc(), coords));
  // Otherwise ReadEntries would go on returning the old coordinates. References it gave out
  // earlier end here.
  ForgetEntries();
}

void GOShadingImpBlend::GetEndColors(GTable<double>& first, GTable<double>& second) const {
  const Entries& entries = ReadEntries();
  // The ends lie at t0 and t1, not at 0 and 1: a Domain of [2 5] is evaluated at 2 and 5.
  EvaluateAt(entries.t0, first);
  EvaluateAt(entries.t1, second);
}

GTable<bool> GOShadingImpBlend::GetUsedComponents(bool withBackground) const {
  // Extended at both ends, the shading is taken to cover its background, whose components then
  // don't count.
  const bool hidesBackground = ExtendsStart() && ExtendsEnd();
  return FindUsedComponents(withBackground && !hidesBackground);
}

GTable<double> GOShadingImpBlend::GetDomain() const {
  const GTable<double> domain = GOShadingImp::GetDomain();
  return domain.IsEmpty() ? GTable<double>{0, 1} : domain;
}

bool GOShadingImpBlend::AcceptsDomain(const GTable<double>& domain, const GTable<double>&) const {
  const Entries& entries = ReadEntries();
  // t0 may be the larger one, so both are sorted: 1 and 0 accept the domain [0 1] but not [0.2 1].
  const auto [low, high] = std::minmax(entries.t0, entries.t1);
  return domain.GetCount() >= 2 && domain[0] <= low && domain[1] >= high;
}

void GOShadingImpType2::GetCoords(GPoint& start, GPoint& end) const {
  const double* coords = ReadEntries().coords;
  start = {coords[0], coords[1]};
  end = {coords[2], coords[3]};
}

void GOShadingImpType2::SetCoords(const GPoint& start, const GPoint& end) {
  WriteCoords({start.x, start.y, end.x, end.y});
}

// Only an axis that runs along x or y gives a limit, and only that way.
bool GOShadingImpType2::GetShapeBounds(GRect& bounds) const {
  GPoint start, end;
  GetCoords(start, end);
  const bool isVertical = GDoubleEqual(start.x, end.x);
  // Equal answers mean a slanted axis or one without length; neither gives a limit along x or y.
  if (isVertical == GDoubleEqual(start.y, end.y) || (ExtendsStart() && ExtendsEnd())) return false;
  double from = isVertical ? start.y : start.x, to = isVertical ? end.y : end.x;
  // The infinity that lies beyond the end. An axis from x = 10 to x = 4 that is extended at its
  // end runs from 10 to -infinity, which Normalize then puts in order.
  const double onward = from < to ? kInfinity : -kInfinity;
  if (ExtendsStart()) from = -onward;
  if (ExtendsEnd()) to = onward;
  bounds = isVertical ? GRect{-kInfinity, from, kInfinity, to} : GRect{from, -kInfinity, to, kInfinity};
  bounds.Normalize();
  return true;
}

void GOShadingImpType3::GetCoords(GPoint& start, double& startRadius, GPoint& end, double& endRadius) const {
  const double* coords = ReadEntries().coords;
  start = {coords[0], coords[1]};
  startRadius = coords[2];
  end = {coords[3], coords[4]};
  endRadius = coords[5];
}

void GOShadingImpType3::SetCoords(const GPoint& start, double startRadius, const GPoint& end, double endRadius) {
  WriteCoords({start.x, start.y, startRadius, end.x, end.y, endRadius});
}

bool GOShadingImpType3::GetShapeBounds(GRect& bounds) const {
  GPoint start, end;
  double r0, r1;
  GetCoords(start, r0, end, r1);
  const bool shrinks = r0 > r1;
  // An extended larger circle grows without limit. Leaving on equal radii also keeps the division
  // below from a zero divisor.
  if (GDoubleEqual(r0, r1) || (shrinks ? ExtendsStart() : ExtendsEnd())) return false;
  // Centre and radius change linearly from one circle to the other, so the box of both holds every
  // circle between them.
  bounds = {std::min(start.x - r0, end.x - r1), std::min(start.y - r0, end.y - r1), std::max(start.x + r0, end.x + r1),
            std::max(start.y + r0, end.y + r1)};
  // The radius reaches 0 at s = r0 / (r0 - r1). With radius 1 at x = 0 and radius 3 at x = 4, s is
  // -0.5 and the apex lies at x = -2.
  if (shrinks ? ExtendsEnd() : ExtendsStart()) {
    // The small side goes on to the apex of the cone.
    const double s = r0 / (r0 - r1);
    bounds.AddPoint({start.x + s * (end.x - start.x), start.y + s * (end.y - start.y)});
  }
  return true;
}
