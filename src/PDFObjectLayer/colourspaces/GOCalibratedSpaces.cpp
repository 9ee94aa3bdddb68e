/*
 * Gets and sets the numbers in the parameter dictionaries of CalGray and CalRGB, going back to the
 * PDF object on each call. The array getters set a default, let ReadEntry overwrite it where the
 * entry is an array, and then hand out the result; the white point alone has no default. Setters
 * replace the whole entry with a new array or number. A GAException leaves as a GOSimpleException
 * with the code of the calling method.
 */
#include "PDFObjectLayer/colourspaces/GOCalibratedSpaces.h"

#include <array>

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/core/GONumberArrays.h"

namespace {
constexpr std::int32_t kColorMatrixSize = 9;
}  // namespace

GADict GOWhitePointSpace::GetParameters() const { return GetArray().GetDictAt(1); }

bool GOWhitePointSpace::ReadEntry(const GInternedName& key, std::span<double> numbers, std::int32_t code) const {
  return GOFailingAs(code, [&] {
    const GAObject entry = GetParameters().Get(key);
    // The test comes before the first write, so a missing entry or one of another type leaves the
    // caller's defaults whole.
    if (!entry.Is(kGAArray)) return false;
    std::int32_t index = 0;
    for (double& number : numbers) number = GAArray::FromObject(entry).GetNumberAt(index++).GetDouble();
    return true;
  });
}

void GOWhitePointSpace::WriteEntry(const GInternedName& key, std::span<const double> numbers, std::int32_t code) {
  GOFailingAs(code, [&] {
    const GADict parameters = GetParameters();
    parameters.Put(key, GONewNumbers(parameters.GetDoc(), numbers, GOMemberKind(parameters)));
  });
}

void GOWhitePointSpace::GetWhitePoint(double& x, double& y, double& z) const {
  double point[3];
  // WhitePoint is required, so a missing one throws the same code as an unreadable one.
  if (!ReadEntry("WhitePoint"_name, point, GOCode::kGetWhitePoint)) throw GOSimpleException(GOCode::kGetWhitePoint);
  x = point[0], y = point[1], z = point[2];
}

void GOWhitePointSpace::SetWhitePoint(double x, double y, double z) {
  WriteEntry("WhitePoint"_name, std::array{x, y, z}, GOCode::kSetWhitePoint);
}

void GOWhitePointSpace::GetBlackPoint(double& x, double& y, double& z) const {
  double point[3] = {};
  ReadEntry("BlackPoint"_name, point, GOCode::kGetBlackPoint);
  x = point[0], y = point[1], z = point[2];
}

void GOWhitePointSpace::SetBlackPoint(double x, double y, double z) {
  WriteEntry("BlackPoint"_name, std::array{x, y, z}, GOCode::kSetBlackPoint);
}

double GOCalibratedGraySpace::GetGamma() const {
  return GOFailingAs(GOCode::kGetGamma, [&] {
    const GAObject gamma = GetParameters().Get("Gamma"_name);
    // A single number here, unlike the array of three in CalRGB; any other type counts as absent
    // and gives 1.
    return gamma.Is(kGANumber) ? GANumber::FromObject(gamma).GetDouble() : 1;
  });
}

void GOCalibratedGraySpace::SetGamma(double gamma) {
  GOFailingAs(GOCode::kSetGamma, [&] {
    const GADict parameters = GetParameters();
    parameters.Put("Gamma"_name, GANumber(parameters.GetDoc(), gamma, GOMemberKind(parameters)));
  });
}

void GOCalibratedRGBSpace::GetGamma(double& red, double& green, double& blue) const {
  double gamma[3] = {1, 1, 1};
  ReadEntry("Gamma"_name, gamma, GOCode::kGetGamma);
  red = gamma[0], green = gamma[1], blue = gamma[2];
}

void GOCalibratedRGBSpace::SetGamma(double red, double green, double blue) {
  WriteEntry("Gamma"_name, std::array{red, green, blue}, GOCode::kSetGamma);
}

void GOCalibratedRGBSpace::GetMatrix(GTable<double>& matrix) const {
  matrix = {1, 0, 0, 0, 1, 0, 0, 0, 1};
  ReadEntry("Matrix"_name, matrix, GOCode::kGetColorMatrix);
}

void GOCalibratedRGBSpace::SetMatrix(const GTable<double>& matrix) {
  // Tested before the span is made, which would otherwise run past the end of a short table.
  // Numbers after the ninth are not written.
  if (matrix.GetCount() < kColorMatrixSize) throw GOSimpleException(GOCode::kSetColorMatrix);
  WriteEntry("Matrix"_name, std::span(matrix.begin(), kColorMatrixSize), GOCode::kSetColorMatrix);
}
