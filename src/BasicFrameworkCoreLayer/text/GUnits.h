#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"

struct GPoint;
struct GRect;

// Lengths as people read them. Inside the system a length is in points; texts show it in the user's unit, read anew for
// each of them. Units by index: points, picas, inches, centimetres, millimetres.
namespace GUnits {

constexpr std::int32_t kInches = 2;

double GetPointsPerUnit(std::int32_t unit);
GString GetName(std::int32_t unit);          // "pt", "p", "in", "cm", "mm"
std::int32_t FromName(const GString& name);  // points for any other text
bool IsName(const GString& name);

// Inches when nothing is set.
std::int32_t GetPreferred();
// Everybody who listens to kUnitPreferenceSignal hears of it.
void SetPreferred(std::int32_t unit);
double GetPointsPerPreferredUnit();
GString GetPreferredName();

// At most that many decimals, one more for units above 3 points.
GString FormatNumber(double points, std::int32_t decimals);
// The number and the unit's name; also GString::FromLength.
void FormatLength(GString& out, double points, std::int32_t decimals);
GString FormatPoint(const GPoint& point, std::int32_t decimals);
// "(x0, x1, y0, y1) unit"
GString FormatRect(const GRect& rect, std::int32_t decimals);

}  // namespace GUnits
