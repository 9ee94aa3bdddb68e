/*
 * Converts lengths held in points to the user's unit and writes them as text. A unit is passed
 * around as an index into one constant table, while the preference is stored under the unit's name
 * and turned back into an index when read. Nothing is cached, so a changed preference shows in the
 * next text. FormatNumber does the conversion; the length, point and rectangle formatters build on
 * it and add the unit's name once, at the end.
 */
#include "BasicFrameworkCoreLayer/text/GUnits.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"

namespace {

struct Unit {
  const char* name;
  double points;
};
// The order is part of the interface: kInches is 2, the place of "in". An inch has 72 points and
// 2.54 cm, so a centimetre has about 28.35.
constexpr Unit kUnits[] = {{"pt", 1}, {"p", 12}, {"in", 72}, {"cm", 72 / 2.54}, {"mm", 72 / 25.4}};

constexpr std::string_view kSection = "General";
constexpr std::string_view kKey = "Unit";

std::int32_t FindUnit(const GString& name) {
  const GBuffer bytes = name.ToBuffer(GEncoding::GetDefault());
  const Unit* unit = std::find_if(std::begin(kUnits), std::end(kUnits), [&](const Unit& u) { return bytes == u.name; });
  return unit == std::end(kUnits) ? -1 : static_cast<std::int32_t>(unit - kUnits);
}

}  // namespace

// The index goes straight into the table, so it must be 0 to 4.
double GUnits::GetPointsPerUnit(std::int32_t unit) { return kUnits[unit].points; }

GString GUnits::GetName(std::int32_t unit) { return GString(kUnits[unit].name); }

// The -1 of an unknown name becomes 0, the index of points.
std::int32_t GUnits::FromName(const GString& name) { return std::max(FindUnit(name), 0); }

bool GUnits::IsName(const GString& name) { return FindUnit(name) >= 0; }

std::int32_t GUnits::GetPreferred() {
  return GPrefRegistry::AnyHasValue(kSection, kKey) ? FromName(GPrefRegistry::GetValue(kSection, kKey)) : kInches;
}

void GUnits::SetPreferred(std::int32_t unit) {
  // Stored before the signal goes out, so that listeners who ask for the preferred unit get the
  // new one.
  GPrefRegistry::SetValue(kPrefLibraryModule, kSection, kKey, GetName(unit));
  GEmitNotice(kUnitPreferenceSignal);
}

double GUnits::GetPointsPerPreferredUnit() { return GetPointsPerUnit(GetPreferred()); }

GString GUnits::GetPreferredName() { return GetName(GetPreferred()); }

GString GUnits::FormatNumber(double points, std::int32_t decimals) {
  const double pointsPerUnit = GetPointsPerPreferredUnit();
  // With decimals 2, 72 points in inches give 1 with up to 3 decimals. Millimetres, at about 2.83
  // points, stay below the limit and keep 2.
  return GString::GStringFromDouble(points / pointsPerUnit, pointsPerUnit > 3 ? decimals + 1 : decimals);
}

void GUnits::FormatLength(GString& out, double points, std::int32_t decimals) {
  out = FormatNumber(points, decimals) + GString(" ") + GetPreferredName();
}

GString GString::FromLength(double points, std::int32_t decimals) {
  GString text;
  GUnits::FormatLength(text, points, decimals);
  return text;
}

namespace {

GString FormatList(std::initializer_list<double> lengths, std::int32_t decimals) {
  GString text("(");
  for (const double& length : lengths) {
    // Compares addresses, not values: in (5, 5) the second number still gets its comma.
    if (&length != lengths.begin()) text += GString(", ");
    text += GUnits::FormatNumber(length, decimals);
  }
  return text + GString(") ") + GUnits::GetPreferredName();
}

}  // namespace

GString GUnits::FormatPoint(const GPoint& point, std::int32_t decimals) {
  return FormatList({point.x, point.y}, decimals);
}

GString GUnits::FormatRect(const GRect& rect, std::int32_t decimals) {
  return FormatList({rect.x0, rect.x1, rect.y0, rect.y1}, decimals);
}
